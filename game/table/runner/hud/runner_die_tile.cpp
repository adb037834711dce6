/*
 * Draws one die slot as stacked layers and moves it by tweens. set_state() stores the new state
 * and value, and _dress() turns them into colours, opacity and visibility, while the tweens only
 * cover the way between two looks. Lifting and expiring move _body, whereas popping and arriving
 * scale the tile itself, so a die can rise and pop at once. Presses leave through two signals, and
 * the tile never changes its own state because of them.
 */
#include "game/table/runner/hud/runner_die_tile.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/draw/canvas.h"
#include "game/interface/widgets/dice/die_face.h"
#include "game/interface/widgets/kit/drawn.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/interface/widgets/motion/motion_presets.h"
#include "game/table/runner/hud/runner_colors.h"

using namespace runner_colors;

static constexpr float HALO_MARGIN = 6;

// The halo, face and mark are children of _body, so one offset, scale or opacity on _body carries
// them along. What draw() paints belongs to the tile itself and stays in the slot when the die
// rises.
RunnerDieTile::RunnerDieTile(int die)
    : index(die),
      _body(add<Drawn>([this](Canvas& canvas) { _draw_body(canvas); })),
      _halo(_body.add<Drawn>([this](Canvas& canvas) { _draw_halo(canvas); })),
      _face(_body.add<DieFace>()),
      _mark(add_part<Drawn>(_body, "Mark", [this](Canvas& canvas) { _draw_mark(canvas); }))
{
    set_pointer_mode(PointerMode::STOP);
    for (Control* layer : {&_body, &_halo, &_mark})
        layer->place(anchors::FULL);
    _face.set_minimum_size({});
    _dress();
}

void RunnerDieTile::resize()
{
    // A tile 50 wide gets an inset of 6, which leaves a face 38 wide.
    const float inset = std::round(0.12f * size().x);
    _face.set_position(Vec2(inset));
    _face.set_size(size() - 2 * inset);
}

// States --------------------------------------------------------------------------------------------------------------

void RunnerDieTile::set_state(State state, int value)
{
    // Both fields are stored before the comparison, so a repeated call with the same die ends here
    // and starts no animation. The HUD relies on this, as it sets each tile on every refresh.
    const State former = std::exchange(_state, state);
    const int former_value = std::exchange(_value, value);
    if (former == state && former_value == value)
        return;
    // The animation of an expired die ends before its slot looks empty.
    if (!_is_expiring || state != GHOST)
        _dress();
    // A new value in the same state needs new pips but no movement.
    if (former == state)
        return;
    _lifting.kill();
    // Gives 9.6 for SELECTED, 6 for READY and 0 otherwise. The offset is negated below because up
    // is negative.
    const float lift = state == SELECTED ? 1.6f * LIFT : state == READY ? LIFT : 0;
    _lifting = tween(_body).offset({0, -lift}).over(Motion::dur(0.14)).curve(BACK_OUT);
    if (state == SELECTED)
        _pop(1.1f, 0.16);
    // A die that was PENDING already looks spent, so the change to USED only adds the check mark
    // and doesn't pop again.
    if (state == USED && former != PENDING)
        _pop(0.86f, 0.18);
}

void RunnerDieTile::set_carried(bool carried)
{
    if (std::exchange(_is_carried, carried) != carried)
        _dress();
}

// Sets the resting look for the current state and can be called at any time. It ends a running
// expiry, whose tint, opacity and scale would otherwise stay on _body. The offset is left alone
// because _lifting drives it.
void RunnerDieTile::_dress()
{
    constexpr Color SPENT{0.62f, 0.66f, 0.78f}, USELESS{0.78f, 0.8f, 0.88f};
    _passing.kill();
    _is_expiring = false;
    _body.set_visible(_has_die());
    _body.set_opacity(_is_carried ? 0.45f : 1);
    _body.set_scale(1);
    _body.set_tint({});
    _face.set_value(_value);
    const bool is_spent = _state == USED || _state == PENDING;
    _face.set_tint(is_spent ? SPENT : _state == BLOCKED ? USELESS : Color());
    _face.set_opacity(is_spent ? 0.55f : _state == BLOCKED ? 0.7f : 1);
    set_pointer_shape(_is_raised() || _state == BLOCKED ? PointerShape::HAND : PointerShape::ARROW);
    _halo.set_visible(_state == SELECTED);
    _breathing.kill();
    if (_state == SELECTED && Motion::loops())
        _breathing = MotionPresets::breathe(_halo, 0.4f);
    for (Control* layer : std::initializer_list<Control*>{this, &_body, &_mark})
        layer->queue_redraw();
}

// Animation -----------------------------------------------------------------------------------------------------------

void RunnerDieTile::_pop(float peak, double seconds)
{
    // The arrival also animates the tile's scale, so a pop during it would fight over the same
    // value.
    if (_coming.is_running())
        return;
    _popping.kill();
    // The pop that was just killed may have stopped halfway, so the scale is put back.
    if (Motion::reduced())
        return set_scale(1);
    _popping = tween(*this)
                   .scale(peak)
                   .over(0.45 * seconds)
                   .curve(QUAD_OUT)
                   .then()
                   .scale(1)
                   .over(0.55 * seconds)
                   .curve(BACK_OUT);
}

void RunnerDieTile::reveal(double delay)
{
    _popping.kill();
    _coming.kill();
    const bool moves = !Motion::reduced();
    // The start values are set at once and not by the tween, so that the die stays invisible
    // during the delay. With reduced motion the same lines set the final look.
    set_scale(moves ? 0.2f : 1);
    set_rotation(moves ? -0.6f : 0);
    set_opacity(moves ? 0 : 1);
    if (!moves)
        return;
    auto coming = tween(*this);
    coming.scale(1).rotation(0).over(0.26).curve(BACK_OUT).delay(delay);
    coming.opacity(1).over(0.12).delay(delay);
    _coming = coming;
}

void RunnerDieTile::expire(double delay)
{
    constexpr Color LOST{1, 0.55f, 0.55f};
    // Needs a die in the slot, so call this before set_state() empties it.
    if (Motion::reduced() || !_has_die())
        return;
    // From here on, set_state() with GHOST leaves the look alone, and _dress() hides the die when
    // the tween is done. Any other new state or value dresses the tile at once and thereby cuts
    // the expiry short.
    _is_expiring = true;
    auto passing = tween(_body);
    passing.tint(LOST).opacity(0).over(0.3).delay(delay);
    passing.scale(0.6f).over(0.3).curve(QUAD_IN).delay(delay);
    _passing = passing.call([this] { _dress(); });
}

void RunnerDieTile::shake()
{
    Motion::error_shake(*this, false);
}

void RunnerDieTile::nudge(double delay)
{
    if (_state != READY || Motion::reduced())
        return;
    // Shares _lifting with set_state(), so a change of state replaces the nudge. The die jumps to
    // three times its lift, 18, and comes back to the offset where a READY die rests.
    _lifting.kill();
    _lifting = tween(_body)
                   .offset({0, -3 * LIFT})
                   .over(0.12)
                   .curve(QUAD_OUT)
                   .delay(delay)
                   .then()
                   .offset({0, -LIFT})
                   .over(0.22)
                   .curve(BOUNCE_OUT);
}

// Presses -------------------------------------------------------------------------------------------------------------

/// The touch area of a small die is still as large as a fingertip.
bool RunnerDieTile::has_point(Vec2 point) const
{
    // A tile 30 wide grows by 7 on each side to reach 44. From 44 upwards nothing is added.
    constexpr float FINGER = 44;
    return Rect{{}, size()}.grown(std::max(0.f, (FINGER - size().x) / 2)).contains(point);
}

bool RunnerDieTile::press_begins(const InputEvent& event)
{
    // Listeners of pressed_at run first, so a possible drag is known before the tap selects or
    // clears the die.
    pressed_at.emit(index, event);
    tapped.emit(index);
    return true;
}

// Drawing -------------------------------------------------------------------------------------------------------------

float RunnerDieTile::_radius() const
{
    return std::round(0.24f * size().x);
}

void RunnerDieTile::draw(Canvas& canvas)
{
    const Rect place{{}, size()};
    if (_has_die()) {
        // The dark shape is drawn on the tile, not on _body, so it stays down as a shadow when the
        // die is raised.
        if (_is_raised())
            canvas.rounded({{0, 2}, size()}, _radius(), ink::DARK.with_alpha(0.45f));
        return;
    }
    const Rect slot = place.grown(-0.06f * size().x);
    canvas.rounded(slot, _radius(), ink::DARK.with_alpha(0.22f));
    canvas.rounded_outline(slot, _radius(), 2, ink::WHITE.with_alpha(0.35f));
}

void RunnerDieTile::_draw_body(Canvas& canvas) const
{
    constexpr Color DULL{0.16f, 0.18f, 0.32f}, SPENT{0.1f, 0.12f, 0.26f, 0.85f};
    const Color fill = _is_raised() ? ink::DARK : _state == BLOCKED ? DULL : SPENT;
    StyleBox tile = StyleBox::flat(fill, _radius());
    tile.border = Sides::all(_state == SELECTED ? 4 : 3);
    tile.border_color = _state == SELECTED ? ink::GOLD
                                           : ink::WHITE.with_alpha(_state == READY ? 0.9f
                                                     : _state == BLOCKED           ? 0.3f
                                                                                   : 0.15f);
    canvas.box(tile, {{}, size()});
}

void RunnerDieTile::_draw_halo(Canvas& canvas) const
{
    // The radius grows by the same margin as the rectangle, which keeps the gap even around the
    // corners.
    canvas.rounded_outline(Rect{{}, size()}.grown(HALO_MARGIN), _radius() + HALO_MARGIN, 4, ink::GOLD.with_alpha(0.7f));
    const Vec2 below(size().x / 2, size().y + 5);
    const Vec2 pointer[]{below + Vec2(-7, 0), below + Vec2(7, 0), below + Vec2(0, 7)};
    canvas.polygon(pointer, ink::GOLD);
}

void RunnerDieTile::_draw_mark(Canvas& canvas) const
{
    constexpr Color RED{1, 0.36f, 0.42f};
    const Vec2 side = size();
    if (_state == BLOCKED) {
        const Vec2 from = side * Vec2(0.2f, 0.8f), to = side * Vec2(0.8f, 0.2f);
        // The wider dark line lies under the red one and gives it an outline.
        canvas.line(from, to, 7, ink::DARK);
        canvas.line(from, to, 3.5f, RED);
    }
    if (_state != USED)
        return;
    const Vec2 middle = side * Vec2(0.74f, 0.26f);
    const float q = 0.17f * side.x;
    canvas.disc(middle, q + 2, ink::DARK);
    canvas.disc(middle, q, LIME);
    const Vec2 check[]{middle + Vec2(-0.5f, 0) * q, middle + Vec2(-0.1f, 0.4f) * q, middle + Vec2(0.55f, -0.4f) * q};
    canvas.polyline(check, std::max(2.f, 0.28f * q), ink::DARK);
}
