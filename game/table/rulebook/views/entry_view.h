#pragma once
#include "engine/ui/containers.h"
#include "game/table/rulebook/content/rulebook_catalog.h"

class Label;

/// Everything that the book says about a rule or a question, except the title.
class EntryView : public Column {
public:
    /// `has_map` adds a map with the entry's place.
    EntryView(const RulebookCatalog& catalog, const RulebookEntry& entry, bool has_map);

    /// Emitted when the player follows a link to a topic.
    Signal<std::string> topic_chosen;

private:
    void _add_details(const RulebookEntry& entry);
    void _add_map(const std::string& place);
    void _add_remember(const std::string& text);
    void _add_links(const RulebookCatalog& catalog, const RulebookEntry& entry);
};

/// Adds a text of the book, as wide as possible. `color` is a token; if empty, the variation has its own colour.
Label& add_text(Node& parent, const std::string& text, std::string variation, std::string_view color = "");
