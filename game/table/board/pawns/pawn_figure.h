#pragma once
#include "engine/world/mesh_instance.h"

/// How high a jump is, as a share of its greatest height: up and down steeply, to clear those beside both ends.
inline float jump_arc(double share)
{
    return float(1 - std::pow(2 * share - 1, 4));
}

/// One pawn on the board. Its own position is its place; what else moves it has a part of its own, so that no two get
/// into each other's way:
///
///     Pawn_7             place on the board
///         Footing        slides while those on its cell make room
///             Ground         stays on the board when the pawn flies or sits below it: marks around it
///             EmoteSocket    where others hang things
///             Stature        grows and shrinks while they make room
///                 ContactShadow
///                 YieldLift      raised when another passes
///                     VisualPivot    shaken, tilted, squashed by whatever happens around
///                         mesh root      hops, sinks, turns where it looks
///                             mesh node      size among those who share its cell
class PawnFigure : public Node3D {
public:
    /// A look that does not face −z says so: its mark "facing_yaw_offset_deg" turns it.
    PawnFigure(int pawn_id, std::unique_ptr<Node3D> look);

    /// What a look's colours are put on: its first mesh, itself included; nothing when it has none.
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

    /// Among those who share its cell; 1 for one that has it alone.
    float size() const { return mesh_node->scale().x; }
    void set_size(float size);
    /// Shown and standing, whatever a motion left behind.
    void stand();
    /// Wherever it is, in the air or in a pit, the marks around it stay on the board, and its shadow beneath it.
    void place_at(Vec3 position);

    // Facing, in radians about the vertical; 0 looks along −z
    std::optional<float> heading() const { return _heading; }
    void set_heading(float heading);
    Vec3 facing_direction() const;
    static float heading_of(Vec3 direction) { return std::atan2(-direction.x, -direction.z); }
    /// Takes the heading that the mesh root was turned to by hand.
    void read_heading();

    /// The height of its top above its place.
    float head_height() const;

    // What plays
    Tween turning;
    Tween regrouping; ///< making room for others
    Tween sinking; ///< the part of a capture that the move waits for
    Tween emerging;
    Tween pulsing; ///< it may be chosen
    Tween bouncing; ///< from a blow on the board
    Tween dancing; ///< all of its seat are home
    bool is_arriving = false; ///< in the sanctuary
    bool is_doomed = false; ///< captured, but its captor is still on the way

private:
    Node3D& _add_contact_shadow();

    Node3D& _contact_shadow;
    std::optional<float> _heading;
};
