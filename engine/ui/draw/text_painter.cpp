/*
 * Paints laid-out text as quads cut from a shared atlas of rendered glyphs. `_paint` has
 * `_writing` settle the rendered size and the snapping to pixels, then `_find_slots` looks up the
 * atlas slots. The slots and the last scale are kept in `text.found` between paintings, so even a
 * const text carries state. `_paint_glyphs`, or `_paint_letters` if there is a shader, then places
 * each glyph with `_pen_at`, whose whole pixels complete the fraction that `_shift` had rendered
 * into the glyph.
 */
#include "engine/gpu/texture.h"
#include "engine/ui/draw/drawing_painter.h"
#include "engine/ui/text/fonts.h"
#include "engine/ui/text/placed_text.h"
#include <glm/geometric.hpp>

/// Larger glyphs are rendered at this size and scaled up.
static constexpr float MOST_PIXELS = 400;

/// At rest, letters are rendered at exactly the size at which they are shown. While they grow or shrink, that size
/// changes in steps, so that they aren't rendered again for every frame. The usual final scales, such as 0.9 or 1.15,
/// are steps too.
static float _drawn_scale(float scale, float last_scale)
{
    constexpr float STEP = 0.05f;
    if (last_scale == 0 || std::abs(scale - last_scale) < scale * 1e-4f)
        return scale;
    const float steps = scale / STEP;
    const float nearest = std::round(steps);
    // Rounding up means that glyphs are shown slightly reduced rather than enlarged: 1.02 is 20.4
    // steps and gives 1.05. The tolerance serves scales that are steps: 0.9 / 0.05 may come out a
    // hair above 18, and `ceil` alone would then give 0.95.
    return STEP * std::max(1.f, std::abs(steps - nearest) < 0.01f ? nearest : std::ceil(steps));
}

DrawingPainter::Writing DrawingPainter::_writing(const Drawing::Text& text) const
{
    const Transform2D& place = _states.back().place;
    const float scale = std::sqrt(std::abs(place.determinant()));
    const float relative = scale / _pixels_per_unit;
    // The exchange leaves this scale for the next painting to compare with. A second call in the
    // same painting would see no change and take growing text to be at rest.
    const float drawn = _drawn_scale(relative, std::exchange(text.found.scale, relative)) * _pixels_per_unit;
    const float pixels = std::min(text.glyphs->size * drawn, MOST_PIXELS);
    const Axes axes(place.right, place.down);
    // At rest with size 300 and a scale of 2, 600 pixels are wanted but 400 rendered, so the quads
    // are enlarged by 1.5. The 0 is for `shifts` and means placement without snapping.
    Writing writing{{.pixels = pixels, .is_upright = axes.is_upright}, text.glyphs->size * scale / pixels, 0, axes,
        place * text.origin};
    const bool is_even = std::abs(axes.scale.x - axes.scale.y) < 0.001f * scale;
    if (axes.is_upright && is_even && std::abs(writing.scale - 1) < 0.001f) {
        writing.scale = 1;
        writing.shifts = pixels < 24 ? 4 : pixels < 64 ? 2 : 1;
        // With the pen on a whole pixel, a glyph's fraction depends on its place in the row alone.
        // Text can therefore move without new slots, and `_find_slots` needn't compare the pen.
        writing.pen = glm::round(writing.pen);
    }
    return writing;
}

/// The glyph's distance from the start of its line, in pixels and rounded to the positions that `shifts` allows.
static float _place_in_row(const Drawing::Text& text, const DrawingPainter::Writing& writing, Vec2 position)
{
    // If the text is rendered at its own size with 4 shifts, 10.3 becomes 41.2 quarters, rounded
    // to 41, that is 10.25: `_pen_at` takes the 10 and `_shift` the 0.25.
    return std::round(position.x * writing.look.pixels / text.glyphs->size * writing.shifts) / writing.shifts;
}

/// The fraction of a pixel by which the glyph itself is rendered further to the right.
float DrawingPainter::_shift(const Drawing::Text& text, const Writing& writing, Vec2 position) const
{
    const float x = writing.shifts == 0 ? 0 : _place_in_row(text, writing, position);
    // `floor` also keeps the fraction between 0 and 1 left of the start: -0.25 gives 0.75, with
    // the pen at -1.
    return x - std::floor(x);
}

/// The position of the pen for a glyph, in pixels.
Vec2 DrawingPainter::_pen_at(const Drawing::Text& text, const Writing& writing, Vec2 position) const
{
    if (writing.shifts == 0)
        return _states.back().place * (text.origin + position);
    const float x = std::floor(_place_in_row(text, writing, position));
    const float y = std::round(position.y * writing.look.pixels / text.glyphs->size);
    return writing.pen + writing.axes.x * x + writing.axes.y * y;
}

/// Returns false if the atlas is full.
bool DrawingPainter::_find_slots(const Drawing::Text& text, const Writing& writing) const
{
    GlyphAtlas& atlas = GlyphAtlas::shared();
    auto& found = text.found;
    if (found.generation == atlas.generation() && found.look == writing.look && found.shifts == writing.shifts)
        return true;
    found.slots.clear();
    found.outline_slots.clear();
    GlyphLook look = writing.look;
    const float outline = text.outline * look.pixels / text.glyphs->size;
    for (const auto& glyph : text.glyphs->glyphs) {
        look.shift = _shift(text, writing, glyph.position);
        for (auto* slots : {&found.slots, &found.outline_slots}) {
            look.outline = slots == &found.slots ? 0 : outline;
            if (slots == &found.outline_slots && outline <= 0)
                continue;
            // A glyph without a face still takes an entry, so that slots and glyphs share their
            // indices. Neither painting method draws from that entry.
            const int slot = glyph.face == fonts::NONE ? 0 : atlas.find(glyph.face, glyph.id, look);
            if (slot == GlyphAtlas::FULL)
                return false;
            slots->push_back(std::uint32_t(slot));
        }
    }
    // The key is written only when all slots are found. After a failure the old one stays, so the
    // retry starts over instead of taking a partial list for complete.
    found.generation = atlas.generation();
    found.look = writing.look;
    found.shifts = writing.shifts;
    return true;
}

void DrawingPainter::_paint(const Drawing::Text& text)
{
    const Writing writing = _writing(text);
    if (writing.scale <= 0)
        return;
    // Quads already in the batch refer to the present atlas, so they are drawn before it restarts.
    // After five failed searches and four restarts the text is left out.
    for (int tries = 0; !_find_slots(text, writing); tries++) {
        if (tries == 4)
            return;
        _batch.flush();
        GlyphAtlas::shared().restart();
    }
    if (text.shader)
        return _paint_letters(text, writing);
    const std::size_t count = text.found.slots.size();
    // All outlines come first, so that none covers a neighbouring letter.
    if (!text.found.outline_slots.empty())
        _paint_glyphs(text, writing, text.found.outline_slots, 0, count, text.outline_color);
    std::size_t first = 0;
    Color color = text.color;
    // Each coloring ends the run before it, so they have to be sorted by `first_glyph`. With 8
    // glyphs, red from 3 and no colour from 5, glyphs 0 to 2 get the text's colour, 3 and 4 are
    // red, and 5 to 7 get the text's colour again, after the loop.
    for (const auto& next : text.glyphs->colorings) {
        _paint_glyphs(text, writing, text.found.slots, first, next.first_glyph, color);
        first = next.first_glyph;
        color = next.color.value_or(text.color);
    }
    _paint_glyphs(text, writing, text.found.slots, first, count, color);
}

void DrawingPainter::_paint_glyphs(const Drawing::Text& text, const Writing& writing,
    std::span<const std::uint32_t> slots, std::size_t first, std::size_t end, Color color)
{
    const State& state = _states.back();
    const GlyphAtlas& atlas = GlyphAtlas::shared();
    QuadRow row;
    row.has_texture = 65535;
    row.shine = state.shine > 0 ? 65535 : 0;
    row.axes = writing.axes.packed();
    const Vec2 stretch{writing.axes.stretch(), 1 / writing.axes.stretch()};
    row.stretch = packed_stretch(stretch.x);
    const PackedColor letters = packed(color * _tint);
    const PackedColor pictures = packed(Color{1, 1, 1, color.a} * _tint);
    for (std::size_t i = first; i < end; i++) {
        const auto& glyph = text.glyphs->glyphs[i];
        if (glyph.face == fonts::NONE) {
            _paint_stand_in(text, glyph.position);
            continue;
        }
        const auto& slot = atlas.slot(slots[i]);
        if (slot.size.x == 0)
            continue;
        row.half = slot.size * (0.5f * writing.scale);
        const Vec2 middle = (slot.corner * writing.scale + row.half) * stretch;
        row.center = _pen_at(text, writing, glyph.position) + writing.axes.x * middle.x + writing.axes.y * middle.y;
        const Vec2 reach = writing.axes.reach(row.half * stretch) + 1.f;
        const Rect bounds{row.center - reach, reach * 2.f};
        if (bounds.intersection(state.clip.bounds).is_empty())
            continue;
        row.source = slot.source;
        row.top = row.bottom = slot.has_colors ? pictures : letters;
        _batch.add(row, bounds, atlas.texture());
    }
}

/// Paints a frame in place of a glyph if no font could be opened.
void DrawingPainter::_paint_stand_in(const Drawing::Text& text, Vec2 position)
{
    const float size = text.glyphs->size;
    Drawing::Quad quad;
    quad.half = Vec2(0.25f, 0.35f) * size;
    // At size 20 the frame is 10 wide and 14 high, begins 1 to the right of the pen and stands on
    // the baseline.
    quad.center = text.origin + position + Vec2(quad.half.x + 0.05f * size, -quad.half.y);
    quad.top = quad.bottom = text.color.with_alpha(0);
    quad.border = Sides::all(0.06f * size);
    quad.border_color = text.color;
    _paint(quad);
}

// Collects four corners for each visible glyph and draws them all in one call. Outlines and
// colorings are not used here.
void DrawingPainter::_paint_letters(const Drawing::Text& text, const Writing& writing)
{
    const State& state = _states.back();
    const GlyphAtlas& atlas = GlyphAtlas::shared();
    const Vec2 size{text.glyphs->right, text.glyphs->height()};
    const Transform2D back = state.place.inverse();
    const Vec2 scale = writing.scale * Vec2(writing.axes.stretch(), 1 / writing.axes.stretch());
    std::vector<ShadedPoint> points;
    for (std::size_t i = 0; i < text.found.slots.size(); i++) {
        const auto& glyph = text.glyphs->glyphs[i];
        const auto& slot = atlas.slot(text.found.slots[i]);
        if (glyph.face == fonts::NONE || slot.size.x == 0)
            continue;
        const Vec2 pen = _pen_at(text, writing, glyph.position);
        for (int corner = 0; corner < 4; corner++) {
            const Vec2 share(corner & 1, corner >> 1);
            const Vec2 away = (slot.corner + slot.size * share) * scale;
            const Vec2 pixel = pen + writing.axes.x * away.x + writing.axes.y * away.y;
            // The inverse transform takes the pixel back into the text's own units, so the second
            // value is a share of the whole text's size. A pattern thus runs across all letters
            // instead of starting anew in each.
            points.push_back({pixel, (back * pixel - text.origin) / size,
                glm::mix(Vec2(slot.source), Vec2(slot.source.z, slot.source.w), share), packed(_tint)});
        }
    }
    if (!points.empty())
        _batch.draw_shaded(*text.shader, text.parameters, points, size, nullptr, atlas.texture().get());
}
