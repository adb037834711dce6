#pragma once

class SoundMix;

/// Plays a mix: the sound card, or something in its place.
class SoundOutput {
public:
    virtual ~SoundOutput() = default;
    /// Prepares the output. Called on another thread, as it may take a second. Returns false if nobody could hear
    /// anything now.
    virtual bool open() = 0;
    /// Starts to play: from now on, a thread of its own calls `mix` for whatever is heard next.
    virtual void start(SoundMix& mix) = 0;
    /// Stops playback. The mix is no longer used once this returns. Call `open` before starting again.
    virtual void stop() = 0;
    /// True if playback has started, but can't be heard any more.
    virtual bool is_lost() const = 0;
};
