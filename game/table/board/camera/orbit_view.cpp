#include "game/table/board/camera/orbit_view.h"
#include <glm/geometric.hpp>
#include <glm/gtc/constants.hpp>
#include <glm/trigonometric.hpp>

/// Speed below which a spin stops, in degrees per second.
static constexpr float ORBIT_INERTIA_STOP_SPEED_DEG = 4;
/// A camera that looks straight down would have no upward direction.
static constexpr float STEEPEST_PITCH = glm::half_pi<float>() - 0.1f;

/// In portrait there is room for a steeper view, which shows the cells larger.
static float _rest_pitch_for(Vec2 view)
{
    return is_upright(view.x / view.y) ? 1.1f : 0.9f;
}

// Framing -------------------------------------------------------------------------------------------------------------

namespace {

/// The range that has to be visible between two opposite edges of the picture, for a camera that looks at the board's
/// middle. Edges are tangents of the angle to the camera's direction.
class Span {
public:
    Span(float low_edge, float high_edge) : _low_edge(low_edge), _high_edge(high_edge) { }

    void add(float place, float nearness)
    {
        _lowest = std::min(_lowest, place + _low_edge * nearness);
        _highest = std::max(_highest, place + _high_edge * nearness);
    }
    /// Returns the distance from which the range just fits.
    float distance() const { return (_highest - _lowest) / (_high_edge - _low_edge); }
    /// Returns how far the camera has to move sideways to leave the same margin at both edges.
    float shift(float distance) const { return (_highest + _lowest - (_high_edge + _low_edge) * distance) / 2; }

private:
    float _low_edge, _high_edge;
    float _lowest = 1e30f, _highest = -1e30f;
};

}

/// Returns the outermost points that have to be visible: the board's foot and frame, the heads of pawns on the far
/// side, and the dice around the board. The other half of the board is symmetrical.
static std::array<Vec3, 5> _outline(const CameraTuning& tuning, bool is_upright)
{
    const float half = tuning.board_extent / 2;
    const float frame = half + tuning.board_frame;
    const Vec2 dice = is_upright ? Vec2(half, tuning.dice_reach) : Vec2(tuning.dice_reach, half);
    return {Vec3(frame, -tuning.board_foot, frame), {frame, 0, -frame}, {half, tuning.pawn_height, -half},
        {dice.x, -tuning.board_foot, dice.y}, {dice.x, -tuning.board_foot, -dice.y}};
}

OrbitView::Framing OrbitView::_fitted(float tangent) const
{
    const Vec2 reach = Vec2(_view.x / _view.y, 1) * tangent / _tuning.board_fit_margin;
    const auto edge = [&](Vec2 point) { return (point / _view * 2.f - 1.f) * Vec2(1, -1) * reach; };
    const Vec2 upper_left = edge(_free->position);
    const Vec2 lower_right = edge(_free->end());
    Span across(upper_left.x, lower_right.x);
    Span upwards(lower_right.y, upper_left.y);

    const Vec3 back = orbit_offset(0, _rest_pitch_for(_view), 1);
    const Vec3 up = glm::cross(back, Vec3(1, 0, 0));
    for (const Vec3 point : _outline(_tuning, is_upright(_view.x / _view.y))) {
        const Vec3 offset = point - UP * _tuning.focus_height_offset;
        const float nearness = glm::dot(offset, back);
        across.add(offset.x, nearness);
        across.add(-offset.x, nearness);
        upwards.add(glm::dot(offset, up), nearness);
    }
    const float distance = std::max({_tuning.default_distance, across.distance(), upwards.distance()});
    return {distance, Vec2(across.shift(distance), upwards.shift(distance)) / distance,
        glm::degrees(2 * std::atan(tangent))};
}

void OrbitView::_fit()
{
    _framing = {_tuning.default_distance, Vec2(0), _tuning.fov};
    if (!_free || !_tuning.board_fit_enabled)
        return;
    const float tangent = std::tan(glm::radians(_tuning.fov) / 2);
    const float too_large = _fitted(tangent).distance / _tuning.default_distance;
    _framing = _fitted(tangent * std::pow(too_large, _tuning.board_fit_fov_share));
}

void OrbitView::reset()
{
    _yaw = 0;
    _pitch = _rest_pitch_for(_view);
    _distance = _framing.distance;
    _turn_time = -1;
    _spin_velocity = 0;
    settle();
}

bool OrbitView::fit(Vec2 view, const std::optional<Rect>& free)
{
    const float pitch_before = _rest_pitch_for(std::exchange(_view, view));
    const Framing before = _framing;
    _free = free;
    _fit();
    _distance *= _framing.distance / before.distance;
    _set_pitch(_pitch + _rest_pitch_for(view) - pitch_before);
    return _framing != before;
}

void OrbitView::settle()
{
    _shown_distance = _distance;
    _shown_lean = _framing.lean;
}

CameraPose OrbitView::_pose(Vec3 board, float yaw, float distance, Vec2 lean) const
{
    const Vec3 aim = board + UP * _tuning.focus_height_offset;
    return {aim + orbit_offset(yaw, _pitch, distance), aim, {.fov = _framing.fov, .shift = lean * distance}};
}

CameraPose OrbitView::pose(Vec3 board) const
{
    return _pose(board, _yaw, _shown_distance, _shown_lean);
}

CameraPose OrbitView::pose_at_rest(Vec3 board) const
{
    return _pose(board, yaw_at_rest(), _distance, _framing.lean);
}

// Gestures ------------------------------------------------------------------------------------------------------------

void OrbitView::begin_gesture(double now)
{
    _turn_time = -1;
    _flick.begin(now, {_yaw, 0});
}

void OrbitView::drag(Vec2 movement, float, double now)
{
    _turn_time = -1;
    _yaw -= movement.x * _tuning.sensitivity;
    _set_pitch(_pitch + movement.y * _tuning.sensitivity);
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

/// Widens the limits to the current distance: a board that has to be farther away must not jump closer.
void OrbitView::_zoom(float closer)
{
    _turn_time = -1;
    const float nearest = std::min(_tuning.min_distance, _distance);
    const float farthest = std::max({_tuning.max_distance, _framing.distance, _distance});
    _distance = std::clamp(_distance - closer, nearest, farthest);
}

void OrbitView::end_gesture(double now, bool may_glide)
{
    const float speed = _flick.release(now).x;
    if (!may_glide || !_tuning.orbit_inertia_enabled
        || std::abs(speed) < glm::radians(_tuning.orbit_inertia_min_speed_deg))
        return;
    const float fastest = glm::radians(_tuning.orbit_inertia_max_speed_deg);
    _spin_velocity = std::clamp(speed, -fastest, fastest);
    _drift_direction = speed < 0 ? -1 : 1;
}

bool OrbitView::catch_glide()
{
    constexpr float ORBIT_CATCH_SPEED_DEG = 20; // degrees a second
    return std::abs(std::exchange(_spin_velocity, 0.f)) >= glm::radians(ORBIT_CATCH_SPEED_DEG);
}

// Movement without a gesture ------------------------------------------------------------------------------------------

void OrbitView::turn_to(float yaw, bool instant)
{
    _spin_velocity = 0;
    _target_yaw = yaw;
    _turn_time = instant ? -1 : 0;
    if (instant)
        _yaw = yaw;
}

void OrbitView::_advance_turn(float seconds)
{
    constexpr float START = 0.35f; // seconds until the turn reaches its full speed
    constexpr float CLOSE = 0.0005f;
    _turn_time += seconds;
    const float remaining = std::remainder(_target_yaw - _yaw, glm::two_pi<float>());
    _yaw += remaining * approach(_tuning.focus_lerp_speed * std::min(_turn_time / START, 1.f), seconds);
    if (std::abs(remaining) > CLOSE)
        return;
    _yaw = _target_yaw;
    _turn_time = -1;
}

void OrbitView::drift(float seconds)
{
    _drift_time = std::max(_drift_time, 0.f) + seconds;
    _yaw += _drift_direction * drift_speed() * seconds;
}

float OrbitView::drift_speed() const
{
    const float share = glm::smoothstep(0.f, std::max(_tuning.idle_drift_ease_in, 0.01f), _drift_time);
    return glm::radians(_tuning.idle_drift_speed_deg) * share;
}

bool OrbitView::advance(float seconds)
{
    constexpr float ZOOM_SPEED = 14;
    constexpr float CLOSE = 0.0005f;
    if (is_turning())
        _advance_turn(seconds);
    if (_spin_velocity != 0) {
        _yaw += glide(_spin_velocity, _tuning.orbit_inertia_damping, seconds);
        if (std::abs(_spin_velocity) < glm::radians(ORBIT_INERTIA_STOP_SPEED_DEG))
            _spin_velocity = 0;
    }
    const float share = approach(ZOOM_SPEED, seconds);
    _shown_distance += (_distance - _shown_distance) * share;
    if (std::abs(_distance - _shown_distance) < CLOSE * _distance)
        _shown_distance = _distance;
    _shown_lean += (_framing.lean - _shown_lean) * share;
    if (glm::distance(_framing.lean, _shown_lean) < CLOSE)
        _shown_lean = _framing.lean;
    return is_turning() || is_spinning() || _shown_distance != _distance || _shown_lean != _framing.lean;
}
