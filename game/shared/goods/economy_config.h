#pragma once
#include "engine/files/record.h"

/// What players start with, how energy works, and what matches pay.
struct EconomyConfig {
    int starting_coins = 100, starting_gems = 0;

    int free_max_energy = 3;
    int pass_max_energy = 5; ///< with the premium pass
    int energy_regen_interval_seconds = 18000; ///< until one unit is refilled
    int energy_cost_per_online_match = 1;
    int max_daily_energy_ads = 3;
    int energy_ad_reward = 1;

    int loss_coin_reward = 10, win_coin_reward = 40;
    double win_reward_ad_multiplier = 2; ///< for watching an advertisement

    int free_daily_coin_budget = 100; ///< target for players who never pay; not used by the code

    void read(Record& record);
    /// Returns the game's own settings, which are read once.
    static const EconomyConfig& shared();
};

/// Limits on the coins that matches pay, and the experience for matches.
struct MatchPay {
    int xp = 20, win_xp = 10; ///< experience for the pass: for each match, and in addition for a win
    int paid_a_day = 5; ///< matches that pay coins
    int least_turns = 15; ///< turns that a player must have played themselves

    void read(Record& record);
    static const MatchPay& shared();
};

/// Coins for watching an advertisement.
struct AdPay {
    int coins = 20; ///< for each of the first `paid_a_day` advertisements
    int paid_a_day = 1;
    int coins_after = 2;
    int refused_from = 10; ///< from the tenth on, the advertisements of a day pay nothing

    void read(Record& record);
    static const AdPay& shared();
};
