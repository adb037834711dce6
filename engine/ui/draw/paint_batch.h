#pragma once
#include "engine/gpu/shader.h"
#include "engine/gpu/texture.h"
#include "engine/gpu/vertex_array.h"
#include "engine/ui/draw/clip_area.h"
#include <array>

/// A colour as it travels to the card; each part may reach 4.
using PackedColor = std::array<std::uint16_t, 4>;
PackedColor packed(const Color& color);

/// One rounded rectangle with another one in it, as the card takes it; see Drawing::Quad. Lengths are in pixels, the
/// small ones in eighths. Where it is stretched more one way than the other, they are the mean of both.
struct QuadRow {
    Vec2 center{0}, half{0};
    std::array<std::int16_t, 4> axes{32767, 0, 0, 32767}; ///< where its x and y axes point
    Vec4 source{0};
    PackedColor top{}, bottom{}, border_color{};
    std::array<std::uint16_t, 4> radii{};
    std::array<std::int16_t, 4> border{-8, -8, -8, -8};
    std::uint16_t fade = 0;
    std::uint16_t has_texture = 0; ///< 65535 when it has
    std::uint16_t shine = 0; ///< 65535 when it adds its light
    std::uint16_t stretch = NO_STRETCH; ///< how much longer than the mean its x axis is, and shorter its y axis
    static constexpr int NO_STRETCH = 16384;
};

std::uint16_t packed_stretch(float stretch);

struct MeshPoint {
    Vec2 position;
    Vec2 uv;
    PackedColor color;
};

/// For shaders of others: `uv` over the whole, and where the letter stands in the atlas.
struct ShadedPoint {
    Vec2 position;
    Vec2 uv;
    Vec2 letter;
    PackedColor color;
};

/// Gathers what one draw call can do at once, and draws it when something else comes.
class PaintBatch {
public:
    PaintBatch();

    void begin(Vec2 target);
    void set_clip(const ClipArea& clip) { _clip = clip; }

    /// `bounds` of what is drawn, in pixels; a texture of its own or none.
    void add(const QuadRow& row, const Rect& bounds, const std::shared_ptr<Texture>& texture);
    /// Where the corners and the triangles of a mesh go; indices count from `first_point`.
    struct Room {
        std::span<MeshPoint> points;
        std::span<std::uint32_t> indices;
        std::uint32_t first_point;
    };
    Room add_mesh(std::size_t points, std::size_t indices, const std::shared_ptr<Texture>& texture, float shine);
    /// Rectangles of four corners each, through a shader of their own; `letters` cut them out, if given.
    void draw_shaded(Shader& shader, const ShaderParameters& parameters, std::span<const ShadedPoint> points, Vec2 size,
        const Texture* picture, const Texture* letters);
    void flush();

    int draw_calls = 0;
    std::size_t uploaded_bytes = 0;

private:
    void _draw_rows(Shader& shader);
    void _use(Shader& shader, const ShaderParameters& parameters, const ClipArea& clip);
    void _count(std::size_t bytes);

    Shader _picture_shader, _plain_shader, _ground_shader, _picture_mesh_shader, _plain_mesh_shader;
    VertexArray _quads, _meshes, _shaded;
    std::vector<QuadRow> _rows;
    float _plain_area = 0; ///< of the rows, while none of them has a picture
    std::vector<MeshPoint> _points;
    std::vector<std::uint32_t> _indices;
    std::shared_ptr<Texture> _texture; ///< of what was gathered
    ClipArea _clip; ///< for what comes
    ClipArea _batch_clip; ///< for what was gathered
    float _shine = 0;
    Vec2 _target{0};
};
