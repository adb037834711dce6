#pragma once
#include "game/table/feedback/reward_fx_spawner.h"

/// Animates coins and experience that fly to their counters, above any screen. The layer covers the whole screen:
///
///     _feedback.spawn_coin_reward(chest.center(), wallet.center(), 50, [this](int share) { wallet.raise(share); });
class FeedbackLayer : public Control {
public:
    static constexpr Color COIN_TRAIL_COLOR{1, 0.82f, 0.2f}, XP_TRAIL_COLOR{0.3f, 1, 0.4f};

    FeedbackLayer();
    /// Applies to all later bursts.
    void configure_burst(int max_tokens, float spread_radius, double hover_duration);

    // See RewardFxSpawner::spawn
    double spawn_coin_reward(Vec2 from, Vec2 to, int amount, std::function<void(int)> landed = nullptr,
        std::function<void()> finished = nullptr);
    double spawn_xp_reward(Vec2 from, Vec2 to, int amount, std::function<void(int)> landed = nullptr,
        std::function<void()> finished = nullptr);

private:
    double _spawn(RewardFxSpawner::Burst burst);

    RewardFxSpawner& _spawner = add<RewardFxSpawner>();
};
