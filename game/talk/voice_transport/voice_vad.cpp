/*
 * Decides frame by frame whether somebody speaks, by comparing the level with a threshold that
 * follows the learned noise.
 */
#include "game/talk/voice_transport/voice_vad.h"
#include <algorithm>
#include <utility>

double VoiceVad::threshold_db() const
{
    // With noise at -60 dB, the threshold is max(-52, -48) = -48; sensitivity 1 lowers it to -56,
    // sensitivity 0 raises it to -40.
    return std::max(ABSOLUTE_MIN_DB, _noise_floor_db + NOISE_MARGIN_DB)
        - (std::clamp(sensitivity, 0.0, 1.0) - 0.5) * SENSITIVITY_SPAN_DB + echo_margin_db;
}

bool VoiceVad::process_level(double level_db)
{
    const bool is_loud = level_db > threshold_db();
    _loud_frames = is_loud ? _loud_frames + 1 : 0;
    _quiet_frames = is_loud ? 0 : _quiet_frames + 1;
    // Different counts for opening and closing bridge short pauses within speech.
    _is_open = _is_open ? _quiet_frames < HANGOVER_FRAMES : _loud_frames >= ATTACK_FRAMES;
    _learn_noise(level_db);
    return _is_open;
}

/// Learns the background noise from the pauses between words. Adapts quickly to silence, and slowly to noise.
void VoiceVad::_learn_noise(double level_db)
{
    _lowest_db = std::min(_lowest_db, level_db);
    if (++_window_frames < NOISE_WINDOW_FRAMES)
        return;
    const double quietest = std::clamp(std::exchange(_lowest_db, UNKNOWN_DB), NOISE_FLOOR_MIN_DB, NOISE_FLOOR_MAX_DB);
    // A rise from -60 to -40 gives -50 after one window, then -45.
    _noise_floor_db = quietest < _noise_floor_db ? quietest : (_noise_floor_db + quietest) / 2;
    _window_frames = 0;
}

void VoiceVad::reset()
{
    const double former = sensitivity;
    *this = {};
    sensitivity = former;
}
