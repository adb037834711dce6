#pragma once
#include "game/table/board/pawns/pawn_portrait.h"

/// A copy of the winner's pawn on the podium. It is squashed as it lands, plays its emote, turns around once, and then
/// hops from time to time.
class VictoryPawn : public PawnPortrait {
public:
    static constexpr Vec3 LAND_SQUASH{1.22f, 0.74f, 1.22f};
    static constexpr double LAND_SECONDS = 0.32, TURN_DELAY = 0.9, TURN_SECONDS = 2.4;
    static constexpr float TURN_DEGREES = 360;

    /// How much larger the picture is than the pawn's place in the layout, as emotes need room around the pawn.
    static constexpr float ROOM = 2;

    VictoryPawn();
    /// Returns false and shows nothing if there is no such pawn.
    bool show_clone(const Node3D* source, int seat);
    void land();
    /// Stops all movements, facing the player.
    void settle();
    void clear();

private:
    void _hop();

    Tween _moving, _hopping;
    int _seat = -1;
};
