#pragma once
#include "game/talk/voice_transport/voice_codec.h"
#include <map>

/// Puts the packets of a voice into their order, even if they arrive early, late, twice or not at all. Only waits for a
/// missing packet while there is still something to play.
class VoiceJitterBuffer {
public:
    using Samples = VoiceCodec::Samples;
    static constexpr int PREBUFFER_FRAMES = 3; ///< before playing starts
    static constexpr int TARGET_AHEAD_SAMPLES = 1600; ///< handed out before they are heard: a tenth of a second
    static constexpr int MAX_QUEUED_FRAMES = 15; ///< if there are more, the oldest are dropped
    static constexpr int RESET_GAP = 200; ///< a larger jump in the numbers starts a new sequence
    static constexpr int STALE_MS = 150; ///< after this time without packets, fewer frames are enough to start

    /// Takes a packet with its number and flags, see `VoiceCodec`.
    void push(int seq, Samples samples, int flags, std::int64_t now_ms);
    /// Returns the frames to play next. `generator_fill_samples` are still to be played before them.
    std::vector<Samples> pull(int generator_fill_samples, std::int64_t now_ms);
    void clear();
    int queued_frames() const { return int(_frames.size()); }
    bool is_playing() const { return _is_playing; }

    int dropped_late = 0, dropped_overflow = 0;
    int concealed = 0; ///< how often packets were missing

private:
    int _oldest() const;

    std::map<int, Samples> _frames; ///< by packet number
    int _next = -1; ///< number of the packet to play next; -1 before the first one
    bool _is_playing = false;
    bool _is_ended = false; ///< the player has stopped talking
    std::int64_t _pushed_at = 0; ///< in milliseconds
};
