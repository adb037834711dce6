#pragma once

class SoundMix;

/// What plays a mix: the sound card, or something in its place.
class SoundOutput {
public:
    virtual ~SoundOutput() = default;
    /// From now on has `mix` fill whatever is heard next, from a thread of its own. False where that is impossible now.
    virtual bool start(SoundMix& mix) = 0;
    /// When this returns, `mix` is used no more.
    virtual void stop() = 0;
    /// It has been started, but nobody can hear it any more.
    virtual bool is_lost() const = 0;
};
