#pragma once
#include "game/table/sound/audio_manager.h"

/// What the game plays, unless a slot or a playlist is given other files. A score that is heard under its own name
/// needs no slot: "throw_tomato" is assets/sounds/throw_tomato.abc.
namespace audio_files {

std::map<std::string, AudioManager::Files, std::less<>> slots();
std::map<AudioManager::MusicContext, AudioManager::Files> music();
AudioManager::Files music_fallback();

}
