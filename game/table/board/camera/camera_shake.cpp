/*
 * Shakes by smooth noise whose strength follows a trauma that fades at a steady rate.
 */
#include "game/table/board/camera/camera_shake.h"
#include "engine/base/random.h"
#include "engine/world/camera.h"
#include <glm/trigonometric.hpp>

CameraShake::CameraShake(const CameraTuning& tuning) : _tuning(tuning), _seed(chance().next()) { }

void CameraShake::add(float trauma)
{
    _trauma = std::clamp(_trauma + trauma, 0.f, 1.f);
}

bool CameraShake::advance(float seconds)
{
    _trauma = std::max(_trauma - _tuning.shake_decay * seconds, 0.f);
    _time += seconds;
    return _trauma > 0;
}

void CameraShake::apply(Camera& camera) const
{
    if (_trauma == 0)
        return;
    // With a power of 2, a trauma of 0.6 shakes at 0.36 and one of 0.3 at only 0.09, so small
    // shocks stay subtle.
    const float strength = std::pow(_trauma, _tuning.shake_power);
    const auto jolt = [&](int row) {
        // Each axis reads a row of its own, or they would all move in step.
        return float(noise(_time * _tuning.shake_frequency, row * 100, _seed)) * strength;
    };
    const Vec3 offset = Vec3(jolt(0), jolt(1), 0) * _tuning.shake_position_amplitude;
    const Vec3 turn = Vec3(jolt(2), jolt(3), jolt(4)) * glm::radians(_tuning.shake_rotation_amplitude_deg);
    // The offset is along the camera's own axes, so it is applied before the orientation changes.
    camera.set_position(camera.position() + camera.orientation() * offset);
    camera.set_orientation(camera.orientation() * Quat(turn));
}
