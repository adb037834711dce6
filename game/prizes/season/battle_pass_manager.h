#pragma once
#include "engine/scene/node.h"
#include "game/shared/goods/pass_tier_definition.h"
#include <set>

/// Identifies a reward of the pass. Each tier has one on its free track and one on its premium track.
struct PassRewardPlace {
    int tier_index = 0;
    bool premium = false;
    auto operator<=>(const PassRewardPlace&) const = default;
};

/// The player's progress on the pass, as the back end last reported it, and their wishlist. The definitions of the
/// tiers say what the rewards are:
///
///     for (const PassTierDefinition& tier : pass.get_tiers())
///         if (pass.is_claimable({tier.tier_index, true}))
///             offer(tier.premium_reward.resolved_label());
class BattlePassManager : public Node {
public:
    static constexpr std::size_t WISHLIST_MAX = 3;

    // Progress
    std::int64_t get_current_xp() const { return _xp; }
    bool is_premium_unlocked() const { return _premium_unlocked; }
    /// Returns 0 before the first tier is reached.
    int get_current_tier_index() const { return _tiers().tier_at(_xp); }
    /// Returns null after the last tier.
    const PassTierDefinition* get_next_tier() const { return _tiers().next_at(_xp); }
    double get_current_tier_progress_ratio() const { return _tiers().ratio_at(_xp); }

    // Rewards
    const std::vector<PassTierDefinition>& get_tiers() const { return _tiers().all(); }
    bool is_reached(int tier_index) const;
    bool is_claimed(PassRewardPlace reward) const { return _claimed.contains(reward); }
    bool is_claimable(PassRewardPlace reward) const;
    std::vector<PassRewardPlace> get_claimable_rewards() const;
    int get_claimable_count() const { return int(get_claimable_rewards().size()); }

    // Requests to the back end, which decides. `error` is one of its error codes, or `EconomyManager::ERROR_OFFLINE`.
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
        std::string error; ///< such as "insufficient_funds"
    };
    Task<Unlock> unlock_premium_async();

    // Beyond the last tier, each step pays some coins.
    struct Prestige {
        bool enabled = false;
        bool unlocked = false; ///< the last tier has been reached
        int level = 0; ///< the number of steps paid so far
        int claimable = 0; ///< the number of steps that can be claimed now
        int coins_per_step = 0;
        int xp_to_next = 0;
        double next_ratio = 0; ///< progress towards the next step, from 0 to 1
    };
    Prestige get_prestige_state() const;
    struct PrestigeClaim {
        bool ok = false;
        std::string error;
        int steps = 0, coins = 0;
    };
    Task<PrestigeClaim> claim_prestige_async();

    // The wishlist, which is kept on this device
    bool is_wishlisted(PassRewardPlace reward) const;
    /// Returns false if there is no such reward or it has already been claimed. If the list is full, the oldest wish is
    /// dropped.
    bool toggle_wishlist(PassRewardPlace reward);
    /// Returns the wishes that haven't been claimed yet, lowest tier first.
    std::vector<PassRewardPlace> get_wishlist() const;
    struct WishlistTarget {
        PassRewardPlace reward;
        std::string label;
        int rarity = 0;
        int xp_remaining = 0;
        bool needs_premium = false;
        bool claimable = false;
    };
    /// Returns the wish with the lowest tier, or nullopt if there is none.
    std::optional<WishlistTarget> get_wishlist_target() const;

    Signal<int, int> tier_reward_claimed; ///< tier, coins received
    Signal<std::int64_t> xp_changed;
    Signal<bool> premium_state_changed;
    Signal<> wishlist_changed;
    Signal<int, int> prestige_claimed; ///< steps, coins

private:
    static const PassTierCatalog& _tiers() { return PassTierCatalog::shared(); }
    void ready() override;
    void _apply_server_view(const Json& view);
    Task<Claim> _claim(std::vector<PassRewardPlace> rewards, Json wish);
    void _save() const;

    std::int64_t _xp = 0;
    bool _premium_unlocked = false;
    int _prestige_claimed = 0;
    std::set<PassRewardPlace> _claimed;
    std::vector<PassRewardPlace> _wishlist; ///< oldest first
};
