/*
 * Wires invitations into a running tree. Links follow the server host, the usual notices are held
 * back, and each invitation received also clears its entry in the inbox.
 */
#include "game/connections/invitations/open.h"
#include "engine/scene/tree.h"
#include "game/connections/invitations/game_invitation_manager.h"
#include "game/connections/invitations/invite_link.h"
#include "game/connections/notifications/notification_manager.h"
#include "game/interface/settings/settings_manager.h"

// The loop runs over a copy of the list, so marking an entry meanwhile can't invalidate it.
static void _mark_as_read(const GameInvitation& invitation)
{
    auto& inbox = service<NotificationManager>();
    for (const NotificationEntry& entry : inbox.get_notifications())
        if (text_in(entry.data, "invitation_id") == invitation.invitation_id)
            inbox.mark_as_read_async(entry.id);
}

void open_invitations(Tree& tree)
{
    auto& settings = service<SettingsManager>();
    // Sets the present host; the connection below handles later changes.
    InviteLink::choose_web_host(settings.server_host());
    settings.server_host_changed.connect([](const std::string& host) { InviteLink::choose_web_host(host); });
    // Invitations have their own popup, so there are no notices about them.
    service<NotificationManager>().push_suppression("GAME_INVITATIONS");
    tree.start_service<GameInvitationManager>().invitation_received.connect(_mark_as_read);
}
