#pragma once
#include "game/table/victory/match_company.h"

/// The players of the last online match, until this player has left it, and whether they can become friends.
class MatchFriendTargets {
public:
    static bool is_online_match();
    static std::vector<MatchOpponent> opponents(); ///< by seat
    static std::vector<MatchOpponent> rematch_candidates(); ///< without computer players
    static MatchOpponent opponent_at_seat(int seat); ///< its seat is -1 if no opponent sits there

    /// The button that sends the opponent a friend request.
    struct Action {
        std::string text;
        bool enabled = false;
    };
    static Action action_state(const MatchOpponent& opponent);
};
