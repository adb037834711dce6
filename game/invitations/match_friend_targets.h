#pragma once
#include <string>
#include <vector>

/// Whom the player has met in his last online match, as long as he has not left it, and whether he can befriend them.
class MatchFriendTargets {
public:
    struct Opponent {
        int seat = -1;
        std::string user_id; ///< "" when nobody else sits there
        std::string display_name;
        bool friendable = false; ///< false for guests
        int relation = -1; ///< a SocialManager::FriendState; -1: none
        bool is_bot = false;
    };
    static bool is_online_match();
    static std::vector<Opponent> opponents(); ///< by seat
    static std::vector<Opponent> rematch_candidates(); ///< those who are people
    static Opponent opponent_at_seat(int seat);

    /// The button that makes a friend of him.
    struct Action {
        std::string text;
        bool enabled = false;
    };
    static Action action_state(const Opponent& opponent);
};
