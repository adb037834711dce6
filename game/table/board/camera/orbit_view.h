#pragma once
#include "game/table/board/camera/board_view.h"
#include "game/table/board/camera/camera_tuning.h"
#include "game/table/board/camera/flick.h"

/// The board from a seat's side. The hand turns it and brings it closer, a fling keeps it turning, and by itself it
/// turns towards a seat or drifts.
class OrbitView : public BoardView {
public:
    explicit OrbitView(const CameraTuning& tuning) : _tuning(tuning) { }

    // Framing
    /// Fits the board with its dice into what panels leave free of the view; none: there is no board. What the player
    /// has chosen keeps its proportion. True when that changes the picture.
    bool fit(Vec2 view, const std::optional<Rect>& free);
    /// Shows at once what is still on its way.
    void settle();
    /// Back to the near side, as close as the whole board can be seen.
    void reset();

    CameraPose pose(Vec3 board) const override;
    CameraPose pose_at_rest(Vec3 board) const override;
    bool advance(float seconds) override;
    void begin_gesture(double now) override;
    void drag(Vec2 way, float unit, double now) override;
    void pinch(float spread) override;
    void wheel(float notches) override;
    void end_gesture(double now, bool may_glide) override;
    bool catch_glide() override;

    // By itself
    void turn_to(float yaw, bool instant);
    float yaw_at_rest() const { return is_turning() ? _target_yaw : _yaw; }
    bool is_spinning() const { return _spin != 0; }
    bool is_turning() const { return _turn_time >= 0; }
    void drift(float seconds);
    void stop_drift() { _drift_time = -1; }
    float drift_speed() const; ///< radians a second
    bool is_drifting() const { return _drift_time >= 0; }

private:
    struct Framing {
        float distance = 1;
        Vec2 lean{0}; ///< how far the camera stands aside of the line to the board's middle, for each unit of distance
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
    float _shown_distance = 0; ///< follows softly
    Vec2 _shown_lean{0};

    Flick _flick;
    float _spin = 0; ///< radians a second
    float _target_yaw = 0;
    float _turn_time = -1; ///< since a turn to a seat began, -1 for none
    float _drift_time = -1; ///< since it began, -1 for none
    float _drift_way = 1; ///< where the last fling went
};
