/*
 * Shows a countdown as a ring with a number or caption in the middle. The three `show_` methods
 * turn times into a ratio and whole seconds and pass them to `_show`, which stores them and
 * redraws only the layers whose look changes. This allows an update in every frame at little cost.
 * Only a running countdown emits `second_ticked`.
 */
#include "game/table/runner/hud/runner_timer_ring.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/draw/canvas.h"
#include "game/interface/theme/ink.h"
#include "game/interface/widgets/kit/drawn.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/interface/widgets/motion/motion_presets.h"
#include <glm/gtc/constants.hpp>

RunnerTimerRing::RunnerTimerRing()
    : _alarm(add<Drawn>([this](Canvas& canvas) {
          canvas.disc(size() * 0.5f, _radius() - 3, URGENT.darkened(0.35f).with_alpha(0.7f));
      })),
      _arc(add<Drawn>([this](Canvas& canvas) { _draw_arc(canvas); })),
      _text(add<Drawn>([this](Canvas& canvas) { _draw_text(canvas); }))
{
    set_name("TimerRing");
    set_pointer_mode(PointerMode::IGNORE);
    for (Control* layer : {&_alarm, &_arc, &_text})
        layer->place(anchors::FULL);
    _alarm.hide();
}

// Updates -------------------------------------------------------------------------------------------------------------

static int _seconds_of(std::int64_t ms)
{
    // Rounds up, so 0 appears only when the time is over: 2001 gives 3, 2000 gives 2, and 1 gives
    // 1. Negative times count as 0.
    return int((std::max<std::int64_t>(ms, 0) + 999) / 1000);
}

static float _share(std::int64_t part, std::int64_t whole)
{
    // A `whole` of 0 is treated as 1 to avoid a division by zero.
    return std::clamp(float(part) / float(std::max<std::int64_t>(whole, 1)), 0.f, 1.f);
}

void RunnerTimerRing::show_running(std::int64_t left_ms, std::int64_t total_ms)
{
    const int seconds = _seconds_of(left_ms);
    const int last = std::exchange(_last_second, seconds);
    _show(RUNNING, left_ms, _share(left_ms, total_ms), seconds, "");
    // No tick for the first update after waiting or idling, nor when the time goes up again. If an
    // update skips several seconds, there is a single tick with the new value.
    if (last < 0 || seconds >= last)
        return;
    if (left_ms <= HURRY_MS && !Motion::reduced()) {
        _text.set_scale(1.22f);
        _bumping = tween(_text).scale(1).over(0.25);
    }
    second_ticked.emit(seconds);
}

void RunnerTimerRing::show_waiting(std::int64_t next_ms, std::int64_t gap_ms, std::string caption)
{
    // Makes the next countdown start without a tick.
    _last_second = -1;
    // The arc fills up while waiting: with 2000 of 8000 left, it is at 0.75.
    _show(WAITING, 0, 1 - _share(next_ms, gap_ms), _seconds_of(next_ms), std::move(caption));
}

void RunnerTimerRing::show_idle(std::string caption)
{
    _last_second = -1;
    _show(IDLE, 0, 0, 0, std::move(caption));
}

void RunnerTimerRing::_show(Mode mode, std::int64_t left_ms, float ratio, int seconds, std::string caption)
{
    // Stores the new value and tells whether it differs. The calls below use `|=`, which doesn't
    // short-circuit, so every value is stored.
    const auto changes = [](auto& value, auto now) { return std::exchange(value, now) != now; };
    bool has_changed = changes(_mode, mode);
    _left_ms = left_ms;
    // `arc_color` reads the mode and the time left, so both must be set before this.
    has_changed |= changes(_color, arc_color());
    constexpr float SEEN = 0.5f; ///< smallest visible change, in units along the arc
    // Compared with the ratio last drawn, not the last one received, so that small steps add up
    // until they are visible. At a radius of 40, a change of 0.001 is 0.25 units and has to wait.
    const float moved = std::abs(ratio - _drawn_ratio) * glm::two_pi<float>() * _arc_radius();
    _ratio = ratio;
    if (has_changed || moved >= SEEN) {
        _drawn_ratio = ratio;
        _arc.queue_redraw();
    }
    // A change of mode or colour also counts for the text, whose colour depends on them.
    has_changed |= changes(_seconds, seconds);
    has_changed |= changes(_caption, std::move(caption));
    if (has_changed)
        _text.queue_redraw();
    _throb(is_urgent());
}

void RunnerTimerRing::_throb(bool throbs)
{
    // Without this, every update would restart the animation.
    if (_alarm.is_visible() == throbs)
        return;
    // Ended before the opacity is reset, so that the old animation can't overwrite it. Without
    // loops, the alarm stays at 0.5.
    _throbbing.kill();
    _alarm.set_visible(throbs);
    _alarm.set_opacity(0.5f);
    if (throbs && Motion::loops())
        _throbbing = MotionPresets::breathe(_alarm, 0.5f);
    _throbbing.set_speed(HASTE);
}

Color RunnerTimerRing::arc_color() const
{
    if (_mode != RUNNING)
        return ink::WHITE.with_alpha(0.45f);
    // The shorter limit is tested first, as such a time is also within the longer one.
    return _left_ms <= URGENT_MS ? URGENT : _left_ms <= HURRY_MS ? HURRY : CALM;
}

// Drawing -------------------------------------------------------------------------------------------------------------

void RunnerTimerRing::draw(Canvas& canvas)
{
    constexpr Color FACE{0.102f, 0.149f, 0.408f};
    if (std::min(size().x, size().y) < 12)
        return;
    const Vec2 middle = size() * 0.5f;
    canvas.disc(middle + Vec2(0, 3), _radius(), ink::DARK.with_alpha(0.5f));
    canvas.disc(middle, _radius(), ink::DARK);
    // Smaller by 3, which leaves a dark rim.
    canvas.disc(middle, _radius() - 3, FACE);
}

void RunnerTimerRing::_draw_arc(Canvas& canvas) const
{
    if (std::min(size().x, size().y) < 12)
        return;
    const Vec2 middle = size() * 0.5f;
    const float radius = _arc_radius(), width = _arc_width();
    canvas.ring(middle, radius, width, ink::WHITE.with_alpha(0.14f));
    if (_drawn_ratio <= 0.001f)
        return;
    // Starts at the top and runs clockwise, as y points down: a ratio of 0.25 ends at the right.
    const float top = -glm::half_pi<float>(), end = top + _drawn_ratio * glm::two_pi<float>();
    canvas.arc(middle, radius, top, end, width, arc_color());
    if (_mode == RUNNING)
        canvas.disc(middle + Vec2(std::cos(end), std::sin(end)) * radius, width / 2, arc_color().lightened(0.25f));
}

void RunnerTimerRing::_draw_text(Canvas& canvas) const
{
    // A caption replaces the number. Idle without a caption shows no text.
    const std::string text = !_caption.empty() ? shown(_caption) : _mode == IDLE ? "" : std::to_string(_seconds);
    if (text.empty() || std::min(size().x, size().y) < 12)
        return;
    const float height = std::round(_radius() * (_caption.empty() ? 0.95f : 0.5f));
    const bool hurries = _mode == RUNNING && _left_ms <= HURRY_MS;
    const Color color = hurries ? arc_color().lightened(0.35f) : ink::WHITE.with_alpha(_mode == RUNNING ? 1 : 0.75f);
    const TextLayout layout(text, {.font = {.family = "display"}, .size = height});
    canvas.layout(layout, (size() - layout.size()) * 0.5f, color, std::max(4.f, height / 6), ink::DARK);
}
