#pragma once
#include "engine/world/meshes/material.h"
#include "engine/world/space.h"
#include <functional>
#include <memory>
#include <string>
#include <vector>

class VertexArray;

struct Vertex {
    Vec3 position{0};
    Vec3 normal{0, 1, 0};
    Vec2 uv{0};
    Color color;
};

/// A part of a mesh with a material of its own.
struct Surface {
    std::string name;
    std::shared_ptr<Material> material;
    std::vector<Vertex> vertices;
    std::vector<std::uint32_t> triangles; ///< three indices each, counter-clockwise seen from outside
};

/// A shape made of triangles. It never changes, and is shared by everything that shows it. Round shapes have coarser
/// versions, which are used where they are too small for the difference to be visible.
class Mesh {
public:
    /// One version of the shape. `error` is how far it is from the exact shape at most.
    struct Level {
        std::vector<Surface> surfaces;
        float error = 0;
    };

    explicit Mesh(std::vector<Surface> surfaces);
    explicit Mesh(std::vector<Level> levels);
    ~Mesh();

    int surface_count() const { return int(_levels[0].surfaces.size()); }
    const Surface& surface(int index) const { return _levels[0].surfaces[std::size_t(index)]; }
    /// Returns the number of the surface with that name, or -1.
    int find_surface(std::string_view name) const;
    const Bounds& bounds() const { return _bounds; }
    const std::vector<Level>& levels() const { return _levels; }
    int triangle_count(int level = 0) const;
    /// Returns the distance at which the ray, given in the mesh's coordinates, first hits a triangle.
    std::optional<float> hit(const Ray& ray) const;

    struct Drawable; ///< the renderer's data
    Drawable& drawable() const;

private:
    std::vector<Level> _levels;
    Bounds _bounds;
    mutable std::unique_ptr<Drawable> _drawable;
};
