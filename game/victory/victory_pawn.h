#pragma once
#include "engine/world/world_picture.h"

/// A copy of the winner's pawn on the podium, in a small world of its own. It is squashed as it lands, shows its joy
/// and turns once around.
class VictoryPawn : public WorldPicture {
public:
    static constexpr float TARGET_HEIGHT = 0.7f; ///< whatever the size of its skin
    static constexpr double LAND_SECONDS = 0.32, TURN_DELAY = 0.9, TURN_SECONDS = 2.4;

    VictoryPawn();
    /// False, and nothing shown, when there is no such pawn.
    bool show_clone(const Node3D* source, int seat);
    bool has_pawn() const { return _rig.child_count() > 0; }
    void land();
    /// At rest at once, facing the player.
    void settle();
    void clear();

private:
    void _normalize(const Node3D& pawn);

    Node3D& _mount;
    Node3D& _rig;
    Tween _moving;
    int _seat = -1;
};
