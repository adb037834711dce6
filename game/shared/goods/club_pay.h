#pragma once
#include "engine/files/record.h"

/// What members of a club play for together, and what their matches count.
struct ClubPay {
    struct Chest {
        int goal = 0; ///< points of a week, for clubs of up to five
        int coins = 0, gems = 0; ///< for each member who plays
        void read(Record& record);
    };
    static constexpr std::array<const char*, 3> TIERS{"bronze", "silver", "gold"};

    int match = 10, win = 5; ///< points
    std::array<Chest, TIERS.size()> chests; ///< as in TIERS
    int chief_coins = 5; ///< for each member who plays
    int level_step = 500;

    /// Each member beyond the fifth raises it.
    int goal(std::size_t tier, int members) const;
    int level_at(std::int64_t points) const;
    /// In points.
    std::int64_t beginning_of(int level) const { return std::int64_t(level_step) * level * (level - 1) / 2; }

    void read(Record& record);
    static const ClubPay& shared();
};

/// For bringing somebody into one's club, and for coming.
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
