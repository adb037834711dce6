#pragma once
#include "engine/sound/sound.h"
#include "engine/sound/sound_stream.h"

/// A sound being played: the part of a mix that two threads share. See SoundPlayer for how to play one.
///
/// The main thread fills a voice in while it is free; from `begin` on, the mixing thread has it until it is over. What
/// may change meanwhile goes through atomics.
class Voice {
public:
    // For the main thread
    struct Part {
        std::shared_ptr<const Sound> sound; ///< this or the other
        std::shared_ptr<SoundStream> stream;
        int bus = 0;
        double pitch = 1; ///< 2: an octave higher, and twice as fast
        float level = 1;
        bool halts_when_silent = false;
    };
    bool is_free() const { return _state.load(std::memory_order_acquire) == FREE; }
    void begin(Part part);
    /// Goes to another level; `seconds` is how long that takes.
    void fade_to(float level, double seconds);
    /// Whoever began it is done with it: it fades out, if it still plays, and becomes free.
    void let_go();
    bool is_over() const { return _state.load(std::memory_order_acquire) == OVER; }
    /// Becomes free if it is over and nobody holds it any more.
    void tidy();
    /// Until its end; for a stream that goes on, until one should ask again. Endless while it halts.
    double seconds_left() const;
    /// It shall be heard, now or soon.
    bool is_wanted() const;

    // For the mixing thread
    int bus() const { return _part.bus; }
    bool is_playing() const { return _state.load(std::memory_order_acquire) == PLAYING; }
    bool is_audible() const { return is_playing() && _level > 0; }
    /// Adds the next frames to `stereo`; `workspace` holds MOST_STEP times as many and their NEIGHBOURS. Without
    /// `stereo` time only passes. False when there was nothing to hear.
    bool play(float* stereo, int frames, std::span<float> workspace);

    static constexpr double MOST_STEP = 8;
    static constexpr int NEIGHBOURS = 4; ///< that a frame between others is made from
    /// No level jumps: that would click.
    static constexpr double SHORTEST_FADE = 0.01;
    static constexpr int MIX_RATE = 48'000;

private:
    enum State { FREE, PLAYING, OVER };
    struct Fade {
        float level = 1, seconds = 0;
        bool operator==(const Fade&) const = default;
    };

    int _left() const;
    float _next_level(int frames);
    bool _runs_dry(int frames) const;
    /// How many frames can be mixed from what has come of a stream.
    int _playable() const;
    void _copy(std::span<float> stereo) const;
    void _advance(int frames);

    std::atomic<State> _state = FREE;
    std::atomic<Fade> _wish;
    static_assert(std::atomic<Fade>::is_always_lock_free);
    std::atomic<bool> _is_stopped = false;
    bool _is_held = false; ///< the main thread's
    Part _part;

    // The mixing thread's own while it plays
    double _step = 1; ///< frames of the sound for each one that is mixed
    double _between = 0; ///< how far it is from one frame to the next
    std::atomic<int> _place = 0; ///< in a sound
    Fade _fade;
    float _level = 0, _start_level = 0;
    double _faded = 0; ///< for how many seconds
};
