#pragma once
#include "server/base/back_end.h"
#include <deque>

/// Live figures about players: how many are online, how many are playing, and who has just won. Matches and events
/// report them here.
class LiveFigures {
public:
    std::map<std::string, int> participants; ///< of each event, by its id

    // Players in matches, from the first turn to the last
    void begin_match(const std::string& user_id, const std::string& match_id);
    void end_match(const std::string& user_id, const std::string& match_id);
    /// Returns "" if the player is in no match.
    std::string match_of(const std::string& user_id) const;
    int players_in_match() const { return int(_match_of.size()); }
    Signal<std::string> match_changed; ///< emits the player's id

    void note_winner(BackEnd& back_end, std::string user_id, std::string mode, std::string event_id = "");
    void forget_winner(const std::string& user_id);

    struct Winner {
        std::string user_id, mode, event_id;
        std::int64_t won_at_ms = 0;
    };
    const std::deque<Winner>& winners() const { return _winners; }

private:
    std::unordered_map<std::string, std::string> _match_of;
    std::deque<Winner> _winners; ///< newest first
};
