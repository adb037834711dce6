#pragma once
#include "engine/gpu/texture.h"
#include "engine/ui/control.h"

/// Shows a wide picture in an area of another shape: it fills the area if most of it stays visible; otherwise, all of
/// it is shown.
class BannerPicture : public Control {
public:
    static constexpr float COVER_MIN_VISIBLE_FRACTION = 0.62f;

    /// `rounding` is the radius of the upper corners. With a backdrop, a blurred copy of the picture fills the rest of
    /// the area.
    explicit BannerPicture(float rounding = 0, bool has_backdrop = false);
    void set_texture(std::shared_ptr<Texture> texture);
    const std::shared_ptr<Texture>& texture() const { return _texture; }
    /// Returns how much of the picture would be visible if it filled the place, from 0 to 1.
    static float visible_fraction(Vec2 picture, Vec2 place);

protected:
    void draw(Canvas& canvas) override;

private:
    std::shared_ptr<Texture> _texture;
    float _rounding;
    bool _has_backdrop;
};
