/*
 * Registers the privacy screen and the screen of blocked players under their SCENE names, each
 * with its title.
 */
#include "game/connections/safety/open.h"
#include "engine/scene/scenes.h"
#include "game/connections/safety/blocked_screen.h"
#include "game/connections/safety/privacy_screen.h"

void open_safety(Tree&)
{
    scenes::add<PrivacyScreen>(PrivacyScreen::SCENE, {.name = "Confidentialité"});
    scenes::add<BlockedScreen>(BlockedScreen::SCENE, {.name = "Joueurs bloqués"});
}
