#pragma once
#include "engine/ui/draw/style_box.h"
#include "engine/ui/text/text_layout.h"
#include <span>

class Texture;
class Shader;
class Drawing;

struct CanvasVertex {
    Vec2 position{0};
    Vec2 uv{0};
    Color color;
};

/// Draws the content of a control, in the control's own coordinates. Everything is antialiased. What is drawn is
/// recorded once and used again while the control only moves, turns or fades.
class Canvas {
public:
    explicit Canvas(Drawing& drawing) : _drawing(drawing) { }

    // Surfaces
    void rect(const Rect& rect, Color color);
    void rounded(const Rect& rect, float radius, Color color);
    /// A border inside the rectangle.
    void rounded_outline(const Rect& rect, float radius, float width, Color color);
    void box(const StyleBox& style, const Rect& rect);

    // Lines and shapes. Lines have flat ends; add discs for round ones.
    void line(Vec2 from, Vec2 to, float width, Color color);
    void polyline(std::span<const Vec2> points, float width, Color color, bool closed = false);
    /// The gaps are as long as the dashes, which are adjusted so that the line also ends with one.
    void dashed_line(Vec2 from, Vec2 to, float width, float dash, Color color);
    /// The dashes continue around the corners.
    void dashed_polyline(
        std::span<const Vec2> points, float width, float dash, float gap, Color color, bool closed = false);
    void disc(Vec2 center, float radius, Color color);
    void ring(Vec2 center, float radius, float width, Color color);
    /// Angles in radians, clockwise from the right.
    void arc(Vec2 center, float radius, float from, float to, float width, Color color);
    /// Any simple polygon, also a concave one, with holes.
    void polygon(std::span<const Vec2> points, Color color, std::span<const std::vector<Vec2>> holes = {});
    void triangles(std::span<const CanvasVertex> vertices, std::span<const std::uint16_t> indices,
        std::shared_ptr<Texture> texture = nullptr);

    // Pictures. `source` is in pixels; empty: the whole texture.
    void picture(std::shared_ptr<Texture> texture, const Rect& target, Color tint = {}, const Rect& source = {});
    /// Fills a rectangle with a shader from `make_canvas_shader`, using the parameters that are set on the shader now.
    void shaded(std::shared_ptr<Shader> shader, const Rect& target, std::shared_ptr<Texture> texture = nullptr);

    // Text. An outline is centred on the edge of the letters, which cover its inner half.
    void text(std::string_view text, Vec2 baseline, const Font& font, float size, Color color, float outline = 0,
        Color outline_color = {0, 0, 0, 1});
    /// `origin` is the upper left corner of the first line.
    void layout(
        const TextLayout& layout, Vec2 origin, Color color, float outline = 0, Color outline_color = {0, 0, 0, 1});

    /// Fills letters with a shader that defines FILLS_LETTERS. Its `uv` covers the whole layout.
    void shaded_layout(std::shared_ptr<Shader> shader, const TextLayout& layout, Vec2 origin);

    // Applied to everything that is drawn until `pop`
    void push(const Transform2D& transform);
    void push_clip(const Rect& rect);
    /// Adds light to what lies beneath instead of covering it.
    void push_shine();
    void pop();

private:
    Drawing& _drawing;
    std::vector<Transform2D> _places{Transform2D{}}; ///< used to calculate the bounds of the drawing
};

/// Creates a shader that fills a rectangle or letters. `fragment` defines `vec4 paint()`, which returns the colour at
/// `uv`, from (0, 0) to (1, 1) over the rectangle. It may use `size`, the rectangle's size in units, and `picture`, the
/// texture that is passed with it. The vertex stage, tint, opacity and clips are added.
std::shared_ptr<Shader> make_canvas_shader(std::string name, std::string_view fragment);
