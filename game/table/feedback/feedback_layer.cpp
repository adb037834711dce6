/*
 * Sends coins and experience to their counters through one spawner. The two public methods differ
 * in icon, trail colour and sound pool, and both end in _spawn, which settles the sound.
 */
#include "game/table/feedback/feedback_layer.h"
#include "game/table/sound/audio_manager.h"

FeedbackLayer::FeedbackLayer()
{
    place(anchors::FULL);
    set_pointer_mode(PointerMode::IGNORE);
}

void FeedbackLayer::configure_burst(int max_tokens, float spread_radius, double hover_duration)
{
    _spawner.settings.max_tokens = max_tokens;
    _spawner.settings.spawn_spread_radius = spread_radius;
    _spawner.settings.hover_duration = hover_duration;
}

double FeedbackLayer::spawn_coin_reward(
    Vec2 from, Vec2 to, int amount, std::function<void(int)> landed, std::function<void()> finished)
{
    return _spawn({from, to, "coin", amount, COIN_TRAIL_COLOR, "sfx_coin_collect_pool", landed, finished});
}

double FeedbackLayer::spawn_xp_reward(
    Vec2 from, Vec2 to, int amount, std::function<void(int)> landed, std::function<void()> finished)
{
    return _spawn({from, to, "xp", amount, XP_TRAIL_COLOR, "sfx_xp_gain_pool", landed, finished});
}

/// Chooses one sound for all tokens of a burst.
double FeedbackLayer::_spawn(RewardFxSpawner::Burst burst)
{
    const auto* audio = find_service<AudioManager>();
    // Until here the field names a pool, afterwards the sound drawn from it. Without an audio
    // manager the name is empty and the burst is spawned all the same.
    burst.sound = audio ? audio->pick_random(burst.sound) : "";
    return _spawner.spawn(burst);
}
