/*
 * Draws the turn-penalty strikes as a row of pips. The constructor builds the row hidden; `ready`
 * reveals it and subscribes to the game's events in online matches only. From then on, each report
 * of strikes restyles the whole row.
 */
#include "game/hud/turn/turn_penalty_view.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/panel.h"
#include "game/match/game_events.h"
#include "game/widgets/kit/part.h"

TurnPenaltyView::TurnPenaltyView() : Row(4)
{
    constexpr float PIP = 10;
    for (int i = 0; i < PIP_COUNT; i++) {
        auto& pip = add_part<Panel>(*this, fmt::format("Pip{}", i), "DiePip");
        pip.set_minimum_size(Vec2(PIP));
        pip.set_vertical(Align::CENTER);
        pip.set_pointer_mode(PointerMode::IGNORE);
    }
    set_pointer_mode(PointerMode::IGNORE);
    hide();
}

void TurnPenaltyView::ready()
{
    if (service<GameSetup>().mode != GameSetup::ONLINE)
        return;
    show();
    auto& events = service<GameEvents>();
    events.turn_penalty_changed.connect(this, &TurnPenaltyView::_show_strikes);
    events.game_over.connect(this, [this] { _show_strikes(0); });
}

void TurnPenaltyView::_show_strikes(int strikes)
{
    // Strikes fill from the left: 2 mark pips 0 and 1, and 0 clears the row.
    for (int i = 0; i < PIP_COUNT; i++)
        static_cast<Control&>(child(i)).set_variation(i < strikes ? "DiePipPenalty" : "DiePip");
}
