#pragma once
#include "engine/ui/draw/canvas.h"

/// A sign of one colour, given by the outlines of its shapes on a field of 24 × 24: "M x y", "L x y", "C x y x y x y",
/// "Z", and "O x y r" for a disc. A shape that lies within the previous one is a hole in it.
class Outline {
public:
    explicit Outline(std::string_view path);
    void draw(Canvas& canvas, const Rect& rect, Color color) const;

private:
    struct Shape {
        std::vector<Vec2> edge;
        std::vector<std::vector<Vec2>> holes;
    };
    std::vector<Shape> _shapes;
};
