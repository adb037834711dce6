/*
 * Keeps a node's place as position, scale and rotation, the latter both as angles and as a
 * quaternion, and works out matrices from them on demand. The local setters ignore an equal value
 * and otherwise ask for a new frame through `changed`. The setters for world space convert into
 * the space of the nearest 3D node above and end in the local ones. Global transforms aren't
 * cached, so each request walks up the tree.
 */
#include "engine/world/node3d.h"
#include "engine/scene/tree.h"

/// About y first, then x, then z.
static Quat _turn(Vec3 rotation)
{
    // The rightmost factor acts on a vector first. `_angles` reads its matrix entries on the basis
    // of this order, so both must change together.
    return glm::angleAxis(rotation.y, UP) * glm::angleAxis(rotation.x, Vec3(1, 0, 0))
        * glm::angleAxis(rotation.z, Vec3(0, 0, 1));
}

static Vec3 _angles(const glm::mat3& turn)
{
    // Rounding can push the entry slightly past 1, where `asin` would give NaN.
    const float sine = std::clamp(-turn[2][1], -1.f, 1.f);
    // With x at a quarter turn up or down, y and z turn about the same line and can't be told
    // apart, so y takes the whole turn and z becomes 0.
    if (std::abs(sine) > 0.99999f)
        return {std::asin(sine), std::atan2(-turn[0][2], turn[0][0]), 0};
    return {std::asin(sine), std::atan2(turn[2][0], turn[2][2]), std::atan2(turn[0][1], turn[1][1])};
}

void Node3D::changed() const
{
    if (is_shown())
        tree().request_draw();
}

void Node3D::set_position(Vec3 position)
{
    if (position == _position)
        return;
    _position = position;
    changed();
}

void Node3D::set_rotation(Vec3 rotation)
{
    if (rotation == _rotation)
        return;
    _rotation = rotation;
    _orientation = _turn(rotation);
    changed();
}

void Node3D::set_orientation(Quat orientation)
{
    if (orientation == _orientation)
        return;
    _orientation = glm::normalize(orientation);
    // These angles lie within half a turn either way, so a rotation set as 2π comes back as about
    // 0 after a new orientation.
    _rotation = _angles(glm::mat3_cast(_orientation));
    changed();
}

void Node3D::set_scale(Vec3 scale)
{
    if (scale == _scale)
        return;
    _scale = scale;
    changed();
}

Mat4 Node3D::transform() const
{
    const glm::mat3 turn = glm::mat3_cast(_orientation);
    // Scaling the columns of the rotation means that a point is scaled first, then turned, then
    // moved.
    return {Vec4(turn[0] * _scale.x, 0), Vec4(turn[1] * _scale.y, 0), Vec4(turn[2] * _scale.z, 0), Vec4(_position, 1)};
}

void Node3D::set_transform(const Mat4& transform)
{
    glm::mat3 turn(transform);
    Vec3 scale(glm::length(turn[0]), glm::length(turn[1]), glm::length(turn[2]));
    // A quaternion can't hold a mirroring, so x takes the sign. A scale of (1, -1, 1) comes back
    // as (-1, 1, 1) with a half turn about z, which is the same matrix.
    if (glm::determinant(turn) < 0)
        scale.x = -scale.x;
    for (int i = 0; i < 3; i++)
        if (scale[i] != 0)
            turn[i] /= scale[i];
    set_position(Vec3(transform[3]));
    set_scale(scale);
    // An axis scaled to 0 has lost its direction, so the previous orientation stays.
    if (scale.x != 0 && scale.y != 0 && scale.z != 0)
        set_orientation(glm::quat_cast(turn));
}

Mat4 Node3D::global_transform() const
{
    Mat4 whole = transform();
    // Nodes without a 3D place are passed over, but the walk continues above them.
    for (const Node* above = parent(); above; above = above->parent())
        if (const auto* place = dynamic_cast<const Node3D*>(above))
            whole = place->transform() * whole;
    return whole;
}

static Mat4 _above(const Node3D& node)
{
    const auto* parent = node.above<Node3D>();
    return parent ? parent->global_transform() : Mat4(1);
}

void Node3D::set_global_transform(const Mat4& transform)
{
    // The global matrix is the one above times the local one, so the inverse of the one above
    // leaves the local part. This needs a non-zero scale in the nodes above.
    set_transform(glm::inverse(_above(*this)) * transform);
}

void Node3D::set_global_position(Vec3 position)
{
    set_position(Vec3(glm::inverse(_above(*this)) * Vec4(position, 1)));
}

void Node3D::look_at(Vec3 target, Vec3 up)
{
    const Vec3 away = global_position() - target;
    if (glm::length(away) < 1e-6f)
        return;
    const Vec3 back = glm::normalize(away);
    // An `up` along the line of sight would give a cross product near zero. Looking straight down,
    // `back` is (0, 1, 0), `up` becomes −z and `right` comes out as +x.
    if (std::abs(glm::dot(back, glm::normalize(up))) > 0.9999f)
        up = std::abs(back.z) < 0.9f ? Vec3(0, 0, -1) : Vec3(1, 0, 0);
    const Vec3 right = glm::normalize(glm::cross(up, back));
    const glm::mat3 turn(right, glm::cross(back, right), back);
    glm::mat3 above(_above(*this));
    // Without the scale, the transposed matrix can serve as the inverse of the rotation above.
    for (int i = 0; i < 3; i++)
        above[i] = glm::normalize(above[i]);
    set_orientation(glm::quat_cast(glm::transpose(above) * turn));
}

static void _collect(const Node& node, const Mat4& place, Bounds& box)
{
    if (const auto* shown = dynamic_cast<const Node3D*>(&node))
        box.add(shown->own_bounds().moved(place));
    // `place` leads from the child's parent to the node where the collection began. A child
    // without a 3D place hands it on unchanged.
    for (int i = 0; i < node.child_count(); i++) {
        const auto* child = dynamic_cast<const Node3D*>(&node.child(i));
        _collect(node.child(i), child ? place * child->transform() : place, box);
    }
}

Bounds Node3D::bounds() const
{
    Bounds box;
    // Starts from the identity rather than `transform()`, which keeps the box in the node's own
    // coordinates.
    _collect(*this, Mat4(1), box);
    return box;
}

std::unique_ptr<Node3D> Node3D::duplicate() const
{
    auto copy = copy_self();
    copy->set_name(name());
    copy->set_visible(is_visible());
    // Copies the fields directly, because `set_orientation` would recompute the angles and lose
    // full turns.
    copy->_position = _position;
    copy->_rotation = _rotation;
    copy->_orientation = _orientation;
    copy->_scale = _scale;
    for (const Node* child : own_children())
        if (const auto* inner = dynamic_cast<const Node3D*>(child))
            copy->add_child(inner->duplicate());
    return copy;
}

// ---------------------------------------------------------------------------------------------------------------------

Node3DTween& Node3DTween::position(Vec3 to)
{
    // The lambdas capture the node and not `this`, since the tween builder may be a temporary that
    // is gone when they run.
    Node3D& node = _node;
    return track<Vec3>([&node] { return node.position(); }, [&node](const Vec3& at) { node.set_position(at); }, to);
}

Node3DTween& Node3DTween::scale(Vec3 to)
{
    Node3D& node = _node;
    return track<Vec3>([&node] { return node.scale(); }, [&node](const Vec3& at) { node.set_scale(at); }, to);
}

Node3DTween& Node3DTween::rotation(Vec3 to)
{
    Node3D& node = _node;
    return track<Vec3>([&node] { return node.rotation(); }, [&node](const Vec3& at) { node.set_rotation(at); }, to);
}

Node3DTween& Node3DTween::_position(int axis, float to)
{
    Node3D& node = _node;
    return track<float>([&node, axis] { return node.position()[axis]; },
        [&node, axis](const float& at) {
            // Read anew at each step, as a position remembered from the start would undo what
            // other tweens do to the other axes.
            Vec3 position = node.position();
            position[axis] = at;
            node.set_position(position);
        },
        to);
}

Node3DTween& Node3DTween::_angle(int axis, float to)
{
    Node3D& node = _node;
    return track<float>([&node, axis] { return node.rotation()[axis]; },
        [&node, axis](const float& at) {
            Vec3 rotation = node.rotation();
            rotation[axis] = at;
            node.set_rotation(rotation);
        },
        to);
}
