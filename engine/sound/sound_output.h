#pragma once

class SoundMix;

/// What plays a mix: the sound card, or something in its place.
class SoundOutput {
public:
    virtual ~SoundOutput() = default;
    /// Gets ready, on another thread, as that may take a second. False where nobody could hear anything now.
    virtual bool open() = 0;
    /// From now on has `mix` fill whatever is heard next, from a thread of its own.
    virtual void start(SoundMix& mix) = 0;
    /// When this returns, the mix is used no more. To be opened again.
    virtual void stop() = 0;
    /// Started, but nobody can hear it any more.
    virtual bool is_lost() const = 0;
};
