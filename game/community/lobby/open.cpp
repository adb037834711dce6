/*
 * Starts the services of the lobby in the given tree and registers its two screens under their
 * scene names. Each screen is registered with pointers to the values that can be passed to it,
 * such as the notice that the lobby shows once when it opens.
 */
#include "game/community/lobby/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/community/lobby/after_match.h"
#include "game/community/lobby/create_private_game_screen.h"
#include "game/community/lobby/deep_link_manager.h"
#include "game/community/lobby/private_lobby_screen.h"
#include "game/community/lobby/way_back.h"
#include "game/connections/online/matches/match_entry.h"

void open_lobby(Tree& tree)
{
    tree.start_service<AfterMatch>();
    tree.start_service<DeepLinkManager>();
    tree.start_service<WayBack>();
    scenes::add<PrivateLobbyScreen>(
        MatchEntry::LOBBY_SCENE, {.name = "Salon", .parameters = {&PrivateLobbyScreen::pending_notice}});
    scenes::add<CreatePrivateGameScreen>(CreatePrivateGameScreen::SCENE,
        {.name = "Inviter des amis",
            .parameters = {&CreatePrivateGameScreen::preselected_user_id, &CreatePrivateGameScreen::variant}});
}
