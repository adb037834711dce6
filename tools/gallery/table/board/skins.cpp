/*
 * Shows two rows of pawns, one dressed in a skin and the other in its own look, and swaps them
 * every two seconds. The constructor places the figures and remembers their mesh instances;
 * _change() then loops for as long as the scene runs and lets _wear() exchange mesh and material.
 */
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/world/camera.h"
#include "engine/world/environment.h"
#include "engine/world/meshes/mesh_builder.h"
#include "game/table/board/match_scene.h"
#include "game/table/board/pawns/pawn_figure.h"
#include "game/table/board/pawns/pawn_looks.h"
#include "game/table/board/pawns/pawn_skin_look.h"
#include "game/table/board/table/board_root.h"
#include "tools/gallery/table/board/open.h"

/// Builds a bishop with a golden collar.
static void _build_skin(MeshBuilder& b)
{
    // The surface that takes the seat's colour comes first, because _wear() replaces the material
    // of surface 0. The golden one after it keeps its own material.
    b.surface("camp", PawnSkinLook::skin_matte());
    // The pairs are radius and height. The lower body ends at 0.115 and the head begins at 0.125,
    // and the collar at 0.12 covers the gap.
    b.turned({{0.066f, 0}, {0.07f, 0.012f}, {0.066f, 0.03f}, {0.04f, 0.055f}, {0.026f, 0.115f}}, 0.9f);
    b.turned({{0.026f, 0.125f}, {0.043f, 0.15f}, {0.038f, 0.178f}, {0.015f, 0.208f}, {0, 0.211f}}, 0.9f);
    b.surface("accent", std::make_shared<Material>(Look{.color = Color::hex("#E9B23C"), .roughness = 0.3f}));
    b.at({0, 0.12f, 0}).torus(0.034f, 0.01f).at({0, 0.218f, 0}).sphere(0.014f);
}

namespace {

/// Two rows of pawns of all seats, which wear a skin in turn. This shows whether a pawn gets its own look back.
class SkinGallery : public Node {
public:
    SkinGallery();

private:
    void ready() override { _change(); }
    Task<> _change();
    void _wear(int seat, bool is_front, bool has_skin);

    // Indexed by row, with the front one at 1, and then by seat. The pointers do not own the
    // instances, which belong to the figures on the board.
    std::array<std::array<MeshInstance*, 4>, 2> _pawns{};
    // One mesh serves all the pawns, since the seat's colour is set on the instance and not in the
    // mesh.
    std::shared_ptr<Mesh> _skin = mesh(_build_skin);
};

}

SkinGallery::SkinGallery()
{
    auto& board = add<BoardRoot>();
    add<Environment>().set_settings(MatchScene::surroundings());
    for (const bool is_front : {false, true})
        for (int seat = 0; seat < 4; seat++) {
            auto pawn = scenes::build(PawnLooks::SCENES[std::size_t(seat)]);
            auto& figure = static_cast<PawnFigure&>(board.add_child(
                std::make_unique<PawnFigure>(seat, std::unique_ptr<Node3D>(static_cast<Node3D*>(pawn.release())))));
            figure.set_position({0.7f + 0.2f * float(seat), 0, is_front ? 1.5f : 1.2f});
            _pawns[is_front][std::size_t(seat)] = PawnFigure::find_mesh_instance(figure.mesh_root);
        }
    auto& eye = add<Camera>();
    eye.set_fov(30);
    eye.set_position({1.0f, 1.1f, 2.3f});
    eye.look_at({1.0f, 0.08f, 1.35f});
}

Task<> SkinGallery::_change()
{
    for (bool is_front_dressed = true;; is_front_dressed = !is_front_dressed) {
        // Both rows are visited each time, so the row that was dressed gets its own mesh back in
        // the same pass.
        for (int seat = 0; seat < 4; seat++)
            for (const bool is_front : {false, true})
                _wear(seat, is_front, is_front == is_front_dressed);
        co_await seconds(2);
    }
}

void SkinGallery::_wear(int seat, bool is_front, bool has_skin)
{
    MeshInstance& pawn = *_pawns[is_front][std::size_t(seat)];
    // The mesh must be set first, because the material is worked out from the mesh the pawn now
    // wears.
    pawn.set_mesh(has_skin ? _skin : PawnLooks::mesh_of(seat));
    pawn.set_surface_material(
        0, PawnSkinLook::camp_surface_material(*pawn.mesh(), service<PawnLooks>().material(seat)));
}

void add_skin_gallery()
{
    scenes::add<SkinGallery>("scenes/test/skins");
}
