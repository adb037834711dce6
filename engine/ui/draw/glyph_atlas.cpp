#include "engine/ui/draw/glyph_atlas.h"
#include "engine/ui/text/fonts.h"

static constexpr int FIRST_SIDE = 1024;
static constexpr int MOST_SIDE = 4096;

GlyphAtlas::GlyphAtlas() : _side(FIRST_SIDE / 2)
{
    restart();
}

GlyphAtlas& GlyphAtlas::shared()
{
    // Never destroyed, since there is no GPU context left when the program ends.
    static GlyphAtlas& atlas = *new GlyphAtlas;
    return atlas;
}

std::size_t GlyphAtlas::Hash::operator()(const Key& key) const
{
    std::uint64_t mixed = (std::uint64_t(key.glyph) << 32 | key.pixels) * 0x9E3779B97F4A7C15u;
    mixed ^= (std::uint64_t(key.look) << 16 | std::uint64_t(key.face)) * 0xC2B2AE3D27D4EB4Fu;
    return std::size_t(mixed ^ mixed >> 29);
}

void GlyphAtlas::restart()
{
    _side = std::min(_side * 2, MOST_SIDE);
    _texture = std::make_shared<Texture>(_side, _side);
    _known.clear();
    _slots.clear();
    _shelves.clear();
    _generation++;
}

/// Uses the lowest shelf that is high enough without wasting more than a quarter of its height, else a new one. Returns
/// false if there is no space left.
bool GlyphAtlas::_place(int width, int height, int& x, int& y)
{
    Shelf* best = nullptr;
    for (Shelf& shelf : _shelves)
        if (shelf.height >= height && shelf.height <= height + height / 4 + 2 && shelf.used + width <= _side
            && (!best || shelf.height < best->height))
            best = &shelf;
    if (!best) {
        const int top = _shelves.empty() ? 0 : _shelves.back().top + _shelves.back().height;
        if (top + height > _side || width > _side)
            return false;
        best = &_shelves.emplace_back(top, height, 0);
    }
    x = best->used;
    y = best->top;
    best->used += width;
    return true;
}

int GlyphAtlas::find(int face, std::uint32_t glyph, const GlyphLook& look)
{
    const std::uint32_t traits = std::uint32_t(std::lround(look.outline * 8)) << 4
        | std::uint32_t(std::lround(look.shift * 4)) << 1 | std::uint32_t(look.is_upright);
    const Key key{glyph, traits, std::uint32_t(std::lround(look.pixels * 64)), face};
    if (const auto found = _known.find(key); found != _known.end())
        return found->second;

    const GlyphPicture picture = draw_glyph(fonts::face(face), glyph, look);
    Slot slot;
    if (!picture.image.is_empty()) {
        // A transparent margin softens the edges if the glyph is drawn rotated or between pixels.
        const int width = picture.image.width + 2;
        const int height = picture.image.height + 2;
        int x = 0;
        int y = 0;
        if (!_place(width, height, x, y))
            return FULL;
        _texture->update(picture.image, x + 1, y + 1);
        const float side = float(_side);
        slot.source = Vec4(x, y, x + width, y + height) / side;
        slot.size = {width, height};
        slot.corner = picture.corner - 1.f;
        slot.has_colors = picture.has_colors;
    }
    _slots.push_back(slot);
    return _known[key] = int(_slots.size()) - 1;
}
