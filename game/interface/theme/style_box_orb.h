#pragma once
#include "engine/ui/draw/style_box.h"

/// A raised, glossy capsule: a face on a thicker lip, with a bright rim at the top and a soft shadow.
struct StyleBoxOrb {
    Color face_top{1, 1, 1, 0.98f};
    Color face_bottom{0.86f, 0.9f, 0.95f, 0.98f};
    Color lip_color{0.6f, 0.67f, 0.76f, 1};
    float lip_depth = 3; ///< how far the lip stands out below
    float sink = 0; ///< how far the face is pressed down
    Color rim_color{1, 1, 1, 0.95f};
    float rim_width = 2.5f;
    Color outline_color{0.04f, 0.09f, 0.18f, 0.16f};
    Color shadow_color{0.02f, 0.08f, 0.18f, 0.26f};
    Vec2 shadow_offset{0, 3};
    float shadow_blur = 8;

    void draw(Canvas& canvas, const Rect& rect) const;
    /// A box for themes that draws this capsule.
    StyleBox box() const;

    static constexpr int SEGMENTS_PER_CORNER = 16;
    /// The outline of a capsule in `rect`, extended by `grow`. Clockwise, from the top of the upper right arc.
    static std::vector<Vec2> contour(const Rect& rect, float grow);
};
