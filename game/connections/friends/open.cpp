/*
 * Starts the friends service, then the presence service, and lets the settings offer notices about
 * friends. SettingsOffers has to exist by then.
 */
#include "game/connections/friends/open.h"
#include "engine/scene/tree.h"
#include "game/connections/friends/presence_manager.h"
#include "game/connections/friends/social_manager.h"
#include "game/interface/settings_screen/settings_offers.h"

void open_friends(Tree& tree)
{
    tree.start_service<SocialManager>();
    tree.start_service<PresenceManager>();
    service<SettingsOffers>().has_friend_notices = true;
}
