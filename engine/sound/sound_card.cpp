#include "engine/sound/sound_card.h"
#include "engine/base/log.h"
#include "engine/sound/sound_mix.h"
#include <SDL.h>

static void _fill(void* mix, Uint8* bytes, int size)
{
    static_cast<SoundMix*>(mix)->mix({reinterpret_cast<float*>(bytes), std::size_t(size) / sizeof(float)});
}

bool SoundCard::start(SoundMix& mix)
{
    constexpr int FRAMES_AHEAD = 1024; // 21 milliseconds
    stop();
    _closing = {};
    if (!SDL_WasInit(SDL_INIT_AUDIO) && SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) {
        log_line_once(LogLevel::INFO, fmt::format("SoundCard: pas de son sur cet appareil ({})", SDL_GetError()));
        return false;
    }
    SDL_AudioSpec wish{};
    wish.freq = SoundMix::RATE;
    wish.format = AUDIO_F32SYS;
    wish.channels = 2;
    wish.samples = FRAMES_AHEAD;
    wish.callback = _fill;
    wish.userdata = &mix;
    _device = SDL_OpenAudioDevice(nullptr, 0, &wish, nullptr, 0);
    if (_device)
        SDL_PauseAudioDevice(_device, 0);
    return _device;
}

void SoundCard::stop()
{
    if (!_device)
        return;
    SDL_PauseAudioDevice(_device, 1); // from here on the mix is left alone
    _closing = std::jthread([device = std::exchange(_device, 0)] { SDL_CloseAudioDevice(device); });
}

bool SoundCard::is_lost() const
{
    return _device && SDL_GetAudioDeviceStatus(_device) == SDL_AUDIO_STOPPED;
}
