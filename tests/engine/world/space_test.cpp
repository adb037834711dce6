/*
 * Checks the engine's 3D layer with numbers that can be worked out by hand: cameras, node
 * transforms, ray hits, material overrides and built meshes. The tests share no state, and each
 * builds its own tree, nodes or meshes. The camera and transform tests go there and back, from a
 * point to the screen or to local space and back again, so that an error in one direction shows up
 * as a distance. The mesh tests send the recipes through `_volume`, which checks the direction of
 * the triangles as well as the size.
 */
#include "engine/base/polygon.h"
#include "engine/scene/tree.h"
#include "engine/world/camera.h"
#include "engine/world/mesh_instance.h"
#include "engine/world/meshes/mesh_builder.h"
#include "engine/world/world_view.h"
#include <gtest/gtest.h>

static void _expect_near(Vec3 a, Vec3 b, float by = 1e-4f)
{
    // Prints both vectors on failure, because the distance alone doesn't tell which axis is off.
    EXPECT_LT(glm::length(a - b), by) << a.x << ' ' << a.y << ' ' << a.z << " is not " << b.x << ' ' << b.y << ' '
                                      << b.z;
}

TEST(Camera, ProjectsBothWays)
{
    Tree tree;
    auto& view = tree.root().add<WorldView>();
    view.set_size({390, 844}, 3);
    // The camera sits below a turned and scaled parent, so `look_at`, `project` and `ray` give the
    // right result only if they take the parent's transform into account.
    auto& arm = view.add<Node3D>();
    arm.set_rotation({0, 0.7f, 0});
    arm.set_scale(2);
    auto& camera = arm.add<Camera>();
    camera.set_position({0, 3, 5});
    const Vec3 target(1, 0, -2);
    camera.look_at(target);
    // The target has to appear at `middle`. Other points are projected to the screen and turned
    // back into a ray, which has to pass through the point it came from.
    const auto check = [&](Camera::Lens lens, Vec2 middle) {
        camera.set_lens(lens);
        const Vec2 place = camera.project(target);
        EXPECT_NEAR(place.x, middle.x, 0.01);
        EXPECT_NEAR(place.y, middle.y, 0.01);
        for (const Vec3 point : {Vec3(0), Vec3(3, 1, -4), Vec3(-1, 0.5f, 0)}) {
            const Ray ray = camera.ray(camera.project(point));
            // The dot product is the distance along the ray to the place nearest to the point, so
            // the comparison measures how far the ray misses it.
            _expect_near(ray.at(glm::dot(point - ray.origin, ray.direction)), point, 2e-3f);
            EXPECT_FALSE(camera.is_behind(point));
        }
        // Twice the camera's position minus the target is the target mirrored through the camera,
        // which is as far behind it as the target is in front.
        EXPECT_TRUE(camera.is_behind(camera.global_position() * 2.f - target));
    };
    // The view is 390 by 844 units, so a target in the middle of the picture is at 195, 422.
    check({}, {195, 422});
    check({.is_orthographic = true, .size = 12}, {195, 422});
    // The camera moves to its right, so its target moves to the left, by the distance that `units_at` returns.
    check({.is_orthographic = true, .size = 10, .keeps_width = true, .shift = {1, -2}}, {195 - 39, 422 - 78});
    // With `keeps_width`, a size of 10 spans the width: 390 / 10 = 39 units of the screen for one
    // of the world. The shift by 1 and -2 therefore moves the target by 39 to the left and 78
    // upwards.
    EXPECT_NEAR(camera.units_at(target), 39, 0.01);
}

TEST(WorldView, TheWindowsViewContainsNodesOutsideOfOtherViews)
{
    Tree tree;
    auto& main = tree.start_service<WorldView>();
    auto& scene = tree.root().add<Node>();
    auto& inner = scene.add<WorldView>();
    auto& inner_camera = inner.add<Camera>();
    // The inner view already has a camera, but it belongs to that view alone and must not be
    // picked up by the main one.
    EXPECT_EQ(main.camera(), nullptr);
    auto& camera = scene.add<Camera>();
    EXPECT_EQ(main.camera(), &camera);
    EXPECT_EQ(inner.camera(), &inner_camera);
    EXPECT_TRUE(camera.is_current());
}

TEST(Node3D, KeepsItsAnglesAndKnowsItsGlobalPosition)
{
    Node3D parent;
    auto& node = parent.add<Node3D>();
    parent.set_position({1, 2, 3});
    parent.set_rotation({0, 1.5f, 0});
    parent.set_scale({1, 0.3f, 1});
    node.set_rotation({0, 6.2831853f, 0});
    // A full turn stays 6.28 and is not reduced to 0, although both give the same orientation.
    EXPECT_FLOAT_EQ(node.rotation().y, 6.2831853f);
    // The parent is moved, turned and flattened, so the local position has to be found through the
    // inverse of its whole transform.
    node.set_global_position({4, 4, 4});
    _expect_near(node.global_position(), {4, 4, 4});
    _expect_near(node.to_local(node.to_global({1, 2, 3})), {1, 2, 3});
    // All three angles are smaller than a quarter turn (1.57), where an orientation leads back to
    // one set of angles.
    const Vec3 angles(0.4f, -1.1f, 0.3f);
    node.set_rotation(angles);
    Node3D other;
    other.set_orientation(node.orientation());
    _expect_near(other.rotation(), angles);
}

TEST(Ray, IntersectsCylindersBoxesAndPlanes)
{
    const Ray down{{0.4f, 5, 0}, {0, -1, 0}};
    // The position of a cylinder is the middle of its base: the top is at height 2, and 5 - 2 = 3.
    // The ray is 0.4 from the axis, within the radius of 0.5, but 0.6 from the axis of the next
    // one.
    EXPECT_FLOAT_EQ(*down.hit_cylinder({0, 0, 0}, 0.5f, 2), 3);
    EXPECT_FALSE(down.hit_cylinder({1, 0, 0}, 0.5f, 2));
    EXPECT_FLOAT_EQ(*down.hit_plane({0, 1, 0}), 4);
    // This plane is above the start of the ray, and hits behind the start don't count.
    EXPECT_FALSE(down.hit_plane({0, 6, 0}));
    // The second argument is the full size, so the top of the box is at 1 and the distance is 5 -
    // 1 = 4.
    EXPECT_FLOAT_EQ(*down.hit_box(Bounds::around(Vec3(0), Vec3(2))), 4);
    const Ray level{{-5, 1, 0}, {1, 0, 0}};
    EXPECT_FLOAT_EQ(*level.hit_cylinder({0, 0, 0}, 0.5f, 2), 4.5f);
    // The ray runs at height 1, below the base at 1.5.
    EXPECT_FALSE(level.hit_cylinder({0, 1.5f, 0}, 0.5f, 2));
    EXPECT_FLOAT_EQ(*level.hit_sphere({0, 1, 0}, 1), 4);
}

TEST(MeshInstance, RemovingAnOverrideRestoresTheMaterial)
{
    const auto own = std::make_shared<Material>();
    const auto skin = std::make_shared<Material>();
    const auto ghost = std::make_shared<Material>();
    const auto two = mesh([&](MeshBuilder& b) { b.surface("body", own).box(Vec3(1)).surface("accent").sphere(1); });
    MeshInstance pawn(two);
    pawn.set_surface_material(1, skin);
    const auto copy = pawn.duplicate();

    const auto before = pawn.material();
    // The material of the whole instance covers the one of the mesh, but must leave the override
    // of surface 1 stored, so that it is back once `ghost` is removed.
    pawn.set_material(ghost);
    EXPECT_EQ(pawn.drawn_material(0), ghost);
    EXPECT_EQ(pawn.surface_material(1), skin);
    pawn.set_material(before);
    EXPECT_EQ(pawn.drawn_material(0), own);
    EXPECT_EQ(pawn.drawn_material(1), skin);
    // The mesh's own material is drawn again without having been stored as an override.
    EXPECT_EQ(pawn.surface_material(0), nullptr);
    EXPECT_EQ(two->find_surface("accent"), 1);
    // The copy was made before `ghost` was set, and took the override of surface 1 along.
    EXPECT_EQ(static_cast<MeshInstance&>(*copy).drawn_material(1), skin);
}

/// Returns the volume, which is positive only if all triangles face outwards.
static float _volume(const Mesh& mesh)
{
    float volume = 0;
    for (int s = 0; s < mesh.surface_count(); s++) {
        const Surface& surface = mesh.surface(s);
        for (std::size_t i = 0; i < surface.triangles.size(); i += 3) {
            const Vertex& a = surface.vertices[surface.triangles[i]];
            const Vertex& b = surface.vertices[surface.triangles[i + 1]];
            const Vertex& c = surface.vertices[surface.triangles[i + 2]];
            const Vec3 facing = glm::cross(b.position - a.position, c.position - a.position);
            EXPECT_GT(glm::dot(facing, a.normal + b.normal + c.normal), 0) << "a normal points inwards";
            // Adds the signed volume of the tetrahedron between the triangle and the origin. For a
            // closed mesh the parts outside cancel out, so its position doesn't matter. The
            // corners (1, 0, 0), (0, 1, 0) and (0, 0, 1) give 1/6, and the reverse order gives
            // -1/6.
            volume += glm::dot(a.position, glm::cross(b.position, c.position)) / 6;
        }
    }
    return volume;
}

TEST(MeshBuilder, SolidsAreClosedAndFaceOutwards)
{
    const float pi = 3.14159265f;
    // A square of 4 with a notch of 1 leaves an area of 3. The notch makes the outline concave,
    // and the hole takes away another 1 * 0.3.
    const std::vector<Vec2> arrow{{0, 0}, {2, 0}, {2, 2}, {1, 1}, {0, 2}};
    const std::vector<std::vector<Vec2>> hole{{{0.5f, 0.3f}, {1.5f, 0.3f}, {1.5f, 0.6f}, {0.5f, 0.6f}}};
    // Pairs each recipe with its exact volume. The mirrored box would have inverted triangles if
    // their order weren't reversed, and the last two cases expect the same solid from both
    // directions of the outline. The cone with 4 corners is a pyramid: a radius of √2 gives a base
    // of 2 by 2, and 4 * 2 / 3 = 8/3.
    const std::pair<float, MeshRecipe> cases[] = {
        {6, [](auto& b) { b.at({3, 0, 1}, {0.3f, 1, 0}).box({1, 2, 3}); }},
        {6, [](auto& b) { b.at({0, 0, 0}, {}, {-1, 1, 1}).box({1, 2, 3}); }},
        {7.805f, [](auto& b) { b.rounded_box(Vec3(2), 0.2f); }},
        {4 * pi / 3, [](auto& b) { b.sphere(1); }},
        {2 * pi * pi * 0.09f, [](auto& b) { b.torus(1, 0.3f); }},
        {pi / 3, [](auto& b) { b.cone(1, 0, 1); }},
        {8.f / 3, [](auto& b) { b.corners(4).cone(std::sqrt(2.f), 0, 2); }},
        {(3 - 0.3f) * 0.5f, [&](auto& b) { b.polygon(arrow, 0.5f, hole, 0, true); }},
        {(3 - 0.3f) * 0.5f,
            [&](auto& b) { b.polygon(std::vector(arrow.rbegin(), arrow.rend()), 0.5f, hole, 0, true); }},
    };
    for (const auto& [expected, recipe] : cases) {
        const auto solid = mesh(recipe);
        // Flat triangles only approximate the round solids, hence the tolerance of 2 %.
        EXPECT_NEAR(_volume(*solid), expected, expected * 0.02f);
        for (std::size_t level = 1; level < solid->levels().size(); level++)
            EXPECT_LT(solid->triangle_count(int(level)), solid->triangle_count(int(level) - 1));
    }
    // Compares the pointers: equal radii have to share one mesh.
    EXPECT_EQ(sphere_mesh(0.3f), sphere_mesh(0.3f));
    EXPECT_NEAR(*sphere_mesh(0.5f)->hit({{0, 3, 0.01f}, {0, -1, 0}}), 2.5f, 0.01f);
    // Growing an outline adds about its perimeter times the distance. The perimeter is 3 * 2 + 2 *
    // √2 = 8.83, and everything is doubled like the result. The tolerance leaves room for the
    // corners.
    EXPECT_NEAR(doubled_area(grown(arrow, 0.1f)), 2 * 3 + 2 * 0.1f * 8.83f, 0.25f);
}
