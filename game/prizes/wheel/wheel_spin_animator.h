#pragma once

/// Calculates how far the wheel has turned. It speeds up, turns evenly until its target is known, and slows down to
/// stop exactly there.
///
/// Angles are in degrees and only grow; times are in seconds.
class WheelSpinAnimator {
public:
    enum State { IDLE, ACCELERATING, CRUISING, LANDING, DONE };

    double cruise_speed = 720;
    double accel_time = 0.45;
    double min_cruise_time = 0.35; ///< before it can slow down
    double decel_power = 2.6, min_decel_time = 3; ///< defaults of `land_on`

    void start(double from_angle);
    /// Returns the new angle.
    double advance(double seconds);
    State state() const { return _state; }
    bool is_running() const { return _state == ACCELERATING || _state == CRUISING || _state == LANDING; }
    bool is_done() const { return _state == DONE; }
    double velocity() const;
    bool can_land() const { return _state == CRUISING && _time >= accel_time + min_cruise_time; }

    /// Returns how long the wheel takes to stop: at least `least_seconds`, and up to a turn longer. The higher the
    /// power, the longer it creeps.
    double land_on(double target_angle, double least_seconds = -1, double power = -1);
    /// Stops at any angle.
    void stop_freely(double seconds = 1.4);

private:
    void _land(double distance, double seconds, double power, double speed);

    State _state = IDLE;
    double _angle = 0, _origin = 0, _time = 0;
    double _land_from = 0, _land_distance = 0, _land_elapsed = 0, _land_duration = 0, _land_power = 0, _land_speed = 0;
};
