#pragma once
#include "engine/base/geometry.h"
#include <functional>
#include <memory>
#include <string>

class Canvas;
class Texture;

/// A small picture: a texture, or a function that draws it in a given colour.
struct Icon {
    std::shared_ptr<Texture> texture;
    std::function<void(Canvas&, const Rect&, Color)> paint;
    Vec2 size{24};
    std::string name; ///< the name from which it was created

    explicit operator bool() const { return texture || paint; }
    void draw(Canvas& canvas, const Rect& rect, Color color) const;
};
