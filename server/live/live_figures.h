#pragma once
#include "server/base/back_end.h"
#include <deque>

/// What others are told of players: how many are here, who plays, and who has just won. Matches and events say what
/// they know.
class LiveFigures {
public:
    std::map<std::string, int> participants; ///< of each event, by its id

    // Who plays, from the first turn to the last
    void begin_match(const std::string& user_id, const std::string& match_id);
    void end_match(const std::string& user_id, const std::string& match_id);
    /// "" when he is in none.
    std::string match_of(const std::string& user_id) const;
    int players_in_match() const { return int(_match_of.size()); }
    Signal<std::string> match_changed; ///< for that player

    void note_winner(BackEnd& back_end, std::string name, std::string mode, std::string event_id = "");

    struct Winner {
        std::string name, mode, event_id;
        std::int64_t won_at_ms = 0;
    };
    const std::deque<Winner>& winners() const { return _winners; }

private:
    std::unordered_map<std::string, std::string> _match_of;
    std::deque<Winner> _winners; ///< newest first
};
