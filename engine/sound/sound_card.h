#pragma once
#include "engine/sound/closing.h"
#include "engine/sound/sound_output.h"
#include <cstdint>
#include <mutex>

/// The device's own loudspeakers or headphones, whichever are in use.
class SoundCard : public SoundOutput {
public:
    ~SoundCard() override;
    bool open() override;
    void start(SoundMix& mix) override;
    void stop() override;
    bool is_lost() const override;

    /// The system opens one device at a time, loudspeaker or microphone, and counts on one thread who needs it.
    static inline std::mutex opening;

private:
    static void _fill(void* card, std::uint8_t* bytes, int size);

    std::uint32_t _device = 0;
    SoundMix* _mix = nullptr;
    bool _has_system = false;
    Closing _closing;
};
