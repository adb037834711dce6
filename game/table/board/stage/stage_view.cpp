/*
 * Computes where the camera stands for a pose and a free part of the picture. advance() asks
 * _wish() for the ideal framing and moves _now a share of the way there, then turns the yaw.
 * camera(), veil() and dim() only read that state, so advance() must run before them in each step.
 */
#include "game/table/board/stage/stage_view.h"
#include "game/table/board/table/ludo_board_layout.h"
#include <glm/geometric.hpp>
#include <glm/gtc/constants.hpp>
#include <glm/trigonometric.hpp>

namespace {

// The orbit is in degrees per second, and the distance is a factor on the result of
// fit_distance().
struct PoseTargets {
    float pitch_deg, orbit_deg, distance, veil, dim;
};

}

/// Indexed by StageView::Pose. In portrait, a match begins closer to the board, which no longer turns and so needs less
/// width.
static constexpr PoseTargets POSES[] = {{47, 2.4f, 1, 1, 0}, {56, 1.2f, 1.04f, 1, 0.78f}, {42, 0, 0.8f, 0, 0}};

static const float HALF_FOV_TANGENT = std::tan(glm::radians(StageView::FOV / 2));

/// The near half of the disc on which the board turns looks larger, so the disc reaches farther below its middle than
/// above.
float StageView::fit_distance(Vec2 part, Vec2 view, float pitch)
{
    // Half the free part's width and height as tangents. A part smaller than a quarter of the view
    // counts as a quarter, which keeps the camera from moving off without limit.
    const Vec2 room = HALF_FOV_TANGENT * Vec2(view.x / view.y, 1) * glm::max(part / view, Vec2(0.25f));
    const float up = FIT_RADIUS * std::sin(pitch), ahead = FIT_RADIUS * std::cos(pitch);
    // Solves up / (d - ahead) + up / (d + ahead) = 2 * room.y for d: the near and far edge
    // together fill the height. For a whole view of 1600 x 900 at 47 degrees this gives about 6.2
    // and the width only 4.7, so the height decides.
    const float by_height = (up + glm::length(Vec2(up, 2 * room.y * ahead))) / (2 * room.y);
    const float by_width = glm::length(Vec2(FIT_RADIUS / room.x, ahead));
    return std::max(by_height, by_width);
}

StageView::Framing StageView::_wish(Vec2 view) const
{
    const PoseTargets& target = POSES[pose];
    const Rect part = focus_rect.is_empty() ? Rect{{}, view} : focus_rect;
    Framing wish{.pitch = glm::radians(target.pitch_deg), .veil = target.veil, .dim = target.dim};
    // The factor 0.8 of LAUNCH applies in portrait only. In landscape, that pose keeps the full
    // fitted distance.
    const bool is_near = pose != LAUNCH || view.x < view.y;
    wish.distance = fit_distance(part.size, view, wish.pitch) * (is_near ? target.distance : 1);
    // Moving the eye the other way puts the disc into the middle of the free part.
    const Vec2 off_middle = part.center() - view * 0.5f;
    // Converts pixels to lengths at the board's middle. At distance 6.2 and 900 pixels of height,
    // one pixel is about 0.004, so a part 90 pixels right of the middle shifts the lens by -0.36.
    wish.shift = Vec2(-off_middle.x, off_middle.y) * (2 * wish.distance * HALF_FOV_TANGENT / view.y);
    const float ahead = FIT_RADIUS * std::cos(wish.pitch);
    // Makes up for the near edge reaching lower than the far one: about 0.44 at distance 6.2 and
    // 47 degrees.
    wish.shift.y -=
        wish.distance * FIT_RADIUS * std::sin(wish.pitch) * ahead / (wish.distance * wish.distance - ahead * ahead);
    return wish;
}

void StageView::advance(double seconds, Vec2 view)
{
    const float share = std::exchange(_snap_next, false) ? 1 : approach(GLIDE_RATE, seconds);
    const Framing wish = _wish(view);
    const auto glide = [share](auto& now, const auto& to) { now += (to - now) * share; };
    glide(_now.pitch, wish.pitch);
    glide(_now.distance, wish.distance);
    glide(_now.shift, wish.shift);
    glide(_now.veil, wish.veil);
    glide(_now.dim, wish.dim);
    glide(_orbit_speed, is_calm ? 0 : glm::radians(POSES[pose].orbit_deg));

    constexpr float NEGLIGIBLE = 0.002f; // less than a pixel
    _is_gliding = glm::length(wish.shift - _now.shift) > NEGLIGIBLE || std::abs(wish.pitch - _now.pitch) > NEGLIGIBLE
        || std::abs(wish.distance - _now.distance) > NEGLIGIBLE || std::abs(wish.dim - _now.dim) > NEGLIGIBLE
        || std::abs(wish.veil - _now.veil) > NEGLIGIBLE;
    // Must follow the assignment above, because in LAUNCH it can set _is_gliding again for a yaw
    // that is still on its way.
    _turn(seconds, share);
    if (!is_calm && pose != LAUNCH)
        _breath_time += seconds;
    _reach = FIT_RADIUS / (2 * _now.distance * HALF_FOV_TANGENT) * view.y;
}

void StageView::_turn(double seconds, float share)
{
    constexpr float TURN = glm::two_pi<float>();
    if (pose == LAUNCH) {
        // The remainder picks the shorter way round: from a yaw of 3, the camera turns back by 3
        // and not onwards by 3.28.
        const float remaining = std::remainder(LAUNCH_YAW - _yaw, TURN);
        _yaw += remaining * share;
        _is_gliding |= std::abs(remaining) > 0.001f;
    } else
        _yaw += _orbit_speed * float(seconds);
    _yaw = std::remainder(_yaw, TURN);
}

CameraPose StageView::camera() const
{
    const bool breathes = !is_calm && pose != LAUNCH;
    const double breath = breathes ? std::sin(glm::two_pi<double>() * _breath_time / BREATH_PERIOD) : 0;
    // The distance swings by 1.2 percent, between about 6.1 and 6.3 for 6.2.
    const float distance = _now.distance * (1 + BREATH_AMPLITUDE * float(breath));
    return {.eye = LudoBoardLayout::CENTER + orbit_offset(_yaw, _now.pitch, distance),
        .aim = LudoBoardLayout::CENTER,
        .lens = {.fov = FOV, .shift = _now.shift}};
}
