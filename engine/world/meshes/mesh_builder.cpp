/*
 * Builds the surfaces of one mesh level through chained calls. Place, colour and corner count are
 * kept in the builder and apply to all shapes that follow, until they are set again. Shapes
 * describe their corners to `_grid`, or their outlines to `_wall` and `_flat`; these end in
 * `vertex`, which applies place and colour, and `triangle`, which drops empty triangles and keeps
 * the winding right. Round shapes also raise `_error`, which `finish` returns along with the
 * surfaces.
 */
#include "engine/world/meshes/mesh_builder.h"
#include "engine/base/polygon.h"
#include <glm/gtc/constants.hpp>

static constexpr float TURN = glm::two_pi<float>();
/// A full circle has this many corners at a detail of 1.
static constexpr float CORNERS = 32;
/// Shapes with this many corners or fewer are meant to be angular.
static constexpr int FACETED = 8;

MeshBuilder& MeshBuilder::surface(std::string name, std::shared_ptr<Material> material)
{
    _surfaces.push_back({std::move(name), std::move(material), {}, {}});
    return *this;
}

Surface& MeshBuilder::_current()
{
    // Shapes added before any call of `surface` go into one without a name or material.
    if (_surfaces.empty())
        _surfaces.emplace_back();
    return _surfaces.back();
}

MeshBuilder& MeshBuilder::color(Color color)
{
    _color = color;
    return *this;
}

MeshBuilder& MeshBuilder::at(Vec3 position, Vec3 rotation, Vec3 scale)
{
    // The rightmost turn acts first: around z, then x, then y, in radians.
    const Quat turn = glm::angleAxis(rotation.y, UP) * glm::angleAxis(rotation.x, Vec3(1, 0, 0))
        * glm::angleAxis(rotation.z, Vec3(0, 0, 1));
    const glm::mat3 axes = glm::mat3_cast(turn);
    // Scaling the turned axes means that the scale acts along the shape's own axes, before the
    // rotation.
    return at(
        Mat4(Vec4(axes[0] * scale.x, 0), Vec4(axes[1] * scale.y, 0), Vec4(axes[2] * scale.z, 0), Vec4(position, 1)));
}

MeshBuilder& MeshBuilder::at(const Mat4& place)
{
    // Replaces the previous place; the two are not combined.
    _place = place;
    return *this;
}

MeshBuilder& MeshBuilder::corners(int count)
{
    // Zero or less brings back the default of `CORNERS`.
    _fixed_corners = count;
    return *this;
}

int MeshBuilder::_corners_for(float radius)
{
    // An angular shape is exact as it is, so it ignores the detail and adds no error.
    if (_fixed_corners > 0 && _fixed_corners <= FACETED)
        return _fixed_corners;
    const float full = _fixed_corners > 0 ? float(_fixed_corners) : CORNERS;
    const int corners = std::max(8, int(std::lround(full * _detail)));
    const glm::mat3 place(_place);
    const float scale = std::max({glm::length(place[0]), glm::length(place[1]), glm::length(place[2])});
    // The error is the gap between the circle and the middle of a chord. A radius of 1 at a detail
    // of 0.5 gets 16 corners, and 1 - cos(180° / 16) is about 0.019. The largest scale of the
    // three axes makes this hold for the placed shape.
    _error = std::max(_error, radius * scale * (1 - std::cos(TURN / 2 / float(corners))));
    return corners;
}

std::uint32_t MeshBuilder::vertex(Vec3 position, Vec3 normal, Vec2 uv)
{
    const glm::mat3 place(_place);
    // The inverse transpose keeps normals perpendicular to the surface under uneven scale. It
    // needs a place that flattens no axis to zero.
    const Vec3 turned = glm::inverse(glm::transpose(place)) * normal;
    Surface& surface = _current();
    surface.vertices.push_back({Vec3(_place * Vec4(position, 1)), glm::normalize(turned), uv, _color});
    // The number counts within the current surface, so it is of no use after the next call of
    // `surface`.
    return std::uint32_t(surface.vertices.size() - 1);
}

MeshBuilder& MeshBuilder::triangle(std::uint32_t a, std::uint32_t b, std::uint32_t c)
{
    Surface& surface = _current();
    const auto place = [&](std::uint32_t index) { return surface.vertices[index].position; };
    // Drops triangles without area, such as those at a sphere's poles. The comparison is exact, so
    // corners that should meet must be computed to the same bits.
    if (place(a) == place(b) || place(b) == place(c) || place(c) == place(a))
        return *this;
    // A mirroring place turns the winding around; swapping two corners restores it.
    if (glm::determinant(glm::mat3(_place)) < 0)
        std::swap(b, c);
    surface.triangles.insert(surface.triangles.end(), {a, b, c});
    return *this;
}

/// Columns go to the right and rows up, seen from outside.
void MeshBuilder::_grid(int columns, int rows, const std::function<Vertex(int, int)>& at)
{
    // The surface may already hold other shapes, so the numbers start from here.
    const auto first = std::uint32_t(_current().vertices.size());
    for (int row = 0; row <= rows; row++)
        for (int column = 0; column <= columns; column++) {
            const Vertex corner = at(column, row);
            vertex(corner.position, corner.normal, corner.uv);
        }
    for (int row = 0; row < rows; row++)
        for (int column = 0; column < columns; column++) {
            // Each row has one corner more than it has columns. With 2 columns, the cell at row 1,
            // column 0 has corner 3 and above it 6, which gives the triangles 3, 4, 7 and 3, 7, 6.
            const std::uint32_t corner = first + std::uint32_t(row * (columns + 1) + column);
            const std::uint32_t above = corner + std::uint32_t(columns) + 1;
            triangle(corner, corner + 1, above + 1);
            triangle(corner, above + 1, above);
        }
}

// Solids --------------------------------------------------------------------------------------------------------------

/// The directions of each side of a box: right and up, as seen from outside, and outwards.
static constexpr Vec3 SIDES[6][3] = {
    {{0, 0, -1}, {0, 1, 0}, {1, 0, 0}},
    {{0, 0, 1}, {0, 1, 0}, {-1, 0, 0}},
    {{1, 0, 0}, {0, 0, -1}, {0, 1, 0}},
    {{1, 0, 0}, {0, 0, 1}, {0, -1, 0}},
    {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}},
    {{-1, 0, 0}, {0, 1, 0}, {0, 0, -1}},
};

MeshBuilder& MeshBuilder::box(Vec3 size)
{
    // Each side gets four corners of its own, so normals are not shared across edges and these
    // look sharp.
    for (const auto& [right, up, out] : SIDES)
        _grid(1, 1, [&](int column, int row) {
            const Vec3 corner = right * float(column * 2 - 1) + up * float(row * 2 - 1) + out;
            return Vertex{corner * size * 0.5f, out, {column, 1 - row}};
        });
    return *this;
}

MeshBuilder& MeshBuilder::rounded_box(Vec3 size, float radius, int steps)
{
    // A larger radius would make the inner box negative. At the limit, its shortest side is 0.
    radius = std::min(radius, std::min({size.x, size.y, size.z}) / 2);
    if (radius <= 0)
        return box(size);
    // More detail than 1 adds no steps, and at least one remains.
    steps = std::max(1, int(std::lround(float(steps) * std::min(_detail, 1.f))));
    // Each side covers an eighth of a turn of the rounding in `steps` parts, and the gap is
    // measured at half a part.
    _error = std::max(_error, radius * (1 - std::cos(TURN / 16 / float(steps))));
    const Vec3 core = size * 0.5f - radius;
    // The lines of each side: first those of one rounded edge, then those of the opposite one. In between, the side is
    // flat.
    const auto line = [&](int index) {
        const bool is_far = index > steps;
        const float angle =
            TURN / 8 * (is_far ? float(index - steps - 1) / float(steps) : float(index) / float(steps) - 1);
        return std::pair(std::tan(angle), is_far ? 1.f : -1.f);
    };
    for (const auto& [right, up, out] : SIDES)
        _grid(2 * steps + 1, 2 * steps + 1, [&](int column, int row) {
            const auto [x, side] = line(column);
            const auto [y, level] = line(row);
            const Vec3 normal = glm::normalize(right * x + up * y + out);
            // The signs pick a corner of the inner box, and the normal leads from there to the
            // rounded surface.
            const Vec3 position = (right * side + up * level + out) * core + normal * radius;
            const Vec3 share = position / size;
            return Vertex{position, normal, {glm::dot(share, right) + 0.5f, 0.5f - glm::dot(share, up)}};
        });
    return *this;
}

MeshBuilder& MeshBuilder::sphere(float radius)
{
    const int columns = _corners_for(radius);
    const int rows = std::max(4, columns / 2);
    _grid(columns, rows, [&](int column, int row) {
        // The last column repeats the angle of the first, so the seam closes exactly, while its
        // own corners let the texture run on to 1.
        const float around = TURN * float(column % columns) / float(columns);
        const float up = TURN / 2 * (float(row) / float(rows) - 0.5f);
        // The cosine of a quarter turn is not quite 0 in floats. An exact 0 makes all corners of a
        // pole coincide, so that `triangle` can drop the empty ones.
        const float level = row == 0 || row == rows ? 0 : std::cos(up);
        const Vec3 normal(level * std::sin(around), std::sin(up), level * std::cos(around));
        return Vertex{normal * radius, normal, {float(column) / float(columns), 1 - float(row) / float(rows)}};
    });
    return *this;
}

MeshBuilder& MeshBuilder::cone(float bottom, float top, float height)
{
    const float half = height / 2;
    // The profile starts and ends on the axis, which closes both ends. If one radius is 0, its cap
    // has no length and is skipped. The small crease keeps the rims sharp.
    return turned({{0, -half}, {bottom, -half}, {top, half}, {0, half}}, 0.1f);
}

MeshBuilder& MeshBuilder::torus(float ring_radius, float tube_radius)
{
    // The outer rim is the widest circle, so the corner count and the error are taken from there.
    const int columns = _corners_for(ring_radius + tube_radius);
    const int rows = std::max(6, columns / 3);
    _grid(columns, rows, [&](int column, int row) {
        const float around = TURN * float(column % columns) / float(columns);
        // The tube closes on itself too, so the rows wrap around like the columns.
        const float up = TURN * float(row % rows) / float(rows);
        const Vec3 out(std::sin(around), 0, std::cos(around));
        const Vec3 normal = out * std::cos(up) + UP * std::sin(up);
        return Vertex{out * ring_radius + normal * tube_radius, normal,
            {float(column) / float(columns), float(row) / float(rows)}};
    });
    return *this;
}

// Turns a profile of (radius, height) points around the y axis, one band for each segment. The
// profile has to run from bottom to top on its outer side, because normals point to the right of
// its direction. Segments that meet at less than `crease`, in radians, are shaded as one.
MeshBuilder& MeshBuilder::turned(std::span<const Vec2> profile, float crease)
{
    float widest = 0;
    for (const Vec2 point : profile)
        widest = std::max(widest, point.x);
    const int corners = _corners_for(widest);
    // Without a count from `corners`, a shape stays smooth even if a low detail leaves it only 8.
    const bool is_faceted = corners <= FACETED && _fixed_corners > 0;

    const auto outward = [&](std::size_t segment) {
        const Vec2 along = profile[segment + 1] - profile[segment];
        return glm::normalize(Vec2(along.y, -along.x));
    };
    const auto meeting = [&](std::size_t segment, std::size_t neighbour) {
        // For the first segment, `i - 1` wraps to a huge number and counts as no neighbour. A
        // repeated point also has none, which makes it a way to force a sharp edge.
        if (neighbour >= profile.size() - 1 || profile[neighbour] == profile[neighbour + 1])
            return outward(segment);
        const Vec2 own = outward(segment);
        const Vec2 other = outward(neighbour);
        return glm::dot(own, other) > std::cos(crease) ? glm::normalize(own + other) : own;
    };
    for (std::size_t i = 0; i + 1 < profile.size(); i++) {
        // A segment without length has no direction to take a normal from.
        if (profile[i] == profile[i + 1])
            continue;
        const Vec2 normals[] = {meeting(i, i - 1), meeting(i, i + 1)};
        // `around` places the corner and `facing` turns its normal; they differ only on flat
        // sides.
        const auto corner = [&](float around, float facing, int row, float u) {
            const Vec2 point = profile[i + std::size_t(row)];
            const Vec2 normal = normals[row];
            return Vertex{{point.x * std::sin(around), point.y, point.x * std::cos(around)},
                {normal.x * std::sin(facing), normal.y, normal.x * std::cos(facing)},
                {u, 1 - float(i + std::size_t(row)) / float(profile.size() - 1)}};
        };
        const float step = TURN / float(corners);
        if (is_faceted)
            for (int side = 0; side < corners; side++)
                _grid(1, 1, [&](int column, int row) {
                    // Half a step of offset puts each normal midway between its two corners. With
                    // 4 corners, side 0 spans 45° to 135° and faces 90°, which is +x.
                    return corner(step * (float((side + column) % corners) + 0.5f), step * float(side + 1), row,
                        float(side + column) / float(corners));
                });
        else
            _grid(corners, 1, [&](int column, int row) {
                const float around = step * float(column % corners);
                return corner(around, around, row, float(column) / float(corners));
            });
    }
    return *this;
}

// Flat shapes ---------------------------------------------------------------------------------------------------------

MeshBuilder& MeshBuilder::sheet(Vec2 size, int columns, int rows)
{
    // Rows go towards -z, which makes the triangles face up. Both counts must be at least 1.
    _grid(columns, rows, [&](int column, int row) {
        const Vec2 share(float(column) / float(columns), float(row) / float(rows));
        return Vertex{{(share.x - 0.5f) * size.x, 0, (0.5f - share.y) * size.y}, UP, {share.x, 1 - share.y}};
    });
    return *this;
}

MeshBuilder& MeshBuilder::ring(float inner, float outer, float from, float to)
{
    // A part of a circle gets its share of the corners: a half turn of 32 gets 16. The small
    // deduction keeps a rounding error from making that 17.
    const int columns = std::max(1, int(std::ceil(float(_corners_for(outer)) * std::abs(to - from) / TURN - 0.01f)));
    _grid(1, columns, [&](int column, int row) {
        // Columns lead outwards, so the angle has to fall from row to row for the ring to face up.
        // This takes a `from` below `to`.
        const float angle = std::lerp(to, from, float(row) / float(columns));
        const float radius = column ? outer : inner;
        const Vec2 around(std::cos(angle), std::sin(angle));
        return Vertex{{around.x * radius, 0, around.y * radius}, UP, around * (radius / outer * 0.5f) + 0.5f};
    });
    return *this;
}

/// Adds a wall between two outlines with the same number of points. `is_out`: they are counter-clockwise in x and z.
void MeshBuilder::_wall(std::span<const Vec2> above, std::span<const Vec2> below, Vec2 heights, bool is_out)
{
    for (std::size_t i = 0; i < above.size(); i++) {
        // The last point is joined to the first, so outlines must not repeat it.
        const std::size_t next = (i + 1) % above.size();
        // Seen from outside, a counter-clockwise outline runs from right to left.
        const std::size_t left = is_out ? next : i;
        const std::size_t right = is_out ? i : next;
        const Vec3 a(below[left].x, heights[1], below[left].y);
        const Vec3 b(below[right].x, heights[1], below[right].y);
        const Vec3 d(above[left].x, heights[0], above[left].y);
        // Taken from the actual corners, so it also fits a slanted wall. Each piece has its own
        // four, which keeps the edges hard.
        const Vec3 normal = glm::normalize(glm::cross(b - a, d - a));
        const std::uint32_t corner = vertex(a, normal);
        vertex(b, normal);
        vertex({above[right].x, heights[0], above[right].y}, normal);
        vertex(d, normal);
        triangle(corner, corner + 1, corner + 2);
        triangle(corner, corner + 2, corner + 3);
    }
}

void MeshBuilder::_flat(
    std::span<const Vec2> outline, std::span<const std::vector<Vec2>> holes, float height, Vec3 facing)
{
    // Outline first, then the holes in their order: the numbers from `triangulate` are used as
    // offsets into this sequence.
    const auto first = std::uint32_t(_current().vertices.size());
    for (const Vec2 point : outline)
        vertex({point.x, height, point.y}, facing, point);
    for (const auto& hole : holes)
        for (const Vec2 point : hole)
            vertex({point.x, height, point.y}, facing, point);
    // Counter-clockwise in x and z is clockwise from above.
    const auto triangles = triangulate(outline, holes);
    // Facing up takes the corners as 0, 2, 1, and facing down as 0, 1, 2.
    const std::size_t second = facing.y > 0 ? 2 : 1;
    for (std::size_t i = 0; i < triangles.size(); i += 3)
        triangle(first + triangles[i], first + triangles[i + second], first + triangles[i + 3 - second]);
}

MeshBuilder& MeshBuilder::polygon(std::span<const Vec2> outline, float thickness,
    std::span<const std::vector<Vec2>> holes, float bevel, bool has_floor)
{
    // The top shrinks by the bevel, and `_wall` then pairs its points with those of the outline by
    // number.
    const std::vector<Vec2> top = bevel > 0 ? grown(outline, -bevel) : std::vector(outline.begin(), outline.end());
    _flat(top, holes, 0, UP);
    if (thickness <= 0)
        return *this;
    // The sign of the area tells the direction, so callers may pass outlines either way round.
    const bool is_forward = doubled_area(outline) > 0;
    if (bevel > 0)
        _wall(top, outline, {0, -bevel}, is_forward);
    // With a thickness of 1 and a bevel of 0.1, the slant goes from 0 to -0.1 and this wall from
    // there to -1.
    _wall(outline, outline, {-bevel, -thickness}, is_forward);
    // The walls of a hole face into it, so the test is reversed. Holes get no bevel and run
    // straight down from the top.
    for (const auto& hole : holes)
        _wall(hole, hole, {0, -thickness}, doubled_area(hole) < 0);
    if (has_floor)
        _flat(outline, holes, -thickness, -UP);
    return *this;
}

// ---------------------------------------------------------------------------------------------------------------------

Mesh::Level MeshBuilder::finish()
{
    // The surfaces are moved out, so this comes after all shapes. The error is the largest that
    // any of them recorded.
    return {std::move(_surfaces), _error};
}
