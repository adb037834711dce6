/*
 * Waits until a roll has come to rest, on the board's own dice or else on the flat ones, then
 * emits dice_revealed and sends one bubble per value to the dice row. _on_dice_rolled is a
 * coroutine, so a later roll can start while an earlier one still waits; _rolls lets only the
 * latest go on. The row and its view are looked up by name through the parent at each launch.
 */
#include "game/table/hud/dice/dice_roll_animator.h"
#include "engine/scene/tree.h"
#include "game/interface/widgets/kit/part.h"
#include "game/ludo/match/game_events.h"
#include "game/table/board/dice/board_dice_3d.h"
#include "game/table/hud/dice/dice_pool_view.h"
#include "game/table/hud/dice/dice_roll_sprite.h"
#include "game/table/hud/dice/dice_tray.h"

DiceRollAnimator::DiceRollAnimator()
    : _flat_dice(add<Row>(12)),
      _die_a(add_part<DiceRollSprite>(_flat_dice, "DieA", DIE_DISPLAY_SIZE)),
      _die_b(add_part<DiceRollSprite>(_flat_dice, "DieB", DIE_DISPLAY_SIZE)),
      _bubbles(add<RewardFxSpawner>())
{
    place(anchors::FULL);
    set_pointer_mode(PointerMode::IGNORE);
    _flat_dice.place(anchors::CENTER);
    _flat_dice.set_grow(Grow::BOTH, Grow::BOTH);
    _flat_dice.set_pointer_mode(PointerMode::IGNORE);
    _flat_dice.hide();

    RewardFlight& flight = _bubbles.settings;
    flight = {.spawn_spread_radius = 0, .pop_duration = 0, .hover_duration = 0, .hover_drift_radius = 0};
    flight.hover_pulse_count = 0;
    flight.flight_duration = 0.34 / DiceRollTiming::SPEED;
    flight.arc_height = 70;
}

void DiceRollAnimator::ready()
{
    service<GameEvents>().dice_rolled.connect(this, &DiceRollAnimator::_on_dice_rolled);
}

Task<> DiceRollAnimator::_on_dice_rolled(int a, int b)
{
    const auto roll = _rolls.begin();
    const auto* dice = BoardDice3D::find_active(tree());
    _flat_dice.set_visible(!dice);
    if (dice)
        co_await dice->roll_landed;
    else {
        _die_b.set_visible(b > 0);
        _die_a.play_face(a);
        if (b > 0)
            _die_b.play_face(b);
        co_await _die_a.roll_finished;
        // Awaited only while it still rolls: if die B finished before die A, its signal has
        // already been emitted and would not come again.
        if (_die_b.is_rolling())
            co_await _die_b.roll_finished;
    }
    // An outdated roll leaves before it can hide the flat dice, which may already be showing the
    // next roll.
    if (!roll.is_current())
        co_return;
    _flat_dice.hide();
    service<GameEvents>().dice_revealed.emit(a, b);
    if (dice)
        _launch_bubbles(a, dice->screen_point(0), b, dice->screen_point(1));
    else
        _launch_bubbles(a, _die_a.center(), b, _die_b.center());
}

void DiceRollAnimator::_launch_bubbles(int a, Vec2 from_a, int b, Vec2 from_b)
{
    constexpr Color TRAIL_COLOR{0.72f, 0.86f, 1};
    constexpr Vec2 POOL_TARGET_OFFSET{0, -6}; // from the row's middle
    // Without the row or its view nothing flies, but dice_revealed has been emitted by then.
    const auto* row = parent()->find<DiceRow>("DicePoolRow");
    const auto* dice = parent()->find<DicePoolView>("DicePoolView");
    if (!row || !dice)
        return;
    // Two neighbouring dice have their centres one die and one gap apart, so each lies half of
    // that from the middle: dice of 88 with the gap of 6 give 47.
    const float spread = b > 0 ? (dice->die_size_for(2) + DiceRow::GAP) / 2 : 0; // each die flies to its own slot
    const auto send = [&](int value, Vec2 from, float side) {
        const Vec2 to = row->to_interface() * (row->size() * 0.5f + POOL_TARGET_OFFSET + Vec2(side, 0));
        _bubbles.spawn({.from = from, .to = to, .amount = 1, .trail = TRAIL_COLOR, .picture = DieFace::icon(value)});
    };
    send(a, from_a, -spread);
    if (b > 0)
        send(b, from_b, spread);
}
