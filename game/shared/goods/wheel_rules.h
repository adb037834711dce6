#pragma once
#include "engine/files/record.h"
#include "game/shared/goods/rarity.h"

/// A slice of the wheel of fortune.
struct WheelSegment {
    /// The values are alternatives: only one is set.
    struct Prize {
        int coins = 0, gems = 0, xp = 0, energy = 0;
        void read(Record& record);
    };

    std::string id;
    Rarity::Value rarity = Rarity::COMMON;
    int chance = 0; ///< in hundredths of a percent
    Prize prize;
    std::vector<std::string> looks; ///< the first of these goods that the player doesn't have is won instead of a prize
    Prize owned; ///< for players who have all `looks`

    /// True if the prize is kept a surprise.
    bool is_jackpot() const { return id == "jackpot"; }
    void read(Record& record);
};

/// The wheel of fortune: the number of spins, the prizes, and the rarity that is guaranteed `within` so many spins.
struct WheelRules {
    static constexpr int ALL_CHANCES = 10'000;

    std::string id, display_name; ///< French
    int free_a_day = 2, most_kept = 14; ///< free spins, and how many unused ones are kept at most
    int premium_a_day = 1; ///< with the premium pass; kept for as many days as free ones
    int ads_a_day = 1;
    Rarity::Value guarantee = Rarity::SUPER_RARE;
    int within = 20;
    std::vector<WheelSegment> segments;

    int most_premium_kept() const { return premium_a_day * most_kept / std::max(1, free_a_day); }
    void read(Record& record);
    /// Returns the game's own wheel, which is read once.
    static const WheelRules& shared();
};
