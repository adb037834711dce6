#pragma once
#include "engine/ui/control.h"
#include "game/shared/identity/profile_picture_codec.h"
#include <map>

/// Lets the player choose which part of their photo others see: the one inside the circle.
class PhotoCropView : public Control {
public:
    static constexpr float CROP_MARGIN = 12, MIN_ZOOM = 1, MAX_ZOOM_CAP = 4, MIN_CROP_SOURCE_PX = 96, WHEEL_STEP = 1.1f;

    PhotoCropView();

    /// Null removes the image.
    void set_image(std::shared_ptr<const Image> image);
    const std::shared_ptr<const Image>& image() const { return _image; }
    bool has_image() const { return _image != nullptr; }
    /// Turns the photo clockwise. This creates a copy; the original image isn't changed.
    void rotate_quarter();

    /// At 1, the photo's shorter side fills the circle.
    float zoom() const { return _zoom; }
    void set_zoom(float zoom) { _zoom_about({}, zoom); }
    float max_zoom() const;
    void pan(Vec2 by);
    /// Returns the part inside the circle, in the photo's pixels.
    ProfilePictureCodec::Square crop_rect() const;

    Signal<> changed;

protected:
    void ready() override;
    void draw(Canvas& canvas) override;
    void resize() override;
    bool pointer_event(const InputEvent& event) override;

private:
    float _crop_side() const;
    float _scale() const;
    Rect _photo_rect() const;
    void _keep_within();
    void _zoom_about(Vec2 point, float zoom);
    void _touch(const InputEvent& event);
    /// Returns the distance between the first two fingers, or 0 if there are fewer.
    float _finger_distance() const;

    std::shared_ptr<const Image> _image;
    std::shared_ptr<Texture> _texture;
    float _zoom = 1;
    Vec2 _offset{0}; ///< of the photo's centre from that of the view
    std::vector<std::pair<int, Vec2>> _touches; ///< fingers, in the order in which they touched the screen
    float _pinch_distance = 0;
    bool _dragging_mouse = false;
};
