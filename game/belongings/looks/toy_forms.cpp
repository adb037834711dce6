/*
 * Translates a word and its numbers into calls of the mesh builder. A table gives each word its
 * function and the limits for the count of numbers. The functions index the numbers without
 * checking, so the count must be compared with these limits first. Rods, cords and profiles set
 * their position from the stroke's place; the other forms build where the mesh builder already
 * stands.
 */
#include "game/belongings/looks/toy_forms.h"
#include "game/interface/widgets/kit/seat_sign.h"
#include <glm/trigonometric.hpp>

using Stroke = ToyForm::Stroke;

static constexpr std::size_t ANY = 200;

static std::vector<Vec2> _points(std::span<const float> numbers)
{
    std::vector<Vec2> points;
    for (std::size_t i = 0; i + 1 < numbers.size(); i += 2)
        points.push_back({numbers[i], numbers[i + 1]});
    return points;
}

static void _ball(const Stroke& s)
{
    s.b.sphere(s.numbers[0]);
}

static void _tube(const Stroke& s)
{
    s.b.cylinder(s.numbers[0], s.numbers[1]);
}

static void _cone(const Stroke& s)
{
    s.b.cone(s.numbers[0], s.numbers[1], s.numbers[2]);
}

static void _hoop(const Stroke& s)
{
    s.b.torus(s.numbers[0], s.numbers[1]);
}

static void _box(const Stroke& s)
{
    constexpr int STEPS = 2;
    s.b.rounded_box({s.numbers[0], s.numbers[1], s.numbers[2]}, s.numbers.size() > 3 ? s.numbers[3] : 0, STEPS);
}

static void _turned(const Stroke& s)
{
    s.b.turned(_points(s.numbers), s.crease);
}

static void _add_rod(const Stroke& s, Vec3 from, Vec3 to, float radius)
{
    // The cylinder's axis is y, so the matrix below maps y to this direction. The ends must
    // differ, or there is nothing to normalize.
    const Vec3 direction = glm::normalize(to - from);
    // A helper axis almost parallel to the rod would make the cross product vanish, so z replaces
    // x from 0.9 on.
    const Vec3 right =
        glm::normalize(glm::cross(direction, std::abs(direction.x) < 0.9f ? Vec3(1, 0, 0) : Vec3(0, 0, 1)));
    const Mat4 between(
        Vec4(right, 0), Vec4(direction, 0), Vec4(glm::cross(right, direction), 0), Vec4((from + to) * 0.5f, 1));
    s.b.at(s.place * between).cylinder(radius, glm::length(to - from));
}

static Vec3 _end(const Stroke& s, std::size_t first)
{
    return {s.numbers[first], s.numbers[first + 1], s.numbers[first + 2]};
}

static void _rod(const Stroke& s)
{
    _add_rod(s, _end(s, 0), _end(s, 3), s.numbers[6]);
}

static void _cord(const Stroke& s)
{
    constexpr int PIECES = 10;
    const auto on = [&](int piece) {
        const float share = float(piece) / PIECES;
        // A parabola that hangs down by numbers[6] in the middle, by 0.36 of it at a tenth of the
        // way, and by 0 at both ends.
        return glm::mix(_end(s, 0), _end(s, 3), share) - UP * (4 * s.numbers[6] * share * (1 - share));
    };
    for (int i = 0; i < PIECES; i++)
        _add_rod(s, on(i), on(i + 1), s.numbers[7]);
}

static void _plate(const Stroke& s)
{
    s.b.polygon(_points(s.numbers.subspan(2)), s.numbers[0], {}, s.numbers[1], true);
}

/// The points are (ahead, up), as seen from the right side.
static void _profile(const Stroke& s)
{
    // Turns the plate upright: its x axis points ahead to −z, its z axis up.
    const Mat4 upright(Vec4(0, 0, -1, 0), Vec4(-1, 0, 0, 0), Vec4(0, 1, 0, 0), Vec4(-s.numbers[0] / 2, 0, 0, 1));
    s.b.at(s.place * upright);
    _plate(s);
}

static void _disc(const Stroke& s)
{
    s.b.disc(s.numbers[0]);
}

static void _ring(const Stroke& s)
{
    // The angles count only as a pair; with three numbers the ring is whole.
    const bool is_part = s.numbers.size() == 4;
    s.b.ring(s.numbers[0], s.numbers[1], glm::radians(is_part ? s.numbers[2] : 0),
        glm::radians(is_part ? s.numbers[3] : 360));
}

static void _sheet(const Stroke& s)
{
    s.b.sheet({s.numbers[0], s.numbers[1]});
}

static void _add_flat(const Stroke& s, std::vector<Vec2> outline, float radius)
{
    for (Vec2& point : outline)
        point *= radius;
    s.b.polygon(outline);
}

static void _star(const Stroke& s)
{
    _add_flat(s, star_outline(int(s.numbers[0]), s.numbers[1]), s.numbers[2]);
}

static void _sign(const Stroke& s)
{
    // A negative seat gets the sign of seat 0.
    _add_flat(s, SeatSign::outline(std::max(s.seat, 0)), s.numbers[0]);
}

const ToyForm* ToyForm::find(std::string_view word)
{
    // Each entry holds the least and greatest count, the index of the radius (−1: none) and the
    // function. A plate needs 8: two numbers and three points.
    static const std::map<std::string_view, ToyForm> forms{{"ball", {1, 1, 0, _ball}}, {"tube", {2, 2, 0, _tube}},
        {"cone", {3, 3, 0, _cone}}, {"hoop", {2, 2, 0, _hoop}}, {"box", {3, 4, -1, _box}},
        {"turned", {4, ANY, 0, _turned}}, {"rod", {7, 7, 6, _rod}}, {"cord", {8, 8, 7, _cord}},
        {"profile", {8, ANY, -1, _profile}}, {"plate", {8, ANY, -1, _plate}}, {"disc", {1, 1, 0, _disc}},
        {"ring", {2, 4, 1, _ring}}, {"sheet", {2, 2, -1, _sheet}}, {"star", {3, 3, -1, _star}},
        {"sign", {1, 1, -1, _sign}}};
    const auto found = forms.find(word);
    return found == forms.end() ? nullptr : &found->second;
}

int ToyForm::corners_for(std::span<const float> numbers) const
{
    if (radius < 0)
        return 0;
    float widest = numbers[std::size_t(radius)];
    // The numbers of a turned form are points with the radius as x, so the widest one counts, not
    // the first.
    if (build == _turned)
        for (const Vec2 point : _points(numbers))
            widest = std::max(widest, point.x);
    // A radius of 0.03 gives 5 + 16.5, cut to 21 corners; one of 0.1 would give 60 and is limited
    // to 36.
    return std::clamp(int(5 + 550 * widest), 6, 36);
}
