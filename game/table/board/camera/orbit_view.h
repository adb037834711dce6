#pragma once
#include "game/table/board/camera/board_view.h"
#include "game/table/board/camera/camera_tuning.h"
#include "game/table/board/camera/flick.h"

/// The view of the board from a seat's side. Gestures turn and zoom it, and a fling keeps it turning. It can also turn
/// to a seat, or drift, without a gesture.
class OrbitView : public BoardView {
public:
    explicit OrbitView(const CameraTuning& tuning) : _tuning(tuning) { }

    // Framing
    /// Fits the board with its dice into `free`, the area that panels leave free; empty if there is no board. The zoom
    /// that the player has chosen stays the same in proportion. Returns true if the picture changes.
    bool fit(Vec2 view, const std::optional<Rect>& free);
    /// Jumps to the final framing instead of moving there.
    void settle();
    /// Returns to the near side, as close as the whole board can be seen.
    void reset();

    CameraPose pose(Vec3 board) const override;
    CameraPose pose_at_rest(Vec3 board) const override;
    bool advance(float seconds) override;
    void begin_gesture(double now) override;
    void drag(Vec2 movement, float unit, double now) override;
    void pinch(float spread) override;
    void wheel(float notches) override;
    void end_gesture(double now, bool may_glide) override;
    bool catch_glide() override;

    // Movement without a gesture
    void turn_to(float yaw, bool instant);
    float yaw_at_rest() const { return is_turning() ? _target_yaw : _yaw; }
    bool is_spinning() const { return _spin_velocity != 0; }
    bool is_turning() const { return _turn_time >= 0; }
    void drift(float seconds);
    void stop_drift() { _drift_time = -1; }
    float drift_speed() const; ///< in radians per second
    bool is_drifting() const { return _drift_time >= 0; }

private:
    struct Framing {
        float distance = 1;
        Vec2 lean{0}; ///< sideways shift that centres the board between panels, per unit of distance
        float fov = 0;
        bool operator==(const Framing&) const = default;
    };
    void _fit();
    Framing _fitted(float tangent) const;
    CameraPose _pose(Vec3 board, float yaw, float distance, Vec2 lean) const;
    void _set_pitch(float pitch);
    void _zoom(float closer);
    void _advance_turn(float seconds);

    const CameraTuning& _tuning;
    Vec2 _view{1};
    std::optional<Rect> _free;
    Framing _framing;
    float _yaw = 0;
    float _pitch = 0;
    float _distance = 0;
    float _shown_distance = 0; ///< follows `_distance` smoothly
    Vec2 _shown_lean{0};

    Flick _flick;
    float _spin_velocity = 0; ///< in radians per second
    float _target_yaw = 0;
    float _turn_time = -1; ///< since a turn to a seat began, -1 for none
    float _drift_time = -1; ///< since the drift began, -1 for none
    float _drift_direction = 1; ///< of the last fling: 1 or -1
};
