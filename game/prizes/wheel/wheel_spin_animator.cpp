/*
 * Computes the wheel's angle from elapsed time, without drawing anything. After start(), advance()
 * is called with each time step; land_on() or stop_freely() then replaces the steady turning with
 * a slowdown from the current angle and speed.
 */
#include "game/prizes/wheel/wheel_spin_animator.h"
#include <algorithm>
#include <cmath>

void WheelSpinAnimator::start(double from_angle)
{
    _angle = _origin = from_angle;
    _time = 0;
    _state = ACCELERATING;
}

double WheelSpinAnimator::advance(double seconds)
{
    if (_state == ACCELERATING || _state == CRUISING) {
        _time += seconds;
        _state = _time < accel_time ? ACCELERATING : CRUISING;
        // Both formulas give the same angle where they meet: with the defaults, 720 * 0.45 / 2 =
        // 162 degrees. They use the total time, so rounding errors don't add up over the steps.
        _angle = _origin
            + (_state == ACCELERATING ? cruise_speed * _time * _time / (2 * accel_time)
                                      : cruise_speed * (_time - accel_time / 2));
    } else if (_state == LANDING) {
        _land_elapsed += seconds;
        const double left = 1 - _land_elapsed / _land_duration;
        _state = left > 0 ? LANDING : DONE;
        // At the end the factor is exactly 1, so the wheel stops on its target however long the
        // last step was.
        _angle = _land_from + _land_distance * (left > 0 ? 1 - std::pow(left, _land_power + 1) : 1);
    }
    return _angle;
}

double WheelSpinAnimator::velocity() const
{
    switch (_state) {
    case ACCELERATING:
        return cruise_speed * _time / accel_time;
    case CRUISING:
        return cruise_speed;
    case LANDING:
        return _land_speed * std::pow(1 - std::clamp(_land_elapsed / _land_duration, 0.0, 1.0), _land_power);
    default:
        return 0;
    }
}

/// Starts at the current speed, so that there is no visible jolt.
void WheelSpinAnimator::_land(double distance, double seconds, double power, double speed)
{
    _land_from = _angle;
    _land_distance = distance;
    _land_duration = seconds;
    _land_power = power;
    _land_speed = speed;
    _land_elapsed = 0;
    _state = LANDING;
}

double WheelSpinAnimator::land_on(double target_angle, double least_seconds, double power)
{
    const double p = power > 0 ? power : decel_power, least = least_seconds > 0 ? least_seconds : min_decel_time;
    const double speed = std::max(1.0, velocity());
    const double ahead = target_angle - _angle, part_of_turn = ahead - 360 * std::floor(ahead / 360);
    // Adds whole turns until the time suffices. At speed 720, 3 seconds and power 2.6 need 600
    // degrees; a target 90 ahead gets 2 turns, so 810 degrees in 4.05 seconds.
    const double turns = std::ceil(std::max(0.0, speed * least / (p + 1) - part_of_turn) / 360);
    const double distance = part_of_turn + 360 * turns;
    _land(distance, distance * (p + 1) / speed, p, speed);
    return _land_duration;
}

void WheelSpinAnimator::stop_freely(double seconds)
{
    constexpr double POWER = 2;
    const double speed = std::max(1.0, velocity()), duration = std::max(0.1, seconds);
    // 720 degrees per second over 1.4 seconds gives 336 degrees.
    _land(speed * duration / (POWER + 1), duration, POWER, speed);
}
