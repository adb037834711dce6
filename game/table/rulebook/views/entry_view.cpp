/*
 * Builds the body of a rule or question as a column, in reading order: rule text, details, a map
 * or examples, the reason, the sentence to remember and the links. Parts without content are left
 * out. The constructor does all the building, so a later change to the entry doesn't show. A
 * pressed link only emits `topic_chosen`; the owner has to connect to it and open the topic.
 */
#include "game/table/rulebook/views/entry_view.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/icon_label.h"
#include "game/interface/widgets/kit/narrow.h"
#include "game/ludo/rules/rule_facts.h"
#include "game/table/rulebook/views/board_overview_view.h"
#include "game/table/rulebook/views/rule_example_view.h"

// Captions pass through `RuleFacts::format` too, not just the texts of the catalog. The label is
// returned so that callers can still align it.
Label& add_text(Node& parent, const std::string& text, std::string variation, std::string_view color)
{
    auto& label = parent.add<Label>(RuleFacts::format(text), std::move(variation));
    label.set_wrap(true);
    label.set_horizontal(Align::FILL, 1);
    if (!color.empty())
        label.override_theme("text", Tokens::color(color));
    return label;
}

EntryView::EntryView(const RulebookCatalog& catalog, const RulebookEntry& entry, bool has_map) : Column(10)
{
    // A rule that merely repeats the title is left out, since the title is shown outside this
    // view.
    if (entry.rule != entry.title)
        add_text(*this, entry.rule, "BodyM");
    _add_details(entry);
    // An entry with examples gets no map, even if it has a place.
    if (has_map && !entry.place.empty() && entry.examples.empty())
        _add_map(entry.place);
    // An id that the catalog doesn't know is skipped, and the other examples still appear.
    for (const std::string& id : entry.examples)
        if (const RulebookExample* example = catalog.example(id))
            add<Margin>(Sides{-8, 0, -8, 0}).add<RuleExampleView>(*example);
    if (!entry.why.empty()) {
        add_text(*this, "POURQUOI ?", "Caption", "accent_primary");
        add_text(*this, entry.why, "BodyM", "text_secondary");
    }
    if (!entry.remember.empty())
        _add_remember(entry.remember);
    if (!entry.see_also.empty())
        _add_links(catalog, entry);
}

void EntryView::_add_details(const RulebookEntry& entry)
{
    for (const std::string& detail : entry.details) {
        auto& line = add<Row>(8);
        auto& bullet = line.add<Label>("•", "BodyM");
        // Keeps the bullet at the first line when the detail wraps.
        bullet.set_vertical(Align::START);
        bullet.override_theme("text", Tokens::color("accent_primary"));
        add_text(line, detail, "BodyM", "text_secondary");
    }
}

void EntryView::_add_map(const std::string& place)
{
    auto& map = add<Narrow>(280.f).add<BoardOverviewView>();
    // The map is only a picture here: a touch must not select another zone.
    map.set_pointer_mode(PointerMode::IGNORE);
    map.select(place);
}

void EntryView::_add_remember(const std::string& text)
{
    const Color accent = Tokens::color("accent_primary");
    StyleBox box = StyleBox::flat(accent.with_alpha(0.12f), Tokens::number("radius_s"));
    box.border = {4, 0, 0, 0};
    box.border_color = accent;
    box.margin = {16, 10, 12, 10};
    auto& panel = add<PanelBox>();
    panel.override_theme("panel", box);
    auto& column = panel.add<Column>(2);
    add_text(column, "À RETENIR", "Caption", "accent_primary");
    add_text(column, text, "TitleS");
}

void EntryView::_add_links(const RulebookCatalog& catalog, const RulebookEntry& entry)
{
    add_text(*this, "VOIR AUSSI", "Caption", "text_secondary");
    for (const std::string& topic : entry.see_also) {
        // Without a category the topic leads nowhere and gets no link. Without a target it means
        // the category as a whole, whose title is then shown.
        const auto [category, target] = catalog.resolve_topic(topic);
        if (!category)
            continue;
        auto& link = add<Button>("", "CtaTertiary");
        auto& row = link.add<Row>();
        add_text(row, target ? target->title : category->title, "BodyM");
        row.add<GlyphBox>("chevron").set_vertical(Align::CENTER);
        link.set_minimum_size(Vec2(48));
        // `topic` is captured as a copy, so the handler doesn't depend on the entry's list.
        link.pressed.connect(this, [this, topic] { topic_chosen.emit(topic); });
    }
}
