#pragma once
#include "game/community/lobby/friend_choice.h"
#include "game/connections/online/matches/lobby_state.h"
#include "game/interface/widgets/dialogs/sheet.h"

class EmptyState;

/// Invites friends to the player's room. Players without friends in the list can still share the room's code.
class LobbyInvitePanel : public Sheet {
public:
    LobbyInvitePanel();
    void open_for(const LobbyState& lobby);
    /// Call when a player has joined, left or answered. Closes the panel if the room is full.
    void refresh(const LobbyState& lobby);
    /// False if there is no code to share: the room isn't private, or the player has lost it.
    bool knows_code = true;

    Signal<> invitations_sent;
    Signal<> share_requested;

private:
    void _act();
    Task<> _send();
    void _show_status(const std::string& text);

    Label& _status;
    FriendChoice& _friends;
    EmptyState& _nobody;
    LobbyState _lobby;
    bool _is_sending = false;
};
