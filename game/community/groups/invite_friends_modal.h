#pragma once
#include "game/interface/widgets/dialogs/modal_base.h"

class FriendPicker;

/// Invites friends to a group that has room for more.
class InviteFriendsModal : public ModalBase {
public:
    InviteFriendsModal();
    void open(const std::string& group_id, const std::vector<std::string>& member_ids, int free_places);
    /// At once, without its animation.
    void close() { hide(); }

    Signal<> invites_sent; ///< not all of them, perhaps

private:
    Task<> _invite();

    std::string _group_id;
    Label& _error;
    FriendPicker& _friends;
};
