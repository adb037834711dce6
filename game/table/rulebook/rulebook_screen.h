#pragma once
#include "engine/scene/timer.h"
#include "engine/ui/containers.h"
#include "game/table/rulebook/content/rulebook_catalog.h"

class Button;
class Label;
class Panel;
class RulebookPage;
class ScrollView;
class TextField;
class TopBar;

/// The rule book as a screen: its pages, the navigation between them, and a search.
class RulebookScreen : public Control {
public:
    static constexpr std::string_view SCENE = "scenes/ui/rules/rulebook_screen";
    // Pages that aren't categories
    static constexpr const char *HOME = "", *SEARCH = "__search";

    /// Opens at a topic, or at the home page if the topic is empty or unknown.
    explicit RulebookScreen(std::string topic = "");

    /// `page_id` is a category, HOME or SEARCH. The page scrolls to `entry`, if there is one.
    void open_page(std::string page_id, std::string entry = "");
    /// Does nothing and returns false if the topic is unknown.
    bool open_topic(std::string_view topic);

    const std::string& current_page() const { return _page_id; }
    RulebookPage& page() const { return *_page; }
    TopBar& bar() const { return _bar; }
    /// Shows, above all pages, in which rules the current match differs from the book.
    void show_match_rules(const std::string& rules);

protected:
    void ready() override;
    void resize() override { _lay_out(); }
    void language_change() override;
    /// Receives events that no control has used. Returns true to consume the event.
    virtual bool rest_of_input(const InputEvent& event);

private:
    /// The buttons that lead to a page: one in the list beside it, and one in the row above it.
    struct PageLink {
        std::string page_id;
        Button* button;
        Button* chip;
    };

    void _add_link(std::string page_id, std::string title, std::string short_title, std::string_view icon);
    void _adapt_to_screen();
    void _lay_out();
    Task<> _keep_place();
    Task<> _arrive(std::string entry);
    void _focus_on_entry(Control& entry);
    void _search_now();

    const RulebookCatalog& _catalog;
    const std::string _pending_topic;
    Panel& _ground;
    Margin& _frame;
    ScrollView& _sidebar;
    Column& _list;
    Column& _column;
    Row& _search_row;
    ScrollView& _chip_strip;
    Row& _chips;
    Margin& _above_pages;
    Label& _match_rules;
    ScrollView& _scroll;
    Column& _paper; ///< holds the page
    TopBar& _bar;
    TextField& _search;
    RulebookPage* _page = nullptr;
    std::vector<PageLink> _links;
    std::string _page_id;
    std::string _page_before_search;
    Timer _typing;
};
