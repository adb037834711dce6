#pragma once
#include "engine/sound/sound_stream.h"
#include <memory>

/// What hears the player: the device's microphone, or something in its place.
class Microphone {
public:
    virtual ~Microphone() = default;
    /// Gets ready, on another thread, as that may take a second. False where there is nothing to listen with.
    /// `without_echo`: rather through what keeps the device's own sound out of it, where the system offers that.
    virtual bool open(bool without_echo) = 0;
    /// From now on writes all it hears to `heard`, from a thread of its own; what does not fit is lost.
    virtual void start(std::shared_ptr<SoundStream> heard) = 0;
    /// When this returns, it listens no more. To be opened again.
    virtual void stop() = 0;
    /// It was unplugged, or its system has gone; another one may be there.
    virtual bool is_lost() const { return false; }
};
