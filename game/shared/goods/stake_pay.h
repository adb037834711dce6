#pragma once
#include "engine/files/record.h"

/// Tables at which all put up the same, and the winner takes it.
struct StakePay {
    struct Table {
        std::string id, display_name;
        int amount = 0;
        void read(Record& record);
    };
    std::vector<Table> tables;

    // They are closed to whoever has played less, or has lost or won that much in a day
    int matches_needed = 20, most_lost_a_day = 100, most_won_a_day = 200;

    /// Nothing when there is none.
    const Table* find(std::string_view id) const;

    void read(Record& record);
    static const StakePay& shared();
};
