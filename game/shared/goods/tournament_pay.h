#pragma once
#include "engine/files/record.h"

/// What tournaments of players take and give.
struct TournamentPay {
    std::vector<int> entry_fees;
    int win = 3, played = 1; ///< points
    int counted_a_day = 10; ///< matches, in an arena
    int matches_to_qualify = 3; ///< there, too
    std::string arena; ///< around the board
    std::vector<std::string> podium; ///< looks for the first ones
    /// For who has founded one, by the players who have really taken part.
    struct OrganizerReward {
        int players = 0, gems = 0;
        std::string item;
        void read(Record& record);
    };
    std::vector<OrganizerReward> organizers;

    void read(Record& record);
    static const TournamentPay& shared();
};
