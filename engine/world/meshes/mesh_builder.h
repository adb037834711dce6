#pragma once
#include "engine/world/meshes/mesh.h"
#include <span>

/// Puts a mesh together from simple shapes.
///
///     auto pawn = mesh("pawn", [](MeshBuilder& b) {
///         b.turned({{0.3f, 0}, {0.3f, 0.1f}, {0.1f, 0.5f}, {0, 0.5f}});
///         b.at({0, 0.6f, 0}).sphere(0.15f);
///     });
///
/// Everything is centred on the current place and stands upright. How many corners a round shape gets follows from its
/// size; a recipe run through `mesh` is run again for coarser versions.
class MeshBuilder {
public:
    explicit MeshBuilder(float detail = 1) : _detail(detail) { }

    // For the shapes that follow
    /// Begins a new surface.
    MeshBuilder& surface(std::string name, std::shared_ptr<Material> material = nullptr);
    MeshBuilder& color(Color color);
    /// Places what follows; both forget the place before.
    MeshBuilder& at(Vec3 position, Vec3 rotation = Vec3(0), Vec3 scale = Vec3(1));
    MeshBuilder& at(const Mat4& place);
    /// Overrides how many corners a full circle has at full detail; 0: by size again.
    MeshBuilder& corners(int count);

    // Solids
    MeshBuilder& box(Vec3 size);
    /// Edges and corners rounded by `radius`, `steps` segments each.
    MeshBuilder& rounded_box(Vec3 size, float radius, int steps = 3);
    MeshBuilder& sphere(float radius);
    MeshBuilder& cylinder(float radius, float height) { return cone(radius, radius, height); }
    MeshBuilder& cone(float bottom, float top, float height);
    MeshBuilder& torus(float ring_radius, float tube_radius);
    /// A profile of (distance from the axis, height) turned about the vertical, from bottom to top seen from outside.
    /// Corners sharper than `crease` stay sharp.
    MeshBuilder& turned(std::span<const Vec2> profile, float crease = 0.6f);
    MeshBuilder& turned(std::initializer_list<Vec2> profile, float crease = 0.6f)
    {
        return turned(std::span(profile.begin(), profile.size()), crease);
    }

    // Flat things, lying down and facing up; outlines are given as (x, z)
    MeshBuilder& sheet(Vec2 size, int columns = 1, int rows = 1);
    MeshBuilder& disc(float radius) { return ring(0, radius); }
    /// The part of a ring between two angles, from x towards z.
    MeshBuilder& ring(float inner, float outer, float from = 0, float to = 6.2831853f);
    /// Any simple outline, with holes; with a `thickness` it hangs down from the current height, open below unless it
    /// `has_floor`.
    MeshBuilder& polygon(std::span<const Vec2> outline, float thickness = 0,
        std::span<const std::vector<Vec2>> holes = {}, float bevel = 0, bool has_floor = false);

    // Piece by piece
    /// Gives the vertex's index within the current surface.
    std::uint32_t vertex(Vec3 position, Vec3 normal, Vec2 uv = Vec2(0));
    MeshBuilder& triangle(std::uint32_t a, std::uint32_t b, std::uint32_t c);

    Mesh::Level finish();

private:
    Surface& _current();
    /// How many corners a circle of that radius gets here; notes what that costs in roundness.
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

/// A mesh by its recipe, with coarser versions where that saves something.
std::shared_ptr<Mesh> mesh(const MeshRecipe& recipe);
/// The same, made once for each `key` and shared as long as somebody holds it. From any thread.
std::shared_ptr<Mesh> mesh(const std::string& key, const MeshRecipe& recipe);
/// All keys so far, and whether somebody holds theirs now.
std::map<std::string, bool> known_meshes();

// Simple shapes, shared by their measures
std::shared_ptr<Mesh> box_mesh(Vec3 size, float rounding = 0);
std::shared_ptr<Mesh> sphere_mesh(float radius);
std::shared_ptr<Mesh> sheet_mesh(Vec2 size);
