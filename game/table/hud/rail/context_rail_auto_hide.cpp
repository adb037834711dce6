/*
 * Counts idle time in half-second ticks and, once the limit is reached, slides the button columns
 * over the left edge while the handle fades in. Pressing the handle reverses this. A single
 * number, `_share`, sets both the columns' offset and the handle's opacity, so a new slide can
 * take over from an unfinished one at any point. The offset is purely visual, and rest_rect()
 * subtracts it to find where a control belongs. For half a second after a slide begins,
 * has_point() lets this control catch taps on places that look empty.
 */
#include "game/table/hud/rail/context_rail_auto_hide.h"
#include "engine/scene/tree.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/button.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/match/game_events.h"

// Both the timer's interval and the amount added per tick, so ten ticks without use add up to
// IDLE_SECONDS.
static constexpr double TICK = 0.5;

ContextRailAutoHide::ContextRailAutoHide(std::vector<Control*> columns, Button& handle)
    : _columns(std::move(columns)),
      _handle(handle)
{
    place(anchors::FULL);
    // The control spans the whole interface and stops the pointer, so has_point() must return
    // false wherever taps should reach the board.
    set_pointer_mode(PointerMode::STOP);
}

void ContextRailAutoHide::ready()
{
    for (Control* column : _columns)
        for (Button* button : column->all<Button>())
            button->held.connect(this, &ContextRailAutoHide::note_activity);
    _handle.hide();
    _handle.pressed.connect(this, &ContextRailAutoHide::reveal);
    _idle_timer.timeout.connect(this, &ContextRailAutoHide::_count_down);
    // While the buttons are visible, reveal() slides nothing but starts the idle count anew.
    // Retracted buttons stay retracted when a game starts.
    service<GameEvents>().game_started.connect(this, [this] {
        if (!_is_retracted)
            reveal();
    });
    // The distance depends on the columns' layout, so the current share is applied again to the
    // new measurements.
    if (auto* interface = Interface::around(*this))
        interface->laid_out.connect(this, [this] { _slide(_share); });
}

void ContextRailAutoHide::_count_down()
{
    // Holding resets the count instead of pausing it: the full idle time must pass after the hold
    // ends. An empty `hold_open` holds nothing.
    _idle = hold_open && hold_open() ? 0 : _idle + TICK;
    if (_idle >= IDLE_SECONDS)
        retract();
}

/// Without buttons, the handle would have nothing to bring back.
bool ContextRailAutoHide::_has_buttons() const
{
    return std::ranges::any_of(_columns, [](const Control* column) {
        const auto buttons = column->children();
        return column->is_visible() && std::ranges::any_of(buttons, &Node::is_visible);
    });
}

void ContextRailAutoHide::retract()
{
    // The exchange is not reached without buttons, so `_is_retracted` stays false then. Either way
    // the timer stops until the next reveal().
    if (!_has_buttons() || std::exchange(_is_retracted, true))
        return _idle_timer.stop();
    _idle_timer.stop();
    _handle.show();
    _slide_to(1, RETRACT_SECONDS);
}

void ContextRailAutoHide::reveal()
{
    // Count and timer restart even if the buttons are already visible; only the slide depends on
    // the former state.
    _idle = 0;
    _idle_timer.start(TICK, true);
    if (!std::exchange(_is_retracted, false))
        return;
    _handle.hide();
    _slide_to(0, REVEAL_SECONDS);
}

// ---------------------------------------------------------------------------------------------------------------------

Rect ContextRailAutoHide::rest_rect(const Control& control) const
{
    Rect rect = control.interface_rect();
    for (const Control* column : _columns)
        if (column == &control || column->is_ancestor_of(control))
            rect.position -= column->visual_offset();
    return rect;
}

/// Returns true where a button or the handle was a moment ago, or will be in a moment, also between the buttons.
bool ContextRailAutoHide::has_point(Vec2 point) const
{
    // The start value of `_slid_at_ms` makes this true from clock zero, so nothing is covered
    // before the first slide.
    if (tree().clock().milliseconds() - _slid_at_ms >= LATE_TAP_MS)
        return false;
    const Vec2 place = to_interface() * point;
    const auto is_there = [place](const Button* button) { return button->is_shown() && button->covers(place); };
    const auto has_come = [&](const Control* column) { return std::ranges::any_of(column->all<Button>(), is_there); };
    // A button that is already under the finger gets its tap. During a retraction this holds for
    // the handle alone, so departing buttons no longer react.
    if (is_there(&_handle) || (!_is_retracted && std::ranges::any_of(_columns, has_come)))
        return false;
    return _handle.interface_rect().contains(place)
        || std::ranges::any_of(_columns, [this, place](const Control* column) {
               return column->is_visible() && rest_rect(*column).contains(place);
           });
}

/// Returns how far the buttons slide until the last column is out of sight.
float ContextRailAutoHide::_slide_distance() const
{
    // All columns move by the same distance: with right ends at 56 and 112, both slide 112 + 8 =
    // 120.
    float farthest = 0;
    for (const Control* column : _columns)
        farthest = std::max(farthest, rest_rect(*column).end().x);
    return farthest + OFFSCREEN_GAP;
}

void ContextRailAutoHide::_slide_to(double share, double length)
{
    _slid_at_ms = tree().clock().milliseconds();
    _sliding.kill();
    const auto slide = [this](double to) { _slide(to); };
    // Starts at the current share, so a slide interrupted at 0.4 goes on from 0.4 without a jump.
    _sliding = tween(this).value(_share, share, slide).over(Motion::dur(length)).curve(CUBIC_OUT);
}

void ContextRailAutoHide::_slide(double share)
{
    _share = share;
    const float distance = _slide_distance();
    for (Control* column : _columns)
        column->set_visual_offset({-distance * float(share), 0});
    _handle.set_opacity(float(share));
}
