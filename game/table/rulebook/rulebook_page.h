#pragma once
#include "engine/ui/containers.h"
#include "game/table/rulebook/content/rulebook_catalog.h"

class Button;

/// A page of the book: the home page, a category or search results.
class RulebookPage : public Column {
public:
    explicit RulebookPage(const RulebookCatalog& catalog) : Column(16), _catalog(catalog) { }
    void fill_home(int columns);
    void fill(const RulebookCategory& category);
    void fill_results(const std::string& query);

    /// Returns the control that shows an entry, or null if the entry isn't on this page. Opens the entry if it's a
    /// question.
    Control* show_entry(std::string_view id);

    /// Emitted when the player follows a link to a topic; "" is the home page.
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
    std::vector<std::pair<std::string_view, Control*>> _shown; ///< entry ids and the controls that show them
};
