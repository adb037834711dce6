#pragma once
#include <string>

/// Rewards that the player receives together.
struct RewardSum {
    int coins = 0, gems = 0, fragments = 0, xp = 0;
    std::string item = {}; ///< of game/shared/goods

    /// "+50 pièces · +5 gemmes · Skin · Tortue", in the player's language.
    std::string text() const;
};
