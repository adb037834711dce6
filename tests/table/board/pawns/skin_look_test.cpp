/*
 * Checks which material a pawn's skin wears for a seat. A mesh surface made with the shared matte
 * material gets a variant in the seat's color, and a mesh of another material gets the seat's own
 * material. The outline is a second pass on the material, which PawnLooks switches on and off for
 * materials that are already in use.
 */
#include "engine/scene/tree.h"
#include "engine/world/meshes/mesh_builder.h"
#include "game/table/board/pawns/pawn_looks.h"
#include "game/table/board/pawns/pawn_skin_look.h"
#include <gtest/gtest.h>

namespace {

struct Skin : testing::Test {
    std::shared_ptr<Material> worn_by(int seat) const
    {
        return PawnSkinLook::camp_surface_material(*matte, looks.material(seat));
    }
    // Returns transparent black if there is no second pass or it has no color, so a missing
    // outline fails a comparison instead of crashing.
    static Color outline_of(const Material& material)
    {
        const Vec4* color = material.next_pass() ? material.next_pass()->get<Vec4>("outline_color") : nullptr;
        return color ? Color{color->r, color->g, color->b, color->a} : Color{0, 0, 0, 0};
    }

    // Must stay above `looks`, because members are initialized in this order and `looks` is
    // started from the tree.
    Tree tree;
    PawnLooks& looks = tree.start_service<PawnLooks>();
    std::shared_ptr<Mesh> matte = mesh([](MeshBuilder& b) { b.surface("camp", PawnSkinLook::skin_matte()).sphere(1); });
};

}

TEST_F(Skin, HasTheSeatsColorAndKeepsTheSharedMaterialWhite)
{
    const Color blue = looks.material(0)->color();
    EXPECT_EQ(worn_by(0)->color(), blue);
    EXPECT_EQ(outline_of(*worn_by(0)), blue.darkened(0.72f));
    EXPECT_EQ(worn_by(0), worn_by(0)) << "all pawns with this skin share one material";
    EXPECT_EQ(worn_by(1)->color(), looks.material(1)->color());
    EXPECT_EQ(PawnSkinLook::skin_matte()->color(), Color());
    EXPECT_EQ(outline_of(*PawnSkinLook::skin_matte()), Color().darkened(0.72f));
}

TEST_F(Skin, OfAnotherMaterialUsesTheSeatsMaterial)
{
    EXPECT_EQ(PawnSkinLook::camp_surface_material(*PawnLooks::mesh_of(2), looks.material(2)), looks.material(2));
    // Without a seat's material there is nothing to color, so the result is null, and the color
    // falls back to the default.
    EXPECT_FALSE(PawnSkinLook::camp_surface_material(*matte, nullptr));
    EXPECT_EQ(PawnSkinLook::camp_color(nullptr), Color());
}

/// This depends on the graphics quality at the time when the skin is put on.
TEST_F(Skin, HasAnOutlineOnlyWhileOutlinesAreOn)
{
    // One material is made while outlines are on and one while they are off. Both are kept, to
    // show that later switches reach them too.
    const auto before = worn_by(0);
    looks.set_outlined(false);
    const auto meanwhile = worn_by(1);
    EXPECT_FALSE(before->next_pass() || meanwhile->next_pass() || looks.material(3)->next_pass());
    looks.set_outlined(true);
    EXPECT_EQ(outline_of(*before), before->color().darkened(0.72f));
    EXPECT_EQ(outline_of(*meanwhile), meanwhile->color().darkened(0.72f));
    EXPECT_TRUE(looks.material(3)->next_pass());
}
