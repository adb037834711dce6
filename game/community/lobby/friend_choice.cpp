/*
 * Builds the list of players to invite, each with their presence and the reason, if any, why they
 * can't be selected. Each call replaces the entries, so the selection is saved first and restored
 * last.
 */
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
    // Remembered for later calls, which may pass no preselection but must still list this player.
    if (!preselected.empty()) {
        ticked.push_back(preselected);
        _asked_for = preselected;
    }

    const auto& invitations = service<GameInvitationManager>();
    auto& identity = service<PlayerIdentity>();
    std::vector<Entry> entries;
    const auto add = [&](const std::string& user_id, std::string name) {
        // The caller's reason takes precedence; the general check runs only if there is none.
        std::string reason = why_not ? why_not(user_id) : "";
        if (reason.empty())
            reason = invitations.invite_blocked_reason(user_id);
        entries.push_back({user_id, std::move(name), service<PresenceManager>().get_presence(user_id), reason});
    };
    const auto friends = service<SocialManager>().get_friends();
    // Added first, and only if the friends don't include them, to avoid a duplicate.
    if (!_asked_for.empty() && std::ranges::find(friends, _asked_for, &FriendRecord::id) == friends.end())
        add(_asked_for, identity.resolve(_asked_for));
    for (const FriendRecord& player : friends)
        add(player.id, identity.resolve_entry(player));
    _has_friends = !entries.empty();
    setup(entries, most);
    if (!ticked.empty())
        set_selected(ticked);
}
