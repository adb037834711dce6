/*
 * Starts and ends close-ups through `_shots`, which decides by priority and owner, and glides over
 * from another camera through `_handoff`. Each change wakes the rig, since the blending needs
 * updates in each frame. Reduced motion turns the blends of close-ups into cuts.
 */
#include "engine/scene/tree.h"
#include "game/interface/settings/settings_manager.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/table/board/camera/camera_rig.h"

// How the rig shows close-ups, and takes over from other cameras.

void CameraRig::play_cinematic(CameraShot shot)
{
    const auto* settings = find_service<SettingsManager>();
    if (_is_held || (settings && !settings->camera_shake_enabled))
        return;
    if (Motion::reduced()) {
        // With reduced motion, the camera cuts to the close-up and back. Two cuts within a second would only flicker.
        constexpr double SHORTEST = 1;
        // A hold of 0 passes, because such a close-up lasts until its owner ends it.
        if (shot.hold > 0 && shot.hold < SHORTEST)
            return;
        shot.blend_in = shot.blend_out = 0;
        shot.orbit_speed_deg = 0;
    }
    // A refused close-up must leave the view alone, so its glide is stopped only after this.
    if (!_shots.play(std::move(shot)))
        return;
    _view().catch_glide();
    _wake();
}

void CameraRig::end_cinematic(std::string_view owner, double blend_out)
{
    _shots.end(owner, Motion::reduced() ? 0 : blend_out);
    _wake();
}

void CameraRig::begin_capture_shot(Vec3 focus_position, Vec3 facing)
{
    if (!tuning.capture_shot_enabled)
        return;
    // Priority 100 keeps close-ups with the default of 10 from replacing this one. As `hold` is 0,
    // it stays until `end_capture_shot` names the same owner.
    play_cinematic({.owner = "capture",
        .priority = 100,
        .focus = focus_position,
        .style = ShotStyle::ORBIT_BEHIND,
        .facing = facing,
        .distance = tuning.capture_shot_distance,
        .pitch_deg = tuning.capture_shot_pitch_deg,
        .yaw_offset_deg = tuning.capture_shot_yaw_offset_deg,
        .fov = tuning.capture_shot_fov,
        .height = tuning.capture_shot_height,
        .orbit_speed_deg = tuning.capture_shot_orbit_speed_deg,
        .perspective = false,
        .ortho_size = tuning.capture_shot_ortho_size,
        .blend_in = tuning.capture_shot_blend_in,
        .hold = 0});
}

void CameraRig::end_capture_shot()
{
    end_cinematic("capture", tuning.capture_shot_blend_out);
}

void CameraRig::reset_capture_shot()
{
    _shots.clear();
    _shake.stop();
    _view().catch_glide();
    _top.reset_adjustments();
    _compose();
    _wake();
}

void CameraRig::begin_handoff(const Camera& from, double duration, double delay)
{
    const Vec3 eye = from.global_position();
    // The 0 in the fourth place leaves out the camera's position, so that only its direction
    // remains.
    const Ray ahead{eye, glm::normalize(Vec3(from.global_transform() * Vec4(0, 0, -1, 0)))};
    // Aims where the other camera's line of sight meets the board's plane. If it doesn't, the
    // distance to the board's middle serves, so that the glide still starts with the same
    // direction.
    const float distance = ahead.hit_plane(_board_center()).value_or(glm::distance(eye, _board_center()));
    _handoff.begin({eye, ahead.at(distance), from.lens()}, duration, SINE_IN_OUT, delay);
    _compose();
    _wake();
}

/// Players who touch the board want to see it, so the close-up ends.
void CameraRig::_yield_to_player(bool stays)
{
    constexpr double BACK = 0.25;
    _is_held = stays;
    // The empty owner ends the close-up whoever started it.
    end_cinematic({}, BACK);
}
