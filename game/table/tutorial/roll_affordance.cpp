/*
 * Draws a pulsing ring over the dice while the local player can roll, until a roll that began
 * under the visible ring is stored as learned. Signals of the match lead to one function, which
 * compares the wanted visibility with the current one and, on a change, places the ring and
 * restarts the pulse. The position is also refreshed on every frame. The guided tutorial reads the
 * same stored flag to recognise experienced players.
 */
#include "game/table/tutorial/roll_affordance.h"
#include "engine/files/config_file.h"
#include "engine/scene/tree.h"
#include "engine/ui/draw/canvas.h"
#include "game/interface/settings/settings_manager.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/board/dice/board_dice_3d.h"
#include "game/table/tutorial/tutorial_file.h"

static constexpr std::string_view SECTION = "roll", KEY_LEARNED = "learned";
static constexpr float BASE_RADIUS = 44, PULSE_RADIUS = 30, RING_WIDTH = 4;
static constexpr double PULSE_HALF_DURATION = 0.85;
static const Color ACCENT{1, 0.82f, 0.28f};

RollAffordance::RollAffordance()
{
    set_name("RollAffordance");
    // Ring and icon lie over the dice, so they must let taps through.
    set_pointer_mode(PointerMode::IGNORE);
    _icon.set_pointer_mode(PointerMode::IGNORE);
    _icon.place(anchors::CENTER, {-20, -20, 20, 20});
    hide();
}

void RollAffordance::ready()
{
    _is_learned = bool_in(ConfigFile(TUTORIAL_FILE).section(SECTION), KEY_LEARNED);
    auto& events = service<GameEvents>();
    events.turn_state_changed.connect(this, [this](TurnState, TurnState state) { _on_turn_state_changed(state); });
    events.presentation_busy_changed.connect(this, &RollAffordance::_evaluate);
    events.game_started.connect(this, &RollAffordance::_evaluate);
    events.dice_rolled.connect(this, &RollAffordance::_on_dice_rolled);
    tree().frame_started.connect(this, &RollAffordance::_stand_over_dice);
    // The settings are optional. A change calls _pulse(), which asks Motion again whether it may
    // loop.
    if (auto* settings = find_service<SettingsManager>())
        settings->reduce_motion_changed.connect(this, &RollAffordance::_pulse);
    _evaluate();
}

void RollAffordance::_evaluate()
{
    const bool should_show = !_is_learned && service<TurnManager>().can_local_player_roll();
    // Without this exit, each signal would restart a pulse that is already running.
    if (should_show == is_visible())
        return;
    set_visible(should_show);
    // Has to follow set_visible(), as a hidden ring isn't placed.
    _stand_over_dice();
    _pulse();
}

void RollAffordance::_on_turn_state_changed(TurnState state)
{
    // Read before _evaluate(), which may hide the ring now that the roll has begun.
    if (state == TurnState::ROLLING)
        _is_learning = is_visible();
    _evaluate();
}

void RollAffordance::_on_dice_rolled()
{
    // Takes the flag back at once, so that a later roll without the ring doesn't count.
    if (std::exchange(_is_learning, false))
        _learn(true);
}

void RollAffordance::_learn(bool is_learned)
{
    _is_learned = is_learned;
    ConfigFile file(TUTORIAL_FILE);
    file.set(SECTION, KEY_LEARNED, is_learned);
    (void)file.save();
    _evaluate();
}

void RollAffordance::reset_for_tests()
{
    _learn(false);
}

// Drawing -------------------------------------------------------------------------------------------------------------

/// The position of the dice depends on the seat and on the camera.
void RollAffordance::_stand_over_dice()
{
    const auto* dice = is_visible() ? BoardDice3D::find_active(tree()) : nullptr;
    if (!dice)
        return;
    // One die gets the ring at its own point, several get it midway between the first two: with x
    // at 100 and 160, the ring is at 130.
    Vec2 middle = dice->screen_point(0);
    if (dice->shown_count() > 1)
        middle = (middle + dice->screen_point(1)) / 2.f;
    place(anchors::TOP_LEFT, {middle.x, middle.y, middle.x, middle.y});
}

void RollAffordance::_pulse()
{
    const auto show_phase = [this](double phase) {
        _phase = float(phase);
        queue_redraw();
    };
    _pulsing.kill();
    // If motion is reduced, phase 0 remains and the outer ring rests on the steady one.
    show_phase(0);
    if (is_visible() && Motion::loops())
        _pulsing = tween(*this)
                       .value(0, 1, show_phase)
                       .over(PULSE_HALF_DURATION)
                       .curve(SINE_OUT)
                       .then()
                       .value(1, 0, show_phase)
                       .over(PULSE_HALF_DURATION)
                       .curve(SINE_IN)
                       .loops(0);
}

void RollAffordance::draw(Canvas& canvas)
{
    const Vec2 center = size() / 2.f;
    canvas.ring(center, BASE_RADIUS, RING_WIDTH, ACCENT.with_alpha(0.9f));
    // Fades as it grows: the radius is 44 at phase 0, 59 at 0.5 and 74 at 1, while the alpha falls
    // from 0.55 through 0.275 to 0.
    canvas.ring(center, BASE_RADIUS + PULSE_RADIUS * _phase, RING_WIDTH, ACCENT.with_alpha(0.55f * (1 - _phase)));
}
