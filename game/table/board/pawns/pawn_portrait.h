#pragma once
#include "engine/world/world_picture.h"

/// Makes a look's outlines thinner for close views, where those used on the board would be much too thick.
void draw_finely(Node3D& look);
/// Adds the light for showing a single object to a small world, and a camera, which is returned.
Camera& light_up(WorldView& stage);

/// A widget that shows a pawn in a small world of its own.
class PawnPortrait : public WorldPicture {
public:
    static constexpr float TARGET_HEIGHT = 0.7f; ///< of every pawn, whatever its skin
    static constexpr float MOST_SCALE = 4.2f; ///< so that low skins don't get too broad

    PawnPortrait();
    bool has_pawn() const { return _rig.child_count() > 0; }

protected:
    /// Puts the pawn in the middle of the ground, facing the player, in place of the former pawn.
    void stand_up(std::unique_ptr<Node3D> pawn, int seat);
    void remove();
    /// The ground on which the pawn stands. Moving it moves the pawn.
    Node3D& mount() const { return _mount; }
    /// The same ground in the scale of the board, for effects that are made for pawns on the board.
    Node3D& rig() const { return _rig; }

private:
    Node3D& _mount;
    Node3D& _rig;
};
