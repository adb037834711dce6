#pragma once
#include "engine/world/mesh_instance.h"

/// Returns the height at a share of a jump, relative to its greatest height. The curve is steep at both ends, to clear
/// pawns that stand beside them.
inline float jump_arc(double share)
{
    return float(1 - std::pow(2 * share - 1, 4));
}

/// One pawn on the board. The node's own position is the pawn's place. Everything else that moves the pawn has a node
/// of its own, so that animations don't interfere with each other:
///
///     Pawn_7             place on the board
///         Footing        slides while the pawns on its cell rearrange
///             Ground         stays on the board when the pawn flies or sits below it: marks around the pawn
///             EmoteSocket    attachments of other modules
///             Stature        grows and shrinks while the pawns on its cell rearrange
///                 ContactShadow
///                 YieldLift      raised while another pawn passes
///                     VisualPivot    shaken, tilted and squashed by events around the pawn
///                         mesh root      hops, sinks, and turns to where the pawn looks
///                             mesh node      scaled down if the pawn shares its cell
class PawnFigure : public Node3D {
public:
    /// A look that doesn't face −z has a mark "facing_yaw_offset_deg", by which it is turned.
    PawnFigure(int pawn_id, std::unique_ptr<Node3D> look);

    /// Returns the mesh that gets the seat's colours: the look itself, or the first mesh below it. Null if there is
    /// none.
    static MeshInstance* find_mesh_instance(Node3D& look);

    const int pawn_id;
    Node3D& footing;
    Node3D& ground;
    Node3D& socket;
    Node3D& stature;
    Node3D& yield_lift;
    Node3D& visual_pivot;
    Node3D& mesh_root;
    Node3D* mesh_node; ///< the look's own mesh

    /// The pawn's scale: 1 if it is alone on its cell.
    float size() const { return mesh_node->scale().x; }
    void set_size(float size);
    /// Makes the pawn visible and upright, whatever an animation has left behind.
    void stand();
    /// Moves the pawn, also into the air or a pit. The marks around it stay on the board, and its shadow beneath it.
    void place_at(Vec3 position);

    // Facing, in radians about the vertical; 0 looks along −z
    std::optional<float> heading() const { return _heading; }
    void set_heading(float heading);
    Vec3 facing_direction() const;
    static float heading_from_direction(Vec3 direction) { return std::atan2(-direction.x, -direction.z); }
    /// Reads the heading after the mesh root was rotated directly.
    void read_heading();

    /// Returns the height of the pawn's top above its place.
    float head_height() const;

    // Animations
    Tween turning;
    Tween regrouping; ///< making room for others
    Tween sinking; ///< the part of a capture that the move waits for
    Tween emerging;
    Tween pulsing; ///< the pawn can be selected
    Tween bouncing; ///< from a blow on the board
    Tween dancing; ///< all pawns of the seat are in the sanctuary
    bool is_moving = false; ///< on its way to another cell; it only makes room for others once it is there
    bool is_arriving = false; ///< in the sanctuary
    bool is_doomed = false; ///< captured, but its captor is still on the way

private:
    Node3D& _add_contact_shadow();

    Node3D& _contact_shadow;
    std::optional<float> _heading;
};
