/*
 * Checks that the pawn on the victory screen is a copy brought to one height and set upright on
 * the centre, whatever the size, place and visibility of its source.
 */
#include "engine/world/mesh_instance.h"
#include "engine/world/meshes/mesh_builder.h"
#include "game/table/victory/victory_pawn.h"
#include "tests/interface/widgets/stage.h"

using Podium = Stage;

TEST_F(Podium, PawnsOfAnySizeStandAlike)
{
    open("a");
    auto& shown = tree.current_scene()->add<VictoryPawn>();
    Node3D stand; // the board may have moved or hidden the pawn
    for (const float size : {0.1f, 1.f, 3.f}) {
        // The boxes are 0.2, 2 and 6 high, so the copy has to be enlarged or shrunk to reach the
        // same height.
        auto& source = stand.add<MeshInstance>(box_mesh(Vec3(size, 2 * size, size)));
        source.set_position({4, 5, 6});
        source.hide();
        ASSERT_TRUE(shown.show_clone(&source, 0));
        const Bounds bounds = shown.world()->find<Node3D>("Mount")->bounds();
        EXPECT_NEAR(bounds.size().y, VictoryPawn::TARGET_HEIGHT, 1e-4f);
        EXPECT_NEAR(bounds.from.y, 0, 1e-4f);
        EXPECT_NEAR(bounds.center().x, 0, 1e-4f);
    }
    shown.land();
    tree.run_for(1.8);
    EXPECT_NE(shown.world()->find<Node3D>("Mount")->rotation().y, 0);
    // Settling ends the turn in progress and restores the untouched transform.
    shown.settle();
    EXPECT_EQ(shown.world()->find<Node3D>("Mount")->transform(), Mat4(1));
    EXPECT_FALSE(shown.show_clone(nullptr, 0));
    EXPECT_FALSE(shown.has_pawn());
}
