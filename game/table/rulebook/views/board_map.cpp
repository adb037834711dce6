/*
 * Joins a drawn board, a text about one place, a chip for each place and a button that plays a
 * pawn's journey. Chips, taps on the board and the journey all end in _show(), which keeps board,
 * text and chips in agreement. The first two go through select(), which stops a running journey
 * first.
 */
#include "game/table/rulebook/views/board_map.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/interface/display/responsive.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/ludo/rules/rule_facts.h"
#include "game/table/rulebook/views/board_overview_view.h"
#include "game/table/rulebook/views/bring_into_sight.h"
#include "game/table/rulebook/views/entry_view.h"

BoardMap::BoardMap(const std::vector<const RulebookEntry*>& places)
    : Column(12),
      _stage(add<Box>(Box::COLUMN, 12)),
      _board(_stage.add<BoardOverviewView>()),
      _words(_stage.add<Column>(12)),
      _title(add_text(_words, "Touche une zone du plateau", "TitleS")),
      _text(add_text(_words, "…ou choisis un lieu ci-dessous pour savoir à quoi il sert.", "BodyM", "text_secondary"))
{
    _board.set_horizontal(Align::FILL, 3);
    _words.set_horizontal(Align::FILL, 2);
    _words.set_vertical(Align::START);
    auto& chips = add<Flow>();
    for (const RulebookEntry* entry : places) {
        auto& chip = chips.add<Button>(RuleFacts::place_name(entry->place), "SegmentedTab");
        chip.set_toggle(true);
        chip.set_minimum_size(Vec2(48));
        _chips.emplace_back(entry->place, &chip);
    }
    _journey = &add<Button>("", "CtaSecondary");
    IconCatalog::decorate_button(*_journey, "Voir le trajet d'un pion", "chevron");
    _journey->set_horizontal(Align::START);
    _journey->set_wrap(true);
}

void BoardMap::ready()
{
    Responsive::bind(this, &BoardMap::_lay_out);
    // Leaves 16 of the visible height free, so that the whole board can be seen at once: a height
    // of 500 allows a side of at most 484. Outside a scroll view the board keeps its own limit.
    if (auto* page = above<ScrollView>())
        page->range_changed.connect(this, [this, page] { _board.set_most_side(page->page().y - 16); });
    for (const auto& [place, chip] : _chips)
        chip->pressed.connect(this, [this, place] {
            select(place);
            bring_into_sight(_stage);
        });
    _journey->pressed.connect(this, [this] {
        _board.play_journey();
        bring_into_sight(_stage);
    });
    _board.zone_selected.connect(this, [this](const std::string& place, int seat) {
        select(place, seat);
        // The board was just touched, so it's the text that may be out of sight.
        bring_into_sight(_words);
    });
    // Calls _show() and not select(), which would stop the journey at its first place.
    _board.journey_place_changed.connect(this, [this](const std::string& place) { _show(place, 0); });
}

/// Puts the text about a place where it can be seen together with the map.
void BoardMap::_lay_out()
{
    _stage.set_direction(Responsive::pick(Box::COLUMN, Box::ROW));
}

void BoardMap::select(const std::string& place, int seat)
{
    _board.stop_journey();
    _show(place, seat);
}

void BoardMap::_show(const std::string& place, int seat)
{
    _board.select(place, seat);
    _title.set_text(RuleFacts::place_name(place));
    _text.set_text(RuleFacts::place_text(place));
    // A place without a chip turns all of them off.
    for (const auto& [name, chip] : _chips)
        chip->set_on(name == place);
}
