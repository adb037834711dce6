#pragma once
#include "game/connections/online/matches/lobby_state.h"
#include "game/ludo/match/online_match_type.h"

/// What is known about the room in which the player waits for a match. It is kept while the connection is lost.
class WaitingRoom {
public:
    /// Takes over the data of the match from the session.
    void note_match();
    /// Takes over the state that the back end last sent.
    void note_state();

    /// True while the back end still looks for players; there is no room yet.
    bool is_searching() const;
    bool is_private() const;
    /// True if the player is the host.
    bool is_host() const;
    int capacity() const;
    /// Returns the player's name with the tag of their club.
    std::string name_of(const std::string& user_id) const;

    // Texts for the player
    std::string title() const;
    std::string rules() const;
    /// What the player is waiting for, or can do.
    std::string status() const;

    std::string match_id, event_id;
    std::string table; ///< the id of the stake table, if there is a stake
    std::string code; ///< only for private rooms
    OnlineMatchType::Kind kind = OnlineMatchType::UNKNOWN;
    LobbyState state;
    bool is_paused = false; ///< no match can begin for some minutes, while another server takes over
};
