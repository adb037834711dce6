#pragma once
#include "engine/scene/node.h"
#include "engine/scene/timer.h"
#include "game/connections/online/match_energy.h"
#include <deque>

/// The player's energy. Each online match costs some, and it comes back over time. It is only stored on this device.
class EnergyManager : public Node, public MatchEnergy {
public:
    static constexpr std::size_t GRANT_REFERENCE_MEMORY = 32;

    // Amount
    int get_energy() const { return _now().energy; }
    int get_max_energy() const { return _maximum; }
    /// Rewards can raise the energy above the maximum up to which it comes back by itself.
    bool is_full() const { return get_energy() >= _maximum; }
    int seconds_until_next_energy() const override;
    bool has_energy_for_match() const override;

    /// Returns false if there is too little energy. Returns true if the match was already handled.
    bool consume_for_match(const std::string& match_id) override;

    // Getting more. Each reference id counts once: repeated calls add nothing and return true.
    bool grant_energy(int amount, const std::string& reference_id, const std::string& source = "reward");
    bool has_granted_reference(const std::string& reference_id) const;
    /// Adds energy for an advertisement that was watched.
    bool claim_energy_from_ad(const std::string& reference_id);
    bool can_recharge_via_ad() const { return !is_full() && get_daily_ad_recharges_left() > 0; }
    int get_daily_ad_recharges_left() const;

    Signal<int, int> energy_changed; ///< energy, maximum; also emitted each minute
    Signal<int> energy_consumed;
    Signal<int, std::string> energy_recharged; ///< by "regen", "ad", "wheel" or "reward"
    Signal<int> daily_ad_count_changed; ///< the number left today
    Signal<int> max_energy_changed;

private:
    struct Charge {
        int energy = 0;
        std::int64_t since = 0; ///< when the next unit began to grow, in Unix seconds
    };

    void ready() override;
    /// Announces what has changed with time.
    void _tick();
    bool _load();
    void _save() const;
    Charge _now() const;
    void _settle();
    void _recharge(int energy, const std::string& source);
    std::string _today() const;
    void _roll_day();
    void _apply_maximum();

    Charge _charge;
    int _maximum = 0;
    int _ads_watched = 0;
    std::string _ads_day; ///< the day of that count
    std::string _last_match_id, _last_ad_reference;
    std::deque<std::string> _granted;
    Timer _ticker;
};
