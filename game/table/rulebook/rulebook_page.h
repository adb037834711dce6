#pragma once
#include "engine/ui/containers.h"
#include "game/table/rulebook/content/rulebook_catalog.h"

class Button;

/// One page of the book: its beginning, a category, or what a search has found.
class RulebookPage : public Column {
public:
    explicit RulebookPage(const RulebookCatalog& catalog) : Column(16), _catalog(catalog) { }
    void fill_home(int columns);
    void fill(const RulebookCategory& category);
    void fill_results(const std::string& query);

    /// What tells of that entry, a question being opened; nothing when it is not on this page.
    Control* show_entry(std::string_view id);

    /// The player wants to read on there; "" is the beginning.
    Signal<std::string> topic_chosen;

private:
    using Entries = std::vector<const RulebookEntry*>;

    void _add_header(std::string title, const std::string& intro);
    Button& _add_button(
        Node& to, std::string text, std::string variation, std::string topic, std::string_view icon = "");
    template <class View> void _add_together(Entries& entries, auto belongs);
    void _add_card(const RulebookEntry& entry);
    void _add_questions(const Entries& entries);
    void _add_summary(const Entries& entries);
    void _add_neighbours(const RulebookCategory& category);
    void _follow(Signal<std::string>& links);

    const RulebookCatalog& _catalog;
    std::vector<std::pair<std::string_view, Control*>> _shown; ///< where each entry is told
};
