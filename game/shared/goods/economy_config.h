#pragma once
#include "engine/files/record.h"

/// What a player begins with, his energy, and what matches pay.
struct EconomyConfig {
    int starting_coins = 100, starting_gems = 0;

    int free_max_energy = 3;
    int pass_max_energy = 5; ///< with the premium pass
    int energy_regen_interval_seconds = 18000; ///< for one of them
    int energy_cost_per_online_match = 1;
    int max_daily_energy_ads = 3;
    int energy_ad_reward = 1;

    int loss_coin_reward = 10, win_coin_reward = 40;
    double win_reward_ad_multiplier = 2; ///< for watching an advertisement

    int free_daily_coin_budget = 100; ///< what somebody who never pays should come to; nothing reads it

    void read(Record& record);
    /// That of the game, read once.
    static const EconomyConfig& shared();
};

/// What limits the coins of matches.
struct MatchPay {
    int xp = 20, win_xp = 10; ///< for the pass
    int paid_a_day = 5;
    int least_turns = 15; ///< that somebody must have played himself

    void read(Record& record);
    static const MatchPay& shared();
};

/// Coins for watching an advertisement.
struct AdPay {
    int coins = 20; ///< for the first `paid_a_day`
    int paid_a_day = 1;
    int coins_after = 2;
    int refused_from = 10; ///< the tenth of a day

    void read(Record& record);
    static const AdPay& shared();
};
