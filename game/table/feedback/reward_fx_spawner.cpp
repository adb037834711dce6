/*
 * Splits a reward into at most `max_tokens` tokens and starts them all at once, each with a longer
 * delay than the one before. The tokens carry the callbacks, so the spawner keeps no state about a
 * burst.
 */
#include "game/table/feedback/reward_fx_spawner.h"
#include "game/interface/widgets/motion/motion.h"

RewardFxSpawner::RewardFxSpawner()
{
    place(anchors::FULL);
    set_pointer_mode(PointerMode::IGNORE);
}

double RewardFxSpawner::spawn(const Burst& burst)
{
    const int count = std::clamp(burst.amount, 0, std::max(settings.max_tokens, 0));
    if (count > 0 && Motion::reduced() && burst.landed)
        burst.landed(burst.amount);
    if (count == 0 || Motion::reduced()) {
        if (burst.finished)
            burst.finished();
        return 0;
    }

    const Transform2D to_own = to_interface().inverse();
    double delay = 0, gap = settings.collect_base_gap;
    std::int64_t handed_out = 0;
    for (int i = 0; i < count; i++) {
        // With the default settings the gaps are 0.2, 0.12 and 0.072 seconds, so the first four
        // delays are 0, 0.2, 0.32 and 0.392.
        if (i > 0)
            delay += std::exchange(gap, gap * settings.collect_decay);
        auto& token = add<RewardToken>(burst.icon);
        token.set_icon(burst.picture);
        // Rounding the running total keeps the sum exact: 100 over 8 tokens gives 12, 13, 12, 13
        // and so on. The product is 64 bits wide so that large amounts don't overflow.
        const std::int64_t share = std::int64_t(burst.amount) * (i + 1) / count - handed_out;
        handed_out += share;
        if (burst.landed)
            token.landed.connect([landed = burst.landed, share] { landed(int(share)); });
        if (burst.finished && i == count - 1)
            token.landed.connect(burst.finished);
        token.play(to_own * burst.from, to_own * burst.to, settings, delay, burst.trail, burst.sound);
    }
    return settings.pop_duration + settings.hover_duration + delay + settings.flight_duration
        + RewardToken::LANDING_SECONDS;
}
