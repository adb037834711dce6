#pragma once
#include "engine/sound/sound.h"
#include "engine/sound/sound_stream.h"

/// A sound that is being played: the part of a mix that two threads share. See SoundPlayer for how to play one.
///
/// The main thread sets up a voice while it is free. From `begin` on, the voice belongs to the mixing thread until it
/// is over. Whatever may change in the meantime is atomic.
class Voice {
public:
    // Used by the main thread
    struct Part {
        std::shared_ptr<const Sound> sound; ///< either this or `stream`
        std::shared_ptr<SoundStream> stream;
        int bus = 0;
        double pitch = 1; ///< 2: an octave higher, and twice as fast
        float level = 1;
        bool halts_when_silent = false;
    };
    bool is_free() const { return _state.load(std::memory_order_acquire) == FREE; }
    void begin(Part part);
    /// Changes the level within the given time.
    void fade_to(float level, double seconds);
    /// Gives up the voice: it fades out if it is still playing, then becomes free.
    void release();
    bool is_over() const { return _state.load(std::memory_order_acquire) == OVER; }
    /// Makes the voice free if its sound is over and it was released.
    void tidy();
    /// The time until the sound ends. For a stream that isn't finished, the time after which to ask again. Infinite
    /// while the sound is paused.
    double seconds_left() const;
    /// True if the sound can be heard, or is about to be.
    bool is_wanted() const;

    // Used by the mixing thread
    int bus() const { return _part.bus; }
    bool is_playing() const { return _state.load(std::memory_order_acquire) == PLAYING; }
    bool is_audible() const { return is_playing() && _level > 0; }
    /// Adds the next frames to `stereo`. `workspace` needs room for MOST_STEP times as many frames, plus NEIGHBOURS. If
    /// `stereo` is null, only time passes. Returns false if there was nothing to hear.
    bool play(float* stereo, int frames, std::span<float> workspace);

    static constexpr double MOST_STEP = 8;
    static constexpr int NEIGHBOURS = 4; ///< frames from which a value between them is interpolated
    /// In seconds. The level never changes faster than that, because it would click.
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
    /// Returns how many frames can be mixed from what has arrived of a stream.
    int _playable() const;
    void _copy(std::span<float> stereo) const;
    void _advance(int frames);

    std::atomic<State> _state = FREE;
    std::atomic<Fade> _requested;
    static_assert(std::atomic<Fade>::is_always_lock_free);
    std::atomic<bool> _is_stopped = false;
    bool _is_held = false; ///< only used by the main thread
    Part _part;

    // Only used by the mixing thread while the sound is playing
    double _step = 1; ///< frames of the sound per mixed frame
    double _between = 0; ///< position between two frames of the sound, from 0 to 1
    std::atomic<int> _place = 0; ///< the next frame of a sound
    Fade _fade;
    float _level = 0, _start_level = 0;
    double _faded = 0; ///< seconds since the fade began
};
