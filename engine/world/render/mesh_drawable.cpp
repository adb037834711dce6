/*
 * Packs the versions of a mesh into vertex and index buffers when they are first drawn.
 * `drawable_level` looks up the cached version and otherwise has `_send` join all surfaces into
 * one pair of buffers, with a range of indices for each. Before that, normals are averaged by
 * place, because vertices at a hard edge share a position but not a normal. The cache belongs to
 * the mesh and is filled even through a const reference.
 */
#include "engine/world/render/mesh_drawable.h"
#include <map>

namespace {

/// 32 bytes per vertex.
struct PackedVertex {
    Vec3 position;
    std::uint32_t normal;
    Vec2 uv;
    std::uint32_t color;
    std::uint32_t smooth_normal; ///< the same for all vertices in one place, so that outlines have no gaps
};

}

static const VertexLayout& _layout()
{
    // Each entry holds the attribute's location, its number of components, their format and the
    // offset in bytes. The offsets must match the order of the fields in `PackedVertex`.
    static const VertexLayout layout{sizeof(PackedVertex),
        {{0, 3, NumberFormat::FLOAT, 0}, {1, 4, NumberFormat::PACKED_1_1, 12}, {2, 2, NumberFormat::FLOAT, 16},
            {3, 4, NumberFormat::BYTE_0_1, 24}, {4, 4, NumberFormat::PACKED_1_1, 28}}};
    return layout;
}

static std::uint32_t _packed(Vec3 direction)
{
    // Ten bits per component in two's complement: 1 becomes 511, and -1 becomes -511, which is 513
    // after masking. Without the mask, the sign bits would spill into the other components.
    const auto part = [](float value) { return std::uint32_t(std::lround(value * 511)) & 1023u; };
    return part(direction.x) | part(direction.y) << 10 | part(direction.z) << 20;
}

static std::uint32_t _packed(Color color)
{
    const auto part = [](float value) { return std::uint32_t(std::lround(std::clamp(value, 0.f, 1.f) * 255)); };
    return part(color.r) | part(color.g) << 8 | part(color.b) << 16 | part(color.a) << 24;
}

using PlaceKey = std::array<int, 3>;
static PlaceKey _key(Vec3 position, float grain)
{
    // Rounds to a grid, so that positions with tiny differences usually get the same key. Lookups
    // must use the same grain as the map.
    const Vec3 cell = glm::round(position / grain);
    return {int(cell.x), int(cell.y), int(cell.z)};
}

/// Returns the average of the different normals that meet at each place.
static std::map<PlaceKey, Vec3> _bake_smooth_normals(const Mesh::Level& level, float grain)
{
    std::map<PlaceKey, std::vector<Vec3>> meeting;
    for (const auto& surface : level.surfaces)
        for (const auto& vertex : surface.vertices) {
            auto& normals = meeting[_key(vertex.position, grain)];
            // Normals less than about 8 degrees apart count once. Otherwise, a flat side with many
            // vertices at a place would pull the average towards itself.
            if (std::ranges::none_of(normals, [&](Vec3 normal) { return glm::dot(normal, vertex.normal) > 0.99f; }))
                normals.push_back(vertex.normal);
        }
    std::map<PlaceKey, Vec3> result;
    for (const auto& [place, normals] : meeting) {
        Vec3 sum(0);
        for (const Vec3 normal : normals)
            sum += normal;
        // Opposite normals, as on a thin sheet with two sides, cancel out and can't be normalized,
        // so the first one is used.
        result[place] = glm::length(sum) > 1e-4f ? glm::normalize(sum) : normals[0];
    }
    return result;
}

static std::unique_ptr<Mesh::Drawable::Level> _send(const Mesh::Level& level, float grain)
{
    const auto smooth = _bake_smooth_normals(level, grain);
    std::vector<PackedVertex> vertices;
    std::vector<std::uint32_t> indices;
    auto sent = std::make_unique<Mesh::Drawable::Level>(_layout());
    for (const auto& surface : level.surfaces) {
        // Indices of a surface count from its own first vertex. In the shared buffer they are
        // shifted: after a surface with 100 vertices, index 0 becomes 100.
        const auto first = std::uint32_t(vertices.size());
        sent->parts.push_back({int(indices.size()), int(surface.triangles.size())});
        for (const auto& vertex : surface.vertices)
            vertices.push_back({vertex.position, _packed(vertex.normal), vertex.uv, _packed(vertex.color),
                _packed(smooth.at(_key(vertex.position, grain)))});
        for (const std::uint32_t index : surface.triangles)
            indices.push_back(first + index);
    }
    sent->array.set_vertices<PackedVertex>(vertices);
    // With up to 65,535 vertices, the highest index is 65,534 and fits into 16 bits, which halves
    // the index buffer.
    if (vertices.size() > 65'535)
        sent->array.set_indices(std::span<const std::uint32_t>(indices));
    else {
        const std::vector<std::uint16_t> narrow(indices.begin(), indices.end());
        sent->array.set_indices(std::span<const std::uint16_t>(narrow));
    }
    return sent;
}

Mesh::Drawable& Mesh::drawable() const
{
    if (!_drawable) {
        _drawable = std::make_unique<Drawable>();
        _drawable->levels.resize(_levels.size());
    }
    return *_drawable;
}

Mesh::Drawable::Level& drawable_level(const Mesh& mesh, int level)
{
    auto& sent = mesh.drawable().levels[std::size_t(level)];
    if (!sent) {
        const Vec3 size = mesh.bounds().size();
        // One ten-thousandth of the longest side: 0.0002 for a mesh 2 units long. The lower limit
        // avoids a division by zero for a mesh without extent.
        const float grain = std::max({size.x, size.y, size.z, 1e-3f}) * 1e-4f;
        sent = _send(mesh.levels()[std::size_t(level)], grain);
    }
    return *sent;
}
