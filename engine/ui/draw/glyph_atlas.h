#pragma once
#include "engine/gpu/texture.h"
#include "engine/ui/text/glyph_picture.h"
#include <unordered_map>

/// A texture with all glyphs that were drawn lately, each rendered at the size at which it is shown.
class GlyphAtlas {
public:
    struct Slot {
        Vec4 source{0}; ///< left, top, right, bottom, from 0 to 1
        Vec2 size{0}; ///< in pixels, with a transparent margin; 0 for a blank
        Vec2 corner{0}; ///< the upper left one, relative to the pen
        bool has_colors = false;
    };

    /// The atlas that all painters use.
    static GlyphAtlas& shared();

    /// Returns the number of the glyph's slot. Renders the glyph if it is new. Returns FULL if there is no space for
    /// it: draw everything that uses the current texture, then call `restart`.
    int find(int face, std::uint32_t glyph, const GlyphLook& look);
    static constexpr int FULL = -1;
    const Slot& slot(std::uint32_t number) const { return _slots[number]; }

    /// Removes all glyphs. The new texture is larger than the last one, up to what all GPUs support.
    void restart();
    /// Changes when the slot numbers have become invalid.
    int generation() const { return _generation; }
    const std::shared_ptr<Texture>& texture() const { return _texture; }

private:
    struct Key {
        std::uint32_t glyph;
        std::uint32_t look; ///< shift, outline and `is_upright`
        std::uint32_t pixels; ///< the font size, in 64ths of a pixel
        int face;
        bool operator==(const Key&) const = default;
    };
    struct Hash {
        std::size_t operator()(const Key& key) const;
    };
    /// A row of glyphs of about the same height.
    struct Shelf {
        int top, height, used;
    };

    GlyphAtlas();
    bool _place(int width, int height, int& x, int& y);

    std::shared_ptr<Texture> _texture;
    std::unordered_map<Key, int, Hash> _known;
    std::vector<Slot> _slots;
    std::vector<Shelf> _shelves;
    int _side;
    int _generation = 0;
};
