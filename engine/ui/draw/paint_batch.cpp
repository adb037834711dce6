/*
 * Gathers rectangles as instance rows, or mesh vertices, and turns each run of compatible ones
 * into a single draw call. Rows and mesh points never wait together: `add` and `add_mesh` flush
 * first if the newcomer doesn't fit, so everything reaches the target in the order in which it was
 * added. Both kinds share `_texture` and `_batch_clip`, which describe what is waiting, while
 * `_clip` applies to what comes next. Call `begin` before adding and `flush` at the end, since
 * `begin` doesn't draw or drop what is still waiting.
 */
#include "engine/ui/draw/paint_batch.h"
#include "engine/gpu/device.h"
#include "engine/ui/draw/glyph_atlas.h"
#include "engine/ui/draw/paint_shaders.h"
#include <cstddef>

PackedColor packed(const Color& color)
{
    // 4 * 16383.75 is 65535, so the clamp keeps the result within 16 bits. A component of 1
    // becomes 16384, and the shaders multiply by 4 to get it back.
    const auto pack = [](float part) { return std::uint16_t(std::clamp(part, 0.f, 4.f) * 16383.75f + 0.5f); };
    return {pack(color.r), pack(color.g), pack(color.b), pack(color.a)};
}

std::uint16_t packed_stretch(float stretch)
{
    // The upper limit gives 63898, which still fits into 16 bits. The lower one keeps `1.0 /
    // stretch` in the vertex shader finite.
    return std::uint16_t(std::lround(std::clamp(stretch, 0.1f, 3.9f) * QuadRow::NO_STRETCH));
}

static VertexLayout _row_layout()
{
    using enum NumberFormat;
    // The locations must match those in QUAD_VERTEX. Several attributes span neighbouring members:
    // location 1 reads `center` and `half`, location 9 reads `fade`, `has_texture`, `shine` and
    // `stretch`. These must therefore stay adjacent and in this order.
    return {sizeof(QuadRow),
        {{1, 4, FLOAT, offsetof(QuadRow, center)}, {2, 4, SHORT_1_1, offsetof(QuadRow, axes)},
            {3, 4, FLOAT, offsetof(QuadRow, source)}, {4, 4, SHORT_0_1, offsetof(QuadRow, top)},
            {5, 4, SHORT_0_1, offsetof(QuadRow, bottom)}, {6, 4, SHORT_0_1, offsetof(QuadRow, border_color)},
            {7, 4, SHORT_0_1, offsetof(QuadRow, radii)}, {8, 4, SHORT_1_1, offsetof(QuadRow, border)},
            {9, 4, SHORT_0_1, offsetof(QuadRow, fade)}}};
}

static std::string _with_picture(std::string_view fragment)
{
    // The definition has to precede the source, because an `#ifdef` only knows what was defined
    // above it.
    return std::string("#define WITH_PICTURE\n").append(fragment);
}

static std::string _for_grounds(std::string_view fragment)
{
    return std::string("#define IS_GROUND\n").append(fragment);
}

PaintBatch::PaintBatch()
    : _picture_shader("interface", paint_shaders::QUAD_VERTEX, _with_picture(paint_shaders::QUAD_FRAGMENT)),
      _plain_shader("surfaces", paint_shaders::QUAD_VERTEX, paint_shaders::QUAD_FRAGMENT),
      _ground_shader("fonds", paint_shaders::QUAD_VERTEX, _for_grounds(paint_shaders::QUAD_FRAGMENT)),
      _picture_mesh_shader("images", paint_shaders::MESH_VERTEX, _with_picture(paint_shaders::MESH_FRAGMENT)),
      _plain_mesh_shader("formes", paint_shaders::MESH_VERTEX, paint_shaders::MESH_FRAGMENT),
      _quads({sizeof(Vec2), {{0, 2, NumberFormat::FLOAT, 0}}}, _row_layout(), true),
      _meshes({sizeof(MeshPoint),
                  {{0, 4, NumberFormat::FLOAT, 0}, {1, 4, NumberFormat::SHORT_0_1, offsetof(MeshPoint, color)}}},
          true),
      _shaded({sizeof(ShadedPoint),
                  {{0, 4, NumberFormat::FLOAT, 0}, {1, 2, NumberFormat::FLOAT, offsetof(ShadedPoint, letter)},
                      {2, 4, NumberFormat::SHORT_0_1, offsetof(ShadedPoint, color)}}},
          true)
{
    // One square serves all quads: the vertex shader multiplies these corners by the half size of
    // each row. It is uploaded once, and afterwards only the instances change.
    constexpr Vec2 CORNERS[] = {{-1, -1}, {1, -1}, {-1, 1}, {1, 1}};
    constexpr std::uint16_t TRIANGLES[] = {0, 2, 1, 1, 2, 3};
    _quads.set_vertices(std::span<const Vec2>(CORNERS));
    _quads.set_indices(std::span<const std::uint16_t>(TRIANGLES));
}

void PaintBatch::begin(Vec2 target)
{
    _target = target;
    draw_calls = 0;
    uploaded_bytes = 0;
}

/// In pixels. For smaller areas, another draw call costs more than it saves.
static constexpr float LARGE_AREA = 100'000;

/// True if the quad has no round corners, border or shadow, like the background of a whole screen.
static bool _is_ground(const QuadRow& row)
{
    // A border of -8 means -1 pixel, so the inner area reaches beyond the edge and the border
    // colour never shows. That is why negative borders count as none.
    return row.fade == 0 && std::ranges::max(row.radii) == 0 && std::ranges::max(row.border) <= 0;
}

void PaintBatch::add(const QuadRow& row, const Rect& bounds, const std::shared_ptr<Texture>& texture)
{
    // Quads with different clips can share a batch if both clips contain the quad completely,
    // because neither would then cut anything off.
    const bool same_clip = _clip == _batch_clip || (_clip.holds(bounds) && _batch_clip.holds(bounds));
    const bool same_texture = !texture || !_texture || texture == _texture;
    // Reading a texture takes longer than everything else, so large surfaces are drawn by a shader without one.
    const float area = texture ? 0 : bounds.size.x * bounds.size.y;
    // With a texture in the batch, one large plain quad is reason enough to split. Without one, a
    // textured quad splits it if the plain ones add up to a large area, e.g. 400 x 300 = 120,000
    // pixels, so that they keep the cheaper shader.
    const bool is_worth_it = _texture ? area > LARGE_AREA : texture && _plain_area > LARGE_AREA;
    if (!_points.empty() || !same_clip || !same_texture || is_worth_it)
        flush();
    if (area > LARGE_AREA && _is_ground(row)) {
        // What was collected lies beneath and must be drawn first. This also resets `_texture` and
        // `_plain_area`, so the batch is empty again after the ground is drawn on its own.
        flush();
        _batch_clip = _clip;
        _rows.push_back(row);
        return _draw_rows(_ground_shader);
    }
    _plain_area += area;
    if (_rows.empty())
        _batch_clip = _clip;
    // Plain rows leave the texture as it is, since `has_texture` tells the shader row by row
    // whether to use it. A textured row may also join plain ones, which turns the whole batch into
    // a textured one.
    if (texture)
        _texture = texture;
    _rows.push_back(row);
}

PaintBatch::MeshSpace PaintBatch::add_mesh(
    std::size_t points, std::size_t indices, const std::shared_ptr<Texture>& texture, float shine)
{
    // Stricter than `add`: mesh vertices have no flag for the texture, and `shine` is a uniform,
    // so both must be equal for the whole batch.
    if (!_rows.empty() || _clip != _batch_clip || texture != _texture || shine != _shine)
        flush();
    if (_points.empty()) {
        _batch_clip = _clip;
        _texture = texture;
        _shine = shine;
    }
    const std::size_t first_point = _points.size();
    const std::size_t first_index = _indices.size();
    _points.resize(first_point + points);
    _indices.resize(first_index + indices);
    // The spans point into the vectors, so fill them before the next call that adds or flushes. If
    // four points are already waiting, `first_point` is 4, and the new mesh's corner 0 must be
    // written as index 4.
    return {
        std::span(_points).subspan(first_point), std::span(_indices).subspan(first_index), std::uint32_t(first_point)};
}

void PaintBatch::_use(Shader& shader, const ShaderParameters& parameters, const ClipArea& clip)
{
    // The scissor only cuts along rows and columns. The uniforms below let the shader cut along
    // the edges of a rotated clip.
    gpu::apply({.scissor = clip.scissor});
    shader.use(parameters);
    Shader::put(shader.place_of("target"), _target);
    Shader::put(shader.place_of("clip_place"), Vec4(clip.center, clip.along));
    Shader::put(shader.place_of("clip_half"), clip.half);
}

void PaintBatch::_count(std::size_t bytes)
{
    draw_calls++;
    uploaded_bytes += bytes;
}

/// A sampler needs a texture, even if the result isn't used. Shaders that never read the texture have no such sampler.
static void _bind(Shader& shader, const char* sampler, const Texture* texture)
{
    if (const int unit = shader.unit_of(sampler); unit >= 0)
        (texture ? texture : GlyphAtlas::shared().texture().get())->bind(unit);
}

void PaintBatch::_draw_rows(Shader& shader)
{
    _quads.set_instances(std::span<const QuadRow>(_rows));
    // Uses the clip of the collected rows, as `_clip` may have changed since they were added.
    _use(shader, shader.parameters(), _batch_clip);
    _bind(shader, "picture", _texture.get());
    _quads.draw_instances(0, 6, int(_rows.size()));
    _count(_rows.size() * sizeof(QuadRow));
    _rows.clear();
}

void PaintBatch::flush()
{
    if (!_rows.empty())
        _draw_rows(_texture ? _picture_shader : _plain_shader);
    if (!_points.empty()) {
        _meshes.set_vertices(std::span<const MeshPoint>(_points));
        _meshes.set_indices(std::span<const std::uint32_t>(_indices));
        Shader& shader = _texture ? _picture_mesh_shader : _plain_mesh_shader;
        _use(shader, shader.parameters(), _batch_clip);
        Shader::put(shader.place_of("shine"), _shine);
        _bind(shader, "picture", _texture.get());
        _meshes.draw(0, int(_indices.size()));
        _count(_points.size() * sizeof(MeshPoint) + _indices.size() * 4);
    }
    _points.clear();
    _indices.clear();
    // Until here, the shared pointer has kept the texture alive for the waiting batch.
    _texture = nullptr;
    _plain_area = 0;
}

void PaintBatch::draw_shaded(Shader& shader, const ShaderParameters& parameters, std::span<const ShadedPoint> points,
    Vec2 size, const Texture* picture, const Texture* letters)
{
    // Earlier content must lie beneath. Nothing is waiting afterwards, so the current `_clip`
    // applies below instead of `_batch_clip`.
    flush();
    std::vector<std::uint32_t> indices;
    // The number of points must be a multiple of four, or the last indices would exceed them.
    // Eight points give twelve indices, the second rectangle being 4, 6, 5, 5, 6, 7.
    for (std::uint32_t first = 0; first < points.size(); first += 4)
        for (const std::uint32_t corner : {0, 2, 1, 1, 2, 3})
            indices.push_back(first + corner);
    _shaded.set_vertices(points);
    _shaded.set_indices(std::span<const std::uint32_t>(indices));
    _use(shader, parameters, _clip);
    Shader::put(shader.place_of("size"), size);
    Shader::put(shader.place_of("has_letters"), letters ? 1.f : 0.f);
    _bind(shader, "picture", picture);
    _bind(shader, "letters", letters);
    _shaded.draw(0, int(indices.size()));
    _count(points.size_bytes() + indices.size() * 4);
}
