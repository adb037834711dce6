/*
 * Draws a dark layer with soft-edged holes, using a coarse one-channel mask that the CPU fills and
 * a shader tints. light() stores the areas and _cut() rebuilds the mask from them, as does a
 * resize, so areas set before the control has a size take effect later. _clear() handles every
 * shape alike and gets its form from a depth function that is positive inside.
 */
#include "game/table/arsenal/hud/veil.h"
#include "engine/gpu/texture.h"
#include "engine/ui/draw/canvas.h"
#include <glm/geometric.hpp>

static constexpr float PIXEL = 2; ///< in interface units; a coarse mask is enough, as its edges are soft

Veil::Veil()
{
    place(anchors::FULL);
    set_pointer_mode(PointerMode::IGNORE);
}

void Veil::light(std::vector<Quad> quads, std::vector<Ellipse> ellipses, std::vector<Rect> panels)
{
    // Lets callers repeat the same areas cheaply. Without a mask the cut is still tried, even if
    // the areas are unchanged.
    if (_mask && quads == _quads && ellipses == _ellipses && panels == _panels)
        return;
    _panels = std::move(panels);
    _quads = std::move(quads);
    _ellipses = std::move(ellipses);
    _cut();
}

void Veil::resize()
{
    _cut();
}

void Veil::_clear(const Rect& around, auto depth)
{
    // The range is wider than the area so that the soft edge fits, and its end is exclusive: an
    // area from x = 10 to 30 covers the columns 4 to 16. Clamping the end to at least the start
    // keeps an area off the screen from giving a reversed range.
    const int from_x = std::clamp(int(around.position.x / PIXEL) - 1, 0, _columns);
    const int from_y = std::clamp(int(around.position.y / PIXEL) - 1, 0, _rows);
    const int to_x = std::clamp(int(around.end().x / PIXEL) + 2, from_x, _columns);
    const int to_y = std::clamp(int(around.end().y / PIXEL) + 2, from_y, _rows);
    for (int y = from_y; y < to_y; y++)
        for (int x = from_x; x < to_x; x++) {
            const float inside = depth(Vec2(float(x) + 0.5f, float(y) + 0.5f) * PIXEL) / PIXEL;
            auto& pixel = _darkness[std::size_t(y * _columns + x)];
            // The edge fades over one mask pixel: 255 from half a pixel outside, 127 on the edge,
            // 0 from half a pixel inside. Taking the minimum keeps what an overlapping area has
            // already cleared.
            pixel = std::min(pixel, std::uint8_t(255 * std::clamp(0.5f - inside, 0.f, 1.f)));
        }
}

static Rect _bounds(const Quad& quad)
{
    const Vec2 from = glm::min(glm::min(quad[0], quad[1]), glm::min(quad[2], quad[3]));
    return {from, glm::max(glm::max(quad[0], quad[1]), glm::max(quad[2], quad[3])) - from};
}

/// Returns how far inside the panel's edge the point is; negative outside.
static float _depth(const Rect& panel, Vec2 point)
{
    constexpr float RADIUS = 20;
    // Measures from an inner rectangle that is smaller by the radius on each side. In a panel of
    // 100 by 60, the centre gives (-30, -10) and a depth of 20 + 10 = 30. The sharp corner gives
    // (20, 20) and about -8, so it is cut off.
    const Vec2 beyond = glm::abs(point - panel.center()) - panel.size * 0.5f + RADIUS;
    return RADIUS - glm::length(glm::max(beyond, Vec2(0))) - std::min(std::max(beyond.x, beyond.y), 0.f);
}

/// Returns how far inside the nearest edge the point is; negative outside.
static float _depth(const Quad& quad, Vec2 point)
{
    const Vec2 a = quad[2] - quad[0], b = quad[3] - quad[1];
    const float orientation = a.x * b.y - a.y * b.x < 0 ? -1 : 1; // of the corners
    float least = 1e6f;
    for (std::size_t i = 0; i < 4; i++) {
        const Vec2 edge = quad[(i + 1) % 4] - quad[i], to = point - quad[i];
        // The cross product divided by the edge's length is the distance to that edge's line. The
        // lower limit on the length avoids dividing by zero when two corners coincide.
        least = std::min(least, orientation * (edge.x * to.y - edge.y * to.x) / std::max(glm::length(edge), 1e-3f));
    }
    return least;
}

void Veil::_cut()
{
    const int columns = int(std::ceil(size().x / PIXEL)), rows = int(std::ceil(size().y / PIXEL));
    if (columns <= 0 || rows <= 0)
        return;
    // Must compare with the former size before it is overwritten below. The texture is reused as
    // long as the size stays the same.
    if (!_mask || columns != _columns || rows != _rows)
        _mask = std::make_shared<Texture>(columns, rows, TextureOptions{.format = PixelFormat::R8});
    _columns = columns;
    _rows = rows;
    _darkness.assign(std::size_t(columns) * std::size_t(rows), 255);
    for (const Quad& quad : _quads)
        _clear(_bounds(quad), [&](Vec2 point) { return _depth(quad, point); });
    // Flat ellipses are skipped, as the depth divides by the radii. That depth is exact along the
    // shorter radius only: with radii of 40 and 20, a point 10 units beyond the long end gives -5,
    // so the edge is softer there.
    for (const auto& [center, radii] : _ellipses)
        if (std::min(radii.x, radii.y) > 0)
            _clear({center - radii, radii * 2.f},
                [&](Vec2 point) { return (1 - glm::length((point - center) / radii)) * std::min(radii.x, radii.y); });
    for (const Rect& panel : _panels)
        _clear(panel, [&](Vec2 point) { return _depth(panel, point); });
    _mask->update(_darkness.data(), 0, 0, columns, rows);
    queue_redraw();
}

void Veil::draw(Canvas& canvas)
{
    static const std::shared_ptr<Shader> SHADER = make_canvas_shader("arsenal_spotlight", R"(
        vec4 paint()
        {
            float dark = texture(picture, uv).r * 0.62;
            return vec4(vec3(0.02, 0.035, 0.12) * dark, dark);
        })");
    // Covers whole mask pixels, so it can extend slightly past the control: a width of 1001 is
    // drawn as 1002.
    if (_mask)
        canvas.shaded(SHADER, {{}, Vec2(_columns, _rows) * PIXEL}, _mask);
}
