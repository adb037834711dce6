#pragma once
#include "engine/gpu/texture.h"
#include "engine/ui/text/glyph_picture.h"
#include <unordered_map>

/// All glyphs that were drawn lately, side by side on one texture, each at the size at which it is seen.
class GlyphAtlas {
public:
    struct Slot {
        Vec4 source{0}; ///< left, top, right, bottom, from 0 to 1
        Vec2 size{0}; ///< in pixels, with a clear rim; 0 for a blank
        Vec2 corner{0}; ///< the upper left one, seen from the pen
        bool has_colors = false;
    };

    /// The one that everybody draws with.
    static GlyphAtlas& shared();

    /// The number of the glyph's slot; drawn now if it is not there yet. FULL: draw what is waiting, then `restart`.
    int find(int face, std::uint32_t glyph, const GlyphLook& look);
    static constexpr int FULL = -1;
    const Slot& slot(std::uint32_t number) const { return _slots[number]; }

    /// Forgets all glyphs; the next ones have more room, up to what cards can hold.
    void restart();
    /// Another one once slots have lost their meaning.
    int generation() const { return _generation; }
    const std::shared_ptr<Texture>& texture() const { return _texture; }

private:
    struct Key {
        std::uint32_t glyph;
        std::uint32_t look; ///< shift, outline and uprightness
        std::uint32_t pixels;
        int face;
        bool operator==(const Key&) const = default;
    };
    struct Hash {
        std::size_t operator()(const Key& key) const;
    };
    /// Glyphs of about the same height, from left to right.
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
