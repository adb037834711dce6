/*
 * Draws segments of the wheel by their chances and checks these chances by simulation.
 * `WheelLuck::draw` picks the group of segments that may come, `_draw_among` makes the weighted
 * choice within it, and the count of unlucky results is then updated for the next draw.
 * `simulate_wheel` repeats this with the same code as a real draw, and compares how often the
 * rarities came with their configured chances.
 */
#include "server/wheel/wheel_luck.h"

// Adds up the chances of the segments that fulfil the condition, then walks through them until the
// drawn number is used up. With chances of 50, 30 and 20, the number 60 leaves 10 after the first
// segment and -20 after the second, which is returned. A segment with a chance of 0 can't come.
template <class Condition> static const WheelSegment* _draw_among(Random& random, const Condition& condition)
{
    const auto& segments = WheelRules::shared().segments;
    int all = 0;
    for (const WheelSegment& segment : segments)
        all += condition(segment) ? segment.chance : 0;
    int drawn = int(random.below(std::uint32_t(all)));
    // The condition is tested first, so other segments don't reduce `drawn`. It must give the same
    // answers as in the loop above, or the sum wouldn't match.
    for (const WheelSegment& segment : segments)
        if (condition(segment) && (drawn -= segment.chance) < 0)
            return &segment;
    return nullptr; // no segment fulfils the condition
}

// A forced result goes first, then the guarantee, then a draw among all segments. Each step is
// tried only if the one before gave nothing, so a `forced` that fits no segment leads to a normal
// draw.
const WheelSegment& WheelLuck::draw(Random& random, std::string_view forced)
{
    const Rarity::Value good = WheelRules::shared().guarantee;
    const auto is_forced = [&](const WheelSegment& segment) {
        return forced == "JACKPOT" ? segment.is_jackpot() : Rarity::key(segment.rarity) == forced;
    };
    const WheelSegment* drawn = forced.empty() ? nullptr : _draw_among(random, is_forced);
    // With `within` at 10, this is true after 9 unlucky results, so the tenth is good.
    if (!drawn && is_guaranteed())
        drawn = _draw_among(random, [&](const WheelSegment& segment) { return segment.rarity >= good; });
    if (!drawn)
        drawn = _draw_among(random, [](const WheelSegment&) { return true; });
    // Forced and guaranteed results count as well, and a good one that came by chance also starts
    // the count again.
    unlucky = drawn->rarity >= good ? 0 : unlucky + 1;
    return *drawn;
}

Json simulate_wheel(int count, bool with_guarantee)
{
    const auto& segments = WheelRules::shared().segments;
    // Addresses can serve as keys because `draw` returns references to the shared segments, not
    // copies.
    std::map<const WheelSegment*, int> drawn;
    std::map<Rarity::Value, std::pair<int, int>> rarities; // the chance in 10,000, and how often it came
    WheelLuck luck;
    Random random = Random::from_entropy();
    for (int i = 0; i < count; i++) {
        // Without the guarantee, the count is cleared before each draw so that it can't build up.
        if (!with_guarantee)
            luck.unlucky = 0;
        drawn[&luck.draw(random)]++;
    }

    // The 1 avoids a division by zero when nothing was drawn.
    const auto share = [&](int times) { return double(times) / std::max(1, count); };
    Json report{{"spins", count}, {"withPity", with_guarantee}, {"rarities", Json::array()},
        {"segments", Json::array()}, {"jackpotPool", Json::array()}};
    for (const WheelSegment& segment : segments) {
        // A segment that never came gets its entry here, with 0.
        const int times = drawn[&segment];
        auto& [chance, came] = rarities[segment.rarity];
        chance += segment.chance;
        came += times;
        report["segments"].push_back({{"id", segment.id}, {"count", times}, {"observed", share(times)}});
        if (segment.is_jackpot())
            report["jackpotPool"].push_back(
                {{"rewardId", segment.looks.at(0)}, {"count", times}, {"observed", share(times)}});
    }
    double chi_square = 0;
    for (const auto& [rarity, numbers] : rarities) {
        const auto& [chance, came] = numbers;
        // For a configured share of 0.25 and 1,000 spins, 250 are expected; if 270 came, this
        // rarity adds 20 * 20 / 250 = 1.6. A rarity that isn't expected at all adds nothing, as it
        // would divide by zero.
        const double configured = double(chance) / WheelRules::ALL_CHANCES, expected = configured * count;
        chi_square += expected > 0 ? (came - expected) * (came - expected) / expected : 0;
        report["rarities"].push_back(
            {{"rarity", Rarity::key(rarity)}, {"configured", configured}, {"count", came}, {"observed", share(came)}});
    }
    report["chiSquare"] = chi_square;
    // The counts add up to `count`, so the last one follows from the others.
    report["degreesOfFreedom"] = int(rarities.size()) - 1;
    return report;
}
