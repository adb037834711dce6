/*
 * Builds the camera's picture from layers: the current view gives a pose, which leaning, close-ups
 * and the handoff change in turn before the camera takes it and shakes. Input, match events and
 * other callers only change the state of these layers, then compose or wake the rig. process()
 * advances the layers while something moves and then switches itself off. The slow idle drift runs
 * on a timer instead, so it goes on without process().
 */
#include "game/table/board/camera/camera_rig.h"
#include "engine/scene/tree.h"
#include "engine/world/world_view.h"
#include "game/interface/settings/settings_manager.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/board/camera/slow_motion.h"
#include "game/table/board/input_order.h"

CameraRig::CameraRig() : _camera(add<Camera>())
{
    // process() may be off when the timer fires, so the callback has to compose the picture
    // itself.
    _next_drift.timeout.connect(this, [this] {
        _drift();
        _compose();
    });
}

void CameraRig::enter()
{
    _camera.make_current();
    // The mode is set directly, so base_mode_changed isn't emitted for the first view.
    // _begin_mode() composes a picture and therefore comes last, after the seats and the fit.
    _base_mode = tuning.orthographic_mode ? MULTI_ORTHO : SOLO_PERSPECTIVE;
    _ortho_adjust_enabled = tuning.orthographic_adjust_enabled;
    _active_at = _now();
    _find_seats();
    _fit();
    _top.settle();
    _begin_mode();
}

void CameraRig::ready()
{
    auto& input = tree().input();
    // The comma operator makes both listeners return false whatever the handler does, so the
    // camera doesn't claim the event for itself.
    input.listen(
        *this, Input::FIRST, [this](const InputEvent& event) { return _on_any_input(event), false; },
        input_order::CAMERA_CATCH);
    input.listen(
        *this, Input::REST, [this](const InputEvent& event) { return _on_free_input(event), false; },
        input_order::CAMERA);
    if (auto* view = WorldView::around(*this))
        view->resized.connect(this, &CameraRig::_refit);
    if (auto* events = find_service<GameEvents>()) {
        events->turn_ended.connect(this, [this](int, int next) { _follow_turn(next); });
        events->capture_impact.connect(this, [this] { add_trauma(tuning.shake_trauma_per_capture); });
        events->capture_cinematic_started.connect(this, &CameraRig::begin_capture_shot);
        events->capture_cinematic_ended.connect(this, &CameraRig::end_capture_shot);
        events->game_started.connect(this, &CameraRig::reset_capture_shot);
        // The lower limit keeps the speed of close-ups above zero: a speed of 0 becomes 0.05.
        events->move_speed_changed.connect(this, [this](double speed) { _shots.motion_speed = std::max(speed, 0.05); });
    }
}

void CameraRig::leave()
{
    _abort_gesture();
    _next_drift.stop();
}

double CameraRig::_now() const
{
    return double(tree().clock().microseconds()) / 1e6;
}

// The two views -------------------------------------------------------------------------------------------------------

BoardView& CameraRig::_view()
{
    return _base_mode == MULTI_ORTHO ? static_cast<BoardView&>(_top) : _orbit;
}

void CameraRig::set_base_mode(BaseMode mode)
{
    // Asking for the current mode again must not reach _begin_mode(), which would discard the
    // player's changes to the view.
    if (mode == _base_mode)
        return;
    _base_mode = mode;
    _begin_mode();
    base_mode_changed.emit(mode);
}

/// Each view starts without the player's earlier changes.
void CameraRig::_begin_mode()
{
    _abort_gesture();
    _top.reset_adjustments();
    _orbit.reset();
    // take_side() keeps the chosen side in the tuning, so the view from the side starts there too.
    // `true` turns it at once.
    _orbit.turn_to(glm::radians(tuning.orthographic_tilt_yaw_deg), true);
    _compose();
    _wake();
}

// Seats ---------------------------------------------------------------------------------------------------------------

void CameraRig::_find_seats()
{
    _player_yaw.clear();
    // Without these nodes the list stays empty, and the range checks in take_side() and
    // focus_on_player() make both do nothing.
    if (!sides_root || !target)
        return;
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++) {
        const auto* player = sides_root->find(fmt::format("Player{}", seat));
        const auto marks = player ? player->all<Node3D>() : std::vector<Node3D*>();
        Vec3 sum(0);
        for (const Node3D* mark : marks)
            sum += mark->position();
        const Vec3 to_yard = sum / std::max(float(marks.size()), 1.f) - target->global_position();
        // Yaw 0 points along +z, as in orbit_offset(), so a yard towards +x gives atan2(1, 0), a
        // quarter turn. A seat without a node still gets an entry, because the index in the list
        // is the seat.
        _player_yaw.push_back(player ? std::atan2(to_yard.x, to_yard.z) : 0);
    }
}

void CameraRig::take_side(int seat)
{
    if (seat < 0 || seat >= int(_player_yaw.size()))
        return;
    tuning.orthographic_tilt_yaw_deg = glm::degrees(_player_yaw[std::size_t(seat)]);
    _begin_mode();
}

void CameraRig::focus_on_player(int seat, bool instant)
{
    if (_base_mode == MULTI_ORTHO || seat < 0 || seat >= int(_player_yaw.size()))
        return;
    _orbit.turn_to(_player_yaw[std::size_t(seat)], instant);
    _compose();
    _wake();
}

float CameraRig::yaw_at_rest() const
{
    return _base_mode == MULTI_ORTHO ? glm::radians(tuning.orthographic_tilt_yaw_deg) : _orbit.yaw_at_rest();
}

/// Turns to the next player once the board has shown the end of the turn, dice included.
Task<> CameraRig::_follow_turn(int next_player)
{
    release_assist();
    auto* turns = find_service<TurnManager>();
    // A false result ends the task without a turn of the camera. The mode and settings are read
    // after the wait, as they may change during it.
    if (turns && !co_await turns->all_shown())
        co_return;
    const auto* settings = find_service<SettingsManager>();
    if (_base_mode == MULTI_ORTHO)
        _top.recenter();
    else if (settings && settings->camera_auto_focus_enabled)
        focus_on_player(next_player);
    _wake();
}

// Shaking and leaning -------------------------------------------------------------------------------------------------

void CameraRig::add_trauma(float amount)
{
    if (!Motion::shake_allowed())
        return;
    _shake.add(amount);
    _wake();
}

void CameraRig::nudge_toward_screen(Vec2 screen_position, std::span<const Vec3> offered)
{
    const Ray ray = _camera.ray(screen_position);
    const auto distance = ray.hit_plane(_board_center());
    if (!distance)
        return;
    const Vec3 spot = ray.at(*distance), away = glm::abs(spot - _board_center());
    // The larger of the two distances decides, which makes the limit a square. With an extent of
    // 10 and a frame of 0.5 it is 5.5: a spot 5 away on both axes counts, one 6 away on a single
    // axis doesn't.
    if (std::max(away.x, away.z) > tuning.board_extent / 2 + tuning.board_frame)
        return;
    _assist.nudge(spot);
    // Reduces the lean step by step until it hides none of the offered spots or can't be lessened
    // further.
    while (_lean_hides(offered) && _assist.lessen()) { }
    _wake();
}

void CameraRig::release_assist()
{
    _assist.release();
    _wake();
}

// Frames --------------------------------------------------------------------------------------------------------------

void CameraRig::process(double delta)
{
    constexpr float AT_ONCE = 1000; // seconds, after which every movement has ended
    // With reduced motion, leaning and the view reach their end in a single frame. Close-ups, the
    // handoff and shaking still get the real time.
    const float seconds = Motion::reduced() ? AT_ONCE : float(delta);
    bool is_moving = _assist.advance(seconds);
    // `|=` calls advance() even if something is already moving; `||` would skip it and freeze the
    // later layers.
    is_moving |= _view().advance(seconds);
    is_moving |= _shots.advance(delta);
    _handoff.advance(delta);
    is_moving |= _handoff.is_running();
    is_moving |= _shake.advance(float(delta));
    _drift();
    _compose();
    set_process(is_moving);
}

/// Turns the view from the side slowly while the player does nothing, if their settings allow it.
void CameraRig::_drift()
{
    constexpr double LONGEST = 0.25; // seconds that one step may cover after a pause
    const auto* settings = find_service<SettingsManager>();
    const bool may_drift = tuning.idle_drift_enabled && settings && settings->idle_drift_setting_enabled
        && _base_mode == SOLO_PERSPECTIVE && !_gestures.is_under_way() && !_orbit.is_turning() && !_orbit.is_spinning()
        && _shots.is_free() && !Motion::reduced();
    const double now = _now(), begin = _active_at + tuning.idle_drift_delay;
    if (!may_drift || now < begin) {
        _orbit.stop_drift();
        // Waits exactly for the rest of the delay: if the player was last active at 10 s and the
        // delay is 5 s, a call at 12 s starts the timer with 3 s.
        may_drift ? _next_drift.start(begin - now) : _next_drift.stop();
        return;
    }
    // Counts only time since the last step and after the delay. If the delay ended at 15 s, a
    // first step at 15.1 s covers 0.1 s; a next one at 17 s would cover 1.9 s but is cut to 0.25,
    // so the view doesn't jump.
    _orbit.drift(float(std::min(now - std::max(std::exchange(_drifted_at, now), begin), LONGEST)));
    // Half the diagonal of a square is about 0.7 times its side. The corners move fastest, so they
    // set the time of the next step.
    const float radius = tuning.board_extent * 0.7f * _camera.units_at(_board_center()); // to the board's corners
    const auto* view = WorldView::around(*this);
    _next_drift.start(view ? next_picture_after(*view, _orbit.drift_speed() * radius) : LONGEST);
}

void CameraRig::_compose()
{
    CameraPose pose = _view().pose(_board_center());
    _assist.apply(pose);
    const Vec2 size = _view_size();
    _shots.apply(pose, _board_center(), size.x / size.y);
    _handoff.apply(pose, size.x / size.y);
    _camera.set_lens(pose.lens);
    _camera.set_position(pose.eye);
    _camera.look_at(pose.aim);
    // Shaking comes last and acts on the camera, not on the pose. Each call sets position and
    // direction anew before it, so offsets don't add up from frame to frame.
    _shake.apply(_camera);
}
