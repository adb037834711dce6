#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <glm/common.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>
#include <optional>
#include <string_view>

using Vec2 = glm::vec2;
using Vec3 = glm::vec3;
using Vec4 = glm::vec4;

/// An axis-aligned rectangle in interface units: x points right, y down.
struct Rect {
    Vec2 position{0};
    Vec2 size{0};

    Vec2 end() const { return position + size; }
    Vec2 center() const { return position + size * 0.5f; }
    bool is_empty() const { return size.x <= 0 || size.y <= 0; }
    bool contains(Vec2 point) const
    {
        return point.x >= position.x && point.y >= position.y && point.x < end().x && point.y < end().y;
    }
    Rect grown(float by) const { return {position - by, size + 2 * by}; }
    Rect intersection(const Rect& other) const
    {
        const Vec2 from = glm::max(position, other.position);
        return {from, glm::max(glm::min(end(), other.end()) - from, Vec2(0))};
    }
    Rect merged(const Rect& other) const
    {
        const Vec2 from = glm::min(position, other.position);
        return {from, glm::max(end(), other.end()) - from};
    }
    bool operator==(const Rect&) const = default;
};

/// Red, green, blue and opacity from 0 to 1. Glowing colours have values above 1.
struct Color {
    float r = 1, g = 1, b = 1, a = 1;

    /// Reads "#rrggbb" or "#rrggbbaa". Returns opaque magenta for anything else.
    static Color hex(std::string_view text) { return parse(text).value_or(Color{1, 0, 1, 1}); }
    /// Like `hex`, but returns nullopt for anything else.
    static std::optional<Color> parse(std::string_view text);

    Color with_alpha(float alpha) const { return {r, g, b, alpha}; }
    Color darkened(float k) const { return {r * (1 - k), g * (1 - k), b * (1 - k), a}; }
    Color lightened(float k) const { return {r + (1 - r) * k, g + (1 - g) * k, b + (1 - b) * k, a}; }
    Color mixed(const Color& other, float k) const
    {
        return {std::lerp(r, other.r, k), std::lerp(g, other.g, k), std::lerp(b, other.b, k), std::lerp(a, other.a, k)};
    }
    float luminance() const { return 0.2126f * r + 0.7152f * g + 0.0722f * b; }
    Color operator*(const Color& other) const { return {r * other.r, g * other.g, b * other.b, a * other.a}; }
    bool operator==(const Color&) const = default;
};

/// Moves, turns and scales points of the plane: x' = x * right + y * down + origin.
struct Transform2D {
    Vec2 right{1, 0};
    Vec2 down{0, 1};
    Vec2 origin{0};

    static Transform2D make(Vec2 origin, float angle, Vec2 scale)
    {
        const float c = std::cos(angle);
        const float s = std::sin(angle);
        return {{c * scale.x, s * scale.x}, {-s * scale.y, c * scale.y}, origin};
    }
    Vec2 operator*(Vec2 point) const { return right * point.x + down * point.y + origin; }
    Transform2D operator*(const Transform2D& inner) const
    {
        return {turned(inner.right), turned(inner.down), *this * inner.origin};
    }
    Vec2 turned(Vec2 direction) const { return right * direction.x + down * direction.y; }
    float determinant() const { return right.x * down.y - right.y * down.x; }
    /// Returns the identity if the transformation has no inverse.
    Transform2D inverse() const
    {
        const float d = determinant();
        if (d == 0)
            return {};
        Transform2D back{{down.y / d, -right.y / d}, {-down.x / d, right.x / d}, {}};
        back.origin = -back.turned(origin);
        return back;
    }
    bool operator==(const Transform2D&) const = default;
};

/// Returns the bounding box of the transformed rectangle.
Rect around(const Transform2D& transform, const Rect& rect);
