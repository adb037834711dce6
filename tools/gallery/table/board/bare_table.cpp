/*
 * Builds a board with a camera and pawns but no match: the constructor creates the parts and links
 * them, and ready() fills them.
 */
#include "tools/gallery/table/board/bare_table.h"
#include "game/interface/widgets/kit/part.h"
#include "game/table/board/match_scene.h"
#include "game/table/board/table/board_safe_markers.h"

BareTable::BareTable()
    : board(add<BoardRoot>()),
      camera(add_part<CameraRig>(*this, "CameraRig")),
      board_manager(add_part<BoardManager>(*this, "BoardManager")),
      pawns(add_part<PawnController>(*this, "PawnController"))
{
    add<Environment>().set_settings(MatchScene::surroundings());
    camera.target = board.arena_anchor;
    camera.sides_root = board.sides_root;
    pawns.camera_rig = camera;
    pawns.board_manager = board_manager;
    pawns.board_tuning = load_record<BoardTuning>("resources/board/BoardTuning");
}

void BareTable::ready()
{
    board_manager.setup(board, {0, 1, 2, 3});
    board_manager.validate_board();
    board.add<BoardSafeMarkers>();
    // Comes last, because it takes all_pawns from the board manager, which has to be set up by
    // then.
    pawns.setup(board_manager.all_pawns);
}
