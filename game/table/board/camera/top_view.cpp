/*
 * Shows the board from above through an orthographic camera. `fit` computes the target framing
 * from the view and its insets, gestures change pan and zoom, and `advance` eases the shown
 * framing and pan towards their targets. `pose` combines the shown values with the zoom, whereas
 * `pose_at_rest` uses the fitted framing alone. A glide and the way back to the middle both write
 * `_pan`, so `drag` cancels both and `recenter` cancels the glide. Until `fit` has run, the
 * framing's size is 0.
 */
#include "game/table/board/camera/top_view.h"
#include "engine/base/curve.h"
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

// Framing -------------------------------------------------------------------------------------------------------------

bool TopView::fit(Vec2 view, const std::optional<Sides>& insets, bool keeps_bands)
{
    const float shorter = shorter_side(view);
    const Framing before = _fitted;
    _view = view;
    _free = free_rect_for(view, insets.value_or(band_insets(view)));
    const float room = std::max(shorter_side(_free.size), LEAST_BOARD_SHARE * shorter);
    const float frame = insets && !keeps_bands ? _tuning.orthographic_frame_scale : 1;
    // The size is what the view's whole shorter side shows, so less room means a larger size: with
    // 600 of 800 units free, the board's extent grows by 800 / 600, and the board then fills just
    // those 600.
    _fitted.size = _tuning.board_extent * frame * _tuning.orthographic_fit_margin * shorter / room;
    // Dice may lie in a gutter, but not under a panel.
    const float gutter = shorter * _tuning.orthographic_min_gutter;
    const Sides panels = insets.value_or(Sides());
    const bool has_dice_below = is_upright(view.x / view.y);
    const float widest_panel =
        has_dice_below ? std::max(panels.top, panels.bottom) : std::max(panels.left, panels.right);
    // A panel that is wider than the gutter covers it, which leaves the dice only the free area.
    // Otherwise the gutters at both ends count as additional room.
    const float gutters = widest_panel > gutter + 1 ? 0 : 2 * gutter;
    const float length =
        std::max(gutters + (has_dice_below ? _free.size.y : _free.size.x), LEAST_BOARD_SHARE * shorter);
    // The larger size wins, so that both the board and the full reach of the dice fit. Free area
    // and gutters together can exceed the view, hence the limit to its longer side.
    _fitted.size = std::max(_fitted.size, 2 * _tuning.dice_reach * shorter / std::min(length, longer_side(view)));
    _fitted.offset = _free.center() - view * 0.5f;
    return _fitted != before;
}

Sides TopView::band_insets(Vec2 view) const
{
    // The share is split between both ends of the shorter side: 0.2 in a view of 1000 by 600 gives
    // 60 each at the top and bottom.
    const float band = std::clamp(_tuning.orthographic_safe_zone, 0.f, 0.45f) * shorter_side(view) / 2;
    return view.x < view.y ? Sides{band, 0, band, 0} : Sides{0, band, 0, band};
}

void TopView::settle()
{
    _shown = _fitted;
}

CameraPose TopView::_pose(Vec3 board, const Framing& framing) const
{
    const float pitch = glm::radians(90 - _tuning.orthographic_tilt_deg);
    const float yaw = glm::radians(_tuning.orthographic_tilt_yaw_deg);
    // World length per unit of the view. At a size of 20 over 800 units it is 0.025, so a board 40
    // units right of the middle needs a shift of -1: the camera moves the opposite way. The view's
    // y points down, which already reverses that axis.
    const float unit = framing.size / shorter_side(_view);
    return {board + orbit_offset(yaw, pitch, _tuning.orthographic_height), board,
        {.is_orthographic = true,
            .size = framing.size,
            .keeps_width = _view.x < _view.y,
            .shift = Vec2(-framing.offset.x, framing.offset.y) * unit}};
}

CameraPose TopView::pose(Vec3 board) const
{
    const float yaw = glm::radians(_tuning.orthographic_tilt_yaw_deg);
    // The picture's axes on the ground, turned with the camera's yaw, so that a pan follows the
    // screen's directions. Zoom scales only the size; `_pose` derives the shift from it, which
    // keeps the board centred in the free area.
    const Vec3 right(std::cos(yaw), 0, -std::sin(yaw)), down(std::sin(yaw), 0, std::cos(yaw));
    return _pose(board + right * _shown_pan.x + down * _shown_pan.y, {_shown.size * _zoom, _shown.offset});
}

CameraPose TopView::pose_at_rest(Vec3 board) const
{
    return _pose(board, _fitted);
}

void TopView::_advance_framing(float seconds)
{
    constexpr float FRAMING_SPEED = 9;
    const float share = approach(FRAMING_SPEED, seconds);
    _shown.size += (_fitted.size - _shown.size) * share;
    _shown.offset += (_fitted.offset - _shown.offset) * share;
    // Snapping to the target makes the exact comparisons in `advance` come out equal, so that it
    // can report rest.
    if (std::abs(_fitted.size - _shown.size) < 0.0005f)
        _shown.size = _fitted.size;
    if (glm::distance(_fitted.offset, _shown.offset) < 0.25f)
        _shown.offset = _fitted.offset;
}

// Gestures ------------------------------------------------------------------------------------------------------------

static Vec2 _limited(Vec2 vector, float longest)
{
    const float length = glm::length(vector);
    return length > longest ? vector * (longest / length) : vector;
}

void TopView::begin_gesture(double now)
{
    _flick.begin(now, _pan);
}

void TopView::drag(Vec2 movement, float unit, double now)
{
    _recenter_time = -1;
    _glide = {};
    _pan = _limited(_pan - movement * unit * _tuning.orthographic_pan_sensitivity, _tuning.orthographic_pan_max);
    _flick.drag(now, _pan);
}

void TopView::pinch(float spread)
{
    // A larger `_zoom` shows more of the world, so spreading the fingers has to reduce it.
    _zoom_by(-spread * _tuning.orthographic_pinch_zoom_sensitivity);
}

void TopView::wheel(float notches)
{
    _zoom_by(-notches * _tuning.orthographic_zoom_step);
}

void TopView::_zoom_by(float wider)
{
    _zoom = std::clamp(_zoom + wider, _tuning.orthographic_zoom_min, _tuning.orthographic_zoom_max);
}

void TopView::end_gesture(double now, bool may_glide)
{
    const Vec2 speed = _flick.release(now);
    if (may_glide && glm::length(speed) >= _tuning.orthographic_pan_glide_min_speed)
        _glide = _limited(speed, _tuning.orthographic_pan_glide_max_speed);
}

bool TopView::catch_glide()
{
    constexpr float ORTHO_PAN_CATCH_SPEED = 0.3f;
    // Stops the glide in either case; the result only tells whether it was still fast.
    return glm::length(std::exchange(_glide, Vec2(0))) >= ORTHO_PAN_CATCH_SPEED;
}

// Movement without a gesture ------------------------------------------------------------------------------------------

void TopView::recenter()
{
    _glide = {};
    // Both pans have to be zero: the shown one may still be on its way after `_pan` has arrived.
    if (_pan == Vec2(0) && _shown_pan == Vec2(0))
        return;
    _recenter_from = _pan;
    _recenter_time = 0;
}

void TopView::reset_adjustments()
{
    _recenter_time = -1;
    _zoom = 1;
    // Setting the shown pan as well makes this a jump, unlike `recenter`.
    _pan = _shown_pan = _glide = {};
    _flick = {};
}

void TopView::_advance_pan(float seconds)
{
    constexpr float ORTHO_PAN_GLIDE_STOP_SPEED = 0.05f;
    if (_recenter_time >= 0) {
        _recenter_time += seconds;
        const float share = std::min(_recenter_time / _tuning.orthographic_pan_recenter_time, 1.f);
        _pan = _recenter_from * float(1 - shape(share, CUBIC_OUT));
        // `std::min` yields exactly 1 at the end, so the comparison holds and `_pan` has had its
        // last step.
        if (share == 1)
            _recenter_time = -1;
    }
    if (_glide != Vec2(0)) {
        const Vec2 pushed = _pan + glide(_glide, _tuning.orthographic_pan_glide_damping, seconds);
        _pan = _limited(pushed, _tuning.orthographic_pan_max);
        // The glide ends at the edge instead of continuing along it.
        if (_pan != pushed || glm::length(_glide) < ORTHO_PAN_GLIDE_STOP_SPEED)
            _glide = {};
    }
    // Follows after both movements above, so that it heads for this step's pan and not the
    // previous one.
    _shown_pan += (_pan - _shown_pan) * approach(_tuning.orthographic_pan_follow_speed, seconds);
    if (glm::distance(_pan, _shown_pan) < 0.001f)
        _shown_pan = _pan;
}

bool TopView::advance(float seconds)
{
    _advance_framing(seconds);
    _advance_pan(seconds);
    // Zoom is missing here because `pose` applies it at once, without easing.
    return _shown != _fitted || _shown_pan != _pan || _glide != Vec2(0) || _recenter_time >= 0;
}
