#pragma once
#include "game/connections/friends/player_selection_list.h"

/// Lets the player tick friends to invite. Whoever is ticked stays so while the list is made anew, as far as he still
/// can be.
class FriendChoice : public PlayerSelectionList {
public:
    /// `why_not` gives why a friend can't be ticked, or "". What holds for all invitations is known here. `preselected`
    /// may also be somebody met at a match.
    void offer(int most, const std::function<std::string(const std::string& user_id)>& why_not = nullptr,
        const std::string& preselected = "");
    bool has_friends() const { return _has_friends; }

private:
    std::string _asked_for; ///< stands there from then on, whoever he is
    bool _has_friends = false;
};
