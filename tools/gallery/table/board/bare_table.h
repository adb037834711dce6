#pragma once
#include "game/table/board/board_manager.h"
#include "game/table/board/camera/camera_rig.h"
#include "game/table/board/pawns/pawn_controller.h"

/// A board with all its pawns, but without a match.
class BareTable : public Node {
public:
    BareTable();

    BoardRoot& board;
    CameraRig& camera;
    BoardManager& board_manager;
    PawnController& pawns;

private:
    void ready() override;
};
