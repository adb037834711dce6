/*
 * Turns short text lines into toy plans and checks the number of copies, the size of the built
 * mesh, the lines reported as faults and the movement over time. Expected sizes and heights follow
 * from the numbers in the lines.
 */
#include "engine/scene/tree.h"
#include "game/belongings/looks/pawn_skins.h"
#include "game/belongings/looks/toy.h"
#include <gtest/gtest.h>

static float _reach(const ToyPlan& plan)
{
    // Measures the first part alone, from the origin to its right edge.
    return mesh([&](MeshBuilder& b) { ToyPlan::build(b, plan.parts.front(), -1); })->bounds().to.x;
}

TEST(Toys, ShapesAreBuiltFromTheirLines)
{
    // The reach can be worked out from each line. "around 4" puts balls of radius .1, doubled by
    // "size 2", at a distance of .5: .5 + .2 = .7. "row 3" takes two steps of .2 and adds half a
    // box: .4 + .05 = .45.
    const struct {
        const char* line;
        std::size_t copies;
        float reach; ///< how far the model reaches to the right
    } cases[] = {{"ivory ball .1", 1, 0.1f}, {"brass at .2 0 0 ball .1", 1, 0.3f},
        {"both at -.2 0 0, ball .1", 2, 0.3f}, {"around 4 at 0 0 .5 size 2 ball .1", 4, 0.7f},
        {"row 3 .2 0 0: box .1 .1 .1", 3, 0.45f}, {"toward 90 at 0 0 1 tube .1 1", 1, 1.1f},
        {"profile .1 .01, -.1 0, .1 0, 0 .2", 1, 0.05f}};
    for (const auto& [line, copies, reach] : cases) {
        const ToyPlan plan({line});
        ASSERT_TRUE(plan.faults().empty()) << line;
        EXPECT_EQ(plan.parts.front().shapes.front().places.size(), copies) << line;
        EXPECT_NEAR(_reach(plan), reach, 0.004f) << line;
    }
    // Each bad line follows a good one and must come back unchanged as the single fault, even when
    // it is empty.
    for (const char* line : {"ivory", "ball", "ball .1 .2", "ivory blal .1", "at 0 ball .1 x", "turned 1 2 3", "crown",
             "turn 0 1", "move 1: 0 0 0, 0: 0 0 0", "part wing in nothing", ""})
        EXPECT_EQ(ToyPlan({"ivory ball .1", line}).faults(), std::vector<std::string>{line});
}

TEST(Toys, PartsFollowTheirKeys)
{
    const ToyPlan plan({"sea box 1 1 1", "part flag around 2 each .5", "seat ball .1", "move even 0: 0 0 0, 1: 0 2 0",
        "grow 0: 1, 1: 0", "pose .25"});
    EXPECT_EQ(plan.length, 1.5) << "the second flag starts half a second later";
    Toy toy(plan);
    const auto heights = [&](double time) {
        toy.pose(time);
        std::vector<float> all;
        for (const MeshInstance* part : toy.all<MeshInstance>())
            if (part->name() == "flag")
                all.push_back(part->position().y);
        return all;
    };
    EXPECT_EQ(heights(-1), (std::vector<float>{0, 0}));
    // The flags rise by 2 per second. After 0.75 s the first is at 1.5, and the second, which has
    // moved for 0.25 s, is at 0.5.
    EXPECT_EQ(heights(0.75), (std::vector<float>{1.5f, 0.5f}));
    // Times before the first key or after the last one hold the pose of that key.
    EXPECT_EQ(heights(9), (std::vector<float>{2, 2}));
}

TEST(Toys, OnlyPawnSkinsAreDrawnAsPawns)
{
    const Tree tree;
    EXPECT_TRUE(drawn_pawn_skin("skin_tuque", 1).mesh);
    EXPECT_FALSE(drawn_pawn_skin("die_kiwi", 0).mesh || drawn_pawn_skin("", 0).mesh);
}
