#pragma once
#include "engine/sound/closing.h"
#include "engine/sound/sound_output.h"
#include <cstdint>
#include <mutex>

/// The device's loudspeakers or headphones, whichever are in use.
class SoundCard : public SoundOutput {
public:
    ~SoundCard() override;
    bool open() override;
    void start(SoundMix& mix) override;
    void stop() override;
    bool is_lost() const override;

    /// Locked while a loudspeaker or a microphone is opened: the system only opens one device at a time, and its count
    /// of users isn't thread-safe.
    static inline std::mutex opening;

private:
    static void _fill(void* card, std::uint8_t* bytes, int size);

    std::uint32_t _device = 0;
    SoundMix* _mix = nullptr;
    bool _has_system = false;
    Closing _closing;
};
