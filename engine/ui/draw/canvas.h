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

/// What a control draws with, in its own coordinates. Everything is antialiased; what is drawn is recorded once and
/// shown again as often as the control only moves, turns or fades.
class Canvas {
public:
    explicit Canvas(Drawing& drawing) : _drawing(drawing) { }

    // Surfaces
    void rect(const Rect& rect, Color color);
    void rounded(const Rect& rect, float radius, Color color);
    /// A border within the rectangle.
    void rounded_outline(const Rect& rect, float radius, float width, Color color);
    void box(const StyleBox& style, const Rect& rect);

    // Lines and shapes. Lines end flat; where round ends are wanted, discs make them.
    void line(Vec2 from, Vec2 to, float width, Color color);
    void polyline(std::span<const Vec2> points, float width, Color color, bool closed = false);
    void dashed_line(Vec2 from, Vec2 to, float width, float dash, Color color);
    /// The dashes run on round the corners.
    void dashed_polyline(
        std::span<const Vec2> points, float width, float dash, float gap, Color color, bool closed = false);
    void disc(Vec2 center, float radius, Color color);
    void ring(Vec2 center, float radius, float width, Color color);
    /// Angles in radians, clockwise from the right.
    void arc(Vec2 center, float radius, float from, float to, float width, Color color);
    /// Any simple polygon, hollows included, with holes in it.
    void polygon(std::span<const Vec2> points, Color color, std::span<const std::vector<Vec2>> holes = {});
    void triangles(std::span<const CanvasVertex> vertices, std::span<const std::uint16_t> indices,
        std::shared_ptr<Texture> texture = nullptr);

    // Pictures; `source` in pixels, all of it when empty
    void picture(std::shared_ptr<Texture> texture, const Rect& target, Color tint = {}, const Rect& source = {});
    /// A rectangle filled by a shader from `make_canvas_shader`, which keeps the parameters set on it at that moment.
    void shaded(std::shared_ptr<Shader> shader, const Rect& target, std::shared_ptr<Texture> texture = nullptr);

    // Text. An outline is a line of that width along the letters' edge, its inner half under them.
    void text(std::string_view text, Vec2 baseline, const Font& font, float size, Color color, float outline = 0,
        Color outline_color = {0, 0, 0, 1});
    /// `origin` is the upper left corner of the first line.
    void layout(
        const TextLayout& layout, Vec2 origin, Color color, float outline = 0, Color outline_color = {0, 0, 0, 1});

    /// Letters filled by a shader that defines FILLS_LETTERS; its `uv` runs over the whole layout.
    void shaded_layout(std::shared_ptr<Shader> shader, const TextLayout& layout, Vec2 origin);

    // For what follows, until `pop`
    void push(const Transform2D& transform);
    void push_clip(const Rect& rect);
    /// Adds its light to what is there instead of covering it.
    void push_shine();
    void pop();

private:
    Drawing& _drawing;
    std::vector<Transform2D> _places{Transform2D{}}; ///< for the bounds of what is drawn
};

/// A shader that fills a rectangle or letters. `fragment` defines `vec4 paint()`, the colour at `uv`, which runs from
/// (0, 0) to (1, 1) over the rectangle; `size` is that in units, `picture` the texture given with it. The vertex stage,
/// tint, opacity and clips are taken care of.
std::shared_ptr<Shader> make_canvas_shader(std::string name, std::string_view fragment);
