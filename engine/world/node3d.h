#pragma once
#include "engine/scene/node.h"
#include "engine/scene/tween.h"
#include "engine/world/space.h"

class WorldView;

/// A node with a place in a 3D world: x points right, y up and −z ahead. Its children move, turn and scale with it.
///
/// It belongs to the world of the nearest `WorldView` above it, or to that of the window if there is none. Angles are
/// in radians. A rotation is about y first, then x, then z. Its numbers stay as they were set, so that a tween from 0
/// to 2π is a full turn.
class Node3D : public Node {
public:
    // Relative to the parent
    Vec3 position() const { return _position; }
    void set_position(Vec3 position);
    Vec3 rotation() const { return _rotation; }
    void set_rotation(Vec3 rotation);
    Vec3 scale() const { return _scale; }
    void set_scale(Vec3 scale);
    void set_scale(float scale) { set_scale(Vec3(scale)); }
    Quat orientation() const { return _orientation; }
    void set_orientation(Quat orientation);
    Mat4 transform() const;
    void set_transform(const Mat4& transform);

    // Relative to the world
    Mat4 global_transform() const;
    void set_global_transform(const Mat4& transform);
    Vec3 global_position() const { return Vec3(global_transform()[3]); }
    void set_global_position(Vec3 position);
    Vec3 to_global(Vec3 point) const { return Vec3(global_transform() * glm::vec4(point, 1)); }
    Vec3 to_local(Vec3 point) const { return Vec3(glm::inverse(global_transform()) * glm::vec4(point, 1)); }
    /// Turns the −z axis towards a point of the world, and keeps the node as upright as possible.
    void look_at(Vec3 target, Vec3 up = UP);

    /// The box around what this node itself shows, in its own coordinates. Empty if it shows nothing.
    virtual Bounds own_bounds() const { return {}; }
    /// The same, including everything below this node.
    Bounds bounds() const;

    /// Returns a copy of this node and all 3D nodes below it, with their current places, names, visibility and looks.
    /// Nodes of types that the engine doesn't know become plain ones.
    std::unique_ptr<Node3D> duplicate() const;

protected:
    /// Returns a new node of the same type and look. `duplicate` copies place, name and children.
    virtual std::unique_ptr<Node3D> copy_self() const { return std::make_unique<Node3D>(); }
    /// Call it when the node looks different, so that the next frame is drawn.
    void changed() const;

private:
    Vec3 _position{0};
    Vec3 _rotation{0};
    Vec3 _scale{1};
    Quat _orientation{1, 0, 0, 0};
};

/// `co_await tween(pawn).position(cell).over(0.3).curve(SINE_IN_OUT)`
class Node3DTween : public TweenBuilder<Node3DTween> {
public:
    explicit Node3DTween(Node3D& node) : TweenBuilder(node), _node(node) { }

    Node3DTween& position(Vec3 to);
    Node3DTween& scale(Vec3 to);
    Node3DTween& scale(float to) { return scale(Vec3(to)); }
    Node3DTween& rotation(Vec3 to);
    // Single numbers, so that other tweens can change the rest
    Node3DTween& height(float to) { return _position(1, to); }
    Node3DTween& x(float to) { return _position(0, to); }
    Node3DTween& z(float to) { return _position(2, to); }
    Node3DTween& pitch(float to) { return _angle(0, to); }
    Node3DTween& heading(float to) { return _angle(1, to); }
    Node3DTween& roll(float to) { return _angle(2, to); }

private:
    Node3DTween& _position(int axis, float to);
    Node3DTween& _angle(int axis, float to);

    Node3D& _node;
};
inline Node3DTween tween(Node3D* node)
{
    return Node3DTween(*node);
}
inline Node3DTween tween(Node3D& node)
{
    return Node3DTween(node);
}
