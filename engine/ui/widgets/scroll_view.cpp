/*
 * Shows content through a window by placing its parts at minus the current offset. arrange() finds
 * the content size and clamps the offset; _arranged() then keeps to the end if wanted and emits
 * the signals. Wheel, drag and code move the view through set_offset(), which places the content
 * at once or, while a layout is pending, leaves that to the next arrange(). After a wheel turn or
 * a throw, process() carries the movement on until stop() ends it. Signal handlers may free the
 * view, hence the weak references around emissions.
 */
#include "engine/ui/widgets/scroll_view.h"
#include "engine/base/curve.h"
#include "engine/scene/tree.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/interface.h"
#include <glm/geometric.hpp>

static constexpr float WHEEL_STEP = 90; ///< units that one notch of the wheel scrolls

ScrollView::ScrollView(Axes axes) : _axes(axes), _shows_bar(axes != HORIZONTAL)
{
    set_clip(true);
}

void ScrollView::set_bar(bool shown, bool reserved)
{
    _shows_bar = shown;
    _reserves_bar = reserved;
    content_changed();
    queue_redraw();
}

// Layout --------------------------------------------------------------------------------------------------------------

float ScrollView::_reserved_width() const
{
    return _reserves_bar && _axes != HORIZONTAL ? bar_width() : 0;
}

Vec2 ScrollView::page() const
{
    return size() - Vec2(_reserved_width(), 0);
}

float ScrollView::content_width() const
{
    // A vertical view can't scroll sideways, so it asks for the width its content needs at least.
    // The other kinds can shrink and ask for 0.
    return _axes == VERTICAL ? widest_minimum() + _reserved_width() : 0;
}

float ScrollView::content_natural_width() const
{
    return widest_natural() + _reserved_width();
}

float ScrollView::content_height(float width) const
{
    return _axes == HORIZONTAL ? highest_for(std::max(width, widest_natural())) : 0;
}

void ScrollView::arrange()
{
    const Vec2 page = this->page();
    // An axis that doesn't scroll gets exactly the page; one that scrolls gets at least that. The
    // width comes first because the height depends on it.
    _content_size = page;
    if (_axes != VERTICAL)
        _content_size.x = std::max(page.x, widest_natural());
    if (_axes != HORIZONTAL)
        _content_size.y = std::max(page.y, highest_for(_content_size.x));
    _offset = _clamped(_offset);
    _place_content();
    // Example: at the end, offset 300, set_offset(500) during a pending layout makes the distance
    // -200. If the range hasn't grown, the offset is clamped back to 300 and nothing else differs,
    // yet the distance still has to be corrected.
    const bool was_beyond_end = _distance_to_end < -0.5f; // set before the layout knew the range
    if (_content_size != _known_content_size || page != _known_page || _offset != _announced_offset || was_beyond_end)
        report_arranged();
}

void ScrollView::_place_content()
{
    _placed_offset = _offset;
    for (Control* part : parts())
        put(*part, {-_offset, _content_size});
}

void ScrollView::_arranged()
{
    const bool is_new = _content_size != _known_content_size || page() != _known_page;
    // is_at_end() still uses the distance from before the growth. If that was 10 and the content
    // grew by 200, the new distance of 210 makes the view jump to the end. From a distance of 60,
    // beyond the threshold, it stays where it is.
    if (_follows_end && is_at_end() && largest_offset().y - _offset.y > _distance_to_end + 0.5f) {
        _offset.y = largest_offset().y;
        _place_content();
    }
    _distance_to_end = largest_offset().y - _offset.y;
    _known_content_size = _content_size;
    _known_page = page();
    if (_shows_bar)
        queue_redraw();
    const Weak<ScrollView> self(this);
    if (is_new)
        range_changed.emit();
    // If a handler of `range_changed` has moved the view at once, set_offset() has already
    // announced that offset, so `scrolled` isn't emitted twice.
    if (self && std::exchange(_announced_offset, _offset) != _offset)
        scrolled.emit();
    if (self)
        Container::_arranged();
}

// Offset --------------------------------------------------------------------------------------------------------------

Vec2 ScrollView::largest_offset() const
{
    return glm::max(_content_size - page(), Vec2(0));
}

Vec2 ScrollView::_clamped(Vec2 offset) const
{
    return glm::clamp(offset, Vec2(0), largest_offset());
}

/// After an addition, the range is only known once the content has been placed. Until then, the offset may exceed it.
Vec2 ScrollView::_allowed(Vec2 offset) const
{
    return needs_layout() ? glm::max(offset, Vec2(0)) : _clamped(offset);
}

void ScrollView::set_offset(Vec2 offset)
{
    offset = _allowed(offset);
    // Must come before `_offset` changes. Scrolling up by 100 from the end makes the distance 100,
    // so growth that arrives before the next layout no longer pulls the view down.
    _distance_to_end -= offset.y - _offset.y;
    if (std::exchange(_offset, offset) == offset)
        return;
    if (needs_layout()) {
        content_changed();
        return;
    }
    _place_content();
    if (_shows_bar)
        queue_redraw();
    _announced_offset = _offset;
    scrolled.emit();
}

void ScrollView::follow_growth(float grown)
{
    if (grown == 0)
        return;
    // `_distance_to_end` stays as it is, because the offset and the end move together: 300 of 500
    // becomes 380 of 580 after a growth of 80, and 200 remain.
    _offset.y += grown;
    content_changed();
}

Vec2 ScrollView::place_in_content(const Control& control) const
{
    Vec2 place(0);
    for (const Node* node = &control; node && node != this; node = node->parent())
        if (const auto* above = dynamic_cast<const Control*>(node))
            place += above->position();
    // The positions date from the last placement. `_offset` may already be ahead of it while a
    // layout is pending, so the placed offset is the one that cancels out.
    return place + _placed_offset;
}

void ScrollView::reveal(const Control& control, float margin)
{
    if (is_in_tree() && needs_layout())
        interface().lay_out(); // new content has no position yet
    const Vec2 from = place_in_content(control) - margin;
    const Vec2 to = from + control.size() + 2 * margin;
    // Moves no further than necessary: with a page of 100 at offset 0, a control from 150 to 190
    // gives offset 90. For a control larger than the page, the outer min wins and its beginning is
    // shown.
    set_offset(glm::min(glm::max(_offset, to - page()), from));
}

void ScrollView::stop()
{
    _speed = _wheel_left = Vec2(0);
    set_process(false);
}

// Input ---------------------------------------------------------------------------------------------------------------

bool ScrollView::pointer_event(const InputEvent& event)
{
    if (event.kind == InputEvent::Kind::PRESS) {
        stop();
        return largest_offset() != Vec2(0);
    }
    if (event.kind != InputEvent::Kind::WHEEL)
        return false;
    Vec2 distance = event.relative * -WHEEL_STEP;
    // An ordinary wheel turns in one direction only. In horizontal views, or with Shift, it scrolls sideways.
    if (distance.x == 0 && (_axes == HORIZONTAL || event.shift))
        std::swap(distance.x, distance.y);
    // Distance still to be scrolled counts too: with 30 units to the end and 90 pending, another
    // notch changes nothing and is left for others to handle.
    if (_clamped(_offset + _wheel_left + distance) == _clamped(_offset + _wheel_left))
        return false;
    _speed = Vec2(0);
    _wheel_left += distance;
    set_process(true);
    return true;
}

bool ScrollView::_can_drag(Vec2 movement) const
{
    const Vec2 range = largest_offset();
    return std::abs(movement.x) > std::abs(movement.y) ? range.x > 0 : range.y > 0;
}

void ScrollView::_record_drag()
{
    constexpr std::int64_t REMEMBERED = 100'000; // microseconds
    const std::int64_t now = tree().clock().microseconds();
    std::erase_if(_trail, [&](const auto& sample) { return sample.first < now - REMEMBERED; });
    _trail.emplace_back(now, _dragged);
}

void ScrollView::_begin_drag()
{
    stop();
    _trail.clear();
    _record_drag();
}

/// Moves the view as far as the range allows and returns by how much.
Vec2 ScrollView::_move_by(Vec2 by)
{
    // Calculated before set_offset(), whose `scrolled` signal may run any handler; the result is a
    // local value.
    const Vec2 moved = _allowed(_offset + by) - _offset;
    set_offset(_offset + moved);
    return moved;
}

void ScrollView::_drag(Vec2 movement)
{
    const Weak<ScrollView> self(this);
    _dragged += _move_by(-movement);
    if (self && is_in_tree())
        _record_drag();
}

void ScrollView::_end_drag()
{
    constexpr float SLOWEST_THROW = 60; // units per second; a slower drag doesn't glide on
    // Recording once more drops old samples. After a finger has rested for longer than the
    // remembered time, a single sample remains, `seconds` is 0 and the speed stays at the 0 that
    // stop() set in _begin_drag().
    _record_drag();
    const float seconds = float(_trail.back().first - _trail.front().first) / 1e6f;
    if (seconds > 0)
        _speed = (_dragged - _trail.front().second) / seconds;
    if (glm::dot(_speed, _speed) < SLOWEST_THROW * SLOWEST_THROW)
        _speed = Vec2(0);
    set_process(_speed != Vec2(0));
}

void ScrollView::process(double seconds)
{
    // Takes a share of the remaining distance, so the movement slows down towards its target.
    const Vec2 by_wheel = _wheel_left * approach(16, seconds);
    _wheel_left -= by_wheel;
    const Weak<ScrollView> self(this);
    const Vec2 moved = _move_by(by_wheel + _speed * float(seconds));
    if (!self)
        return;
    // Exponential decay doesn't depend on the frame rate: after one second, about 7 % of the speed
    // is left.
    _speed *= float(std::exp(-seconds * 2.6));
    const bool is_slow = glm::dot(_speed, _speed) < 8 * 8 && glm::dot(_wheel_left, _wheel_left) < 0.25f;
    // At the edge of the range nothing moves any more, so the glide ends there whatever its speed.
    if (is_slow || moved == Vec2(0))
        stop();
}

void ScrollView::draw_over(Canvas& canvas)
{
    const Vec2 range = largest_offset();
    if (!_shows_bar || range.x + range.y < 0.5f) // sizes may be off by rounding
        return;
    const float width = bar_width();
    const Color color = theme_color("bar");
    const auto bar = [&](float length, float content, float offset, float most) {
        // A view of 200 on a content of 1000 gets a bar 40 long; at offset 400 of 800 it starts at
        // 80. The minimum keeps it visible for very long content, and using `length - part` still
        // lets it end exactly at the edge.
        const float part = std::max(24.0f, length * length / content);
        return std::pair((length - part) * offset / most, part);
    };
    if (range.y > 0) {
        const auto [at, length] = bar(size().y, _content_size.y, _offset.y, range.y);
        canvas.rounded({{size().x - width, at}, {width, length}}, width / 2, color);
    }
    if (range.x > 0) {
        const auto [at, length] = bar(size().x, _content_size.x, _offset.x, range.x);
        canvas.rounded({{at, size().y - width}, {length, width}}, width / 2, color);
    }
}
