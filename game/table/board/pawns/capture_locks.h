#pragma once
#include "engine/scene/node.h"

class PawnController;

/// Hangs a lock over each pawn that has captured: it may not move again this turn. The lock stays until its seat's next
/// turn, as a sign of whoever struck last.
class CaptureLocks : public Node {
public:
    static constexpr std::string_view NAME = "CaptureLockIcon"; ///< of each lock, under the pawn's socket

    explicit CaptureLocks(PawnController& pawns) : _pawns(pawns) { }

private:
    void ready() override;
    void _hang_over(int pawn_id);
    void _take_from(int pawn_id);
    Task<> _clear_seat(int seat);

    PawnController& _pawns;
};
