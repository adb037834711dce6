/*
 * Shows the name and text of one place, picked on the board or by a chip. Both ways go through
 * select, which first stops a journey that is being played. The journey itself reports each place
 * straight to _show, since select would stop it. _show keeps the board, the texts and the chips in
 * step.
 */
#include "game/rulebook/views/board_map.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "game/rulebook/views/board_overview_view.h"
#include "game/rulebook/views/bring_into_sight.h"
#include "game/rulebook/views/entry_view.h"
#include "game/rules/rule_facts.h"
#include "game/theme/icons/icon_catalog.h"

BoardMap::BoardMap(const std::vector<const RulebookEntry*>& places)
    : Column(12),
      _board(add<BoardOverviewView>()),
      _title(add_text(*this, "Touche une zone du plateau", "TitleS")),
      _text(add_text(*this, "…ou choisis un lieu ci-dessous pour savoir à quoi il sert.", "BodyM", "text_secondary"))
{
    auto& chips = add<Flow>();
    for (const RulebookEntry* entry : places) {
        auto& chip = chips.add<Button>(RuleFacts::place_name(entry->place), "SegmentedTab");
        // As toggles, the chips can show which place is selected; _show sets them.
        chip.set_toggle(true);
        chip.set_minimum_size(Vec2(48));
        _chips.emplace_back(entry->place, &chip);
    }
    _journey = &add<Button>("", "CtaSecondary");
    IconCatalog::decorate_button(*_journey, "Voir le trajet d'un pion", "chevron");
    _journey->set_horizontal(Align::START);
}

void BoardMap::ready()
{
    // Each handler holds its own copy of `place`, so it doesn't depend on _chips later.
    for (const auto& [place, chip] : _chips)
        chip->pressed.connect(this, [this, place] {
            select(place);
            bring_into_sight(_board);
        });
    _journey->pressed.connect(this, [this] {
        _board.play_journey();
        bring_into_sight(_board);
    });
    _board.zone_selected.connect(this, &BoardMap::select);
    _board.journey_place_changed.connect(this, [this](const std::string& place) { _show(place, 0); });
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
    // Switches off the others too; a place without a chip leaves all of them off.
    for (const auto& [name, chip] : _chips)
        chip->set_on(name == place);
}
