#pragma once
#include "engine/world/meshes/mesh.h"
#include <span>

/// Builds a mesh from simple shapes.
///
///     auto pawn = mesh("pawn", [](MeshBuilder& b) {
///         b.turned({{0.3f, 0}, {0.3f, 0.1f}, {0.1f, 0.5f}, {0, 0.5f}});
///         b.at({0, 0.6f, 0}).sphere(0.15f);
///     });
///
/// All shapes stand upright, with their centre at the current place. `mesh` runs the recipe several times, with more
/// and fewer corners for round shapes, so that the renderer can choose a version by its size in the picture.
class MeshBuilder {
public:
    explicit MeshBuilder(float detail = 1) : _detail(detail) { }

    // Settings for the shapes that follow
    /// Begins a new surface.
    MeshBuilder& surface(std::string name, std::shared_ptr<Material> material = nullptr);
    MeshBuilder& color(Color color);
    /// Sets the place of the following shapes, regardless of the place before. `rotation` is in radians.
    MeshBuilder& at(Vec3 position, Vec3 rotation = Vec3(0), Vec3 scale = Vec3(1));
    MeshBuilder& at(const Mat4& place);
    /// Sets how many corners a full circle has at a detail of 1; 0 restores the default of 32. Up to 8 corners stay the
    /// same at every detail, for angular shapes.
    MeshBuilder& corners(int count);

    // Solids
    MeshBuilder& box(Vec3 size);
    /// Edges and corners are rounded by `radius`, with `steps` segments each.
    MeshBuilder& rounded_box(Vec3 size, float radius, int steps = 3);
    MeshBuilder& sphere(float radius);
    MeshBuilder& cylinder(float radius, float height) { return cone(radius, radius, height); }
    MeshBuilder& cone(float bottom, float top, float height);
    MeshBuilder& torus(float ring_radius, float tube_radius);
    /// Turns a profile of (distance from the axis, height) about the vertical axis. The profile goes from bottom to
    /// top, as seen from outside. Corners sharper than `crease`, in radians, stay sharp.
    MeshBuilder& turned(std::span<const Vec2> profile, float crease = 0.6f);
    MeshBuilder& turned(std::initializer_list<Vec2> profile, float crease = 0.6f)
    {
        return turned(std::span(profile.begin(), profile.size()), crease);
    }

    // Flat shapes, which lie down and face up. Outlines are given as (x, z).
    MeshBuilder& sheet(Vec2 size, int columns = 1, int rows = 1);
    MeshBuilder& disc(float radius) { return ring(0, radius); }
    /// The part of a ring between two angles, which are measured from x towards z.
    MeshBuilder& ring(float inner, float outer, float from = 0, float to = 6.2831853f);
    /// Any simple outline, with holes. With a `thickness`, it extends down from the current height, and is open at the
    /// bottom unless it `has_floor`. A `bevel` slopes the upper edge over that width.
    MeshBuilder& polygon(std::span<const Vec2> outline, float thickness = 0,
        std::span<const std::vector<Vec2>> holes = {}, float bevel = 0, bool has_floor = false);

    // Single vertices and triangles
    /// Returns the vertex's index within the current surface.
    std::uint32_t vertex(Vec3 position, Vec3 normal, Vec2 uv = Vec2(0));
    MeshBuilder& triangle(std::uint32_t a, std::uint32_t b, std::uint32_t c);

    Mesh::Level finish();

private:
    Surface& _current();
    /// Returns how many corners a circle of that radius gets, and notes in `_error` how far that is from a true circle.
    int _corners_for(float radius);
    void _grid(int columns, int rows, const std::function<Vertex(int, int)>& at);
    void _wall(std::span<const Vec2> above, std::span<const Vec2> below, Vec2 heights, bool is_out);
    void _flat(std::span<const Vec2> outline, std::span<const std::vector<Vec2>> holes, float height, Vec3 facing);

    float _detail;
    float _error = 0;
    int _fixed_corners = 0;
    Color _color;
    Mat4 _place{1};
    std::vector<Surface> _surfaces;
};

using MeshRecipe = std::function<void(MeshBuilder&)>;

/// Creates a mesh from its recipe, with coarser versions if they save enough triangles.
std::shared_ptr<Mesh> mesh(const MeshRecipe& recipe);
/// The same, but the mesh is created only once for each `key`, and shared as long as it is in use. Can be called from
/// any thread.
std::shared_ptr<Mesh> mesh(const std::string& key, const MeshRecipe& recipe);
/// Returns all keys so far, and whether their mesh is in use now.
std::map<std::string, bool> known_meshes();

// Simple shapes, shared if their measures are the same
std::shared_ptr<Mesh> box_mesh(Vec3 size, float rounding = 0);
std::shared_ptr<Mesh> sphere_mesh(float radius);
std::shared_ptr<Mesh> sheet_mesh(Vec2 size);
