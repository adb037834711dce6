#pragma once
#include "engine/gpu/texture.h"
#include "engine/ui/control.h"

/// A wide picture in a place of another shape: it fills it where most of it stays in sight, else all of it is shown.
class BannerPicture : public Control {
public:
    static constexpr float COVER_MIN_VISIBLE_FRACTION = 0.62f;

    /// `rounding` of the upper corners, in units. With a backdrop, what the picture leaves free shows it out of focus.
    explicit BannerPicture(float rounding = 0, bool has_backdrop = false);
    void set_texture(std::shared_ptr<Texture> texture);
    const std::shared_ptr<Texture>& texture() const { return _texture; }
    /// How much of the picture a place that it fills would show.
    static float visible_fraction(Vec2 picture, Vec2 place);

protected:
    void draw(Canvas& canvas) override;

private:
    std::shared_ptr<Texture> _texture;
    float _rounding;
    bool _has_backdrop;
};
