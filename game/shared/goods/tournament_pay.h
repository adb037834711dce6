#pragma once
#include "engine/files/record.h"

/// The fees, points and rewards of tournaments that players organise.
struct TournamentPay {
    std::vector<int> entry_fees;
    int win = 3, played = 1; ///< points
    int counted_a_day = 10; ///< matches a day that count, in a tournament without rounds
    int matches_to_qualify = 3; ///< matches that a player needs for a place, in a tournament without rounds
    std::string arena; ///< the scenery around the board
    std::vector<std::string> podium; ///< items for the first places
    /// The organiser's reward, if at least this many players have really taken part.
    struct OrganizerReward {
        int players = 0, gems = 0;
        std::string item;
        void read(Record& record);
    };
    std::vector<OrganizerReward> organizers;

    void read(Record& record);
    static const TournamentPay& shared();
};
