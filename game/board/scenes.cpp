/*
 * Registers the match, the board and each seat's pawn as scenes, and starts the services behind
 * them. A pawn scene asks for PawnLooks when it is built, so start_board_services must have run by
 * then.
 */
#include "game/board/scenes.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/world/mesh_instance.h"
#include "game/board/match_scene.h"
#include "game/board/pawn_motion_styles.h"
#include "game/board/pawns/pawn_looks.h"
#include "game/board/table/board_root.h"

void add_board_scenes()
{
    scenes::add<MatchScene>(MatchScene::SCENE);
    scenes::add<BoardRoot>(BoardRoot::SCENE);
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++)
        scenes::add(PawnLooks::SCENES[std::size_t(seat)], [seat] {
            // Runs after the loop is over, hence the captured copy of seat.
            auto pawn = std::make_unique<MeshInstance>(PawnLooks::mesh_of(seat));
            pawn->set_surface_material(0, service<PawnLooks>().material(seat));
            return pawn;
        });
}

void start_board_services(Tree& tree)
{
    tree.provide_service<PawnMaterials>(tree.start_service<PawnLooks>());
    tree.start_service<PawnMotionStyles>();
    tree.input().bind("roll_dice", Key::SPACE);
    tree.input().bind("pawn_select", PointerButton::LEFT);
}
