#pragma once
#include "game/connections/friends/player_selection_list.h"

/// Lets the player select friends to invite. When the list is rebuilt, they stay selected as long as they can be
/// invited.
class FriendChoice : public PlayerSelectionList {
public:
    /// `why_not` returns why a friend can't be selected, or "". Reasons that apply to all invitations are already
    /// checked here. `preselected` may also be a player met in a match.
    void offer(int most, const std::function<std::string(const std::string& user_id)>& why_not = nullptr,
        const std::string& preselected = "");
    bool has_friends() const { return _has_friends; }

private:
    std::string _asked_for; ///< the preselected player, who stays in the list even if they aren't a friend
    bool _has_friends = false;
};
