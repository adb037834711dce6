/*
 * Draws a photo behind a circular opening and lets the player move and zoom it with mouse, wheel
 * or fingers. The photo's place follows from _zoom and _offset alone: _scale() converts photo
 * pixels to view units, _photo_rect() gives the drawn area, and crop_rect() converts the circle
 * back to pixels. Panning and zooming end in _keep_within(), which limits the offset, and then
 * emit `changed`.
 */
#include "game/community/faces/photo_crop_view.h"
#include "engine/gpu/texture.h"
#include "engine/images/edit.h"
#include "engine/scene/tree.h"
#include "engine/ui/draw/canvas.h"
#include "game/interface/theme/tokens.h"
#include <glm/geometric.hpp>

using Kind = InputEvent::Kind;

PhotoCropView::PhotoCropView()
{
    set_pointer_mode(PointerMode::STOP);
}

void PhotoCropView::ready()
{
    // Widgets only receive the events of the first finger.
    tree().input().listen(*this, Input::FIRST, [this](const InputEvent& event) {
        // Further fingers count only while a finger that began on this view is still down. The
        // first finger arrives through pointer_event().
        if (event.finger <= 0 || !is_shown() || _touches.empty())
            return false;
        InputEvent touch = event;
        touch.position = to_interface().inverse() * event.position;
        _touch(touch);
        return true;
    });
}

void PhotoCropView::set_image(std::shared_ptr<const Image> image)
{
    // Zoom and offset start afresh, as their limits depend on the image. Fingers still on the
    // screen are forgotten and have no effect until they touch it again.
    _image = std::move(image);
    _texture = _image ? std::make_shared<Texture>(*_image, TextureOptions{.has_mipmaps = true}) : nullptr;
    _zoom = 1;
    _offset = {};
    _touches.clear();
    _pinch_distance = 0;
    _dragging_mouse = false;
    queue_redraw();
    changed.emit();
}

void PhotoCropView::rotate_quarter()
{
    if (_image)
        set_image(std::make_shared<const Image>(turned(*_image, 1)));
}

// ---------------------------------------------------------------------------------------------------------------------
// Position of the photo

float PhotoCropView::_crop_side() const
{
    // At least 1, so that neither this side nor the scale derived from it is zero in a division.
    return std::max(std::min(size().x, size().y) - 2 * CROP_MARGIN, 1.f);
}

float PhotoCropView::_scale() const
{
    // With a crop side of 300 and a photo of 1200 × 900 pixels, the scale is 1/3 at zoom 1 and 2/3
    // at zoom 2.
    return _image ? _crop_side() / float(std::min(_image->width, _image->height)) * _zoom : 1;
}

Rect PhotoCropView::_photo_rect() const
{
    const Vec2 drawn = Vec2(_image->width, _image->height) * _scale();
    return {size() * 0.5f + _offset - drawn * 0.5f, drawn};
}

float PhotoCropView::max_zoom() const
{
    if (!_image)
        return MIN_ZOOM;
    // Keeps at least 96 source pixels inside the circle where possible: a shorter side of 240
    // allows a zoom of 2.5, one of 900 is capped at 4, and one of 60 stays at 1.
    return std::clamp(float(std::min(_image->width, _image->height)) / MIN_CROP_SOURCE_PX, MIN_ZOOM, MAX_ZOOM_CAP);
}

ProfilePictureCodec::Square PhotoCropView::crop_rect() const
{
    if (!_image)
        return {};
    // For the centred 1200 × 900 photo at scale 2/3 and a crop side of 300, the corner is (375,
    // 225) and the side 450.
    const Vec2 corner = (size() * 0.5f - _crop_side() * 0.5f - _photo_rect().position) / _scale();
    // Rounding must not make the square larger than the photo, or the upper limits below would be
    // negative.
    const int side = std::min(int(std::lround(_crop_side() / _scale())), std::min(_image->width, _image->height));
    return {std::clamp(int(std::lround(corner.x)), 0, _image->width - side),
        std::clamp(int(std::lround(corner.y)), 0, _image->height - side), side};
}

/// The circle always stays inside the photo.
void PhotoCropView::_keep_within()
{
    if (!_image)
        return;
    // A photo drawn at 400 × 300 around a circle 300 wide can move 50 to either side, but not up
    // or down. The lower limit of 0 absorbs rounding errors.
    const Vec2 most = glm::max((_photo_rect().size - _crop_side()) * 0.5f, Vec2(0));
    _offset = glm::clamp(_offset, -most, most);
    queue_redraw();
}

void PhotoCropView::pan(Vec2 by)
{
    if (!_image)
        return;
    _offset += by;
    _keep_within();
    changed.emit();
}

/// Keeps the part of the photo at `point` in place. `point` is relative to the view's centre.
void PhotoCropView::_zoom_about(Vec2 point, float zoom)
{
    const float target = std::clamp(zoom, MIN_ZOOM, max_zoom());
    // Also ends here without an image, as both values are then 1.
    if (std::abs(target - _zoom) < 1e-5f)
        return;
    // The distance from the point to the photo's centre grows with the zoom. From zoom 1 to 2
    // about x = 50, an offset of 0 becomes -50. _keep_within() can still shift the photo
    // afterwards at its edges.
    _offset = point + (_offset - point) * target / _zoom;
    _zoom = target;
    _keep_within();
    changed.emit();
}

void PhotoCropView::resize()
{
    _keep_within();
}

void PhotoCropView::draw(Canvas& canvas)
{
    constexpr Color OVERLAY_COLOR{0, 0, 0, 0.55f}, RING_COLOR{1, 1, 1, 0.9f};
    const Vec2 middle = size() * 0.5f;
    const float radius = _crop_side() / 2, diagonal = glm::length(size());
    canvas.push_clip({{}, size()});
    canvas.rect({{}, size()}, Tokens::color("surface_2"));
    if (_image)
        canvas.picture(_texture, _photo_rect());
    // The ring is as thick as the view's diagonal and begins at the circle's edge, so it darkens
    // everything outside up to the corners; the clip cuts off the rest.
    canvas.ring(middle, radius + diagonal / 2, diagonal, OVERLAY_COLOR);
    canvas.ring(middle, radius, 2, RING_COLOR);
    canvas.pop();
}

// ---------------------------------------------------------------------------------------------------------------------
// Input

bool PhotoCropView::pointer_event(const InputEvent& event)
{
    if (!_image)
        return false;
    const Vec2 from_middle = event.position - size() * 0.5f;
    if (event.kind == Kind::WHEEL)
        _zoom_about(from_middle, _zoom * std::pow(WHEEL_STEP, event.relative.y));
    else if (event.kind == Kind::MAGNIFY)
        _zoom_about(from_middle, _zoom * event.factor);
    else if (event.is_touch())
        _touch(event);
    else if (event.kind == Kind::MOVE) {
        if (_dragging_mouse)
            pan(event.relative);
        return _dragging_mouse;
    } else if (event.button == PointerButton::LEFT)
        _dragging_mouse = event.kind == Kind::PRESS;
    return true;
}

float PhotoCropView::_finger_distance() const
{
    return _touches.size() < 2 ? 0 : glm::distance(_touches[0].second, _touches[1].second);
}

void PhotoCropView::_touch(const InputEvent& event)
{
    const auto touch = std::ranges::find(_touches, event.finger, &std::pair<int, Vec2>::first);
    if (event.kind == Kind::MOVE && touch != _touches.end()) {
        // The movement is computed from stored positions, because the listener in ready() converts
        // just the position to the view's coordinates.
        const Vec2 by = event.position - std::exchange(touch->second, event.position);
        if (_touches.size() == 1)
            return pan(by);
        const float before = std::exchange(_pinch_distance, _finger_distance());
        // Zooms about the midpoint of the first two fingers; a distance growing from 100 to 150
        // multiplies the zoom by 1.5. A third finger changes nothing, as the distance stays the
        // same.
        if (before > 0 && _pinch_distance > 0)
            _zoom_about((_touches[0].second + _touches[1].second - size()) * 0.5f, _zoom * _pinch_distance / before);
        return;
    }
    if (event.kind == Kind::PRESS && touch == _touches.end())
        _touches.emplace_back(event.finger, event.position);
    else if (event.kind == Kind::RELEASE && touch != _touches.end())
        _touches.erase(touch);
    // Measured anew whenever a finger is added or lifted. Otherwise, the next movement would be
    // compared with another pair of fingers and the zoom would jump.
    _pinch_distance = _finger_distance();
}
