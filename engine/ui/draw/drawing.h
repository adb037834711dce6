#pragma once
#include "engine/gpu/shader.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/text/glyph_picture.h"
#include <cstdint>

/// What a Canvas has recorded, in the control's own coordinates. A Painter can show it any number of times, each time
/// with another position, rotation, tint and clip.
class Drawing {
public:
    void clear();
    bool is_empty() const { return steps.empty(); }
    /// Nothing is drawn outside these bounds.
    const Rect& bounds() const { return _bounds; }

    // Used between Canvas and Painter

    /// Boxes, lines, discs and pictures are all drawn as a rounded rectangle, which may be rotated, with another one
    /// inside. The inner one has the colour of the fill; the border lies between the two.
    struct Quad {
        Vec2 center{0}, half{0};
        Vec2 along{1, 0}; ///< the direction of its x axis
        Vec4 source{0}; ///< part of the texture, from 0 to 1: left, top, right, bottom
        Color top, bottom; ///< the fill, from the upper to the lower edge
        Color border_color;
        std::array<float, 4> radii{};
        Sides border; ///< the distance between the inner and the outer rectangle; negative: no border
        float fade = 0; ///< for a shadow: how far it extends beyond the edge
        bool has_exact_border = false; ///< for a shadow: the border's width isn't rounded to pixels
        bool fits_pixels = false; ///< if upright, the edges are aligned to pixels
        int texture = -1;
    };
    struct Text {
        std::shared_ptr<const TextLayout::Glyphs> glyphs;
        Vec2 origin{0};
        Color color;
        float outline = 0;
        Color outline_color;
        std::shared_ptr<Shader> shader; ///< null, or fills the letters
        ShaderParameters parameters;

        /// Cached positions of the glyphs in the atlas, valid until the atlas or the size changes.
        struct Found {
            int generation = -1;
            GlyphLook look;
            float shifts = 0; ///< the number of positions within a pixel; 0: glyphs may stand anywhere
            float scale = 0; ///< at which the text was last painted
            std::vector<std::uint32_t> slots, outline_slots;
        };
        mutable Found found;
    };
    struct Corner {
        Vec2 position{0};
        Vec2 push{0}; ///< an offset in pixels, whatever the scale: makes the soft edge
        Vec2 uv{0};
        Color color;
    };
    struct Mesh {
        std::uint32_t first_corner = 0, corner_count = 0;
        std::uint32_t first_index = 0, index_count = 0;
        int texture = -1;
    };
    struct Shaded {
        std::shared_ptr<Shader> shader;
        ShaderParameters parameters;
        Rect target;
        int texture = -1;
    };

    enum class Kind : std::uint8_t { QUAD, TEXT, MESH, SHADED, TRANSFORM, CLIP, SHINE, POP };
    struct Step {
        Kind kind;
        std::uint32_t index; ///< in the vector of its kind
    };

    /// Adds a step that draws within `covered`, a rectangle transformed by `place`.
    void add(Kind kind, std::size_t index, const Transform2D& place, const Rect& covered);
    /// Adds the texture to `textures` and returns its index there, or -1 if it is null.
    int number_of(std::shared_ptr<Texture> texture);

    std::vector<Step> steps;
    std::vector<Quad> quads;
    std::vector<Text> texts;
    std::vector<Corner> corners;
    std::vector<std::uint32_t> indices;
    std::vector<Mesh> meshes;
    std::vector<Shaded> shaded;
    std::vector<Transform2D> transforms;
    std::vector<Rect> clips;
    std::vector<std::shared_ptr<Texture>> textures;

private:
    Rect _bounds;
};
