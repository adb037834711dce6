/*
 * Records mono floats from an SDL capture device into a SoundStream. `open` gets the device, which
 * stays paused until `start` has set the stream, and `stop` hands it to a thread that closes it.
 * Each successful `open` holds SDL's audio subsystem until that thread releases it.
 */
#include "engine/sound/device_microphone.h"
#include "engine/base/text.h"
#include "engine/sound/sound_card.h"
#include "engine/sound/sound_mix.h"
#include <SDL.h>

/// Sound systems offer echo cancellation as an additional microphone, named after what it does.
static const char* _echo_free_microphone()
{
    for (int i = 0; i < SDL_GetNumAudioDevices(1); i++)
        if (const char* name = SDL_GetAudioDeviceName(i, 1)) {
            const std::string words = lower(name);
            if (words.find("echo") != words.npos && words.find("cancel") != words.npos)
                return name;
        }
    return nullptr; // the microphone that the player has selected
}

void DeviceMicrophone::_take(void* microphone, std::uint8_t* bytes, int size)
{
    static_cast<DeviceMicrophone*>(microphone)
        ->_heard->write({reinterpret_cast<float*>(bytes), std::size_t(size) / sizeof(float)});
}

DeviceMicrophone::~DeviceMicrophone()
{
    stop();
    _closing.is_over();
}

bool DeviceMicrophone::open(bool without_echo)
{
    if (!_closing.is_over())
        return false;
    const std::lock_guard lock(SoundCard::opening);
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0)
        return false;
    SDL_AudioSpec spec{};
    spec.freq = SoundMix::RATE;
    spec.format = AUDIO_F32SYS;
    spec.channels = 1;
    spec.samples = 512; // 11 milliseconds
    spec.callback = _take;
    spec.userdata = this;
    // SDL returns -1 if it can't list the devices, though opening one may still work; only 0 rules
    // it out.
    if (SDL_GetNumAudioDevices(1) != 0)
        _device = SDL_OpenAudioDevice(without_echo ? _echo_free_microphone() : nullptr, 1, &spec, nullptr, 0);
    if (!_device)
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    return _device;
}

void DeviceMicrophone::start(std::shared_ptr<SoundStream> heard)
{
    _heard = std::move(heard);
    SDL_PauseAudioDevice(_device, 0);
}

void DeviceMicrophone::stop()
{
    if (!_device)
        return;
    SDL_PauseAudioDevice(_device, 1); // nothing is written from here on
    // Captures the id instead of `this`, as closing may outlast this object: the destructor waits
    // 2 seconds at most. The 0 left in `_device` makes a second `stop` do nothing.
    _closing.begin([device = std::exchange(_device, 0)] {
        SDL_CloseAudioDevice(device);
        // Locked only after the device is closed, as that may take long and would block `open`
        // elsewhere.
        const std::lock_guard lock(SoundCard::opening);
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    });
}

bool DeviceMicrophone::is_lost() const
{
    return _device && SDL_GetAudioDeviceStatus(_device) == SDL_AUDIO_STOPPED;
}
