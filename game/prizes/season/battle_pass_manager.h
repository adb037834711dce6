#pragma once
#include "engine/scene/node.h"
#include "game/shared/goods/pass_tier_definition.h"
#include <set>

/// Names a reward of the pass: a tier has one on its free track and one on the premium track.
struct PassRewardPlace {
    int tier_index = 0;
    bool premium = false;
    auto operator<=>(const PassRewardPlace&) const = default;
};

/// The player's pass, as the back end told it last, and the rewards that he wishes for. What tiers give stands in their
/// definitions:
///
///     for (const PassTierDefinition& tier : pass.get_tiers())
///         if (pass.is_claimable({tier.tier_index, true}))
///             offer(tier.premium_reward.label());
class BattlePassManager : public Node {
public:
    static constexpr std::size_t WISHLIST_MAX = 3;

    // How far he is
    std::int64_t get_current_xp() const { return _xp; }
    bool is_premium_unlocked() const { return _is_premium; }
    /// 0 before the first.
    int get_current_tier_index() const { return _tiers().tier_at(_xp); }
    /// Nothing after the last.
    const PassTierDefinition* get_next_tier() const { return _tiers().next_at(_xp); }
    double get_current_tier_progress_ratio() const { return _tiers().ratio_at(_xp); }

    // Rewards
    const std::vector<PassTierDefinition>& get_tiers() const { return _tiers().all(); }
    bool is_reached(int tier_index) const;
    bool is_claimed(PassRewardPlace reward) const { return _claimed.contains(reward); }
    bool is_claimable(PassRewardPlace reward) const;
    std::vector<PassRewardPlace> get_claimable_rewards() const;

    // Asking the back end, which decides. `error` is one of its words, or `EconomyManager::ERROR_OFFLINE`.
    struct Claim {
        bool ok = false;
        std::string error;
        std::vector<PassRewardPlace> claimed, failed;
        int coins = 0;
    };
    Task<Claim> claim_reward_async(PassRewardPlace reward);
    Task<Claim> claim_all_rewards_async();
    struct Unlock {
        bool ok = false;
        std::string error; ///< "insufficient_funds"
    };
    Task<Unlock> unlock_premium_async();

    // Behind the last tier, each step pays some coins.
    struct Prestige {
        bool enabled = false;
        bool unlocked = false; ///< the last tier is reached
        int level = 0; ///< steps that are paid
        int claimable = 0;
        int coins_per_step = 0;
        int xp_to_next = 0;
        double next_ratio = 0;
    };
    Prestige get_prestige_state() const;
    struct PrestigeClaim {
        bool ok = false;
        std::string error;
        int steps = 0, coins = 0;
    };
    Task<PrestigeClaim> claim_prestige_async();

    // What he wishes for, on this device
    bool is_wishlisted(PassRewardPlace reward) const;
    /// False when there is no such reward, or it is his already. One too many takes the place of the oldest.
    bool toggle_wishlist(PassRewardPlace reward);
    /// Those that he hasn't got yet, the lowest tier first.
    std::vector<PassRewardPlace> get_wishlist() const;
    struct WishlistTarget {
        PassRewardPlace reward;
        std::string label;
        int rarity = 0;
        int xp_remaining = 0;
        bool needs_premium = false;
        bool claimable = false;
    };
    /// The nearest of them.
    std::optional<WishlistTarget> get_wishlist_target() const;

    Signal<int, int> tier_reward_claimed; ///< tier, its coins
    Signal<std::int64_t> xp_changed;
    Signal<bool> premium_state_changed;
    Signal<> wishlist_changed;
    Signal<int, int> prestige_claimed; ///< steps, coins

private:
    static const PassTierCatalog& _tiers() { return PassTierCatalog::shared(); }
    void ready() override;
    void _take_in(const Json& view);
    Task<Claim> _claim(std::vector<PassRewardPlace> wanted, Json wish);
    void _save() const;

    std::int64_t _xp = 0;
    bool _is_premium = false;
    int _prestige_claimed = 0;
    std::set<PassRewardPlace> _claimed;
    std::vector<PassRewardPlace> _wishlist; ///< the oldest first
};
