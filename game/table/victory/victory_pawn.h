#pragma once
#include "game/table/board/pawns/pawn_portrait.h"

/// A copy of the winner's pawn on the podium. It is squashed as it lands, shows its joy, turns once around, and then
/// hops now and then.
class VictoryPawn : public PawnPortrait {
public:
    static constexpr double LAND_SECONDS = 0.32, TURN_DELAY = 0.9, TURN_SECONDS = 2.4;

    /// Its picture is that many times as large as the room it takes up: what it shows may reach beyond.
    static constexpr float ROOM = 2;

    VictoryPawn();
    /// False, and nothing shown, when there is no such pawn.
    bool show_clone(const Node3D* source, int seat);
    void land();
    /// At rest at once, facing the player.
    void settle();
    void clear();

private:
    void _hop();

    Tween _moving, _hopping;
    int _seat = -1;
};
