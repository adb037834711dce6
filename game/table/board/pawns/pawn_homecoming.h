#pragma once
#include "game/ludo/rules/few.h"
#include "game/table/board/pawns/pawn_figure.h"

class PawnController;
class PawnPace;

/// Animates how a pawn takes its place in the sanctuary, and how a seat's pawns celebrate there.
class PawnHomecoming : public Node {
public:
    PawnHomecoming(PawnController& pawns, PawnPace& pace) : _pawns(pawns), _pace(pace) { }

    /// Spins the pawn over to its pedestal, where it bounces to rest. With `pops_up` it hops first, which needs free
    /// space around the pawn.
    Task<> arrive(Weak<PawnFigure> mover, Vec3 target, bool pops_up);
    /// Shows a puff in the seat's colour around a pawn that has arrived.
    void welcome(const PawnFigure& figure);
    /// Makes the given pawns dance.
    void celebrate(const Ids& pawn_ids);

private:
    PawnController& _pawns;
    PawnPace& _pace;
};
