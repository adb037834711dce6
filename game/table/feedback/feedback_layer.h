#pragma once
#include "game/table/feedback/reward_fx_spawner.h"

/// Brings coins and experience to their counters, over any screen. A layer for the screen's whole size:
///
///     _feedback.spawn_coin_reward(chest.center(), wallet.center(), 50, [this](int share) { wallet.raise(share); });
class FeedbackLayer : public Control {
public:
    static constexpr Color COIN_TRAIL_COLOR{1, 0.82f, 0.2f}, XP_TRAIL_COLOR{0.3f, 1, 0.4f};

    FeedbackLayer();
    /// For the bursts to come.
    void configure_burst(int max_tokens, float spread_radius, double hover_duration);

    // As RewardFxSpawner::spawn
    double spawn_coin_reward(Vec2 from, Vec2 to, int amount, std::function<void(int)> landed = nullptr,
        std::function<void()> finished = nullptr);
    double spawn_xp_reward(Vec2 from, Vec2 to, int amount, std::function<void(int)> landed = nullptr,
        std::function<void()> finished = nullptr);

private:
    double _spawn(RewardFxSpawner::Burst burst);

    RewardFxSpawner& _spawner = add<RewardFxSpawner>();
};
