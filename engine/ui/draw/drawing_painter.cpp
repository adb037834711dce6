/*
 * Replays the steps of a Drawing into a batch, in the order of recording. A stack of states holds
 * the place, clip and shine: transforms, clips and shines push a changed copy, POP removes it, and
 * whatever draws uses the top one. Quads are converted to pixels and packed into rows, while
 * meshes and shaded rectangles have their corners transformed here. The tint is multiplied in only
 * now, so the recording stays unchanged and can be painted again with another one.
 */
#include "engine/ui/draw/drawing_painter.h"
#include <glm/geometric.hpp>

using Kind = Drawing::Kind;

void DrawingPainter::paint(const Transform2D& to_pixels, Color tint)
{
    // Only the first state is set, so it must be the only one when painting starts. Pushes and
    // pops in the drawing have to balance if the same painter is to paint again.
    _states.front().place = to_pixels;
    _tint = tint;
    for (const auto& step : _drawing.steps)
        _paint(step);
}

void DrawingPainter::_paint(const Drawing::Step& step)
{
    switch (step.kind) {
    case Kind::QUAD:
        return _paint(_drawing.quads[step.index]);
    case Kind::TEXT:
        return _paint(_drawing.texts[step.index]);
    case Kind::MESH:
        return _paint(_drawing.meshes[step.index]);
    case Kind::SHADED:
        return _paint(_drawing.shaded[step.index]);
    case Kind::POP:
        _states.pop_back();
        // The batch holds the current clip itself, so it must be given the former one again.
        return _batch.set_clip(_states.back().clip);
    case Kind::TRANSFORM:
    case Kind::CLIP:
    case Kind::SHINE:
        break;
    }
    State state = _states.back();
    if (step.kind == Kind::TRANSFORM)
        state.place = state.place * _drawing.transforms[step.index];
    else if (step.kind == Kind::CLIP)
        state.clip = state.clip.with(state.place, _drawing.clips[step.index]);
    else
        state.shine = 1;
    _states.push_back(state);
    _batch.set_clip(state.clip);
}

const std::shared_ptr<Texture>& DrawingPainter::_texture(int number) const
{
    // The function returns a reference, so the null texture needs an object that outlives the
    // call.
    static const std::shared_ptr<Texture> none;
    return number < 0 ? none : _drawing.textures[std::size_t(number)];
}

// ---------------------------------------------------------------------------------------------------------------------

// Lengths in eighths of a pixel, as QuadRow stores them

static std::int16_t _signed(float pixels)
{
    // 1.5 pixels become 12. The limits come before the conversion, since a float outside the
    // integer's range has no defined result; they allow about 4095 pixels either way.
    return std::int16_t(std::clamp(pixels * 8, -32767.f, 32767.f));
}

static std::uint16_t _unsigned(float pixels)
{
    return std::uint16_t(std::clamp(pixels * 8, 0.f, 65535.f));
}

Axes::Axes(Vec2 x, Vec2 y) : scale(glm::length(x), glm::length(y))
{
    // A collapsed axis has no direction. `scale` is already set, so callers can tell by it and
    // must check it first.
    if (scale.x <= 0 || scale.y <= 0)
        return;
    this->x = x / scale.x;
    this->y = y / scale.y;
    const Vec2 square_x = glm::round(this->x);
    const Vec2 square_y = glm::round(this->y);
    // Snaps axes that are upright but for rounding errors. Those at 45 degrees, (0.71, 0.71),
    // round to (1, 1), which is about 0.41 away, and so stay as they are.
    is_upright = glm::distance(square_x, this->x) + glm::distance(square_y, this->y) < 1e-4f;
    if (is_upright) {
        this->x = square_x;
        this->y = square_y;
    }
}

std::array<std::int16_t, 4> Axes::packed() const
{
    const auto part = [](float value) { return std::int16_t(std::lround(value * 32767)); };
    return {part(x.x), part(x.y), part(y.x), part(y.y)};
}

/// A border is at least one pixel wide. It is a whole number of pixels wide if its box is aligned to pixels.
static std::int16_t _border(float width, float scale, bool fits_pixels)
{
    // Negative widths keep their size, because a shadow's hole may extend beyond its edge.
    if (width <= 0)
        return _signed(width * scale);
    // A width of 1.5 at scale 1.5 is 2.25 pixels, or 2 if aligned; 0.2 at the same scale becomes 1
    // in both cases.
    return _signed(fits_pixels ? std::max(1.f, std::round(width * scale)) : std::max(1.f, width * scale));
}

void DrawingPainter::_paint(const Drawing::Quad& quad)
{
    const State& state = _states.back();
    const Axes axes(state.place.turned(quad.along), state.place.turned({-quad.along.y, quad.along.x}));
    const Vec2 scale = axes.scale;
    if (scale.x <= 0 || scale.y <= 0)
        return;

    QuadRow row;
    row.center = state.place * quad.center;
    row.axes = axes.packed();
    Vec2 half = quad.half * scale;
    const bool fits = axes.is_upright && quad.fits_pixels;
    if (fits) {
        const Vec2 reach = axes.reach(half);
        const Vec2 from = glm::round(row.center - reach);
        // Edges at 10.2 and 12.7 move to 10 and 13. Those at 10.1 and 10.4 would both become 10,
        // so the far one is kept a pixel away.
        const Vec2 to = glm::max(glm::round(row.center + reach), from + 1.f);
        row.center = (from + to) * 0.5f;
        // Goes back from the screen's axes to the quad's own, which swaps width and height after a
        // quarter turn.
        half = glm::abs(Vec2(glm::dot(axes.x, to - from), glm::dot(axes.y, to - from))) * 0.5f;
    }
    // What is thinner than a pixel is drawn one pixel wide and more transparent instead.
    const Vec2 thinness = glm::min(half * 2.f, Vec2(1));
    const Color tint = _tint.with_alpha(_tint.a * thinness.x * thinness.y);
    half = glm::max(half, Vec2(0.5f));

    // Radii, borders and fades have one scale for both directions, the geometric mean: 2 by 8
    // gives 4.
    const float mean = std::sqrt(scale.x * scale.y);
    const float stretch = axes.stretch();
    row.half = {half.x / stretch, half.y * stretch};
    row.stretch = packed_stretch(stretch);
    row.source = quad.source;
    row.top = packed(quad.top * tint);
    row.bottom = packed(quad.bottom * tint);
    row.border_color = packed(quad.border_color * tint);
    // A radius is limited to the shorter half, so that neighbouring corners can't overlap.
    for (std::size_t i = 0; i < 4; i++)
        row.radii[i] = _unsigned(std::min({quad.radii[i] * mean, row.half.x, row.half.y}));
    const bool fits_border = fits && !quad.has_exact_border;
    row.border = {_border(quad.border.left, mean, fits_border), _border(quad.border.top, mean, fits_border),
        _border(quad.border.right, mean, fits_border), _border(quad.border.bottom, mean, fits_border)};
    row.fade = _unsigned(quad.fade * mean);
    row.has_texture = quad.texture < 0 ? 0 : 65535;
    row.shine = state.shine > 0 ? 65535 : 0;

    // The larger scale is used for the fade and a pixel is added for the soft edge, so that the
    // bounds are rather too large than too small. Quads outside the clip's bounds are left out.
    const Vec2 reach = axes.reach(half) + quad.fade * std::max(scale.x, scale.y) + 1.f;
    const Rect bounds{row.center - reach, reach * 2.f};
    if (!bounds.intersection(state.clip.bounds).is_empty())
        _batch.add(row, bounds, _texture(quad.texture));
}

void DrawingPainter::_paint(const Drawing::Mesh& mesh)
{
    const State& state = _states.back();
    // The determinant is negative if the transform mirrors, hence the absolute value.
    const float scale = std::sqrt(std::abs(state.place.determinant()));
    if (scale <= 0)
        return;
    const auto room = _batch.add_mesh(mesh.corner_count, mesh.index_count, _texture(mesh.texture), state.shine);
    for (std::size_t i = 0; i < mesh.corner_count; i++) {
        // `turned` also scales the push, and the division takes that out again: at scale 3 a push
        // of (1, 0) becomes (3, 0) and then one pixel.
        const auto& corner = _drawing.corners[mesh.first_corner + i];
        room.points[i] = {state.place * corner.position + state.place.turned(corner.push) / scale, corner.uv,
            packed(corner.color * _tint)};
    }
    // Recorded indices count from the mesh's first corner and are shifted to where the batch has
    // placed its points.
    for (std::size_t i = 0; i < mesh.index_count; i++)
        room.indices[i] = room.first_point + _drawing.indices[mesh.first_index + i];
}

void DrawingPainter::_paint(const Drawing::Shaded& shaded)
{
    const State& state = _states.back();
    std::array<ShadedPoint, 4> points;
    for (std::size_t i = 0; i < 4; i++) {
        // The bits of `i` give the corners (0, 0), (1, 0), (0, 1) and (1, 1).
        const Vec2 uv(i & 1, i >> 1);
        points[i] = {state.place * (shaded.target.position + shaded.target.size * uv), uv, {}, packed(_tint)};
    }
    _batch.draw_shaded(
        *shaded.shader, shaded.parameters, points, shaded.target.size, _texture(shaded.texture).get(), nullptr);
}
