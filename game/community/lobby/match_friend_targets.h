#pragma once
#include "game/table/victory/match_company.h"

/// Whom the player has met in his last online match, as long as he has not left it, and whether he can befriend them.
class MatchFriendTargets {
public:
    static bool is_online_match();
    static std::vector<MatchOpponent> opponents(); ///< by seat
    static std::vector<MatchOpponent> rematch_candidates(); ///< those who are people
    static MatchOpponent opponent_at_seat(int seat); ///< without a seat when nobody else sits there

    /// The button that makes a friend of him.
    struct Action {
        std::string text;
        bool enabled = false;
    };
    static Action action_state(const MatchOpponent& opponent);
};
