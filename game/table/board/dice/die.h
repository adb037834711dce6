#pragma once
#include "engine/world/mesh_instance.h"
#include "game/shared/goods/looks.h"

/// One die: a cube with round edges whose opposite faces add up to 7. It stands on its position, above its shadow.
class Die3D : public Node3D {
public:
    Die3D();

    /// Shared by all dice, one unit long: surface 0 is the body, surface 1 the pips.
    static std::shared_ptr<Mesh> get_die_mesh();
    /// The body's and the pips' material.
    static std::array<std::shared_ptr<Material>, 2> skin_materials(const DiceSkinDefinition& skin);
    void apply_skin(const DiceSkinDefinition& skin);

    /// Returns the orientation of a die that shows `value`, turned by `yaw` about the vertical axis.
    static Quat resting_basis(int value, float yaw = 0);
    /// Returns the value of the face that points up the most.
    static int top_value(Quat turn);

    /// Draws the die `lift` above its position. A `height` below 1 flattens it, whichever face is up. Its shadow falls
    /// on the `ground`, which may be higher than its position.
    void set_shape(float size, float lift = 0, float height = 1, float ground = 0);
    /// Shows a glow around the die's foot, as a sign that the player may touch it.
    void set_lit(bool is_lit) { _light.set_visible(is_lit); }
    Vec3 middle() const { return _shape.global_position(); }
    Quat turn() const { return _cube.orientation(); }
    void set_turn(Quat turn) { _cube.set_orientation(turn); }

private:
    Node3D& _shape;
    MeshInstance& _cube;
    MeshInstance& _light;
    MeshInstance& _shadow;
};
