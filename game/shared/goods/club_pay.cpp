/*
 * Reads the rewards of clubs and recruiting from their records, and works out how goals grow with
 * the members and levels with the points. The shared objects are read at the first call and then
 * stay the same until the game or server ends.
 */
#include "game/shared/goods/club_pay.h"

void ClubPay::Chest::read(Record& record)
{
    record.field("goal", goal, 1);
    record.field("coins", coins, 0);
    record.field("gems", gems, 0);
}

void ClubPay::read(Record& record)
{
    record.field("match", match, 0);
    record.field("win", win, 0);
    for (std::size_t tier = 0; tier < CHEST_TIERS.size(); tier++)
        record.field(CHEST_TIERS[tier], chests[tier]);
    Json chief = Json::object();
    record.field("chief", chief);
    // This number lies inside an object of its own, so its lower limit is applied here by hand.
    chief_coins = std::max(0, int32_in(chief, "coins_for_each_active"));
    // A step of 0 would let every level begin at 0 points, and level_at would never end.
    record.field("level_step", level_step, 1);
}

int ClubPay::goal(std::size_t tier, int members) const
{
    constexpr int SMALL = 5, MORE_FOR_EACH = 10; // per cent
    // Multiplies before dividing, so that the percentage isn't lost, and rounds down. A goal of
    // 1000 stays 1000 for up to five members and is 1000 * 120 / 100 = 1200 for seven.
    return chests[tier].goal * (100 + MORE_FOR_EACH * std::max(0, members - SMALL)) / 100;
}

int ClubPay::level_at(std::int64_t points) const
{
    int level = 1;
    // With a step of 500, level 2 begins at 500 points and level 3 at 1500, so 1499 points are
    // level 2. Negative points give level 1.
    while (points >= beginning_of(level + 1))
        level++;
    return level;
}

const ClubPay& ClubPay::shared()
{
    static const auto pay = load_record<ClubPay>("resources/goods/clubs");
    return pay;
}

void RecruitPay::Reward::read(Record& record)
{
    record.field("coins", coins, 0);
    record.field("gems", gems, 0);
}

void RecruitPay::read(Record& record)
{
    record.field("prime", prime);
    record.field("gift", gift);
    record.field("weekly_cap", weekly_cap, 0);
}

const RecruitPay& RecruitPay::shared()
{
    static const auto pay = load_record<RecruitPay>("resources/goods/recruits");
    return pay;
}
