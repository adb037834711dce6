#pragma once
#include "game/connections/online/matches/lobby_state.h"
#include "game/ludo/match/online_match_type.h"

/// What the player knows of the room where he waits for a match, also while the line is lost.
class WaitingRoom {
public:
    /// Which match it is, as the session has it now.
    void note_match();
    /// Who is there, as the back end told it last.
    void note_state();

    /// While the back end still looks for players, there is no room yet.
    bool is_searching() const;
    bool is_private() const;
    /// The player is.
    bool is_host() const;
    int capacity() const;
    /// With his club's.
    std::string name_of(const std::string& user_id) const;

    // What the player is told of it
    std::string title() const;
    std::string rules() const;
    /// What he waits for, or can do.
    std::string status() const;

    std::string match_id, event_id;
    std::string table; ///< with stakes, if it is one
    std::string code; ///< of a private room
    OnlineMatchType::Kind kind = OnlineMatchType::UNKNOWN;
    LobbyState state;
    bool is_paused = false; ///< nobody can begin for some minutes
};
