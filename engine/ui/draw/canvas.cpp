/*
 * Records drawing calls as steps, each with a kind and an index into the Drawing's vector of that
 * kind. Most shapes start as a Quad from _quad, get their own border, texture or direction, and
 * end in _add, which also extends the bounds. An item's step must be added before the item itself,
 * because the vector's current size serves as its index. Transforms, clips and shines are steps
 * too, and each of them puts an entry on _places, so that a single pop can end whichever came
 * last.
 */
#include "engine/ui/draw/canvas.h"
#include "engine/gpu/texture.h"
#include "engine/ui/draw/drawing.h"
#include "engine/ui/draw/paint_shaders.h"
#include "engine/ui/text/placed_text.h"

using Kind = Drawing::Kind;

void Drawing::clear()
{
    // Keeps the memory, since the next recording is mostly as long as the last one.
    steps.clear();
    quads.clear();
    texts.clear();
    corners.clear();
    indices.clear();
    meshes.clear();
    shaded.clear();
    transforms.clear();
    clips.clear();
    // The vector keeps its own memory, but its shares in the textures are released.
    textures.clear();
    _bounds = {};
}

void Drawing::add(Kind kind, std::size_t index, const Transform2D& place, const Rect& covered)
{
    // Transforms, clips and shines append steps without touching the bounds, so these can still be
    // empty when steps exist. The area then replaces them instead of being merged.
    const bool is_first = steps.empty() || _bounds.is_empty();
    steps.push_back({kind, std::uint32_t(index)});
    const Vec2 half = covered.size * 0.5f;
    // Half the size of the upright box around the transformed rectangle. A 10 by 4 rectangle after
    // a quarter turn, with right (0, 1) and down (-1, 0), gives (0, 1) * 5 + (1, 0) * 2 = (2, 5),
    // so the area is 4 by 10.
    const Vec2 reach = glm::abs(place.right) * half.x + glm::abs(place.down) * half.y;
    const Rect area{place * covered.center() - reach, reach * 2.f};
    _bounds = is_first ? area : _bounds.merged(area);
}

int Drawing::number_of(std::shared_ptr<Texture> texture)
{
    if (!texture)
        return -1;
    // Only the last texture is compared, which is enough for runs of the same one. The sequence A,
    // A, B, A yields 0, 0, 1, 2.
    if (textures.empty() || textures.back() != texture)
        textures.push_back(std::move(texture));
    return int(textures.size()) - 1;
}

// ---------------------------------------------------------------------------------------------------------------------

/// No border: the inner rectangle extends beyond the outer one, so that only the outer edge is antialiased.
static constexpr Sides NO_BORDER{-1, -1, -1, -1};

static Drawing::Quad _quad(const Rect& rect, Color fill, float radius = 0)
{
    Drawing::Quad quad;
    quad.center = rect.center();
    quad.half = rect.size * 0.5f;
    quad.top = quad.bottom = fill;
    quad.radii.fill(radius);
    quad.border = NO_BORDER;
    quad.fits_pixels = true;
    return quad;
}

static void _add(Drawing& drawing, const Transform2D& place, const Drawing::Quad& quad)
{
    if (quad.half.x <= 0 || quad.half.y <= 0)
        return;
    // The bounds leave room for the fade and one more unit for the soft edge. They don't alter the
    // quad itself.
    const float reach = quad.fade + 1;
    const Vec2 across{-quad.along.y, quad.along.x};
    const Vec2 half = glm::abs(quad.along) * (quad.half.x + reach) + glm::abs(across) * (quad.half.y + reach);
    drawing.add(Kind::QUAD, drawing.quads.size(), place, {quad.center - half, half * 2.f});
    drawing.quads.push_back(quad);
}

void Canvas::rect(const Rect& rect, Color color)
{
    _add(_drawing, _places.back(), _quad(rect, color));
}

void Canvas::rounded(const Rect& rect, float radius, Color color)
{
    _add(_drawing, _places.back(), _quad(rect, color, radius));
}

void Canvas::rounded_outline(const Rect& rect, float radius, float width, Color color)
{
    // The inner rectangle has alpha 0, so only the border between it and the outer one shows.
    Drawing::Quad quad = _quad(rect, color.with_alpha(0), radius);
    quad.border = Sides::all(width);
    quad.border_color = color;
    _add(_drawing, _places.back(), quad);
}

void Canvas::disc(Vec2 center, float radius, Color color)
{
    Drawing::Quad quad = _quad({center - radius, Vec2(radius * 2)}, color, radius);
    // Rounding the edges to whole pixels would shift the disc and change its size.
    quad.fits_pixels = false;
    _add(_drawing, _places.back(), quad);
}

void Canvas::ring(Vec2 center, float radius, float width, Color color)
{
    // The radius runs along the middle of the stroke: with radius 10 and width 4 the quad reaches
    // to 12 and its border goes inwards to 8.
    const float outer = radius + width / 2;
    Drawing::Quad quad = _quad({center - outer, Vec2(outer * 2)}, color.with_alpha(0), outer);
    quad.border = Sides::all(width);
    quad.border_color = color;
    quad.fits_pixels = false;
    _add(_drawing, _places.back(), quad);
}

void Canvas::line(Vec2 from, Vec2 to, float width, Color color)
{
    const float length = glm::distance(from, to);
    // Without a length there is no direction, and the division below would be by zero.
    if (length <= 0)
        return;
    Drawing::Quad quad = _quad({}, color);
    quad.center = (from + to) * 0.5f;
    quad.half = Vec2(length, width) * 0.5f;
    quad.along = (to - from) / length;
    // A line from (5, 0) to (5, 10) of width 2 has half (5, 1) along (0, 1). It is stored as half
    // (1, 5) along (1, 0), which covers the same area.
    if (quad.along.x == 0) { // upright lines are aligned to pixels, as boxes are
        quad.half = {quad.half.y, quad.half.x};
        quad.along = {1, 0};
    } else if (quad.along.y == 0)
        quad.along = {1, 0};
    _add(_drawing, _places.back(), quad);
}

void Canvas::dashed_line(Vec2 from, Vec2 to, float width, float dash, Color color)
{
    const float length = glm::distance(from, to);
    if (dash <= 0)
        return line(from, to, width, color);
    // Whole dashes only, so that the line ends with a dash as it begins.
    const int count = std::max(1, int(std::round((length / dash + 1) / 2)));
    // The dashes and the gaps between them make 2 * count - 1 equal parts. A length of 100 with
    // dash 10 gives round(5.5) = 6 dashes and 11 parts of about 9.1 each. If the dash is much
    // longer than the line, one dash covers all of it.
    const Vec2 step = (to - from) / float(2 * count - 1);
    for (int i = 0; i < count; i++)
        line(from + step * float(2 * i), from + step * float(2 * i + 1), width, color);
}

// ---------------------------------------------------------------------------------------------------------------------

static bool _is_opaque(const StyleBox& style)
{
    // A box with a texture counts as not opaque, whatever its fill.
    return style.fill.a >= 1 && (!style.has_gradient || style.fill_below.a >= 1) && !style.texture;
}

/// A shadow must not show through its box. So it has a hole beneath a box that isn't opaque.
static Drawing::Quad _shadow(const StyleBox& style, const Rect& rect)
{
    const Vec2 offset = style.shadow_offset;
    Drawing::Quad shadow = _quad({rect.position + offset, rect.size}, style.shadow_color.with_alpha(0));
    shadow.radii = style.radii;
    shadow.border_color = style.shadow_color;
    shadow.fade = style.shadow_size;
    shadow.has_exact_border = true;
    if (_is_opaque(style)) {
        // This border is wider than the box in both directions, so the inner rectangle vanishes
        // and the shadow has no hole.
        shadow.border = Sides::all(rect.size.x + rect.size.y);
        return shadow;
    }
    // A glow around an empty box has its full strength at the edge, whereas a shadow already fades inside it.
    const float beyond = style.fill.a <= 0 && !style.texture ? style.shadow_size * 0.23f : 0;
    // The edge moves outwards by as much as the fade gets shorter, so the glow ends where it would
    // have ended anyway. A size of 20 gives 4.6 beyond the box and a fade of 15.4.
    shadow.half += beyond;
    shadow.fade -= beyond;
    // These widths put the hole exactly on the box, although the shadow is shifted. With offset
    // (0, 4) and nothing beyond, the top is -4 and the bottom 4: the shadow's upper edge lies 4
    // below the box's, and the hole starts 4 above that edge.
    shadow.border = {beyond - offset.x, beyond - offset.y, beyond + offset.x, beyond + offset.y};
    return shadow;
}

void Canvas::box(const StyleBox& style, const Rect& rect)
{
    // A custom paint function replaces everything below, including the shadow and the expansion,
    // and gets the rectangle as passed.
    if (style.paint)
        return style.paint(*this, rect);
    const Rect outer{rect.position - Vec2(style.expand.left, style.expand.top), rect.size + style.expand.total()};
    if (outer.is_empty())
        return;
    // Recorded before the box, so that it lies beneath it.
    if (style.shadow_color.a > 0 && (style.shadow_size > 0 || style.shadow_offset != Vec2(0)))
        _add(_drawing, _places.back(), _shadow(style, outer));
    const bool has_border = style.border_color.a > 0 && style.border != Sides{};
    // A box may consist of a shadow alone, which has been recorded by now.
    if (style.fill.a <= 0 && !has_border && !style.texture && !(style.has_gradient && style.fill_below.a > 0))
        return;
    Drawing::Quad quad = _quad(outer, style.fill);
    quad.radii = style.radii;
    if (style.has_gradient)
        quad.bottom = style.fill_below;
    if (has_border) {
        // A side without a border gets -1 as in NO_BORDER, so that no soft inner edge appears
        // there.
        const auto side = [](float width) { return width > 0 ? width : -1; };
        quad.border = {
            side(style.border.left), side(style.border.top), side(style.border.right), side(style.border.bottom)};
        quad.border_color = style.border_color;
    }
    if (style.texture) {
        // With a fill of alpha 0 the texture takes the default colour, the same one that `picture`
        // has as its default tint.
        if (style.fill.a <= 0)
            quad.top = quad.bottom = Color{};
        quad.source = {0, 0, 1, 1};
        quad.texture = _drawing.number_of(style.texture);
    }
    _add(_drawing, _places.back(), quad);
}

void Canvas::picture(std::shared_ptr<Texture> texture, const Rect& target, Color tint, const Rect& source)
{
    if (!texture)
        return;
    Drawing::Quad quad = _quad(target, tint);
    // Converts pixels to fractions of the texture: in one that is 64 wide, 16 to 32 becomes 0.25
    // to 0.5. The default source yields 0 to 1.
    const Vec2 from = source.position / texture->size();
    const Vec2 to = source.is_empty() ? Vec2(1) : source.end() / texture->size();
    quad.source = {from, to};
    // The texture may be moved away only here, after its size has been read.
    quad.texture = _drawing.number_of(std::move(texture));
    _add(_drawing, _places.back(), quad);
}

void Canvas::shaded(std::shared_ptr<Shader> shader, const Rect& target, std::shared_ptr<Texture> texture)
{
    if (!shader)
        return;
    _drawing.add(Kind::SHADED, _drawing.shaded.size(), _places.back(), target);
    // Taken before the shader is moved into the list below, because braces are evaluated from left
    // to right.
    const ShaderParameters parameters = shader->parameters();
    _drawing.shaded.push_back({std::move(shader), parameters, target, _drawing.number_of(std::move(texture))});
}

// ---------------------------------------------------------------------------------------------------------------------

void Canvas::text(
    std::string_view text, Vec2 baseline, const Font& font, float size, Color color, float outline, Color outline_color)
{
    const TextLayout line(text, {.font = font, .size = size});
    // `layout` expects the upper left corner, so the ascent is subtracted: baseline 100 with
    // ascent 12 starts at 88.
    layout(line, baseline - Vec2(0, line.ascent()), color, outline, outline_color);
}

static void _add_text(Drawing& drawing, const Transform2D& place, const TextLayout& layout, Drawing::Text text)
{
    if (layout.glyphs()->glyphs.empty())
        return;
    // Letters may extend beyond their line on every side.
    const float overhang = text.outline / 2 + layout.glyphs()->size * 0.5f;
    // For glyphs of size 20 with an outline of 4, the line's rectangle grows by 2 + 10 = 12 on
    // each side.
    drawing.add(Kind::TEXT, drawing.texts.size(), place,
        Rect{text.origin, {layout.glyphs()->right, layout.size().y}}.grown(overhang));
    // Shares the glyphs, so the recorded text doesn't need the layout afterwards, which `text`
    // creates only for its own call.
    text.glyphs = layout.glyphs();
    drawing.texts.push_back(std::move(text));
}

void Canvas::layout(const TextLayout& layout, Vec2 origin, Color color, float outline, Color outline_color)
{
    _add_text(_drawing, _places.back(), layout,
        {.origin = origin, .color = color, .outline = outline, .outline_color = outline_color});
}

void Canvas::shaded_layout(std::shared_ptr<Shader> shader, const TextLayout& layout, Vec2 origin)
{
    if (!shader)
        return;
    const ShaderParameters parameters = shader->parameters();
    _add_text(
        _drawing, _places.back(), layout, {.origin = origin, .shader = std::move(shader), .parameters = parameters});
}

// ---------------------------------------------------------------------------------------------------------------------

void Canvas::push(const Transform2D& transform)
{
    _drawing.steps.push_back({Kind::TRANSFORM, std::uint32_t(_drawing.transforms.size())});
    _drawing.transforms.push_back(transform);
    // The new transform applies first and the earlier ones after it, in the same order as when the
    // drawing is painted.
    _places.push_back(_places.back() * transform);
}

void Canvas::push_clip(const Rect& rect)
{
    _drawing.steps.push_back({Kind::CLIP, std::uint32_t(_drawing.clips.size())});
    _drawing.clips.push_back(rect);
    // The place is repeated only to give `pop` an entry to remove. The clip doesn't narrow the
    // bounds, which may thus be larger than what is visible.
    _places.push_back(_places.back());
}

void Canvas::push_shine()
{
    _drawing.steps.push_back({Kind::SHINE, 0});
    _places.push_back(_places.back());
}

void Canvas::pop()
{
    // The first entry is the canvas's own and stays. A surplus `pop` records nothing, so the
    // painter never removes more states than the steps have added.
    if (_places.size() == 1)
        return;
    _drawing.steps.push_back({Kind::POP, 0});
    _places.pop_back();
}

std::shared_ptr<Shader> make_canvas_shader(std::string name, std::string_view fragment)
{
    // The order matters, since a shader must declare names before it uses them: the fragment can
    // use what the head declares, and the tail what the fragment defines.
    return std::make_shared<Shader>(std::move(name), paint_shaders::CANVAS_VERTEX,
        std::string(paint_shaders::CANVAS_HEAD).append(fragment).append(paint_shaders::CANVAS_TAIL));
}
