#pragma once
#include "game/connections/friends/player_selection_list.h"

/// Lets the player select friends to invite to a group, and shows how many are selected.
class FriendPicker : public Column {
public:
    /// `nobody_ticked` is shown while no friend is selected, `no_friends` instead of an empty list.
    FriendPicker(const char* nobody_ticked, const char* no_friends);
    /// Offers all friends except those in `but_ids`. At most `most` can be selected.
    void offer(const std::vector<std::string>& but_ids, int most);
    std::vector<std::string> ticked_ids() const;

    PlayerSelectionList& list = add<PlayerSelectionList>();

private:
    void _count(int ticked);

    const char* const _nobody_ticked;
    Label& _selection;
    Label& _no_friends;
};

/// Returns a text for the player with the reasons why the back end has refused invitations.
std::string rejections_text(const Json& rejected);
