#include "game/community/lobby/friend_choice.h"
#include "engine/scene/tree.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/invitations/game_invitation_manager.h"
#include "game/connections/online/player_identity.h"

void FriendChoice::offer(
    int most, const std::function<std::string(const std::string& user_id)>& why_not, const std::string& preselected)
{
    std::vector<std::string> ticked;
    for (const Selected& selected : get_selected())
        ticked.push_back(selected.id);
    if (!preselected.empty())
        ticked.push_back(preselected);

    const auto& invitations = service<GameInvitationManager>();
    std::vector<Entry> entries;
    for (const FriendRecord& known : service<SocialManager>().get_friends()) {
        std::string reason = why_not ? why_not(known.id) : "";
        if (reason.empty())
            reason = invitations.invite_blocked_reason(known.id);
        entries.push_back({known.id, service<PlayerIdentity>().resolve_entry(known),
            service<PresenceManager>().get_presence(known.id), reason});
    }
    _has_friends = !entries.empty();
    setup(entries, most);
    if (!ticked.empty())
        set_selected(ticked);
}
