#pragma once
#include <limits>

/// Detects speech by the level of each frame of 20 milliseconds. Learns the background noise by itself.
class VoiceVad {
public:
    static constexpr int ATTACK_FRAMES = 2, HANGOVER_FRAMES = 20, NOISE_WINDOW_FRAMES = 50;
    static constexpr double ABSOLUTE_MIN_DB = -52, NOISE_MARGIN_DB = 12, SENSITIVITY_SPAN_DB = 16,
                            NOISE_FLOOR_MIN_DB = -80, NOISE_FLOOR_MAX_DB = -30;

    double sensitivity = 0.5; ///< 0 to 1
    double echo_margin_db = 0; ///< how much louder than usual speech must be

    bool is_open() const { return _is_open; }
    double noise_floor_db() const { return _noise_floor_db; }
    /// Returns the level above which a frame counts as speech.
    double threshold_db() const;
    /// Takes the level of the next frame. Returns true while somebody speaks.
    bool process_level(double level_db);
    /// Resets everything except `sensitivity`.
    void reset();

private:
    void _learn_noise(double level_db);

    static constexpr double UNKNOWN_DB = std::numeric_limits<double>::infinity();

    bool _is_open = false;
    double _noise_floor_db = -60;
    int _loud_frames = 0, _quiet_frames = 0; ///< in a row
    double _lowest_db = UNKNOWN_DB; ///< in the current second
    int _window_frames = 0; ///< in the current second
};
