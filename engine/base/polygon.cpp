/*
 * Cuts polygons into triangles by clipping ears, and shifts outlines outwards or inwards. For
 * triangles, the outline is first made counter-clockwise and its holes clockwise, then each hole
 * is merged through a bridge, so that one closed ring is left to clip. Points and their indices
 * travel together through all these steps, because the result refers to the caller's numbering.
 * Signs of cross products decide every question of direction.
 */
#include "engine/base/polygon.h"
#include <glm/geometric.hpp>
#include <limits>

// Positive if `b` points to the left of `a` with y up, negative if to the right, 0 if they are
// parallel.
static float _cross(Vec2 a, Vec2 b)
{
    return a.x * b.y - a.y * b.x;
}

float doubled_area(std::span<const Vec2> outline)
{
    float area = 0;
    // Sums the cross products of neighbouring points, the last paired with the first. The unit
    // square (0, 0), (1, 0), (1, 1), (0, 1) gives 0 + 1 + 1 + 0 = 2.
    for (std::size_t i = 0; i < outline.size(); i++)
        area += _cross(outline[i], outline[(i + 1) % outline.size()]);
    return area;
}

std::vector<Vec2> grown(std::span<const Vec2> outline, float by)
{
    // The normals below point to the right of each edge, which is outwards only if the outline is
    // counter-clockwise. This sign turns them round otherwise.
    const float side = doubled_area(outline) > 0 ? 1.f : -1.f;
    const std::size_t count = outline.size();
    std::vector<Vec2> result(count);
    for (std::size_t i = 0; i < count; i++) {
        const Vec2 in = outline[i] - outline[(i + count - 1) % count];
        const Vec2 out = outline[(i + 1) % count] - outline[i];
        // The lower limit keeps coinciding neighbours from causing a division by 0; their edge
        // then has a zero normal.
        const Vec2 a = Vec2(in.y, -in.x) / std::max(glm::length(in), 1e-6f);
        const Vec2 b = Vec2(out.y, -out.x) / std::max(glm::length(out), 1e-6f);
        // Both edges move by the same distance. At a very sharp corner, the point moves by at most twice that.
        const Vec2 middle = a + b;
        // At a right angle with normals (1, 0) and (0, 1), `middle` is (1, 1) and `squared` 2, so
        // the point moves by (by, by) and each edge by `by`.
        const float squared = std::max(glm::dot(middle, middle), 1.f);
        result[i] = outline[i] + middle * (2 * by * side / squared);
    }
    return result;
}

namespace {

/// An outline with the indices of its points. Holes are merged into it by bridges.
struct Ring {
    std::vector<Vec2> points;
    std::vector<std::uint32_t> indices;
};

}

static Ring _ring(std::span<const Vec2> outline, std::uint32_t first, bool counter_clockwise)
{
    Ring ring{{outline.begin(), outline.end()}, std::vector<std::uint32_t>(outline.size())};
    for (std::size_t i = 0; i < outline.size(); i++)
        ring.indices[i] = first + std::uint32_t(i);
    // Both lists are reversed together, so each index still names its point in the caller's order.
    if ((doubled_area(outline) > 0) != counter_clockwise) {
        std::ranges::reverse(ring.points);
        std::ranges::reverse(ring.indices);
    }
    return ring;
}

static bool _crosses(Vec2 a, Vec2 b, Vec2 c, Vec2 d)
{
    const float from_c = _cross(b - a, c - a);
    const float from_d = _cross(b - a, d - a);
    const float from_a = _cross(d - c, a - c);
    const float from_b = _cross(d - c, b - c);
    // A product of 0 is no crossing, so a bridge may touch the edges that meet at its own end
    // points.
    return from_c * from_d < 0 && from_a * from_b < 0;
}

static bool _is_free(const Ring& ring, Vec2 from, Vec2 to)
{
    for (std::size_t i = 0; i < ring.points.size(); i++)
        if (_crosses(from, to, ring.points[i], ring.points[(i + 1) % ring.points.size()]))
            return false;
    return true;
}

/// Merges the hole into the ring by the shortest bridge that crosses no edge.
static void _join(Ring& ring, const Ring& hole)
{
    std::size_t from = 0;
    std::size_t to = 0;
    float shortest = std::numeric_limits<float>::max();
    for (std::size_t i = 0; i < ring.points.size(); i++)
        for (std::size_t k = 0; k < hole.points.size(); k++) {
            const Vec2 bridge = hole.points[k] - ring.points[i];
            const float squared_length = glm::dot(bridge, bridge);
            // The cheap length test comes first, so the edges are searched only for bridges that
            // would beat the best one.
            if (squared_length >= shortest || !_is_free(ring, ring.points[i], hole.points[k])
                || !_is_free(hole, ring.points[i], hole.points[k]))
                continue;
            shortest = squared_length;
            from = i;
            to = k;
        }
    Ring joined;
    const auto take = [&](const Ring& source, std::size_t index) {
        joined.points.push_back(source.points[index % source.points.size()]);
        joined.indices.push_back(source.indices[index % source.points.size()]);
    };
    for (std::size_t i = 0; i <= from; i++)
        take(ring, i);
    // Goes once round the hole and takes point `to` twice, as the loop below does with `from`: the
    // bridge is walked in and back. A ring of 4 and a hole of 3 become 4 + 3 + 2 = 9 points.
    for (std::size_t k = 0; k <= hole.points.size(); k++)
        take(hole, to + k);
    for (std::size_t i = from; i < ring.points.size(); i++)
        take(ring, i);
    ring = std::move(joined);
}

static bool _is_ear(const Ring& ring, std::size_t before, std::size_t tip, std::size_t after)
{
    const Vec2 a = ring.points[before];
    const Vec2 b = ring.points[tip];
    const Vec2 c = ring.points[after];
    // Only a corner that turns left can be an ear; a straight one would give a triangle without
    // area.
    if (_cross(b - a, c - b) <= 0)
        return false;
    // Corners are compared by position, not index, as bridges put the same point into the ring
    // twice. Another point on the triangle's edge counts as inside.
    for (const Vec2 p : ring.points)
        if (p != a && p != b && p != c && _cross(b - a, p - a) >= 0 && _cross(c - b, p - b) >= 0
            && _cross(a - c, p - c) >= 0)
            return false;
    return true;
}

std::vector<std::uint32_t> triangulate(std::span<const Vec2> outline, std::span<const std::vector<Vec2>> holes)
{
    if (outline.size() < 3)
        return {};
    Ring ring = _ring(outline, 0, true);
    auto first = std::uint32_t(outline.size());
    for (const auto& hole : holes) {
        // With holes running clockwise, the polygon's inside stays on the left along the whole
        // merged ring.
        _join(ring, _ring(hole, first, false));
        // Indices continue across holes: after an outline of 4 points and a hole of 3, the next
        // hole starts at 7.
        first += std::uint32_t(hole.size());
    }
    std::vector<std::uint32_t> triangles;
    // Each round removes one point, ear or not, so the loop ends for any input.
    while (ring.points.size() >= 3) {
        const std::size_t count = ring.points.size();
        std::size_t tip = 0;
        while (tip < count && !_is_ear(ring, (tip + count - 1) % count, tip, (tip + 1) % count))
            tip++;
        if (tip < count)
            for (const std::size_t corner : {(tip + count - 1) % count, tip, (tip + 1) % count})
                triangles.push_back(ring.indices[corner]);
        else
            tip = 0; // no ear: a point on a straight line, or an outline that crosses itself
        ring.points.erase(ring.points.begin() + std::ptrdiff_t(tip));
        ring.indices.erase(ring.indices.begin() + std::ptrdiff_t(tip));
    }
    return triangles;
}
