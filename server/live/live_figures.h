#pragma once
#include "server/base/back_end.h"
#include <deque>

/// What the home screen tells of others: how many are here, and who has just won. Matches and events say what they
/// know.
class LiveFigures {
public:
    int players_in_match = 0;
    std::map<std::string, int> participants; ///< of each event, by its id

    void note_winner(BackEnd& back_end, std::string name, std::string mode, std::string event_id = "");

    struct Winner {
        std::string name, mode, event_id;
        std::int64_t won_at_ms = 0;
    };
    const std::deque<Winner>& winners() const { return _winners; }

private:
    std::deque<Winner> _winners; ///< newest first
};
