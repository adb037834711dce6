/*
 * Turns the back end's JSON description of a wheel into typed fields and works out the geometry of
 * its disc. `from_dict` also keeps its input in `raw`, from which the manager saves and later
 * rebuilds the wheel. Slices share their indices with `segments`: `slice_sweeps` gives the widths,
 * the static helpers derive starts and angles from them, and `index_at_angle` maps an angle back
 * to a slice.
 */
#include "game/prizes/wheel/fortune_wheel_definition.h"
#include <algorithm>
#include <cmath>

static int _rarity_in(const Json& d, std::string_view key, std::string_view fallback)
{
    return Rarity::from_key(text_in(d, key, fallback));
}

static std::optional<WheelReward> _reward_in(const Json& d, std::string_view key)
{
    const auto found = d.find(key);
    return found == d.end() || found->is_null() ? std::nullopt : std::optional(WheelReward::from_dict(*found));
}

/// Calls `read` for each dictionary in the list.
template <class Read> static void _each(const Json& d, std::string_view key, const Read& read)
{
    // Parts that aren't dictionaries are skipped, so an index in the result can differ from the
    // one in the JSON list.
    for (const Json& part : list_in(d, key))
        if (part.is_object())
            read(part);
}

FortuneWheelDefinition FortuneWheelDefinition::from_dict(const Json& d)
{
    FortuneWheelDefinition wheel;
    wheel.raw = d;
    wheel.id = text_in(d, "id");
    wheel.display_name = text_in(d, "name");
    wheel.description = text_in(d, "description");
    wheel.wheel_day = text_in(d, "wheelDay");
    wheel.next_reset_ms = int_in(d, "nextResetMs");
    wheel.rotation_length = std::max(1, int32_in(d, "rotationLength", 1));
    _each(d, "rarityOdds",
        [&](const Json& odds) { wheel.rarity_odds.push_back({_rarity_in(odds, "rarity", ""), int32_in(odds, "bp")}); });
    _each(d, "segments", [&](const Json& segment) {
        wheel.segments.push_back(
            {text_in(segment, "id"), _rarity_in(segment, "rarity", ""), real_in(segment, "probability"),
                bool_in(segment, "jackpot"), _reward_in(segment, "reward"), _reward_in(segment, "duplicateReward")});
    });

    wheel.has_jackpot = bool_in(d, "hasJackpot");
    // The label falls back to JACKPOT only if there is a jackpot dictionary; without one, label
    // and pool stay empty.
    if (const auto jackpot = d.find("jackpot"); jackpot != d.end() && jackpot->is_object()) {
        wheel.jackpot_label = text_in(*jackpot, "label", "JACKPOT");
        _each(*jackpot, "pool", [&](const Json& entry) {
            wheel.jackpot_pool.push_back(
                {WheelReward::from_dict(dictionary_in(entry, "reward")), real_in(entry, "probability")});
        });
    }
    const Json& pity = dictionary_in(d, "pity");
    wheel.pity_enabled = bool_in(pity, "enabled");
    wheel.pity_threshold = int32_in(pity, "threshold");
    wheel.pity_target = _rarity_in(pity, "targetRarity", "EPIC");
    wheel.pity_counter = int32_in(pity, "counter");
    wheel.pity_remaining = int32_in(pity, "remaining");

    wheel.spins = dictionary_in(d, "spins");
    wheel.ad = dictionary_in(d, "ad");
    wheel.sources = dictionary_in(d, "sources");
    const Json& premium = dictionary_in(d, "premium");
    wheel.premium_enabled = bool_in(premium, "enabled");
    wheel.premium_cost_gems = int32_in(premium, "costGems");
    return wheel;
}

// A disabled source counts as 0, even if its description still names a number per day.
int FortuneWheelDefinition::_per_day(std::string_view source) const
{
    const Json& about = dictionary_in(sources, source);
    return bool_in(about, "enabled") ? int32_in(about, "perDay") : 0;
}

// ---------------------------------------------------------------------------------------------------------------------
// The disc

int FortuneWheelDefinition::segment_index(std::string_view segment_id) const
{
    const auto found = std::ranges::find(segments, segment_id, &Segment::id);
    return found == segments.end() ? -1 : int(found - segments.begin());
}

std::vector<float> FortuneWheelDefinition::slice_sweeps() const
{
    std::vector<double> probabilities;
    for (const Segment& segment : segments)
        probabilities.push_back(segment.probability);
    return compute_sweeps(probabilities, MIN_SWEEP_DEG);
}

std::vector<float> FortuneWheelDefinition::compute_sweeps(const std::vector<double>& probabilities, float min_sweep_deg)
{
    const std::size_t count = probabilities.size();
    // If the minimums alone fill the disc, all slices are equal: 26 slices of at least 14 degrees
    // would need 364, so each gets 360 / 26, about 13.85.
    if (min_sweep_deg * float(count) >= 360)
        return std::vector(count, 360 / float(count));
    std::vector<float> sweeps(count, 0);
    std::vector<bool> is_least(count, false);
    // Raising a slice to the minimum narrows the others, which may then have to be raised, too.
    for (bool has_changed = count > 0; has_changed;) {
        // With a minimum of 14, {0.01, 0.04, 0.95} first gives 3.6, 14.4 and 342. Fixing the first
        // at 14 leaves 346 for the others, so the second shrinks to 13.98 and is fixed, too; the
        // last then gets 332. Each repeat follows at least one newly fixed slice, so the loop
        // ends.
        has_changed = false;
        double room = 360, all = 0;
        for (std::size_t i = 0; i < count; i++)
            if (is_least[i])
                room -= min_sweep_deg;
            else
                all += std::max(0.0, probabilities[i]);
        for (std::size_t i = 0; i < count; i++) {
            if (is_least[i])
                continue;
            // If no probability is above 0, the slices share the disc equally.
            sweeps[i] = float(all > 0 ? std::max(0.0, probabilities[i]) / all * room : room / double(count));
            if (sweeps[i] < min_sweep_deg)
                is_least[i] = has_changed = true;
        }
    }
    for (std::size_t i = 0; i < count; i++)
        if (is_least[i])
            sweeps[i] = min_sweep_deg;
    return sweeps;
}

std::vector<float> FortuneWheelDefinition::slice_starts(const std::vector<float>& sweeps)
{
    std::vector<float> starts;
    float start = 0;
    for (const float sweep : sweeps) {
        starts.push_back(start);
        start += sweep;
    }
    return starts;
}

float FortuneWheelDefinition::landing_angle(const std::vector<float>& sweeps, int index, double offset)
{
    if (index < 0 || index >= int(sweeps.size()))
        return 0;
    // For widths 14, 14 and 332, index 2 and offset 0.5 give 28 + 166 = 194.
    return slice_starts(sweeps)[std::size_t(index)] + sweeps[std::size_t(index)] * float(std::clamp(offset, 0.0, 1.0));
}

int FortuneWheelDefinition::index_at_angle(const std::vector<float>& sweeps, double angle_deg)
{
    // Wraps the angle into one turn: -30 becomes 330 and 725 becomes 5.
    const double angle = angle_deg - 360 * std::floor(angle_deg / 360);
    double end = 0;
    for (std::size_t i = 0; i < sweeps.size(); i++) {
        end += double(sweeps[i]);
        // A boundary belongs to the slice that starts there: with widths 14, 14 and 332, an angle
        // of 14 gives index 1.
        if (end > angle)
            return int(i);
    }
    // Rounding can leave the sum of the widths just below 360; an angle in that gap counts as the
    // last slice. Without slices, this is -1.
    return int(sweeps.size()) - 1;
}
