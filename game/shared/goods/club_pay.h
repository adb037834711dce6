#pragma once
#include "engine/files/record.h"

/// The weekly rewards of a club, and the points that its members earn in matches.
struct ClubPay {
    struct Chest {
        int goal = 0; ///< points in a week, for clubs of up to five members
        int coins = 0, gems = 0; ///< for each active member
        void read(Record& record);
    };
    static constexpr std::array<const char*, 3> CHEST_TIERS{"bronze", "silver", "gold"};

    int match = 10, win = 5; ///< points
    std::array<Chest, CHEST_TIERS.size()> chests; ///< in the order of CHEST_TIERS
    int chief_coins = 5; ///< for the owner, per active member
    int level_step = 500;

    /// Returns the points needed. Each member beyond the fifth raises them.
    int goal(std::size_t tier, int members) const;
    int level_at(std::int64_t points) const;
    /// Returns the points with which the level begins.
    std::int64_t beginning_of(int level) const { return std::int64_t(level_step) * level * (level - 1) / 2; }

    void read(Record& record);
    static const ClubPay& shared();
};

/// Rewards for bringing a new member into one's club (`prime`) and for joining that way (`gift`).
struct RecruitPay {
    struct Reward {
        int coins = 0, gems = 0;
        void read(Record& record);
    };
    Reward prime, gift;
    int weekly_cap = 10;

    void read(Record& record);
    static const RecruitPay& shared();
};
