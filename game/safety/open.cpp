/*
 * Adds the privacy and blocked players screens to the scenes, each under its SCENE constant.
 */
#include "game/safety/open.h"
#include "engine/scene/scenes.h"
#include "game/safety/blocked_screen.h"
#include "game/safety/privacy_screen.h"

void open_safety(Tree&)
{
    scenes::add<PrivacyScreen>(PrivacyScreen::SCENE, {.name = "Confidentialité"});
    scenes::add<BlockedScreen>(BlockedScreen::SCENE, {.name = "Joueurs bloqués"});
}
