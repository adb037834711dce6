#pragma once
#include "engine/gpu/shader.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/text/glyph_picture.h"
#include <cstdint>

/// What a Canvas recorded, in the control's own coordinates. A Painter shows it as often as it is asked to: where it
/// stands, how it is turned, tinted and clipped is no part of it.
class Drawing {
public:
    void clear();
    bool is_empty() const { return steps.empty(); }
    /// Nothing is drawn outside.
    const Rect& bounds() const { return _bounds; }

    // What follows is between Canvas and Painter.

    /// Boxes, lines, discs and pictures are all the same: a rounded rectangle, which may lie askew, and another one
    /// within it that has the fill's colour. Between the two is the border.
    struct Quad {
        Vec2 center{0}, half{0};
        Vec2 along{1, 0}; ///< where its x axis points
        Vec4 source{0}; ///< of the texture, from 0 to 1: left, top, right, bottom
        Color top, bottom; ///< the fill, from edge to edge
        Color border_color;
        std::array<float, 4> radii{};
        Sides border; ///< how far the inner one keeps from the outer; below 0 where there is no border
        float fade = 0; ///< a shadow: how far it reaches beyond
        bool has_same_corners = false; ///< the inner one is no narrower there
        bool fits_pixels = false; ///< its edges fall between pixels where it stands upright
        int texture = -1;
    };
    struct Text {
        std::shared_ptr<const TextLayout::Glyphs> glyphs;
        Vec2 origin{0};
        Color color;
        float outline = 0;
        Color outline_color;
        std::shared_ptr<Shader> shader; ///< fills the letters
        ShaderParameters parameters;

        /// Where the glyphs stand in the atlas, as long as neither it nor the size changes.
        struct Found {
            int generation = -1;
            GlyphLook look;
            float shifts = 0;
            float scale = 0; ///< at which it was painted last
            std::vector<std::uint32_t> slots, outline_slots;
        };
        mutable Found found;
    };
    struct Corner {
        Vec2 position{0};
        Vec2 push{0}; ///< as many pixels further that way, whatever the scale: the soft edge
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
        std::uint32_t index; ///< among those of its kind
    };

    /// Notes a step that draws within `covered`, which stands at `place`.
    void add(Kind kind, std::size_t index, const Transform2D& place, const Rect& covered);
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
