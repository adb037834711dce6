/*
 * Declares a microphone that feeds a stream from an SDL capture device, whose callback runs on
 * SDL's audio thread.
 */
#pragma once
#include "engine/sound/closing.h"
#include "engine/sound/microphone.h"
#include <cstdint>

/// The microphone that the player has selected in the system.
class DeviceMicrophone : public Microphone {
public:
    ~DeviceMicrophone() override;
    bool open(bool without_echo) override;
    void start(std::shared_ptr<SoundStream> heard) override;
    void stop() override;
    bool is_lost() const override;

private:
    static void _take(void* microphone, std::uint8_t* bytes, int size);

    // 0: none is open
    std::uint32_t _device = 0;
    std::shared_ptr<SoundStream> _heard;
    Closing _closing;
};
