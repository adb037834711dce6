/*
 * Moves boxes and rays between coordinate systems, and finds where a ray first meets a simple
 * shape. Boxes and cylinders are treated as overlaps of ranges along the ray: the latest entry
 * must not come after the earliest exit. For the solid shapes, a ray that starts inside hits at
 * distance 0, and shapes behind the origin are missed.
 */
#include "engine/world/space.h"

Bounds Bounds::moved(const Mat4& by) const
{
    // An empty box has the size 0 and its centre at 0, so without this it would become a single
    // point and no longer be empty.
    if (is_empty())
        return {};
    // The axes of the box add up: each widens the result by how far it reaches along the axes of the world.
    const Vec3 middle = Vec3(by * Vec4(center(), 1));
    const Vec3 half = size() * 0.5f;
    // A quarter turn about z takes the half size (2, 1, 1) to the reach (1, 2, 1).
    const Vec3 reach = glm::abs(Vec3(by[0])) * half.x + glm::abs(Vec3(by[1])) * half.y + glm::abs(Vec3(by[2])) * half.z;
    return {middle - reach, middle + reach};
}

std::optional<float> Ray::hit_plane(Vec3 point, Vec3 normal) const
{
    const float approach = glm::dot(direction, normal);
    // A ray that is almost parallel to the plane would divide by nearly 0.
    if (std::abs(approach) < 1e-7f)
        return {};
    const float distance = glm::dot(point - origin, normal) / approach;
    return distance >= 0 ? std::optional(distance) : std::nullopt;
}

std::optional<float> Ray::hit_box(const Bounds& box) const
{
    if (box.is_empty())
        return {};
    // A direction component of 0 gives infinities: they don't limit the range if the origin is
    // between the two faces, and rule out a hit if it is outside.
    const Vec3 a = (box.from - origin) / direction;
    const Vec3 b = (box.to - origin) / direction;
    const Vec3 in = glm::min(a, b);
    const Vec3 out = glm::max(a, b);
    const float entry = std::max({in.x, in.y, in.z, 0.f});
    return entry <= std::min({out.x, out.y, out.z}) ? std::optional(entry) : std::nullopt;
}

std::optional<float> Ray::hit_cylinder(Vec3 base, float radius, float height) const
{
    // The ray is in the endless cylinder from `in` to `out`, and between the planes of the lids from `low` to `high`.
    const Vec3 from = origin - base;
    const float a = direction.x * direction.x + direction.z * direction.z;
    const float b = from.x * direction.x + from.z * direction.z;
    const float c = from.x * from.x + from.z * from.z - radius * radius;
    float in = 0;
    float out = 1e30f;
    // Solves a·t² + 2b·t + c = 0 in the xz plane. An almost vertical ray has no such crossings,
    // and is either within the circle all along or never.
    if (a > 1e-9f) {
        const float d = b * b - a * c;
        if (d < 0)
            return {};
        in = (-b - std::sqrt(d)) / a;
        out = (-b + std::sqrt(d)) / a;
    } else if (c > 0)
        return {};
    if (std::abs(direction.y) > 1e-9f) {
        const float low = -from.y / direction.y;
        const float high = (height - from.y) / direction.y;
        in = std::max(in, std::min(low, high));
        out = std::min(out, std::max(low, high));
    } else if (from.y < 0 || from.y > height)
        return {};
    in = std::max(in, 0.f);
    return in <= out ? std::optional(in) : std::nullopt;
}

std::optional<float> Ray::hit_sphere(Vec3 center, float radius) const
{
    const Vec3 from = origin - center;
    const float b = glm::dot(from, direction);
    // The squared term has the factor 1 only because `direction` has the length 1. Seen head-on
    // from 5 away, radius 2 gives b = -5, d = 4 and the distance 3.
    const float d = b * b - glm::dot(from, from) + radius * radius;
    if (d < 0 || -b + std::sqrt(d) < 0)
        return {};
    return std::max(0.f, -b - std::sqrt(d));
}

Ray Ray::moved(const Mat4& by) const
{
    // The 3×3 part leaves out the translation, which must not affect a direction.
    return {Vec3(by * Vec4(origin, 1)), glm::normalize(glm::mat3(by) * direction)};
}
