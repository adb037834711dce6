#pragma once
#include "engine/base/geometry.h"
#include <functional>
#include <memory>
#include <string>

class Canvas;
class Texture;

/// A small picture that stands for a word: a texture, or drawn by code in the colour that it is given.
struct Icon {
    std::shared_ptr<Texture> texture;
    std::function<void(Canvas&, const Rect&, Color)> paint;
    Vec2 size{24};
    std::string name; ///< what it was made from

    explicit operator bool() const { return texture || paint; }
    void draw(Canvas& canvas, const Rect& rect, Color color) const;
};
