#pragma once
#include <limits>

/// Detects speech by the level of each frame of 20 milliseconds. Learns the background noise by itself.
class VoiceVad {
public:
    /// Speech begins after this many loud frames in a row, and ends after this many quiet ones.
    static constexpr int ATTACK_FRAMES = 2, HANGOVER_FRAMES = 20;
    static constexpr int NOISE_WINDOW_FRAMES = 50; ///< the quietest of them is taken for background noise
    /// At medium sensitivity, speech is louder than this, and by this much louder than the noise.
    static constexpr double ABSOLUTE_MIN_DB = -52, NOISE_MARGIN_DB = 12;
    static constexpr double SENSITIVITY_SPAN_DB = 16; ///< between the thresholds for sensitivity 0 and 1
    static constexpr double NOISE_FLOOR_MIN_DB = -80, NOISE_FLOOR_MAX_DB = -30;

    double sensitivity = 0.5; ///< 0 to 1
    double echo_margin_db = 0; ///< raises the threshold while the microphone may pick up other players' voices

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
