/*
 * Starts SocialManager and PresenceManager as services of the tree, then sets the
 * has_friend_notices flag on the SettingsOffers service.
 */
#include "game/connections/social/open.h"
#include "engine/scene/tree.h"
#include "game/connections/social/presence_manager.h"
#include "game/connections/social/social_manager.h"
#include "game/interface/settings_screen/settings_offers.h"

void open_social(Tree& tree)
{
    tree.start_service<SocialManager>();
    tree.start_service<PresenceManager>();
    service<SettingsOffers>().has_friend_notices = true;
}
