/*
 * Lays at most one close-up over the plain view's pose. `apply` first blends that pose towards the
 * close-up's framing, unless the close-up is leaving, and then lets a glide hide the jump from
 * what was visible before. `play` and `end` start this glide at `_seen`, which `apply` records, so
 * a close-up interrupted halfway continues from there. `advance` moves the time on and frees the
 * slot once the glide back is over.
 */
#include "game/table/board/camera/shot_slot.h"
#include <glm/gtc/constants.hpp>
#include <glm/trigonometric.hpp>

void CameraGlide::begin(const CameraPose& from, double length, Curve curve, double delay)
{
    _from = from;
    // The delay counts as negative time, which `apply` raises to 0, so `from` stays in place until
    // it has passed.
    _time = -delay;
    _length = length;
    _curve = curve;
}

void CameraGlide::apply(CameraPose& pose, float aspect) const
{
    if (is_running())
        pose = blended(_from, pose, float(shape(std::max(_time, 0.0) / _length, _curve)), aspect);
}

bool ShotSlot::play(CameraShot shot)
{
    // Equal priority replaces the current close-up, and one that has not advanced yet gives way
    // even to a lower priority.
    if (_shot && _age > 0 && shot.priority < _shot->priority)
        return false;
    _shot = std::move(shot);
    _is_leaving = false;
    _age = 0;
    _orbit = 0;
    _glide.begin(_seen, _shot->blend_in, SINE_IN_OUT);
    return true;
}

void ShotSlot::end(std::string_view owner, double blend_out)
{
    // Ignoring further calls while leaving keeps the way back from starting over.
    if (!_shot || _is_leaving || (!owner.empty() && owner != _shot->owner))
        return;
    _is_leaving = true;
    _glide.begin(_seen, blend_out, SINE_IN_OUT);
}

void ShotSlot::clear()
{
    _shot.reset();
    _glide.stop();
}

bool ShotSlot::advance(double seconds)
{
    if (!_shot)
        return false;
    seconds *= motion_speed;
    _age += seconds;
    _orbit += glm::radians(_shot->orbit_speed_deg) * float(seconds);
    _glide.advance(seconds);
    // A `hold` of 0 or less sets no end. With a `blend_in` of 0.5 and a `hold` of 2, leaving
    // begins at 2.5.
    if (!_is_leaving && _shot->hold > 0 && _age >= _shot->blend_in + _shot->hold)
        end({}, _shot->blend_out);
    if (_is_leaving && !_glide.is_running())
        clear();
    return !is_free();
}

void ShotSlot::apply(CameraPose& pose, Vec3 board, float aspect)
{
    if (_shot && !_is_leaving)
        pose = blended(pose, _framed(pose, board), _shot->share, aspect);
    _glide.apply(pose, aspect);
    _seen = pose;
}

CameraPose ShotSlot::_framed(const CameraPose& view, Vec3 board) const
{
    const CameraShot& shot = *_shot;
    const Vec3 back = view.eye - view.aim;
    CameraPose pose{{}, shot.focus.value_or(board) + UP * shot.height, view.lens};
    pose.lens.shift = {};
    if (view.lens.is_orthographic && !shot.perspective) {
        pose.eye = pose.aim + back;
        pose.lens.size = shot.ortho_size;
        return pose;
    }
    float yaw = std::atan2(back.x, back.z);
    float turn = glm::radians(shot.yaw_offset_deg);
    if (shot.style != ShotStyle::TOP_PUSH_IN)
        turn += shot.style == ShotStyle::PULL_BACK_WIDE ? 0.4f * _orbit : _orbit;
    // A zero `facing` has no direction, so the plain view's yaw then remains the starting point.
    if (shot.style == ShotStyle::ORBIT_BEHIND && shot.facing != Vec3(0)) {
        const float behind = std::atan2(-shot.facing.x, -shot.facing.z);
        // Stay on the side from which the player already looks.
        if (std::remainder(yaw - behind, glm::two_pi<float>()) < 0)
            turn = -turn;
        yaw = behind;
    }
    yaw += turn;
    pose.eye = pose.aim + orbit_offset(yaw, glm::radians(shot.pitch_deg), shot.distance);
    pose.lens.is_orthographic = false;
    pose.lens.fov = shot.fov;
    return pose;
}
