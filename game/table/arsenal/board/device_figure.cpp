/*
 * Builds a device as one DeviceProp per cell and, with two cells, an arc of dots between them,
 * then passes gauge, idle motion, effect and removal on to the props. `move` runs once per frame
 * and also sweeps a light along the arc. `trigger` plays the effect and then goes through
 * `vanish`, which frees the whole figure, so a triggered device needs no further removal.
 */
#include "game/table/arsenal/board/device_figure.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/table/variant_marks/effects.h"

using namespace arsenal_shapes;

static constexpr float OCCUPY_CELLS = 0.6f;
// Stays below 1 because Spring and Ice send their own wave only at power 1 or more.
static constexpr float BLOCKED_POWER = 0.4f;

std::string DeviceFigure::device_key(ItemId kind, int owner, const Few<int, 2>& cells)
{
    return fmt::format("{}:{}:{}", name_of(kind), owner, fmt::join(cells, ","));
}

DeviceFigure::DeviceFigure(const BoardObjects::Device& device)
    : kind(device.kind),
      owner(device.owner),
      cells(device.cells)
{
    set_name(device_key(kind, owner, cells));
    // The child list owns the props; `_props` only points at them.
    for (const int cell : cells)
        _props.push_back(&static_cast<DeviceProp&>(add_child(DeviceProp::make(kind, owner, cell))));
    if (cells.size() > 1)
        _make_link();
}

bool DeviceFigure::stands_on(int ring_index) const
{
    return cells.contains(ring_index);
}

void DeviceFigure::drop_in()
{
    for (DeviceProp* prop : _props)
        prop->drop_in();
}

void DeviceFigure::set_gauge(int total, int left)
{
    // Rounding up keeps one segment lit until nothing is left, even when `total` exceeds
    // MAX_SEGMENTS and a segment stands for more than one unit. The lower bound of 1 avoids a
    // division by zero.
    const int segments = std::clamp(total, 1, Gauge::MAX_SEGMENTS);
    const double share = std::clamp(double(left) / std::max(total, 1), 0.0, 1.0);
    for (DeviceProp* prop : _props)
        prop->set_gauge({segments, int(std::ceil(share * segments))});
}

void DeviceFigure::_make_link()
{
    constexpr float P = marks::CELL_PITCH;
    const Vec3 from = marks::place_on_ring(cells[0]);
    const Vec3 to = marks::place_on_ring(cells[1]);
    const float distance = glm::distance(from, to) / P;
    const float peak = P * std::clamp(distance * 0.18f, 0.7f, 2.2f);
    // The minimum of 6 also keeps `count - 1` below from being zero. Portals 2 cells apart get 6
    // dots and a peak of 0.7 cells; at 20 cells and full quality both upper limits apply, 34 dots
    // and 2.2 cells.
    const int count = std::clamp(int(distance * (marks::is_low_quality() ? 1.6f : 2.6f)), 6, 34);
    std::vector<MeshLayer::Copy> dots;
    for (int i = 0; i < count; i++) {
        const float share = std::lerp(0.08f, 0.92f, float(i) / float(count - 1));
        // A parabola: zero height at both ends and exactly `peak` at share 0.5, since 4 * 0.5 *
        // 0.5 is 1.
        const Vec3 place = glm::mix(from, to, share) + UP * (4 * peak * share * (1 - share));
        dots.push_back({glm::scale(glm::translate(Mat4(1), place), Vec3(0.085f * P)), PORTAL_COLOR});
    }
    _link = &add<MeshLayer>(link_dot());
    _link->set_name("Link");
    _link->set_copies(std::move(dots));
}

/// Moves a bright spot along the arc and back.
void DeviceFigure::_light_link(double time)
{
    if (!_link || Motion::reduced())
        return;
    // A triangle wave from 0 to 1 and back in about 2.2 seconds. At time 1.5 the remainder is
    // 1.35, so the spot is at 0.65 on its way back.
    double head = std::fmod(0.9 * time, 2);
    head = head > 1 ? 2 - head : head;
    auto dots = _link->copies();
    for (std::size_t i = 0; i < dots.size(); i++)
        dots[i].tint = std::abs(double(i) / double(dots.size() - 1) - head) < 0.09 ? Color() : PORTAL_COLOR;
    _link->set_copies(std::move(dots));
}

void DeviceFigure::move(double time, double seconds, const std::vector<Vec3>& pawn_feet)
{
    for (DeviceProp* prop : _props)
        prop->move(time, seconds, std::ranges::any_of(pawn_feet, [&](Vec3 foot) {
            // Height is ignored, so a pawn above the cell counts as well.
            const Vec3 offset = foot - prop->position();
            return glm::length(Vec2(offset.x, offset.z)) < OCCUPY_CELLS * marks::CELL_PITCH;
        }));
    _light_link(time);
}

void DeviceFigure::trigger(int ring_index, bool is_blocked, Node& stage)
{
    const Vec3 place = marks::place_on_ring(ring_index);
    if (is_blocked)
        marks::send_wave(stage, place, {marks::SHIELD_COLOR, 0.35, 3});
    // Without motion, one wave stands in for the effect, and the figure goes at once.
    if (Motion::reduced()) {
        marks::send_wave(stage, place, {kind_color(kind), 0.2, 2.6f});
        queue_free();
        return;
    }
    // Both portals play, whichever was entered; otherwise only the prop on the given cell does.
    for (DeviceProp* prop : _props)
        if (kind == ItemId::PORTAILS || prop->ring_index == ring_index)
            prop->trigger(is_blocked ? BLOCKED_POWER : 1, stage);
    // 0.42 seconds is the full length of the spring's and the ramp's movement. Portals start to
    // shrink at 0.3, while their spin of 0.45 seconds still runs.
    tween(this).pause(kind == ItemId::PORTAILS ? 0.3 : 0.42).call([this] { vanish(0.25); });
}

void DeviceFigure::vanish(double seconds)
{
    if (Motion::reduced()) {
        queue_free();
        return;
    }
    // The arc is no part of the props and wouldn't shrink with them.
    if (_link)
        _link->hide();
    for (DeviceProp* prop : _props)
        prop->vanish(seconds);
    tween(this).pause(seconds).call([this] { queue_free(); });
}
