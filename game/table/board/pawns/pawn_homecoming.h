#pragma once
#include "game/ludo/rules/few.h"
#include "game/table/board/pawns/pawn_figure.h"

class PawnController;
class PawnPace;

/// How a pawn takes its place in the sanctuary, and how a seat rejoices there.
class PawnHomecoming : public Node {
public:
    PawnHomecoming(PawnController& pawns, PawnPace& pace) : _pawns(pawns), _pace(pace) { }

    /// It spins over to its pedestal and bounces to rest; before that it pops up, unless somebody stands in the way.
    Task<> arrive(Weak<PawnFigure> mover, Vec3 target, bool pops_up);
    void welcome(const PawnFigure& figure);
    /// They dance.
    void celebrate(const Ids& pawn_ids);

private:
    PawnController& _pawns;
    PawnPace& _pace;
};
