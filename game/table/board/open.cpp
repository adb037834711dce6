/*
 * Registers the scenes that make up a match, then starts the services that they share and binds
 * the input. The match scene is registered with work to do ahead of time: computing its meshes and
 * warming up the pawns. Each seat's pawn is a scene of its own, which combines the mesh of that
 * seat with a material from the `PawnLooks` service.
 */
#include "game/table/board/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/world/mesh_instance.h"
#include "game/table/board/dice/die.h"
#include "game/table/board/match_opening.h"
#include "game/table/board/match_scene.h"
#include "game/table/board/pawn_motion_styles.h"
#include "game/table/board/pawns/pawn_looks.h"
#include "game/table/board/pawns/pawn_warm_up.h"
#include "game/table/board/render_quality.h"
#include "game/table/board/stage/board_stage.h"
#include "game/table/board/table/board_meshes.h"
#include "game/table/board/table/board_root.h"

/// Creates the meshes that take long to compute.
static std::shared_ptr<void> _prepare_meshes()
{
    // The returned pointer hides the list's type but still owns it, so the meshes stay alive at
    // least as long as the caller keeps it.
    auto meshes = std::make_shared<std::vector<std::shared_ptr<Mesh>>>();
    meshes->insert(meshes->end(), {board_meshes::board(), board_meshes::table(), Die3D::get_die_mesh()});
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++)
        meshes->insert(
            meshes->end(), {board_meshes::yard(seat), board_meshes::pedestal(seat), PawnLooks::mesh_of(seat)});
    return meshes;
}

static void _add_scenes()
{
    scenes::add<MatchScene>(MatchScene::SCENE,
        {.prefetch = 17, .prepare = _prepare_meshes, .warm_up = [] { return std::make_unique<PawnWarmUp>(); }});
    scenes::add<BoardRoot>(BoardRoot::SCENE, {.is_part = true});
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++)
        scenes::add(PawnLooks::SCENES[std::size_t(seat)],
            [seat] {
                // Each builder holds its own copy of `seat`, so it doesn't depend on the loop
                // variable.
                auto pawn = std::make_unique<MeshInstance>(PawnLooks::mesh_of(seat));
                pawn->set_surface_material(0, service<PawnLooks>().material(seat));
                return pawn;
            },
            {.is_part = true});
}

void open_board(Tree& tree)
{
    _add_scenes();
    tree.start_service<MatchOpening>();
    tree.start_service<PawnLooks>();
    tree.start_service<PawnMotionStyles>();
    tree.start_service<RenderQuality>();
    // Code that asks for a `MatchLauncher` gets the `BoardStage`, without having to know the
    // board.
    tree.provide_service<MatchLauncher>(tree.start_service<BoardStage>());
    tree.input().bind("roll_dice", Key::SPACE);
    tree.input().bind("roll_dice", Key::D);
    tree.input().bind("pawn_select", PointerButton::LEFT);
}
