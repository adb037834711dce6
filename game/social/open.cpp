/*
 * Starts the social and presence services, then turns on the flag for friend notices in
 * SettingsOffers.
 */
#include "game/social/open.h"
#include "engine/scene/tree.h"
#include "game/settings_screen/settings_offers.h"
#include "game/social/presence_manager.h"
#include "game/social/social_manager.h"

void open_social(Tree& tree)
{
    tree.start_service<SocialManager>();
    tree.start_service<PresenceManager>();
    service<SettingsOffers>().has_friend_notices = true;
}
