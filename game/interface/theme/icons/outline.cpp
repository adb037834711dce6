/*
 * Turns a short path text into polygons once, in the constructor, and paints them later at
 * whatever size is asked for. Commands add points to one open edge; closing it passes the edge on,
 * either as a new shape or as a hole of the latest shape. Curves and discs become short straight
 * lines on the way, so draw() deals with polygons alone.
 */
#include "game/interface/theme/icons/outline.h"
#include <glm/geometric.hpp>
#include <numbers>
#include <sstream>

static constexpr float FIELD = 24;
/// Fine enough for icons as large as a hand.
static constexpr int STEPS_OF_CURVE = 12, STEPS_OF_DISC = 48;

static bool _is_within(Vec2 point, const std::vector<Vec2>& edge)
{
    bool is_within = false;
    for (std::size_t i = 0, before = edge.size() - 1; i < edge.size(); before = i++) {
        const Vec2 a = edge[i], b = edge[before];
        // The first test picks edges that cross the height of the point, so b.y - a.y can't be
        // zero in the division. Each crossing to the right of the point flips the result.
        if ((a.y > point.y) != (b.y > point.y) && point.x < (b.x - a.x) * (point.y - a.y) / (b.y - a.y) + a.x)
            is_within = !is_within;
    }
    return is_within;
}

static void _add_curve(std::vector<Vec2>& edge, Vec2 b, Vec2 c, Vec2 d)
{
    const Vec2 a = edge.back();
    for (int i = 1; i <= STEPS_OF_CURVE; i++) {
        const float t = float(i) / STEPS_OF_CURVE, rest = 1 - t;
        edge.push_back(a * rest * rest * rest + b * 3.f * rest * rest * t + c * 3.f * rest * t * t + d * t * t * t);
    }
}

static std::vector<Vec2> _disc(Vec2 center, float radius)
{
    std::vector<Vec2> edge;
    for (int i = 0; i < STEPS_OF_DISC; i++) {
        const float angle = float(i * 2 * std::numbers::pi / STEPS_OF_DISC);
        edge.push_back(center + radius * Vec2(std::cos(angle), std::sin(angle)));
    }
    return edge;
}

Outline::Outline(std::string_view path)
{
    std::istringstream words{std::string(path)};
    const auto point = [&] {
        Vec2 read{0};
        words >> read.x >> read.y;
        return read;
    };
    const auto close = [&](std::vector<Vec2> edge) {
        // The first point alone decides, and just against the latest shape, so a hole must come
        // before the next separate shape.
        if (!_shapes.empty() && _is_within(edge.front(), _shapes.back().edge))
            _shapes.back().holes.push_back(std::move(edge));
        else
            _shapes.push_back({std::move(edge), {}});
    };
    std::vector<Vec2> edge;
    for (char command = 0; words >> command;) {
        if (command == 'M')
            edge = {point()};
        else if (command == 'L')
            edge.push_back(point());
        else if (command == 'C') {
            // Separate variables fix the order of reading; function arguments could be evaluated
            // in any order.
            const Vec2 b = point(), c = point(), d = point();
            _add_curve(edge, b, c, d);
        } else if (command == 'O') {
            const Vec2 center = point();
            float radius = 0;
            words >> radius;
            close(_disc(center, radius));
        } else if (command == 'Z') {
            if (glm::distance(edge.front(), edge.back()) < 0.01f)
                edge.pop_back(); // the last point repeats the first
            close(std::exchange(edge, {}));
        }
    }
}

void Outline::draw(Canvas& canvas, const Rect& rect, Color color) const
{
    // Maps the field to the rectangle: with a size of 48 × 48 at (10, 10), the point (12, 12)
    // lands on (34, 34).
    canvas.push({rect.size * Vec2(1 / FIELD, 0), rect.size * Vec2(0, 1 / FIELD), rect.position});
    for (const Shape& shape : _shapes)
        canvas.polygon(shape.edge, color, shape.holes);
    canvas.pop();
}
