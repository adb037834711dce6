#pragma once
#include "game/table/sound/audio_manager.h"

/// The default files for all sound slots and playlists. A sound that is played by its own name needs no slot:
/// "throw_tomato" is assets/sounds/throw_tomato.abc.
namespace audio_files {

std::map<std::string, AudioManager::Files, std::less<>> slots();
std::map<AudioManager::MusicContext, AudioManager::Files> music();
AudioManager::Files music_fallback();

}
