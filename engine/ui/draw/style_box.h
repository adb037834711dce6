#pragma once
#include "engine/base/geometry.h"
#include <array>
#include <functional>
#include <memory>

class Canvas;
class Texture;

/// One value for each side of a rectangle.
struct Sides {
    float left = 0, top = 0, right = 0, bottom = 0;
    static Sides all(float width) { return {width, width, width, width}; }
    static Sides both(float horizontal, float vertical) { return {horizontal, vertical, horizontal, vertical}; }
    Vec2 total() const { return {left + right, top + bottom}; }
    bool operator==(const Sides&) const = default;
};

/// How a surface looks: fill, border, corners and shadow. Drawn by `Canvas::box`, possibly beyond the given rectangle.
struct StyleBox {
    Color fill{0, 0, 0, 0};
    Color fill_below{0, 0, 0, 0}; ///< with `has_gradient`: the colour at the lower edge
    bool has_gradient = false;
    Sides border;
    Color border_color{0, 0, 0, 0};
    std::array<float, 4> radii{}; ///< upper left, upper right, lower right, lower left; 999: as round as possible
    float shadow_size = 0; ///< how far it fades; 0 with an offset gives a hard edge
    Vec2 shadow_offset{0};
    Color shadow_color{0, 0, 0, 0};
    Sides margin; ///< between the edge and the content
    Sides expand; ///< how far the box extends beyond the given rectangle
    std::shared_ptr<Texture> texture; ///< stretched over the fill
    std::function<void(Canvas&, const Rect&)> paint; ///< if set, draws the box instead of all the above

    StyleBox& round(float radius)
    {
        radii.fill(radius);
        return *this;
    }
    static StyleBox flat(Color fill, float radius = 0)
    {
        StyleBox box;
        box.fill = fill;
        box.radii.fill(radius);
        return box;
    }
};
