#pragma once
#include "game/community/lobby/friend_choice.h"
#include "game/connections/online/matches/lobby_state.h"
#include "game/interface/widgets/dialogs/sheet.h"

class EmptyState;

/// Invites friends to the room that the player is in. Whoever has none here can still share its code.
class LobbyInvitePanel : public Sheet {
public:
    LobbyInvitePanel();
    void open_for(const LobbyState& lobby);
    /// Somebody has come, gone or answered. It closes when no place is left.
    void refresh(const LobbyState& lobby);
    /// False for whoever came by an invitation: then there is none to share.
    bool knows_code = true;

    Signal<> invitations_sent;
    Signal<> share_requested;

private:
    void _act();
    Task<> _send();
    void _tell(const std::string& text);

    Label& _status;
    FriendChoice& _friends;
    EmptyState& _nobody;
    LobbyState _lobby;
    bool _is_sending = false;
};
