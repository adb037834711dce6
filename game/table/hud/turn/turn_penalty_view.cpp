/*
 * Shows strikes as a row of pips that change their theme variation with each reported count.
 */
#include "game/table/hud/turn/turn_penalty_view.h"
#include "engine/scene/tree.h"
#include "game/interface/widgets/kit/part.h"
#include "game/ludo/match/game_events.h"

TurnPenaltyView::TurnPenaltyView()
{
    StyleBox plate = StyleBox::flat(Color{1, 1, 1, 0.85f}, 999);
    plate.margin = Sides::all(5);
    override_theme("panel", plate);
    constexpr float PIP = 10;
    for (int i = 0; i < PIP_COUNT; i++) {
        auto& pip = add_part<Panel>(_pips, fmt::format("Pip{}", i), "DiePip");
        pip.set_minimum_size(Vec2(PIP));
        pip.set_vertical(Align::CENTER);
        pip.set_pointer_mode(PointerMode::IGNORE);
    }
    set_pointer_mode(PointerMode::IGNORE);
    hide();
}

void TurnPenaltyView::ready()
{
    // Outside online matches, the view stays hidden as the constructor left it and connects to no
    // event.
    if (service<GameSetup>().mode != GameSetup::ONLINE)
        return;
    show();
    auto& events = service<GameEvents>();
    events.turn_penalty_changed.connect(this, &TurnPenaltyView::_show_strikes);
    events.game_over.connect(this, [this] { _show_strikes(0); });
}

void TurnPenaltyView::_show_strikes(int strikes)
{
    // Each call sets all the pips, so a lower count also clears earlier strikes. With 2 strikes,
    // pips 0 and 1 are marked and the other three are plain; a count above PIP_COUNT marks them
    // all.
    for (int i = 0; i < PIP_COUNT; i++)
        static_cast<Control&>(_pips.child(i)).set_variation(i < strikes ? "DiePipPenalty" : "DiePip");
}
