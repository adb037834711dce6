/*
 * Starts the audio service, also offers it as Sounds, and switches its context whenever a match is
 * entered.
 */
#include "game/table/sound/open.h"
#include "engine/scene/tree.h"
#include "game/table/board/match_opening.h"
#include "game/table/sound/audio_manager.h"

void open_sound(Tree& tree)
{
    auto& audio = tree.start_service<AudioManager>();
    tree.provide_service<Sounds>(audio);
    service<MatchOpening>().entered.connect(&audio, [&audio] { audio.play_context(AudioManager::JEU); });
}
