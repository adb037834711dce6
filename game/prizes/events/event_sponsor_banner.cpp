/*
 * Shows a picture, slides to another one and reports taps and swipes, while the owner decides
 * which picture comes next. `_picture` is the current one and `_incoming` its neighbour; both are
 * placed from a single `_offset`, which is 0 at rest and a full width once the neighbour has taken
 * over. A drag changes that offset directly. On release, `swiped` lets the owner call `slide_to`,
 * which carries on from where the finger left off, and `_end_slide` makes the neighbour the
 * current picture.
 */
#include "game/prizes/events/event_sponsor_banner.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/theme/ink.h"
#include "game/interface/widgets/motion/motion.h"

EventSponsorBanner::EventSponsorBanner()
{
    set_clip(true);
    for (BannerPicture* picture : {&_picture, &_incoming})
        picture->place(anchors::FULL);
    _incoming.hide();
    StyleBox ground = StyleBox::flat({0, 0, 0, 0.62f}, 12);
    ground.margin = {10, 3, 10, 4};
    _click_hint.override_theme("panel", ground);
    _click_hint.place(anchors::BOTTOM_RIGHT, Sides::all(-8));
    _click_hint.set_grow(Grow::START, Grow::START);
    _click_hint.set_pointer_mode(PointerMode::IGNORE);
    _click_hint.add<Label>("En savoir plus  ›", "Caption").override_theme("text", ink::WHITE);
    _click_hint.hide();
    _refresh_pointer_mode();
}

// ---------------------------------------------------------------------------------------------------------------------
// Pictures

void EventSponsorBanner::present(Image picture, Color ground)
{
    // Stopped first, so that a slide in progress can't go on moving the new picture.
    _sliding.kill();
    _is_pressed = _is_dragging = false;
    _ground = ground;
    _picture.set_texture(std::move(picture));
    _incoming.set_texture(nullptr);
    _place(0);
    queue_redraw();
}

void EventSponsorBanner::slide_to(Image picture, Color ground, int direction)
{
    // Without two pictures or a visible area there is nothing to slide. The check of the width
    // also protects the division below.
    if (!picture || !_picture.texture() || !is_shown() || size().x <= 0)
        return present(std::move(picture), ground);
    _is_pressed = false; // the press was meant for the former picture
    // True if a drag has already brought in this very picture; the slide then continues from the
    // current offset instead of jumping back to 0. Has to be determined before the lines below
    // change the slide and the texture.
    const bool is_pulled_in = _incoming.is_visible() && _incoming.texture() == picture && !_sliding.is_running();
    _sliding.finish_now();
    _ground = ground;
    _side = direction < 0 ? -1 : 1;
    _incoming.set_texture(std::move(picture));
    if (!is_pulled_in)
        _place(0);
    const float remaining = size().x - std::abs(_offset);
    // The time shrinks with the distance left. In a banner 400 wide that was dragged to -100, 300
    // remain, so the slide to -400 takes three quarters of `SLIDE_SECONDS`, but at least
    // `SLIDE_MIN_SECONDS`.
    _slide(-float(_side) * size().x, std::max(SLIDE_MIN_SECONDS, SLIDE_SECONDS * remaining / size().x));
    if (_is_clickable)
        _pulse_hint();
    queue_redraw();
}

/// Moves the picture into its place, or out of it, which brings in the other picture.
void EventSponsorBanner::_slide(float target, double seconds)
{
    _sliding = tween(*this)
                   .value(_offset, target, [this](double distance) { _place(float(distance)); })
                   .over(Motion::dur(seconds))
                   .curve(CUBIC_OUT);
    _sliding.finished().connect_once(this, [this] { _end_slide(); });
}

void EventSponsorBanner::_end_slide()
{
    // An offset of 0 means that the picture slid back, so the current one stays.
    if (_offset != 0)
        _picture.set_texture(_incoming.texture());
    _incoming.set_texture(nullptr);
    _place(0);
}

/// Moves both pictures together, side by side.
void EventSponsorBanner::_place(float distance)
{
    _offset = distance;
    _picture.set_visual_offset({distance, 0});
    // The neighbour is one width away on its side: with a width of 400, `_side` 1 and a distance
    // of -100, it is at 300, and reaches 0 at -400.
    _incoming.set_visual_offset({distance + float(_side) * size().x, 0});
    _incoming.set_visible(_incoming.texture() && distance != 0);
}

void EventSponsorBanner::set_clickable(bool clickable)
{
    const bool was_clickable = std::exchange(_is_clickable, clickable);
    _click_hint.set_visible(clickable);
    set_pointer_shape(clickable ? PointerShape::HAND : PointerShape::ARROW);
    _refresh_pointer_mode();
    if (clickable && !was_clickable)
        _pulse_hint();
}

void EventSponsorBanner::_pulse_hint()
{
    if (!is_shown() || !Motion::loops())
        return;
    _pulse.kill();
    // The stopped pulse may have left the hint at another size.
    _click_hint.set_scale(1);
    _pulse = tween(_click_hint)
                 .scale(HINT_PULSE_SCALE)
                 .over(0.4 * HINT_PULSE_SECONDS)
                 .curve(BACK_OUT)
                 .then()
                 .scale(1)
                 .over(0.6 * HINT_PULSE_SECONDS)
                 .curve(ELASTIC_OUT);
}

void EventSponsorBanner::set_pager(int count, int index)
{
    _count = count;
    _index = index;
    _refresh_pointer_mode();
    queue_redraw();
}

void EventSponsorBanner::set_neighbors(Image previous, Image next)
{
    _previous = std::move(previous);
    _next = std::move(next);
}

/// The ground is a little lower than the picture. Otherwise, it would shine through at the edges if the picture lies
/// between two pixels.
void EventSponsorBanner::draw(Canvas& canvas)
{
    canvas.rect({{0, 1}, size() - Vec2(0, 2)}, _ground);
}

void EventSponsorBanner::draw_over(Canvas& canvas)
{
    constexpr float DOT_RADIUS = 3.5f, DOT_SPACING = 14, DOT_BOTTOM_MARGIN = 10;
    for (int page = 0; _count > 1 && page < _count; page++) {
        // Centres the row of dots: three pages in a width of 400 give 186, 200 and 214. With one
        // page or none, the loop draws nothing.
        const Vec2 center{
            size().x / 2 + (float(page) - float(_count - 1) / 2) * DOT_SPACING, size().y - DOT_BOTTOM_MARGIN};
        canvas.disc(center, DOT_RADIUS + 1, {0, 0, 0, 0.35f});
        canvas.disc(center, DOT_RADIUS, ink::WHITE.with_alpha(page == _index ? 1 : 0.45f));
    }
}

// ---------------------------------------------------------------------------------------------------------------------
// Touches

void EventSponsorBanner::_refresh_pointer_mode()
{
    set_pointer_mode(_is_clickable || _count > 1 ? PointerMode::PASS : PointerMode::IGNORE);
}

bool EventSponsorBanner::pointer_event(const InputEvent& event)
{
    const Vec2 distance = event.position - _pressed_at;
    if (event.is_tap_down()) {
        // A touch during a slide completes it, so that a drag starts from a picture at rest.
        _sliding.finish_now();
        _is_pressed = true;
        _is_dragging = false;
        _pressed_at = event.position;
        return true;
    }
    if (!_is_pressed)
        return false;
    if (event.kind == InputEvent::Kind::MOVE && _count > 1) {
        // Vertical movements scroll the page.
        _is_dragging |= std::abs(distance.x) > TAP_MAX_MOVE && std::abs(distance.x) > std::abs(distance.y);
        // Once a movement counts as a drag it remains one until release, even if it turns vertical
        // later.
        if (_is_dragging)
            _drag(distance.x);
        return _is_dragging;
    }
    if (event.kind != InputEvent::Kind::RELEASE)
        return false;
    _is_pressed = false;
    // A cancelled drag counts as a distance of 0, so the picture slides back. A press that became
    // a drag never reaches the click below.
    if (std::exchange(_is_dragging, false))
        _release(event.is_cancelled ? 0 : distance.x);
    else if (_is_clickable && event.is_tap_up() && !event.is_cancelled
        && std::hypot(distance.x, distance.y) <= TAP_MAX_MOVE)
        clicked.emit();
    return true;
}

void EventSponsorBanner::_drag(float distance)
{
    _side = distance < 0 ? 1 : -1;
    // Moving to the left uncovers the next picture on the right. Without a neighbour, the texture
    // is null: the picture moves alone, and `_release` emits no swipe.
    _incoming.set_texture(distance < 0 ? _next : _previous);
    _place(std::clamp(distance, -size().x, size().x));
}

/// The owner reacts to a swipe by showing the next picture. If it doesn't, the current one slides back.
void EventSponsorBanner::_release(float distance)
{
    const bool is_far_enough = std::abs(distance) >= std::max(SWIPE_MIN_PIXELS, SWIPE_MIN_FRACTION * size().x);
    if (is_far_enough && _incoming.texture())
        swiped.emit(distance < 0 ? 1 : -1);
    // An owner that reacts has called `slide_to` within the signal, so its slide is already
    // running and must not be replaced. A reaction that comes later finds the picture sliding
    // back.
    if (!_sliding.is_running())
        _slide(0, SNAP_BACK_SECONDS);
}
