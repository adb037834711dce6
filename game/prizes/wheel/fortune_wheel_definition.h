#pragma once
#include "game/prizes/wheel/wheel_reward.h"
#include "game/shared/goods/rarity.h"
#include <memory>
#include <optional>
#include <vector>

/// A wheel of fortune as the back end describes it, and how its slices are arranged on the disc. It never changes: a
/// new description creates a new object.
///
/// Angles are in degrees, clockwise from the top of the disc before it turns.
struct FortuneWheelDefinition {
    static constexpr float MIN_SWEEP_DEG = 14;

    struct Segment {
        std::string id;
        int rarity = Rarity::COMMON;
        double probability = 0; ///< from 0 to 1
        bool jackpot = false; ///< wins one of the prizes in `jackpot_pool`
        std::optional<WheelReward> reward, duplicate_reward; ///< the second replaces a look already owned
        bool operator==(const Segment&) const = default;
    };
    struct RarityOdds {
        int rarity = Rarity::COMMON;
        int bp = 0; ///< in hundredths of a percent
    };
    struct JackpotEntry {
        WheelReward reward;
        double probability = 0; ///< of each spin, not only of those that win the jackpot
    };

    std::string id, display_name, description; ///< French
    std::string wheel_day; ///< changes every day
    std::int64_t next_reset_ms = 0; ///< when the next wheel comes, by the server's clock
    int rotation_length = 1; ///< the number of wheels that take turns
    std::vector<RarityOdds> rarity_odds;
    std::vector<Segment> segments;
    bool has_jackpot = false;
    std::string jackpot_label;
    std::vector<JackpotEntry> jackpot_pool;

    // The guarantee: at least one of `pity_threshold` spins in a row has the rarity `pity_target` or better.
    bool pity_enabled = false;
    int pity_threshold = 0, pity_target = Rarity::EPIC;
    int pity_counter = 0, pity_remaining = 0; ///< spins without one so far; spins left, including the guaranteed one

    Json spins = Json::object(), ad = Json::object(), sources = Json::object();
    bool premium_enabled = false;
    int premium_cost_gems = 0;
    Json raw = Json::object(); ///< the back end's whole description

    static FortuneWheelDefinition from_dict(const Json& d);

    // The player's spins
    int total_spins() const { return int32_in(spins, "total"); }
    /// `source` is "free", "pass", "event", "ad" or "premium".
    int spins_of(std::string_view source) const { return int32_in(spins, source); }
    std::int64_t next_free_at_ms() const { return int_in(spins, "nextFreeAtMs", -1); }
    int free_per_day() const { return _per_day("free"); }
    int pass_per_day() const { return _per_day("pass"); }
    bool ad_enabled() const { return bool_in(ad, "enabled"); }
    bool can_watch_ad() const { return bool_in(ad, "canWatch"); }
    int ad_remaining_today() const { return int32_in(ad, "remainingToday"); }

    // The disc
    /// Returns -1 if there is no such segment.
    int segment_index(std::string_view segment_id) const;
    std::vector<float> slice_sweeps() const;
    /// Returns the widths of the slices: proportional to their probabilities, but at least `min_sweep_deg`.
    static std::vector<float> compute_sweeps(const std::vector<double>& probabilities, float min_sweep_deg);
    static std::vector<float> slice_starts(const std::vector<float>& sweeps);
    /// Returns the angle of a place on a slice. `offset` is from 0, the start of the slice, to 1, its end.
    static float landing_angle(const std::vector<float>& sweeps, int index, double offset);
    /// Returns -1 if there are no slices.
    static int index_at_angle(const std::vector<float>& sweeps, double angle_deg);

private:
    int _per_day(std::string_view source) const;
};
using WheelPtr = std::shared_ptr<const FortuneWheelDefinition>;
