#pragma once
#include "engine/base/flow.h"
#include "game/interface/widgets/dialogs/modal_base.h"

class FriendPicker;

/// Lets the player invite friends to a group that has room for more members.
class InviteFriendsModal : public ModalBase {
public:
    InviteFriendsModal();
    void open(const std::string& group_id, const std::vector<std::string>& member_ids, int free_places);
    /// Closes the dialog without its animation.
    void close() { hide(); }

    Signal<> invites_sent; ///< even if some of them were refused

private:
    Task<> _invite();

    std::string _group_id;
    Generation _openings;
    Label& _error;
    FriendPicker& _friends;
};
