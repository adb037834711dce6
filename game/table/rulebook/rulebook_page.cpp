/*
 * Turns catalog records into the controls of one page. The owner creates a page and calls one of
 * the three fill methods, which append controls from top to bottom and clear nothing, so other
 * content needs a new page. Buttons, rows and links inside the views all end in `topic_chosen`.
 * Filling a category also records in `_shown` which control shows an entry; show_entry() relies on
 * that, so it finds nothing on the home page or among search results.
 */
#include "game/table/rulebook/rulebook_page.h"
#include "engine/base/translation.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/display/responsive.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/elevation.h"
#include "game/interface/widgets/kit/icon_label.h"
#include "game/interface/widgets/kit/list_row.h"
#include "game/ludo/rules/rule_facts.h"
#include "game/table/rulebook/views/board_map.h"
#include "game/table/rulebook/views/entry_view.h"
#include "game/table/rulebook/views/question_view.h"
#include "game/table/rulebook/views/turn_cycle_view.h"

namespace {

/// Many questions begin alike, so their titles are never cut.
class FoundRow : public ListRow {
public:
    FoundRow(std::string title, std::string subtitle) : ListRow(std::move(title), std::move(subtitle))
    {
        title_label().set_wrap(true);
    }
};

}

/// A panel for texts, as wide as the page.
static Column& _add_surface(Node& to)
{
    auto& panel = to.add<PanelBox>("Surface1");
    Elevation::apply(panel, "Surface1", 1, "radius_m");
    // Callers get the inner column, so they reach the panel itself with `above<PanelBox>()` when
    // the whole card is meant.
    return panel.add<Margin>(Responsive::is_compact() ? 12.f : 16.f).add<Column>(10);
}

/// `title` isn't translated here, as it may contain what the player has searched for.
void RulebookPage::_add_header(std::string title, const std::string& intro)
{
    auto& header = add<Column>(4);
    auto& label = header.add<Label>(std::move(title), "TitleM");
    label.set_translated(false);
    label.set_wrap(true);
    add_text(header, intro, "BodyM", "text_secondary");
}

Button& RulebookPage::_add_button(
    Node& to, std::string text, std::string variation, std::string topic, std::string_view icon)
{
    auto& button = to.add<Button>("", std::move(variation));
    IconCatalog::decorate_button(button, std::move(text), icon);
    button.set_minimum_size(Vec2(48));
    // The handler keeps its own copy of the topic, as the parameter is gone when the player
    // presses. An empty topic leads home.
    button.pressed.connect(this, [this, topic] { topic_chosen.emit(topic); });
    return button;
}

// ---------------------------------------------------------------------------------------------------------------------
// Home page and search

void RulebookPage::fill_home(int columns)
{
    auto& welcome = _add_surface(*this);
    add_text(welcome, "Bienvenue dans le Tutoriel", "TitleM");
    add_text(welcome,
        tr("Toutes les règles de %s, avec des exemples à rejouer pas à pas. Commence par « Comment jouer ? », ou "
           "cherche une règle précise.",
            tr(_catalog.title)),
        "BodyM", "text_secondary");
    auto& buttons = welcome.add<Flow>(Vec2(12));
    _add_button(buttons, "Comment jouer ?", "CtaPrimary", "decouvrir");
    _add_button(buttons, "Règles essentielles", "CtaSecondary", "essentiels").set_vertical(Align::CENTER);

    add_text(*this, "Les rubriques", "TitleS");
    auto& grid = add<Grid>(columns, Vec2(12));
    for (const RulebookCategory& category : _catalog.categories) {
        auto& tile = _add_button(grid, "", "CardButton", category.id);
        tile.set_horizontal(Align::FILL, 1);
        auto& column = tile.add<Margin>(12.f).add<Column>(6);
        column.add<GlyphBox>(category.icon, 28.f, "accent_primary").set_horizontal(Align::START);
        add_text(column, category.title, "TitleS");
        add_text(column, category.intro, "BodyS");
    }
}

void RulebookPage::fill_results(const std::string& query)
{
    // Limits the rows, not the count in the heading: 55 matches give the number 55 and the first
    // 40 rows, in the order in which search() returns them.
    constexpr std::size_t MOST = 40;
    const auto results = _catalog.search(query);
    _add_header(tr("Résultats pour « %s »", query),
        results.empty() ? "Aucune règle ne correspond." : tr("%d règle(s) trouvée(s).", results.size()));
    if (results.empty())
        add_text(*this, "Essaie par exemple : capture, barrière, double 6, sortie, sanctuaire, dés.", "BodyM",
            "text_secondary");
    auto& list = add<Column>(8);
    for (const auto& [entry, score] : std::span(results).first(std::min(results.size(), MOST))) {
        const RulebookCategory& category = *_catalog.category(entry->category);
        auto& row = list.add<FoundRow>(RuleFacts::format(entry->title), RuleFacts::format(category.title));
        row.set_icon_name(category.icon);
        // The topic has the form category/entry, so the book opens that category and scrolls to
        // the entry.
        row.pressed.connect(this, [this, topic = category.id + "/" + entry->id] { topic_chosen.emit(topic); });
    }
}

// ---------------------------------------------------------------------------------------------------------------------
// Categories

void RulebookPage::fill(const RulebookCategory& category)
{
    _add_header(RuleFacts::format(category.title), category.intro);
    // Holds what still has to be shown. Each special layout takes out the entries that it shows
    // itself, and the rest become cards further down. The summary and the questions take all of
    // them, so no card follows.
    Entries entries = _catalog.entries_of(category.id);
    if (category.layout == RulebookCategory::BOARD)
        _add_together<BoardMap>(entries, [](const RulebookEntry& entry) { return !entry.place.empty(); });
    if (category.layout == RulebookCategory::TURN_CYCLE)
        _add_together<TurnCycleView>(entries, [](const RulebookEntry& entry) {
            // Only entries without examples, reasons and details join the cycle; any other keeps
            // its own card.
            return entry.examples.empty() && entry.why.empty() && entry.details.empty();
        });
    if (category.layout == RulebookCategory::ESSENTIALS)
        _add_summary(std::exchange(entries, {}));
    if (category.layout == RulebookCategory::FAQ)
        _add_questions(std::exchange(entries, {}));
    for (const RulebookEntry* entry : entries)
        _add_card(*entry);
    _add_neighbours(category);
}

/// Shows all matching entries on a single card and removes them from `entries`.
template <class View> void RulebookPage::_add_together(Entries& entries, auto belongs)
{
    Entries together;
    std::erase_if(entries, [&](const RulebookEntry* entry) {
        // `belongs` is asked twice for each entry and has to answer the same both times, or an
        // entry would appear twice or not at all.
        if (belongs(*entry))
            together.push_back(entry);
        return belongs(*entry);
    });
    auto& card = _add_surface(*this);
    card.add<View>(together);
    // All these entries lead to the same panel, so a link to one of them scrolls to the whole
    // card.
    for (const RulebookEntry* entry : together)
        _shown.emplace_back(entry->id, card.above<PanelBox>());
}

void RulebookPage::_add_card(const RulebookEntry& entry)
{
    auto& card = _add_surface(*this);
    add_text(card, entry.title, "TitleS");
    _follow(card.add<EntryView>(_catalog, entry, true).topic_chosen);
    // Records the panel rather than its column, so that the highlight covers the whole card. The
    // id is a view into the catalog, which therefore has to outlive the page.
    _shown.emplace_back(entry.id, card.above<PanelBox>());
}

void RulebookPage::_add_questions(const Entries& entries)
{
    auto& list = add<Column>(8);
    for (const RulebookEntry* entry : entries) {
        auto& question = list.add<QuestionView>(_catalog, *entry);
        _follow(question.topic_chosen);
        _shown.emplace_back(entry->id, &question);
    }
}

/// Shows all entries in a single numbered list.
void RulebookPage::_add_summary(const Entries& entries)
{
    auto& card = _add_surface(*this);
    for (int number = 1; const RulebookEntry* entry : entries) {
        auto& row = card.add<Row>(12);
        auto& badge = row.add<PanelBox>();
        badge.override_theme("panel", StyleBox::flat(Tokens::color("accent_primary"), 999));
        badge.set_minimum_size(Vec2(32));
        badge.set_vertical(Align::CENTER);
        auto& digits = badge.add<Label>(std::to_string(number++), "TitleS");
        digits.set_text_align(HorizontalAlign::CENTER);
        digits.override_theme("text", Tokens::color("text_on_accent"));
        add_text(row, entry->rule, "BodyM").set_vertical(Align::CENTER);
        if (!entry->see_also.empty())
            _add_button(row, "", "FlatButton", entry->see_also[0], "chevron").set_tooltip("Détails");
        _shown.emplace_back(entry->id, &row);
    }
}

void RulebookPage::_add_neighbours(const RulebookCategory& category)
{
    const auto& all = _catalog.categories;
    // Computes the index from the address, so `category` must be the element inside
    // `_catalog.categories` and not a copy. The first category gets no button back and the last
    // none forward: of 5 categories, index 4 fails the test 4 + 1 < 5.
    const auto place = std::size_t(&category - all.data());
    auto& row = add<Flow>(Vec2(12));
    if (place > 0)
        _add_button(row, all[place - 1].short_title, "CtaTertiary", all[place - 1].id, "back");
    _add_button(row, "Sommaire", "CtaTertiary", "", "home");
    if (place + 1 < all.size()) {
        const std::string next = tr("Suivant : %s", RuleFacts::format(all[place + 1].short_title));
        auto& button = _add_button(row, "", "CtaSecondary", all[place + 1].id);
        button.add<IconLabel>("chevron", next).set_icon_trailing(true);
    }
}

void RulebookPage::_follow(Signal<std::string>& links)
{
    links.connect(this, [this](const std::string& topic) { topic_chosen.emit(topic); });
}

Control* RulebookPage::show_entry(std::string_view id)
{
    const auto found = std::ranges::find(_shown, id, [](const auto& shown) { return shown.first; });
    if (found == _shown.end())
        return nullptr;
    // Opening changes the height of the question, so the caller must wait for a new layout before
    // measuring it, as RulebookScreen does.
    if (auto* question = dynamic_cast<QuestionView*>(found->second))
        question->set_open(true);
    // An entry on the map shares its card with others, so its place is selected to tell them
    // apart. The ids in `_shown` come from catalog entries, so the result of entry() is used
    // without a check.
    for (BoardMap* map : found->second->all<BoardMap>())
        map->select(_catalog.entry(id)->place);
    return found->second;
}
