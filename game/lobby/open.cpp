/*
 * Registers two screens under the keys by which they are opened, each with the French name given
 * to it.
 */
#include "game/lobby/open.h"
#include "engine/scene/scenes.h"
#include "game/lobby/create_private_game_screen.h"
#include "game/lobby/private_lobby_screen.h"
#include "game/online/match_entry.h"

void open_lobby(Tree&)
{
    scenes::add<PrivateLobbyScreen>(MatchEntry::LOBBY_SCENE, {.name = "Salon"});
    scenes::add<CreatePrivateGameScreen>(CreatePrivateGameScreen::SCENE, {.name = "Inviter des amis"});
}
