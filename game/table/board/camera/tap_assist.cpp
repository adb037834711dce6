/*
 * Keeps a wanted lean and a shown one that eases towards it. `nudge`, `lessen` and `release`
 * change what is wanted, `advance` moves the shown strength and point, and `_lean` turns either
 * pair into a changed pose.
 */
#include "game/table/board/camera/tap_assist.h"
#include <glm/geometric.hpp>

void TapAssist::nudge(Vec3 point)
{
    constexpr float STEP = 0.34f;
    if (_wanted > 0)
        _point = (_point + point) * 0.5f;
    else {
        // While no lean is visible, the shown point jumps along, so that the camera does not sweep
        // over from an earlier spot.
        _point = point;
        if (_shown == 0)
            _shown_point = point;
    }
    _wanted = std::min(_wanted + STEP, 1.f);
}

bool TapAssist::lessen()
{
    constexpr float LEAST = 0.05f, SHARE = 0.8f;
    // The cut-off lets the decay reach 0: from 1, the 14th call leaves 0.044 and the 15th nothing.
    _wanted = _wanted > LEAST ? _wanted * SHARE : 0;
    return _wanted > 0;
}

bool TapAssist::advance(float seconds)
{
    constexpr float SPEED = 6;
    constexpr float CLOSE = 0.0005f;
    const float share = approach(SPEED, seconds);
    _shown += (_wanted - _shown) * share;
    _shown_point += (_point - _shown_point) * share;
    if (std::abs(_wanted - _shown) < CLOSE)
        _shown = _wanted;
    if (_shown == 0 || glm::distance(_point, _shown_point) < CLOSE)
        _shown_point = _point;
    return _shown != _wanted || _shown_point != _point;
}

void TapAssist::_lean(CameraPose& pose, Vec3 point, float amount)
{
    constexpr float SHIFT = 0.35f;
    constexpr float FARTHEST = 2;
    constexpr float ZOOM = 0.18f;
    if (amount == 0)
        return;
    Vec3 shift = (point - pose.aim) * Vec3(1, 0, 1) * SHIFT * amount;
    if (const float length = glm::length(shift); length > FARTHEST)
        shift *= FARTHEST / length;
    const float scale = 1 - ZOOM * amount;
    // The eye is placed relative to the old aim, so this has to come before the aim moves.
    pose.eye = pose.aim + shift + (pose.eye - pose.aim) * scale;
    pose.aim += shift;
    pose.lens.size *= scale;
    pose.lens.shift *= scale;
}
