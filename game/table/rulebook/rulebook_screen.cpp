/*
 * Shows the book one page at a time, with links to the pages and a search field. Links, topics
 * followed on a page, searches and a change of language go through open_page(), which saves the
 * scroll offset, replaces the page and starts _arrive() to scroll once the new page has a size.
 * ready() opens the first page; until then `_page` is null, so _adapt_to_screen() and
 * language_change() check it. There is one search field and one label for the rules of the match,
 * and _lay_out() moves them between parents to suit the screen.
 */
#include "game/table/rulebook/rulebook_screen.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/scroll_view.h"
#include "engine/ui/widgets/text_field.h"
#include "game/interface/display/responsive.h"
#include "game/interface/navigation/top_bar.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/dialogs/text_panel.h"
#include "game/interface/widgets/kit/narrow.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/table/rulebook/rulebook_page.h"

static constexpr float GAP = 16;
static constexpr float SIDEBAR_WIDTH = 256, PAGE_MAX_WIDTH = 760, WIDE_MIN_WIDTH = 720;
static constexpr double SEARCH_DEBOUNCE = 0.18; ///< how long the player has to pause before the search starts

/// The scroll offset of each page, kept while the game runs.
static std::map<std::string, float>& _bookmarks()
{
    static std::map<std::string, float> offsets;
    return offsets;
}

static const Sides BESIDE{GAP, 0, GAP, 0}; ///< from the content to the edges of the screen

static Column& _right_of(ScrollView& sidebar)
{
    auto& column = sidebar.parent()->add<Column>(8);
    column.set_horizontal(Align::FILL, 1);
    return column;
}

// Members are initialized in the order in which the header declares them, and many of these
// initializers build inside an earlier member. Moving a declaration can therefore use a reference
// before it is bound.
RulebookScreen::RulebookScreen(std::string topic)
    : _catalog(RulebookCatalog::classic()),
      _pending_topic(std::move(topic)),
      _ground(add<Panel>("Surface0")),
      _frame(add<Margin>()),
      _sidebar(_frame.add<Row>(0).add<ScrollView>()),
      _list(_sidebar.add<Margin>(Sides{GAP, 0, BAR_ROOM, GAP}).add<Column>(4)),
      _column(_right_of(_sidebar)),
      _search_row(_column.add<Margin>(BESIDE).add<Row>()),
      _chip_strip(_column.add<ScrollView>(ScrollView::HORIZONTAL)),
      _chips(_chip_strip.add<Margin>(BESIDE).add<Row>(6)),
      _above_pages(_column.add<Margin>(BESIDE)),
      _match_rules(_above_pages.add<Label>("", "BodyS")),
      _scroll(_column.add<ScrollView>()),
      _paper(_scroll.add<Margin>(Sides{GAP, 0, GAP, GAP}).add<Narrow>(PAGE_MAX_WIDTH).add<Column>()),
      _bar(add<TopBar>("Règles du jeu", "Tout savoir pour jouer à Tamo Ludo")),
      _search(_search_row.add<TextField>("Rechercher une règle…"))
{
    place(anchors::FULL);
    _ground.place(anchors::FULL);
    _frame.place(anchors::FULL);
    _sidebar.set_minimum_size({SIDEBAR_WIDTH, 0});
    _chip_strip.set_bar(false);
    _match_rules.set_wrap(true);
    _match_rules.override_theme("text", Tokens::color("accent_warning"));
    _match_rules.hide();
    _scroll.set_vertical(Align::FILL, 1);
    _search.set_horizontal(Align::FILL, 1);
    _search.set_icon(IconCatalog::get_icon("search"));
    _search.set_clear_button(true);
    _add_link(HOME, "Sommaire", "Sommaire", "home");
    for (const RulebookCategory& category : _catalog.categories)
        _add_link(category.id, category.title, category.short_title, category.icon);
    ButtonJuice::attach(*this);
}

void RulebookScreen::_add_link(std::string page_id, std::string title, std::string short_title, std::string_view icon)
{
    auto& button = _list.add<Button>("", "SegmentedTab");
    IconCatalog::decorate_button(button, std::move(title), icon);
    button.set_text_align(HorizontalAlign::LEFT);
    button.set_cut(true);
    auto& chip = _chips.add<Button>(std::move(short_title), "SegmentedTab");
    for (Button* link : {&button, &chip}) {
        link->set_toggle(true);
        link->set_minimum_size(Vec2(48));
        // Leaves the search before opening the page. Without the stop, a search that is still
        // waiting would replace the chosen page a moment later. It comes after the text is
        // cleared, so it also ends a wait that this change may start.
        link->pressed.connect(this, [this, page_id] {
            _search.set_text("");
            _typing.stop();
            open_page(page_id);
        });
    }
    _links.push_back({std::move(page_id), &button, &chip});
}

void RulebookScreen::ready()
{
    _search.changed.connect(this, [this] { _typing.start(SEARCH_DEBOUNCE); });
    _search.submitted.connect(this, &RulebookScreen::_search_now);
    _typing.timeout.connect(this, &RulebookScreen::_search_now);
    tree().input().listen(*this, Input::REST, [this](const InputEvent& event) { return rest_of_input(event); }, 100);
    Responsive::bind(this, &RulebookScreen::_adapt_to_screen);
    if (!open_topic(_pending_topic))
        open_page(HOME);
}

void RulebookScreen::show_match_rules(const std::string& rules)
{
    _match_rules.set_text(tr("Ta partie suit d'autres règles.\n%s", rules));
    _match_rules.show();
    _lay_out();
}

void RulebookScreen::_adapt_to_screen()
{
    // Must come before _lay_out(), as it measures the page in the old layout and then waits for
    // the new one.
    if (_page)
        _keep_place();
    _lay_out();
}

/// Turning the screen changes the lines of a page. This keeps the text that is being read in place.
Task<> RulebookScreen::_keep_place()
{
    const float offset = _scroll.offset().y;
    const auto parts = _page->all<Control>();
    // Picks the first part whose middle lies below the top edge of the view. Containers don't
    // count, as they can span far more than what is being read.
    const auto first_seen = std::ranges::find_if(parts, [&](const Control* part) {
        return !dynamic_cast<const Container*>(part) && part->is_shown()
            && _scroll.place_in_content(*part).y + part->size().y / 2 > offset;
    });
    if (offset == 0 || first_seen == parts.end())
        co_return;
    const Weak<Control> read(**first_seen);
    // Keeps the distance from the top edge, but within 8 to 100. With offset 500, a label at 470
    // of height 100 has its middle at 520 and is picked. Its distance of -30 becomes 8, so if the
    // label moves to 620, the new offset is 612.
    const float above = std::clamp(_scroll.place_in_content(*read).y - offset, 8.f, 100.f);
    co_await interface().laid_out;
    if (read)
        _scroll.set_offset({0, _scroll.place_in_content(*read).y - above});
}

void RulebookScreen::_lay_out()
{
    // A landscape screen 640 wide and of compact height is low but not wide: it keeps the chips,
    // has the search in the bar and lets the rules of the match scroll with the page.
    const bool is_wide = size().x >= WIDE_MIN_WIDTH && Responsive::is_landscape();
    const bool is_low = Responsive::is_landscape() && Responsive::height_class() == DisplayMetrics::COMPACT;
    const bool searches_in_bar = is_wide || is_low;
    _frame.set_margins({0, _bar.height() + ScreenFrame::GAP_UNDER_BAR, 0, 0});
    _sidebar.set_visible(is_wide);
    _search_row.parent()->set_visible(!searches_in_bar);
    _chip_strip.set_visible(!is_wide);
    // Small phones in landscape have no room for both the rules of the match and an example, so the rules scroll with
    // the page.
    const bool is_tight = is_low && !is_wide;
    // Moves the label only if its parent changes, since each resize comes through here. Index 0
    // puts it above the page that the paper holds.
    if (Node& place = is_tight ? static_cast<Node&>(_paper) : _above_pages; _match_rules.parent() != &place)
        _match_rules.move_to(place, 0);
    _above_pages.set_visible(_match_rules.is_visible() && !is_tight);
    Row& slot = searches_in_bar ? _bar.actions() : _search_row;
    if (_search.parent() != &slot)
        _search.move_to(slot);
    _search.set_minimum_size({searches_in_bar ? SIDEBAR_WIDTH : 0, 48});
}

/// Creates the page again, as the numbers of the rules are only filled into the texts at that moment.
void RulebookScreen::language_change()
{
    if (_page)
        open_page(_page_id);
}

bool RulebookScreen::rest_of_input(const InputEvent& event)
{
    const bool asks_for_search = event.key == Key::SLASH || (event.control && event.key == Key::F);
    if (event.kind != InputEvent::Kind::KEY_DOWN || event.is_repeat || !asks_for_search || !is_shown())
        return false;
    _search.grab_focus();
    _search.select_all();
    return true;
}

// ---------------------------------------------------------------------------------------------------------------------
// Pages

bool RulebookScreen::open_topic(std::string_view topic)
{
    const auto [category, entry] = _catalog.resolve_topic(topic);
    if (category)
        open_page(category->id, entry ? entry->id : "");
    return category;
}

void RulebookScreen::open_page(std::string page_id, std::string entry)
{
    // Has to happen before `_page_id` changes, or the offset would be stored under the new page.
    // Search results start at the top each time, so they get no bookmark.
    if (_page && _page_id != SEARCH)
        _bookmarks()[_page_id] = _scroll.offset().y;
    // Deferred, because this call may come from a button on the old page that is still emitting
    // its signal.
    if (_page)
        _page->queue_free();
    _page_id = std::move(page_id);
    // Several searches in a row leave this alone, so emptying the field still returns to the page
    // where the first one began.
    if (_page_id != SEARCH)
        _page_before_search = _page_id;
    for (const PageLink& link : _links) {
        link.button->set_on(link.page_id == _page_id);
        link.chip->set_on(link.page_id == _page_id);
    }

    _page = &_paper.add<RulebookPage>(_catalog);
    _page->topic_chosen.connect(this, [this](const std::string& topic) {
        if (!open_topic(topic))
            open_page(HOME);
    });
    if (_page_id == SEARCH)
        _page->fill_results(trimmed(_search.text()));
    else if (const RulebookCategory* category = _catalog.category(_page_id))
        _page->fill(*category);
    else
        _page->fill_home(interface().size().x >= 900 ? 3 : 2);
    _page->set_opacity(0);
    tween(*_page).opacity(1).over(Motion::dur(0.16));
    _arrive(std::move(entry));
}

/// Scrolls to the entry, or to where the page was left, once the page has its size.
Task<> RulebookScreen::_arrive(std::string entry)
{
    const Weak<RulebookPage> page(*_page);
    co_await next_frame();
    // Another page may have been opened during the wait, and this call must not scroll that one.
    if (!page)
        co_return;
    for (const PageLink& link : _links)
        if (link.page_id == _page_id) {
            _sidebar.reveal(*link.button, GAP);
            _chip_strip.reveal(*link.chip, GAP);
        }
    // show_entry() may open a question, so its new height needs one more frame. `shown` is part of
    // the page, so checking the page covers both. Without an entry to show, the bookmark decides,
    // which is 0 for a page that wasn't left before.
    if (Control* shown = entry.empty() ? nullptr : _page->show_entry(entry)) {
        co_await next_frame();
        if (page)
            _focus_on_entry(*shown);
    } else
        _scroll.set_offset({0, _page_id == SEARCH ? 0 : _bookmarks()[_page_id]});
}

/// Scrolls the entry to the top and highlights it for a moment.
void RulebookScreen::_focus_on_entry(Control& entry)
{
    _scroll.set_offset({0, _scroll.place_in_content(entry).y - 8});
    entry.set_tint({1.2f, 1.15f, 0.92f});
    tween(entry).tint({}).over(Motion::dur(0.9)).delay(Motion::delay(0.25));
}

// ---------------------------------------------------------------------------------------------------------------------
// Search

void RulebookScreen::_search_now()
{
    // Enter can come before the wait is over, and the timer would then search a second time.
    _typing.stop();
    // Text of spaces alone counts as empty. An emptied field goes back only from the results; on
    // any other page nothing is rebuilt, so the reader's place is kept.
    if (!trimmed(_search.text()).empty())
        open_page(SEARCH);
    else if (_page_id == SEARCH)
        open_page(_page_before_search);
}
