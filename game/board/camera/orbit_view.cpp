#include "game/board/camera/orbit_view.h"
#include <glm/geometric.hpp>
#include <glm/gtc/constants.hpp>
#include <glm/trigonometric.hpp>

/// Slower than this, in degrees a second, a spin stops.
static constexpr float STOP_SPEED = 4;
/// Looking straight down, there would be no up.
static constexpr float STEEPEST_PITCH = glm::half_pi<float>() - 0.1f;

/// An upright picture has room for a steeper look, which shows the cells larger.
static float _rest_pitch_for(float aspect)
{
    return is_upright(aspect) ? 1.1f : 0.9f;
}

// Framing -------------------------------------------------------------------------------------------------------------

namespace {

/// A point at the outline of the board as it lies in the picture, for a camera at rest.
struct Edge {
    float reach; ///< from the picture's middle, up and down or across, whichever is tighter
    float nearness; ///< how much nearer it is than what the camera looks at
};

}

/// The foot of the board in front, its frame behind, and the head of whoever stands there.
static std::array<Edge, 3> _edges(const CameraTuning& tuning, float pitch, float aspect)
{
    const Vec3 back = orbit_offset(0, pitch, 1);
    const Vec3 right(1, 0, 0);
    const Vec3 up = glm::cross(back, right);
    const float half = tuning.board_extent / 2;
    const float frame = half + tuning.board_frame;
    const Vec3 points[] = {{frame, -tuning.board_foot, frame}, {frame, 0, -frame}, {half, tuning.pawn_height, -half}};
    std::array<Edge, 3> edges;
    for (std::size_t i = 0; i < edges.size(); i++) {
        const Vec3 point = points[i] - UP * tuning.focus_height_offset;
        edges[i] = {std::max(std::abs(glm::dot(point, up)), point.x / aspect), glm::dot(point, back)};
    }
    return edges;
}

static float _half_tangent(float fov)
{
    return std::tan(glm::radians(fov) / 2);
}

/// Above 1 the board is larger than the picture.
float OrbitView::_overflow(float aspect, float distance) const
{
    float most = 0;
    for (const auto& [reach, nearness] : _edges(_tuning, _rest_pitch_for(aspect), aspect))
        if (distance - nearness > 0.001f)
            most = std::max(most, reach / (distance - nearness));
    return most / _half_tangent(_tuning.fov) * _tuning.board_fit_margin;
}

/// The shortest distance from which the whole board is seen.
float OrbitView::_fitted_distance(float aspect)
{
    const float too_large = std::max(_overflow(aspect, _tuning.default_distance), 1.f);
    const float tangent = _half_tangent(_tuning.fov) * std::pow(too_large, _tuning.board_fit_fov_share);
    _fit_fov = glm::degrees(2 * std::atan(tangent));
    float distance = _tuning.default_distance;
    for (const auto& [reach, nearness] : _edges(_tuning, _rest_pitch_for(aspect), aspect))
        distance = std::max(distance, reach * _tuning.board_fit_margin / tangent + nearness);
    return distance;
}

void OrbitView::reset(float aspect)
{
    _yaw = 0;
    _pitch = _rest_pitch = _rest_pitch_for(aspect);
    _fit_fov = _tuning.fov;
    _fit_distance = _tuning.board_fit_enabled ? _fitted_distance(aspect) : _tuning.default_distance;
    _distance = _shown_distance = _fit_distance;
    _turn_time = -1;
    _spin = 0;
}

void OrbitView::refit(float aspect)
{
    if (!_tuning.board_fit_enabled)
        return;
    const float before = _fit_distance;
    _fit_distance = _fitted_distance(aspect);
    _distance = _shown_distance = _distance * _fit_distance / before;
    const float pitch_before = std::exchange(_rest_pitch, _rest_pitch_for(aspect));
    _set_pitch(_pitch + _rest_pitch - pitch_before);
}

CameraPose OrbitView::_pose(Vec3 board, float yaw, float distance) const
{
    const Vec3 aim = board + UP * _tuning.focus_height_offset;
    return {aim + orbit_offset(yaw, _pitch, distance), aim, {.fov = _fit_fov}};
}

CameraPose OrbitView::pose(Vec3 board) const
{
    return _pose(board, _yaw, _shown_distance);
}

CameraPose OrbitView::pose_at_rest(Vec3 board) const
{
    return _pose(board, yaw_at_rest(), _distance);
}

// The hand ------------------------------------------------------------------------------------------------------------

void OrbitView::begin_gesture(double now)
{
    _turn_time = -1;
    _flick.begin(now, {_yaw, 0});
}

void OrbitView::drag(Vec2 way, float, double now)
{
    _turn_time = -1;
    _yaw -= way.x * _tuning.sensitivity;
    _set_pitch(_pitch + way.y * _tuning.sensitivity);
    _flick.drag(now, {_yaw, 0});
}

void OrbitView::pinch(float spread)
{
    _zoom(spread * _tuning.pinch_zoom_sensitivity);
}

void OrbitView::wheel(float notches)
{
    _zoom(notches * _tuning.zoom_step);
}

void OrbitView::_set_pitch(float pitch)
{
    _pitch = std::clamp(pitch, glm::radians(_tuning.min_pitch_deg), STEEPEST_PITCH);
}

/// A board that has to be farther away than the limit does not jump closer.
void OrbitView::_zoom(float closer)
{
    _turn_time = -1;
    const float nearest = std::min(_tuning.min_distance, _distance);
    const float farthest = std::max({_tuning.max_distance, _fit_distance, _distance});
    _distance = std::clamp(_distance - closer, nearest, farthest);
}

void OrbitView::end_gesture(double now, bool may_glide)
{
    const float speed = _flick.release(now).x;
    if (!may_glide || !_tuning.orbit_inertia_enabled
        || std::abs(speed) < glm::radians(_tuning.orbit_inertia_min_speed_deg))
        return;
    const float fastest = glm::radians(_tuning.orbit_inertia_max_speed_deg);
    _spin = std::clamp(speed, -fastest, fastest);
    _drift_way = speed < 0 ? -1 : 1;
}

bool OrbitView::catch_glide()
{
    constexpr float FAST = 20; // degrees a second
    return std::abs(std::exchange(_spin, 0.f)) >= glm::radians(FAST);
}

// By itself -----------------------------------------------------------------------------------------------------------

void OrbitView::turn_to(float yaw, bool instant)
{
    _spin = 0;
    _target_yaw = yaw;
    _turn_time = instant ? -1 : 0;
    if (instant)
        _yaw = yaw;
}

void OrbitView::_advance_turn(float seconds)
{
    constexpr float START = 0.35f; // it takes that long to gather speed
    constexpr float CLOSE = 0.0005f;
    _turn_time += seconds;
    const float left = std::remainder(_target_yaw - _yaw, glm::two_pi<float>());
    _yaw += left * approach(_tuning.focus_lerp_speed * std::min(_turn_time / START, 1.f), seconds);
    if (std::abs(left) > CLOSE)
        return;
    _yaw = _target_yaw;
    _turn_time = -1;
}

/// So slow that half the pictures will do: the device stays cooler.
void OrbitView::drift(float seconds)
{
    constexpr float STEP = 0.03f;
    _drift_time += seconds;
    _drift_step += seconds;
    if (_drift_step < STEP)
        return;
    const float share = glm::smoothstep(0.f, std::max(_tuning.idle_drift_ease_in, 0.01f), _drift_time);
    _yaw += _drift_way * glm::radians(_tuning.idle_drift_speed_deg) * share * _drift_step;
    _drift_step = 0;
}

bool OrbitView::advance(float seconds)
{
    constexpr float ZOOM_SPEED = 14;
    constexpr float CLOSE = 0.0005f;
    if (is_turning())
        _advance_turn(seconds);
    if (_spin != 0) {
        _yaw += glide(_spin, _tuning.orbit_inertia_damping, seconds);
        if (std::abs(_spin) < glm::radians(STOP_SPEED))
            _spin = 0;
    }
    _shown_distance += (_distance - _shown_distance) * approach(ZOOM_SPEED, seconds);
    if (std::abs(_distance - _shown_distance) < CLOSE * _distance)
        _shown_distance = _distance;
    return is_turning() || is_spinning() || _shown_distance != _distance;
}
