#pragma once
#include "engine/base/json.h"
#include <string>

/// What the wheel gives: so much of something, or one look.
struct WheelReward {
    enum Type { COINS, GEMS, XP, ENERGY, FRAGMENT, STICKER, EMOTE, SKIN, BADGE, YARD, UNKNOWN };

    Type type = UNKNOWN;
    std::string item_id; ///< of a look
    int quantity = 0; ///< of all else

    static WheelReward from_dict(const Json& d);
    bool operator==(const WheelReward&) const = default;
    bool is_quantity() const { return type <= FRAGMENT; }
    bool is_item() const { return type >= STICKER && type <= YARD; }

    // In the player's language
    /// "5 gemmes", "Sticker · Pause thé"
    std::string display_name() const;
    /// "5", "+1"
    std::string short_label() const;
    /// Of the `IconCatalog`.
    std::string icon_name() const;
};

/// Hands rewards over. The back end pays all but energy, which this device keeps alone.
struct WheelRewardGranter {
    static bool is_owned(const WheelReward& reward);
    /// False for what this version of the game doesn't know.
    static bool can_grant(const WheelReward& reward);
    /// By the same transaction only once.
    static bool grant(const WheelReward& reward, const std::string& transaction_id);
};
