#include "engine/sound/sound_card.h"
#include "engine/sound/sound_mix.h"
#include <SDL.h>

void SoundCard::_fill(void* card, std::uint8_t* bytes, int size)
{
    static_cast<SoundCard*>(card)->_mix->mix({reinterpret_cast<float*>(bytes), std::size_t(size) / sizeof(float)});
}

SoundCard::~SoundCard()
{
    stop();
    if (!_has_system || !_closing.is_over())
        return;
    const std::lock_guard lock(opening);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

/// Starts the sound system anew at each attempt, as there may be another one by now. Opening a device where there is
/// none would fill the log.
bool SoundCard::open()
{
    if (!_closing.is_over())
        return false;
    const std::lock_guard lock(opening);
    if (_has_system) // it keeps running if an open microphone uses it, too
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    _has_system = SDL_InitSubSystem(SDL_INIT_AUDIO) == 0;
    if (!_has_system || SDL_GetNumAudioDevices(0) == 0)
        return false;
    SDL_AudioSpec spec{};
    spec.freq = SoundMix::RATE;
    spec.format = AUDIO_F32SYS;
    spec.channels = 2;
    spec.samples = 1024; // 21 milliseconds ahead
    spec.callback = _fill;
    spec.userdata = this;
    _device = SDL_OpenAudioDevice(nullptr, 0, &spec, nullptr, 0);
    return _device;
}

void SoundCard::start(SoundMix& mix)
{
    _mix = &mix;
    SDL_PauseAudioDevice(_device, 0);
}

void SoundCard::stop()
{
    if (!_device)
        return;
    SDL_PauseAudioDevice(_device, 1); // the mix isn't used from here on
    _closing.begin([device = std::exchange(_device, 0)] { SDL_CloseAudioDevice(device); });
}

bool SoundCard::is_lost() const
{
    return _device && SDL_GetAudioDeviceStatus(_device) == SDL_AUDIO_STOPPED;
}
