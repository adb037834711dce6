#include "game/board/camera/flick.h"
#include "game/board/board_roll_trigger.h"
#include <glm/geometric.hpp>

/// What counts for the speed: the flick, not the drag before it.
static constexpr double RELEASE_WINDOW = 0.1;
/// A finger that has been still for that long lets go gently.
static constexpr double RELEASE_STILL = 0.07;

void Flick::begin(double now, Vec2 value)
{
    _samples = {{now, value}};
    _travel = {};
    _farthest = 0;
}

void Flick::drag(double now, Vec2 value, Vec2 way)
{
    _travel += way;
    _farthest = std::max(_farthest, glm::length(_travel));
    _samples.push_back({now, value});
    while (_samples.size() > 2 && now - _samples.front().at > RELEASE_WINDOW)
        _samples.erase(_samples.begin());
}

Vec2 Flick::release(double now)
{
    const bool is_swipe = _farthest > BoardRollTrigger::CLICK_MOVE_TOLERANCE_PX;
    const Vec2 speed = is_swipe ? release_velocity(_samples, now) : Vec2(0);
    _samples.clear();
    _farthest = 0;
    return speed;
}

Vec2 Flick::release_velocity(std::span<const Sample> samples, double now)
{
    if (samples.size() < 2 || now - samples.back().at > RELEASE_STILL || samples.back().at <= samples.front().at)
        return {};
    return (samples.back().value - samples.front().value) / float(samples.back().at - samples.front().at);
}
