#pragma once
#include "game/interface/widgets/kit/glyph_box.h"

/// How a reward token moves. Times are in seconds, distances in units.
struct RewardFlight {
    float spawn_spread_radius = 24; ///< largest distance from the centre of the burst at the beginning
    double pop_duration = 0.15;
    double hover_duration = 0.6;
    float hover_drift_radius = 20;
    double hover_freq_min = 1.2, hover_freq_max = 2; ///< number of oscillations during the whole hover
    float hover_pulse_scale_min = 0.8f, hover_pulse_scale_max = 1.3f;
    int hover_pulse_count = 2;
    double flight_duration = 0.4;
    float arc_height = 90;
    double rise_fraction = 0.35; ///< of the flight
};

/// A coin or a star on its way to the counter that receives it. See RewardFxSpawner.
class RewardToken : public GlyphBox {
public:
    static constexpr float SIDE = 32;
    static constexpr double LANDING_SECONDS = 0.08;

    /// An icon by name, or a short text.
    explicit RewardToken(std::string icon);
    /// Points are in the parent's coordinates. `delay` is how much longer this token hovers than the others. The token
    /// deletes itself after landing.
    void play(Vec2 center, Vec2 target, const RewardFlight& flight, double delay, Color trail, std::string sound = "");

    Signal<> landed;

private:
    void _leave_trail(Color color);
    void _pulse(const RewardFlight& flight);
};
