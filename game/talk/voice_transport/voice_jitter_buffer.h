#pragma once
#include "game/talk/voice_transport/voice_codec.h"
#include <map>

/// Puts what arrives of a voice into its order: sooner, later, twice or not at all. It waits for what is missing as
/// long as there is something to hear, no longer.
class VoiceJitterBuffer {
public:
    using Samples = VoiceCodec::Samples;
    static constexpr int PREBUFFER_FRAMES = 3; ///< before it begins
    static constexpr int TARGET_AHEAD_SAMPLES = 1600;
    static constexpr int MAX_QUEUED_FRAMES = 15;
    static constexpr int RESET_GAP = 200; ///< whoever leaps that far begins anew
    static constexpr int STALE_MS = 150; ///< nobody waits longer for a word to go on

    void push(int seq, Samples samples, int flags, std::int64_t now_ms);
    /// What is to be heard next, when this many samples are still to be heard before.
    std::vector<Samples> pull(int generator_fill_samples, std::int64_t now_ms);
    void clear();
    int queued_frames() const { return int(_frames.size()); }
    bool is_playing() const { return _is_playing; }

    int dropped_late = 0, dropped_overflow = 0;
    int concealed = 0; ///< times that something was missing

private:
    int _oldest() const;

    std::map<int, Samples> _frames; ///< by their numbers
    int _next = -1;
    bool _is_playing = false, _is_ended = false;
    std::int64_t _pushed_at = 0;
};
