/*
 * Supplies colours and basic surfaces for the board's meshes. Outlines are lists of points in the
 * ground plane, whose second coordinate becomes z; the moulding code copies such an outline once
 * per brim at varying insets and heights and joins the copies into bands. Colours are stored per
 * vertex, so they blend across each surface.
 */
#include "game/table/board/table/glaze.h"
#include "engine/base/polygon.h"
#include <glm/gtc/constants.hpp>

/// The inverse of the renderer's tone mapping, which compresses bright colours.
Color painted(Color color)
{
    // Squaring approximates the step from screen value to linear light, and the final root undoes
    // it. Between them the positive root of a quadratic inverts the tone curve. For example, 0.5
    // becomes about 0.41. The cap at 0.9 keeps white at about 1.33, where the steep end of the
    // curve would give about 2.69.
    const auto back = [](float shown) {
        const float light = std::min(shown * shown, 0.9f);
        const float a = 2.51f - 2.43f * light;
        const float b = 0.59f * light - 0.03f;
        return std::sqrt((b + std::sqrt(b * b + 4 * a * 0.14f * light)) / (2 * a));
    };
    return {back(color.r), back(color.g), back(color.b), color.a};
}

// Each corner becomes steps + 1 points on a quarter circle, from `radius` before the corner to
// `radius` after it. `steps` must be at least 1, and `radius` at most half the shortest side, or
// neighbouring arcs overlap.
std::vector<Vec2> rounded(const std::vector<Vec2>& corners, float radius, int steps)
{
    std::vector<Vec2> outline;
    const std::size_t count = corners.size();
    for (std::size_t i = 0; i < count; i++) {
        const Vec2 back = glm::normalize(corners[(i + count - 1) % count] - corners[i]) * radius;
        const Vec2 on = glm::normalize(corners[(i + 1) % count] - corners[i]) * radius;
        for (int step = 0; step <= steps; step++) {
            const float angle = glm::half_pi<float>() * float(step) / float(steps);
            outline.push_back(corners[i] + back + on - on * std::cos(angle) - back * std::sin(angle));
        }
    }
    return outline;
}

std::vector<Vec2> rounded_square(float size, float radius, int steps)
{
    const float reach = size / 2;
    return rounded({{reach, reach}, {-reach, reach}, {-reach, -reach}, {reach, -reach}}, radius, steps);
}

/// Returns the index of the first point of the last brim.
static std::uint32_t _mould(MeshBuilder& b, std::span<const Vec2> outline, std::span<const Brim> brims)
{
    const auto count = std::uint32_t(outline.size());
    // The slightly larger copy serves only to find the outward direction at each point.
    const std::vector<Vec2> beside = grown(outline, 0.001f);
    std::uint32_t last = 0;
    for (const Brim& brim : brims) {
        // Points are matched by index, so each inset copy must keep the outline's count and order.
        const std::vector<Vec2> line = grown(outline, -brim.inset);
        b.color(brim.color);
        std::uint32_t first = 0;
        for (std::uint32_t i = 0; i < count; i++) {
            const Vec2 out = glm::normalize(beside[i] - outline[i]) * std::sin(brim.lean);
            const auto index = b.vertex({line[i].x, brim.height, line[i].y}, {out.x, std::cos(brim.lean), out.y});
            first = i ? first : index;
        }
        // The first brim has nothing to join. Later bands reuse the previous brim's vertices,
        // which makes the shading smooth. The triangles face up only if the outline runs in the
        // direction of rounded_square().
        for (std::uint32_t i = 0; &brim != &brims.front() && i < count; i++) {
            const std::uint32_t next = (i + 1) % count;
            b.triangle(last + i, first + i, first + next).triangle(last + i, first + next, last + next);
        }
        last = first;
    }
    return last;
}

void add_moulded(MeshBuilder& b, std::span<const Vec2> outline, std::span<const Brim> brims)
{
    _mould(b, outline, brims);
}

void add_moulded(MeshBuilder& b, std::span<const Vec2> outline, std::span<const Brim> brims, Color middle)
{
    const auto count = std::uint32_t(outline.size());
    const std::uint32_t last = _mould(b, outline, brims);
    // The fan meets at x = z = 0, so the outline must surround the origin.
    const std::uint32_t center = b.color(middle).vertex({0, brims.back().height, 0}, UP);
    for (std::uint32_t i = 0; i < count; i++)
        b.triangle(last + i, center, last + (i + 1) % count);
}

void add_glow(MeshBuilder& b, float inner, float outer, Color from, Color to, int corners)
{
    std::uint32_t before = 0;
    // The last pair repeats the position of the first and closes the ring without wrapping
    // indices.
    for (int i = 0; i <= corners; i++) {
        const float angle = glm::two_pi<float>() * float(i) / float(corners);
        const Vec3 direction(std::cos(angle), 0, -std::sin(angle));
        const std::uint32_t near = b.color(from).vertex(direction * inner, UP);
        const std::uint32_t far = b.color(to).vertex(direction * outer, UP);
        if (i > 0)
            b.triangle(before, before + 1, far);
        // With an inner radius of 0 this triangle would have no area.
        if (i > 0 && inner > 0)
            b.triangle(before, far, near);
        before = near;
    }
}
