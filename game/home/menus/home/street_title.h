#pragma once
#include "engine/ui/control.h"

/// The game's name, as if painted on a wall: "Tamo" over "LUDO" in the colours of the four seats, and a small "3D".
class StreetTitle : public Control {
public:
    static constexpr float FONT_SIZE = 52, MIN_FONT_SIZE = 30;
    static constexpr float TILT_DEG = -3;
    static constexpr float TAG_SCALE = 0.5f;
    static constexpr std::string_view TOP_WORD = "Tamo", BOTTOM_WORD = "LUDO", TAG = "3D";
    static const std::array<Color, 4> CAMP_COLORS; ///< of the seats

    explicit StreetTitle(float font_size = FONT_SIZE);
    void set_font_size(float font_size);
    float font_size() const { return _font_size; }
    /// Chooses the largest font size that fits into the width, up to `largest`.
    void fit(float most_width, float largest = FONT_SIZE);

    /// Returns the width of the title at that font size, including the outline and the depth.
    static float line_width(float font_size);
    /// Returns the width of the upper word, including the outline.
    static float upper_width(float font_size);
    static float outline_px(float font_size) { return std::max(5.f, font_size * 0.2f); }
    static float depth_px(float font_size) { return std::max(4.f, font_size * 0.18f); }

protected:
    float content_width() const override { return line_width(_font_size); }
    float content_height(float width) const override;
    void draw(Canvas& canvas) override;

private:
    float _font_size;
};
