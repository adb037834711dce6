#pragma once
#include "engine/base/geometry.h"
#include <glm/gtc/quaternion.hpp>
#include <glm/mat4x4.hpp>
#include <optional>

using Mat4 = glm::mat4;
using Quat = glm::quat;

inline constexpr Vec3 UP{0, 1, 0};

/// An axis-aligned box in space. It is empty until a point is added.
struct Bounds {
    Vec3 from{1e30f};
    Vec3 to{-1e30f};

    static Bounds around(Vec3 center, Vec3 size) { return {center - size * 0.5f, center + size * 0.5f}; }
    bool is_empty() const { return from.x > to.x; }
    Vec3 center() const { return (from + to) * 0.5f; }
    Vec3 size() const { return is_empty() ? Vec3(0) : to - from; }
    void add(Vec3 point)
    {
        from = glm::min(from, point);
        to = glm::max(to, point);
    }
    /// An empty box adds nothing.
    void add(const Bounds& other)
    {
        from = glm::min(from, other.from);
        to = glm::max(to, other.to);
    }
    /// Returns the axis-aligned box around this one after the transformation.
    Bounds moved(const Mat4& by) const;
    bool operator==(const Bounds&) const = default;
};

/// A half-line, such as from the camera through a touched point. `direction` has the length 1. The `hit` functions
/// return the distance to the hit, or nullopt.
struct Ray {
    Vec3 origin{0};
    Vec3 direction{0, 0, -1};

    Vec3 at(float distance) const { return origin + direction * distance; }
    /// The plane through `point`, hit from either side.
    std::optional<float> hit_plane(Vec3 point, Vec3 normal = UP) const;
    std::optional<float> hit_box(const Bounds& box) const;
    /// An upright cylinder that stands on `base`, including its lids.
    std::optional<float> hit_cylinder(Vec3 base, float radius, float height) const;
    std::optional<float> hit_sphere(Vec3 center, float radius) const;
    /// Returns the same ray in other coordinates. Its distances are then measured in these.
    Ray moved(const Mat4& by) const;
};
