#pragma once
#include "engine/gpu/shader.h"
#include "engine/gpu/texture.h"
#include "engine/gpu/vertex_array.h"
#include "engine/ui/draw/clip_area.h"
#include <array>

/// A colour in the format for the GPU. Components range from 0 to 4.
using PackedColor = std::array<std::uint16_t, 4>;
PackedColor packed(const Color& color);

/// A Drawing::Quad in the format for the GPU. Lengths are in pixels, and those stored as integers in eighths of a
/// pixel. If x and y are scaled differently, lengths are based on the mean of both scales.
struct QuadRow {
    Vec2 center{0}, half{0};
    std::array<std::int16_t, 4> axes{32767, 0, 0, 32767}; ///< the directions of its x and y axes
    Vec4 source{0};
    PackedColor top{}, bottom{}, border_color{};
    std::array<std::uint16_t, 4> radii{};
    std::array<std::int16_t, 4> border{-8, -8, -8, -8};
    std::uint16_t fade = 0;
    std::uint16_t has_texture = 0; ///< 65535 if it has one
    std::uint16_t shine = 0; ///< 65535 if it adds light to what lies beneath
    std::uint16_t stretch = NO_STRETCH; ///< `Axes::stretch` times NO_STRETCH
    static constexpr int NO_STRETCH = 16384;
};

std::uint16_t packed_stretch(float stretch);

struct MeshPoint {
    Vec2 position;
    Vec2 uv;
    PackedColor color;
};

/// A vertex for custom shaders: `uv` covers the whole area, `letter` is a position in the glyph atlas.
struct ShadedPoint {
    Vec2 position;
    Vec2 uv;
    Vec2 letter;
    PackedColor color;
};

/// Collects what one draw call can draw, and draws it as soon as something different is added.
class PaintBatch {
public:
    PaintBatch();

    void begin(Vec2 target);
    void set_clip(const ClipArea& clip) { _clip = clip; }

    /// `bounds` is the area that is drawn, in pixels. `texture` may be null.
    void add(const QuadRow& row, const Rect& bounds, const std::shared_ptr<Texture>& texture);
    /// Where to write the vertices and triangles of a mesh. Indices are relative to the whole batch, beginning at
    /// `first_point`.
    struct MeshSpace {
        std::span<MeshPoint> points;
        std::span<std::uint32_t> indices;
        std::uint32_t first_point;
    };
    MeshSpace add_mesh(std::size_t points, std::size_t indices, const std::shared_ptr<Texture>& texture, float shine);
    /// Draws rectangles of four points each with a custom shader. `letters`, if given, is a mask for them.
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
    float _plain_area = 0; ///< total area of the rows while none of them has a texture
    std::vector<MeshPoint> _points;
    std::vector<std::uint32_t> _indices;
    std::shared_ptr<Texture> _texture; ///< for what has been collected
    ClipArea _clip; ///< for what is added next
    ClipArea _batch_clip; ///< for what has been collected
    float _shine = 0;
    Vec2 _target{0};
};
