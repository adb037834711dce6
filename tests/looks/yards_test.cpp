/*
 * Checks yards and arenas by their geometry. For each yard in the catalog, a toy is posed at
 * several moments, and rays run from points on the board towards a player's eye on each of the
 * four sides; no mesh that casts a shadow may be in the way. For each arena, the vertices of its
 * meshes are compared with the board's square and the space around it.
 */
#include "engine/scene/tree.h"
#include "game/board/table/board_root.h"
#include "game/goods/looks.h"
#include "game/looks/arena_skin_manager.h"
#include "game/looks/toy.h"
#include <gtest/gtest.h>

/// Whether something of it stands between that point and one who looks at the board from that side.
static bool _hides(const Toy& toy, Vec3 point, int side)
{
    constexpr float PITCH = 0.99f; // of the eye, in a match
    // Each side is a quarter turn: side 0 looks from positive z, side 1 from positive x.
    const float around = 1.5707963f * float(side);
    const Ray ray{point, {std::sin(around) * std::cos(PITCH), std::sin(PITCH), std::cos(around) * std::cos(PITCH)}};
    return std::ranges::any_of(toy.all<MeshInstance>(), [&](const MeshInstance* part) {
        // The ray is brought into the part's own space, so the mesh itself needn't be transformed.
        return part->mesh() && part->casts_shadow()
            && part->mesh()->hit(ray.moved(glm::inverse(part->global_transform())));
    });
}

TEST(Yards, HideNoCellNoPawnAndNoSign)
{
    // Seen from the middle of the yard: the cells along it, and the heads of those who wait there.
    std::vector<Vec3> points;
    for (int i = 0; i < 6; i++)
        for (const bool is_across : {false, true}) {
            const float along = LudoBoardLayout::center_of({i, 0}).x - BoardRoot::HOME;
            const float beside = LudoBoardLayout::center_of({6, 0}).x - BoardRoot::HOME;
            points.push_back(is_across ? Vec3(along, 0.01f, beside) : Vec3(beside, 0.01f, along));
        }
    for (const float x : {-0.17f, 0.17f})
        for (const float z : {-0.17f, 0.17f})
            points.emplace_back(x, 0.2f, z);
    Tree tree;
    for (const YardSkinDefinition& yard : YardSkinCatalog::shared().all()) {
        const ToyPlan* plan = Toy::plan_of(yard.id);
        ASSERT_TRUE(plan) << yard.id;
        auto& toy = tree.root().add<Toy>(*plan, 1);
        // Both ends of the animation count: moment 0 is its start, 3 its middle and 6 its end.
        for (int moment = 0; moment <= 6; moment++) {
            toy.pose(plan->length * moment / 6);
            for (const Vec3 point : points)
                for (int side = 0; side < 4; side++)
                    EXPECT_FALSE(_hides(toy, point, side))
                        << yard.id << " at " << moment << " hides " << point.x << " " << point.z << " from " << side;
        }
        toy.queue_free();
    }
}

/// Dice lie and roll there.
TEST(Arenas, LeaveTheTableAroundTheBoardFree)
{
    constexpr float BOARD = 1.64f, DICE = 2.25f, REACH = 1.25f;
    for (const ArenaSkinDefinition& arena : ArenaSkinCatalog::shared().all()) {
        Tree tree;
        ASSERT_TRUE(Toy::plan_of(arena.id)) << arena.id;
        const Toy toy(*Toy::plan_of(arena.id));
        for (const MeshInstance* part : toy.all<MeshInstance>())
            if (part->mesh())
                for (const Surface& surface : part->mesh()->levels().front().surfaces)
                    for (const Vertex& vertex : surface.vertices) {
                        const Vec3 place = glm::abs(part->to_global(vertex.position));
                        ASSERT_TRUE(std::max(place.x, place.z) > BOARD) << arena.id;
                        // With the signs dropped, one quarter stands for all four. A vertex at
                        // (2.0, 1.0) fails, while (2.0, 1.5) is far enough into the corner and
                        // (2.5, 0) far enough out. Height plays no part.
                        ASSERT_FALSE(std::max(place.x, place.z) < DICE && std::min(place.x, place.z) < REACH)
                            << arena.id << " " << place.x << " " << place.z;
                    }
    }
}
