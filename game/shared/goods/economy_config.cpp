/*
 * Reads the amounts and limits for energy, matches and advertisements, each group from a record of
 * its own. Each shared function loads its record at the first call and keeps it, so a changed file
 * only takes effect after a restart.
 */
#include "game/shared/goods/economy_config.h"

void EconomyConfig::read(Record& record)
{
    // At the highest values allowed here, a win of 1,000,000 coins times a multiplier of 100 is
    // 100,000,000, which still fits in an int.
    constexpr int MOST = 1'000'000;
    record.field("starting_coins", starting_coins, 0, MOST);
    record.field("starting_gems", starting_gems, 0, MOST);
    record.field("free_max_energy", free_max_energy, 1, 100);
    record.field("pass_max_energy", pass_max_energy, 1, 100);
    record.field("energy_regen_interval_seconds", energy_regen_interval_seconds, 1);
    record.field("energy_cost_per_online_match", energy_cost_per_online_match, 1, 100);
    record.field("max_daily_energy_ads", max_daily_energy_ads, 0, 100);
    record.field("energy_ad_reward", energy_ad_reward, 1, 100);
    record.field("loss_coin_reward", loss_coin_reward, 0, MOST);
    record.field("win_coin_reward", win_coin_reward, 0, MOST);
    // From 1 up, so that the multiplier can't make the reward for a win smaller.
    record.field("win_reward_ad_multiplier", win_reward_ad_multiplier, 1, 100);
    record.field("free_daily_coin_budget", free_daily_coin_budget, 0, MOST);
}

const EconomyConfig& EconomyConfig::shared()
{
    static const auto config = load_record<EconomyConfig>("resources/goods/EconomyConfig");
    return config;
}

void MatchPay::read(Record& record)
{
    // Zero is allowed for all four values, unlike the costs and limits of energy above.
    record.field("xp", xp, 0);
    record.field("win_xp", win_xp, 0);
    record.field("paid_a_day", paid_a_day, 0);
    record.field("least_turns", least_turns, 0);
}

const MatchPay& MatchPay::shared()
{
    static const auto pay = load_record<MatchPay>("resources/goods/match_pay");
    return pay;
}

void AdPay::read(Record& record)
{
    record.field("coins", coins, 0);
    record.field("paid_a_day", paid_a_day, 0);
    record.field("coins_after", coins_after, 0);
    // Counts from 1, as the first advertisement of a day is number 1. With the defaults, the first
    // pays 20 coins, the second to ninth pay 2 each and the tenth nothing: 36 coins a day at most.
    record.field("refused_from", refused_from, 1);
}

const AdPay& AdPay::shared()
{
    static const auto pay = load_record<AdPay>("resources/goods/ad_pay");
    return pay;
}
