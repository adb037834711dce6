/*
 * Prepares a shape for drawing and for hits by rays. Bounds, surface lookup and ray tests all use
 * level 0, while the other levels are only stored and counted here.
 */
#include "engine/world/meshes/mesh.h"
#include "engine/world/render/mesh_drawable.h"

static std::vector<Mesh::Level> _one_level(std::vector<Surface> surfaces)
{
    std::vector<Mesh::Level> levels(1);
    levels[0].surfaces = std::move(surfaces);
    return levels;
}

Mesh::Mesh(std::vector<Surface> surfaces) : Mesh(_one_level(std::move(surfaces))) { }

Mesh::Mesh(std::vector<Level> levels) : _levels(std::move(levels))
{
    // `surface_count`, `surface` and `hit` read level 0 unchecked, so there must be at least one.
    if (_levels.empty())
        _levels.emplace_back();
    for (const auto& surface : _levels[0].surfaces)
        for (const auto& vertex : surface.vertices)
            _bounds.add(vertex.position);
}

// Defined here because destroying the `unique_ptr` needs the complete `Drawable`, which the header
// only declares.
Mesh::~Mesh() = default;

int Mesh::find_surface(std::string_view name) const
{
    for (int i = 0; i < surface_count(); i++)
        if (surface(i).name == name)
            return i;
    return -1;
}

int Mesh::triangle_count(int level) const
{
    std::size_t count = 0;
    for (const auto& surface : _levels[std::size_t(level)].surfaces)
        count += surface.triangles.size() / 3;
    return int(count);
}

/// Returns the distance at which the ray hits the triangle, or a negative number.
static float _hit(const Ray& ray, Vec3 a, Vec3 b, Vec3 c)
{
    // Solves for the point of the triangle's plane on the ray: `u` and `v` are its shares along
    // `ab` and `ac`, and it is inside if neither is negative and their sum is at most 1. Both
    // sides of the triangle count.
    const Vec3 ab = b - a;
    const Vec3 ac = c - a;
    const Vec3 p = glm::cross(ray.direction, ac);
    const float area = glm::dot(ab, p);
    // Zero means that the ray runs parallel to the triangle, or that the triangle has no area.
    if (std::abs(area) < 1e-12f)
        return -1;
    const Vec3 from = ray.origin - a;
    const float u = glm::dot(from, p) / area;
    const Vec3 q = glm::cross(from, ab);
    const float v = glm::dot(ray.direction, q) / area;
    return u >= 0 && v >= 0 && u + v <= 1 ? glm::dot(ac, q) / area : -1;
}

std::optional<float> Mesh::hit(const Ray& ray) const
{
    std::optional<float> nearest;
    // A ray that misses the box is spared the walk through all triangles.
    if (!ray.hit_box(_bounds))
        return nearest;
    for (const auto& surface : _levels[0].surfaces)
        for (std::size_t i = 0; i + 2 < surface.triangles.size(); i += 3) {
            const auto corner = [&](std::size_t k) { return surface.vertices[surface.triangles[i + k]].position; };
            const float distance = _hit(ray, corner(0), corner(1), corner(2));
            if (distance >= 0 && (!nearest || distance < *nearest))
                nearest = distance;
        }
    return nearest;
}
