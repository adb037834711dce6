#pragma once
#include "engine/sound/sound_stream.h"
#include <memory>

/// Records the player: the device's microphone, or something in its place.
class Microphone {
public:
    virtual ~Microphone() = default;
    /// Prepares the recording. Called on another thread, as it may take a second. Returns false if there is no
    /// microphone. `without_echo`: prefers a microphone without the device's own sound, if the system offers one.
    virtual bool open(bool without_echo) = 0;
    /// Starts to write everything that is heard to `heard`, from a thread of its own. What doesn't fit is lost.
    virtual void start(std::shared_ptr<SoundStream> heard) = 0;
    /// Stops the recording. Nothing is written any more once this returns. Call `open` before starting again.
    virtual void stop() = 0;
    /// True if the microphone was unplugged or its system has gone. There may be another one.
    virtual bool is_lost() const { return false; }
};
