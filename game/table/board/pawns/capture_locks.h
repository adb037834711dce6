#pragma once
#include "engine/scene/node.h"
#include "game/ludo/rules/few.h"

class PawnController;

/// Shows a lock over each pawn that has captured, and so may not move again this turn. The lock stays until its seat's
/// next turn, to show who captured last.
class CaptureLocks : public Node {
public:
    static constexpr std::string_view NAME = "CaptureLockIcon"; ///< node name of each lock, below the pawn's socket

    explicit CaptureLocks(PawnController& pawns) : _pawns(pawns) { }
    /// Call if the player returns to a turn in which these pawns have captured.
    void restore(const Ids& pawn_ids);

private:
    void ready() override;
    void _add_lock(int pawn_id);
    void _remove_lock(int pawn_id);
    Task<> _clear_seat(int seat);

    PawnController& _pawns;
};
