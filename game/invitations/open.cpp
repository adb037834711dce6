#include "game/invitations/open.h"
#include "engine/scene/tree.h"
#include "game/inbox/notification_manager.h"
#include "game/invitations/game_invitation_manager.h"
#include "game/invitations/invite_link.h"
#include "game/online/public_site.h"

void open_invitations(Tree& tree)
{
    InviteLink::web_host = PublicSite::load().host();
    tree.start_service<GameInvitationManager>();
    // They are told by a window of their own.
    service<NotificationManager>().push_suppression("GAME_INVITATIONS");
}
