#pragma once
#include "game/connections/friends/player_selection_list.h"

/// Friends to invite to a group, with a line that tells how many are ticked.
class FriendPicker : public Column {
public:
    /// What is said while nobody is ticked, and in the place of an empty list.
    FriendPicker(const char* nobody_ticked, const char* no_friends);
    /// All friends but these.
    void offer(const std::vector<std::string>& but_ids, int most);
    std::vector<std::string> ticked_ids() const;

    PlayerSelectionList& list = add<PlayerSelectionList>();

private:
    void _count(int ticked);

    const char* const _nobody_ticked;
    Label& _selection;
    Label& _no_friends;
};

/// The reasons for invitations that the back end has refused, for the player.
std::string rejections_text(const Json& rejected);
