#pragma once
#include "engine/files/record.h"

/// Tables at which all players pay the same stake, and the winner gets everything.
struct StakePay {
    struct Table {
        std::string id, display_name;
        int amount = 0; ///< the stake, in coins
        void read(Record& record);
    };
    std::vector<Table> tables;

    // A player can't join with fewer matches than needed, or after losing or winning this many coins in a day
    int matches_needed = 20, most_lost_a_day = 100, most_won_a_day = 200;

    /// Returns null if there is no such table.
    const Table* find(std::string_view id) const;

    void read(Record& record);
    static const StakePay& shared();
};
