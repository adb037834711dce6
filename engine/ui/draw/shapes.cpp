/*
 * Converts polygons, lines and arcs to triangle meshes within a Drawing. Arcs and dashes are
 * reduced to lists of points for `polyline`, which writes its corners and triangles through a
 * MeshRecorder, as `polygon` and `triangles` do. Edges are softened by pairs of corners at the
 * same position, one opaque and one transparent, whose small offsets in opposite directions are
 * stored apart from the position. A mesh occupies one continuous range of the drawing's arrays, so
 * only one recorder may be in use at a time.
 */
#include "engine/base/polygon.h"
#include "engine/ui/draw/drawing.h"
#include <glm/geometric.hpp>
#include <numbers>

using Corner = Drawing::Corner;

namespace {

/// Collects the vertices of a mesh and adds the mesh to the drawing when it is complete.
class MeshRecorder {
public:
    explicit MeshRecorder(Drawing& drawing) : _drawing(drawing)
    {
        _mesh.first_corner = std::uint32_t(drawing.corners.size());
        _mesh.first_index = std::uint32_t(drawing.indices.size());
    }
    std::uint32_t corner(const Corner& corner)
    {
        _drawing.corners.push_back(corner);
        // The number counts from the mesh's own first corner, not from the start of
        // `drawing.corners`.
        return _mesh.corner_count++;
    }
    void triangle(std::uint32_t a, std::uint32_t b, std::uint32_t c)
    {
        _drawing.indices.insert(_drawing.indices.end(), {a, b, c});
        _mesh.index_count += 3;
    }
    void quad(std::uint32_t a, std::uint32_t b, std::uint32_t c, std::uint32_t d)
    {
        // `a` and `b` form one side, `c` and `d` the opposite one in the same direction. The
        // diagonal runs from `b` to `c`.
        triangle(a, b, c);
        triangle(b, d, c);
    }
    void finish(const Transform2D& place, std::shared_ptr<Texture> texture = nullptr)
    {
        // Also protects the next line, since a mesh with triangles has at least one corner.
        if (_mesh.index_count == 0)
            return;
        Vec2 from = _drawing.corners[_mesh.first_corner].position;
        Vec2 to = from;
        for (std::uint32_t i = 0; i < _mesh.corner_count; i++) {
            from = glm::min(from, _drawing.corners[_mesh.first_corner + i].position);
            to = glm::max(to, _drawing.corners[_mesh.first_corner + i].position);
        }
        _mesh.texture = _drawing.number_of(std::move(texture));
        // The positions don't include the offsets of soft edges, hence the margin. `meshes.size()`
        // is the number of the mesh only because it is read before the mesh is added.
        _drawing.add(Drawing::Kind::MESH, _drawing.meshes.size(), place, Rect{from, to - from}.grown(1));
        _drawing.meshes.push_back(_mesh);
    }

private:
    Drawing& _drawing;
    Drawing::Mesh _mesh;
};

}

void Canvas::triangles(
    std::span<const CanvasVertex> vertices, std::span<const std::uint16_t> indices, std::shared_ptr<Texture> texture)
{
    MeshRecorder mesh(_drawing);
    for (const auto& vertex : vertices)
        mesh.corner({vertex.position, {}, vertex.uv, vertex.color});
    // Leaves out an incomplete group at the end, and triangles that refer to missing vertices.
    for (std::size_t i = 0; i + 2 < indices.size(); i += 3)
        if (std::max({indices[i], indices[i + 1], indices[i + 2]}) < vertices.size())
            mesh.triangle(indices[i], indices[i + 1], indices[i + 2]);
    mesh.finish(_places.back(), std::move(texture));
}

/// Softens the edge: the opaque inner ring lies half a pixel inside, the transparent outer ring half a pixel outside.
void Canvas::polygon(std::span<const Vec2> points, Color color, std::span<const std::vector<Vec2>> holes)
{
    if (points.size() < 3)
        return;
    MeshRecorder mesh(_drawing);
    // Half the way from the moved ring back to the original one gives the inward offset. Holes use
    // -1, as the filled area lies around them.
    const auto add_ring = [&](std::span<const Vec2> ring, float outwards) {
        const std::vector<Vec2> moved = grown(ring, outwards);
        for (std::size_t i = 0; i < ring.size(); i++)
            mesh.corner({ring[i], (ring[i] - moved[i]) * 0.5f, {}, color});
        return moved;
    };
    std::vector<std::vector<Vec2>> moved{add_ring(points, 1)};
    for (const auto& hole : holes)
        moved.push_back(add_ring(hole, -1));
    // The indices are used as corner numbers without conversion. All inner rings must therefore
    // come first, the outline before the holes.
    const auto inside = triangulate(points, holes);
    for (std::size_t i = 0; i + 2 < inside.size(); i += 3)
        mesh.triangle(inside[i], inside[i + 1], inside[i + 2]);

    // The transparent rings follow after all opaque ones. With an outline of 4 points and a hole
    // of 3, the opaque corners are 0 to 3 and 4 to 6, the transparent ones 7 to 10 and 11 to 13.
    // For the hole, `inner` is thus 4 and `outer` 11.
    std::uint32_t inner = 0;
    for (std::size_t r = 0; r < moved.size(); r++) {
        const std::span<const Vec2> ring = r == 0 ? points : std::span<const Vec2>(holes[r - 1]);
        const auto count = std::uint32_t(ring.size());
        std::uint32_t outer = 0;
        for (std::uint32_t i = 0; i < count; i++) {
            const std::uint32_t corner =
                mesh.corner({ring[i], (moved[r][i] - ring[i]) * 0.5f, {}, color.with_alpha(0)});
            outer = i == 0 ? corner : outer;
        }
        for (std::uint32_t i = 0; i < count; i++)
            mesh.quad(inner + i, inner + (i + 1) % count, outer + i, outer + (i + 1) % count);
        inner += count;
    }
    mesh.finish(_places.back());
}

// ---------------------------------------------------------------------------------------------------------------------

namespace {

/// A cross-section of a line, to both sides of `at`. It is longer at bends, so that the line keeps its width there.
struct Section {
    Vec2 at;
    Vec2 across;
    Vec2 push{0}; ///< along the line; only at its ends
    float opacity = 1;
};

}

static Vec2 _normal(Vec2 from, Vec2 to)
{
    const Vec2 along = to - from;
    // Turns the direction by a quarter: from (0, 0) to (2, 0) gives (0, 1). The lower limit avoids
    // a division by zero if both points coincide.
    return Vec2(-along.y, along.x) / std::max(glm::length(along), 1e-6f);
}

/// Bends are mitred. Sharp ones would end in long spikes, so they are cut off.
static void _add_bend(std::vector<Section>& sections, Vec2 at, Vec2 before, Vec2 after)
{
    // Both normals have length 1, so the mitre's length depends only on their cosine. A right
    // angle has a cosine of 0 and a length of 1.41; at the limit of -0.5 it is 2. Beyond that, two
    // sections at the same point cut the corner off.
    const float cosine = glm::dot(before, after);
    if (cosine > -0.5f)
        sections.push_back({at, (before + after) / (1 + cosine)});
    else {
        sections.push_back({at, before});
        sections.push_back({at, after});
    }
}

static std::vector<Section> _sections(const std::vector<Vec2>& points, bool closed)
{
    std::vector<Section> sections;
    const std::size_t count = points.size();
    if (closed) {
        // Runs up to and including `count`, so that the first section is repeated at the end and
        // closes the line. Adding `count` before subtracting 1 keeps the unsigned index from
        // wrapping at 0.
        for (std::size_t i = 0; i <= count; i++)
            _add_bend(sections, points[i % count], _normal(points[(i + count - 1) % count], points[i % count]),
                _normal(points[i % count], points[(i + 1) % count]));
        return sections;
    }
    const auto add_end = [&](Vec2 at, Vec2 normal, float outwards) {
        // Turns the normal back into the direction of the line; `outwards` is -1 at the start and
        // 1 at the end.
        const Vec2 push = Vec2(normal.y, -normal.x) * (0.5f * outwards);
        const Section inner{at, normal, -push}, outer{at, normal, push, 0};
        // Sections must follow each other along the line, so the transparent one comes first at
        // the start and last at the end.
        sections.push_back(outwards < 0 ? outer : inner);
        sections.push_back(outwards < 0 ? inner : outer);
    };
    add_end(points.front(), _normal(points[0], points[1]), -1);
    for (std::size_t i = 1; i + 1 < count; i++)
        _add_bend(sections, points[i], _normal(points[i - 1], points[i]), _normal(points[i], points[i + 1]));
    add_end(points.back(), _normal(points[count - 2], points[count - 1]), 1);
    return sections;
}

void Canvas::polyline(std::span<const Vec2> points, float width, Color color, bool closed)
{
    std::vector<Vec2> path;
    // Points that coincide have no direction between them and thus no normal.
    for (const Vec2 point : points)
        if (path.empty() || glm::distance(path.back(), point) > 1e-4f)
            path.push_back(point);
    // `_sections` returns to the first point by itself, so a repeated one at the end has to go.
    if (closed && path.size() > 1 && glm::distance(path.front(), path.back()) <= 1e-4f)
        path.pop_back();
    if (path.size() < 2)
        return;
    MeshRecorder mesh(_drawing);
    std::uint32_t before = 0;
    bool is_first = true;
    // Two points enclose nothing, so they are drawn as an open line even if `closed` is set.
    for (const Section& section : _sections(path, closed && path.size() > 2)) {
        const Vec2 side = section.across * (width / 2);
        const Vec2 soft = section.across * 0.5f;
        const Color full = color.with_alpha(color.a * section.opacity);
        const Color none = color.with_alpha(0);
        // Each section has four corners across the line: transparent, opaque, opaque, transparent.
        // Three quads connect them to the section before: a soft edge, the core and the other soft
        // edge.
        const std::uint32_t now = mesh.corner({section.at + side, section.push + soft, {}, none});
        mesh.corner({section.at + side, section.push - soft, {}, full});
        mesh.corner({section.at - side, section.push + soft, {}, full});
        mesh.corner({section.at - side, section.push - soft, {}, none});
        for (std::uint32_t i = 0; i < 3 && !is_first; i++)
            mesh.quad(before + i, before + i + 1, now + i, now + i + 1);
        before = now;
        is_first = false;
    }
    mesh.finish(_places.back());
}

void Canvas::dashed_polyline(std::span<const Vec2> points, float width, float dash, float gap, Color color, bool closed)
{
    // With neither dash nor gap, the loop below would never get ahead.
    if (dash <= 0 || points.empty())
        return;
    std::vector<Vec2> path(points.begin(), points.end());
    if (closed)
        path.push_back(points.front());
    std::vector<Vec2> piece{path.front()};
    bool is_dash = true;
    float left = dash; // the rest of the current dash or gap
    const auto end_piece = [&] {
        if (is_dash)
            polyline(piece, width, color);
        // Without a gap, one dash follows directly after another.
        is_dash = !is_dash || gap <= 0;
        left = is_dash ? dash : gap;
        piece = {piece.back()};
    };
    for (std::size_t i = 1; i < path.size(); i++) {
        // Measured anew each time, because `end_piece` moves the start to the last cut. On a line
        // of length 10 with a dash of 4 and a gap of 2, cuts fall at 4 and 6, and the rest up to
        // 10 is the second dash.
        for (float length = glm::distance(piece.back(), path[i]); length > left;
            length = glm::distance(piece.back(), path[i])) {
            piece.push_back(glm::mix(piece.back(), path[i], left / length));
            end_piece();
        }
        left -= glm::distance(piece.back(), path[i]);
        // Points of the path become part of the piece, so a dash can go around a bend.
        piece.push_back(path[i]);
    }
    if (is_dash)
        polyline(piece, width, color);
}

void Canvas::arc(Vec2 center, float radius, float from, float to, float width, Color color)
{
    constexpr float FULL = 2 * std::numbers::pi_v<float>;
    // A full turn has no ends, which `polyline` would fade out.
    if (std::abs(to - from) >= FULL)
        return ring(center, radius, width, color);
    // Enough points that no corner is visible at three pixels per unit.
    const int count = std::clamp(int(std::ceil(std::abs(to - from) * std::sqrt(radius) * 1.6f)), 2, 200);
    // A quarter turn with radius 100 gives 1.571 * 10 * 1.6, rounded up to 26 segments, hence 27
    // points. If `to` is less than `from`, the points simply run backwards.
    std::vector<Vec2> points;
    for (int i = 0; i <= count; i++) {
        const float angle = std::lerp(from, to, float(i) / float(count));
        points.push_back(center + radius * Vec2(std::cos(angle), std::sin(angle)));
    }
    polyline(points, width, color);
}
