#pragma once
#include "engine/world/world_picture.h"

/// For what is seen from near by: there the ink line that it has on the board would be a brush stroke.
void draw_finely(Node3D& look);
/// Gives a small world of its own the light in which single things are shown, and an eye.
Camera& light_up(WorldView& stage);

/// A pawn in a small world of its own, as one widget among others.
class PawnPortrait : public WorldPicture {
public:
    static constexpr float TARGET_HEIGHT = 0.7f; ///< whatever the size of its skin
    static constexpr float MOST_SCALE = 4.2f; ///< so that what is low does not get too broad

    PawnPortrait();
    bool has_pawn() const { return _rig.child_count() > 0; }

protected:
    /// It stands in the middle of the ground, facing the player, in the place of the one before.
    void stand_up(std::unique_ptr<Node3D> pawn, int seat);
    void remove();
    /// The ground that it stands on: moves with it.
    Node3D& mount() const { return _mount; }
    /// The same, as large as a pawn is on the board.
    Node3D& rig() const { return _rig; }

private:
    Node3D& _mount;
    Node3D& _rig;
};
