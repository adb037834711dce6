#pragma once
#include "engine/ui/containers.h"
#include "game/table/rulebook/content/rulebook_catalog.h"

class Label;

/// Everything that the book says of a rule or a question, but its title.
class EntryView : public Column {
public:
    /// `has_map`: shows where on the board its place is.
    EntryView(const RulebookCatalog& catalog, const RulebookEntry& entry, bool has_map);

    /// The player wants to read on there.
    Signal<std::string> topic_chosen;

private:
    void _add_details(const RulebookEntry& entry);
    void _add_map(const std::string& place);
    void _add_remember(const std::string& text);
    void _add_links(const RulebookCatalog& catalog, const RulebookEntry& entry);
};

/// A text of the book, as wide as there is room. `color`: a token, else that of the variation.
Label& add_text(Node& parent, const std::string& text, std::string variation, std::string_view color = "");
