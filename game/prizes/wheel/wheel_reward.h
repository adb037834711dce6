#pragma once
#include "engine/base/json.h"
#include <string>

/// A prize of the wheel: an amount of something, or one look.
struct WheelReward {
    enum Type { COINS, GEMS, XP, ENERGY, FRAGMENT, STICKER, EMOTE, SKIN, BADGE, YARD, UNKNOWN };

    Type type = UNKNOWN;
    std::string item_id; ///< only for looks
    int quantity = 0; ///< for everything else

    static WheelReward from_dict(const Json& d);
    bool operator==(const WheelReward&) const = default;
    bool is_quantity() const { return type <= FRAGMENT; }
    bool is_item() const { return type >= STICKER && type <= YARD; }

    // In the player's language
    /// "5 gemmes", "Sticker · Pause thé"
    std::string display_name() const;
    /// "5", "+1"
    std::string short_label() const;
    /// Returns a name from the `IconCatalog`.
    std::string icon_name() const;
};

/// Hands over rewards. The back end pays all of them except energy, which only this device keeps.
struct WheelRewardGranter {
    static bool is_owned(const WheelReward& reward);
    /// Returns false if this version of the game doesn't know the reward.
    static bool can_grant(const WheelReward& reward);
    /// Returns false if the reward can't be granted. Pays only once for each transaction, and then still returns true.
    static bool grant(const WheelReward& reward, const std::string& transaction_id);
    /// Returns the id under which the reward of that transaction is credited, so that it is credited only once.
    static std::string reference_for(const std::string& transaction_id) { return "wheel:" + transaction_id; }
};
