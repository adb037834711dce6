/*
 * Moves one token through a fixed chain of tweens: pop, hover, wait, rise, fall, shrink. A second
 * tween pulses the scale meanwhile, and a particle trail hangs on the token as its child. All
 * random values are drawn once in play(), so the path is settled before the first frame. The end
 * of the chain reports the landing and removes the token.
 */
#include "game/table/feedback/reward_token.h"
#include "engine/base/random.h"
#include "engine/scene/tree.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/widgets/particles2d.h"
#include "game/ludo/match/game_events.h"
#include <numbers>

RewardToken::RewardToken(std::string icon) : GlyphBox(std::move(icon), SIDE)
{
    set_pointer_mode(PointerMode::IGNORE);
}

void RewardToken::_leave_trail(Color color)
{
    Particles2D::Recipe recipe{.count = 20, .lifetime = 0.3f, .explosiveness = 0, .is_endless = true};
    // Particles that are not local stay where they were emitted, so a moving token draws a tail
    // behind it.
    recipe.is_local = false;
    recipe.speed = 0;
    recipe.size = {8, 14.4f};
    recipe.color_ramp = {{0, color}, {1, color.with_alpha(0)}};
    recipe.own.texture = Particles2D::soft_disc();
    recipe.own.shines = true;
    auto& trail = add<Particles2D>(std::move(recipe));
    trail.place(anchors::FULL);
    trail.set_draw_order(-1);
    trail.start();
}

/// The pulsing continues into the flight.
void RewardToken::_pulse(const RewardFlight& flight)
{
    if (flight.hover_pulse_count <= 0)
        return;
    // A pulse has a swelling and a shrinking half. By default each lasts 0.6 / (2 * 2) = 0.15
    // seconds. The check above also prevents a division by zero.
    const double half = flight.hover_duration / (2 * flight.hover_pulse_count);
    tween(*this)
        .pause(flight.pop_duration)
        .scale(flight.hover_pulse_scale_max)
        .over(half)
        .curve(SINE_IN_OUT)
        .then()
        .scale(flight.hover_pulse_scale_min)
        .over(half)
        .curve(SINE_IN_OUT)
        .loops(flight.hover_pulse_count);
}

/// The token pops up, hovers around the centre until its turn, rises, and falls into the counter.
void RewardToken::play(
    Vec2 center, Vec2 target, const RewardFlight& flight, double delay, Color trail, std::string sound)
{
    constexpr double TURN = 2 * std::numbers::pi;
    const auto any = [](double from, double to) { return chance().between(from, to); };
    // Offsets refer to the token's corner, so half a side (16) is taken off to put its middle on a
    // point.
    const Vec2 middle = center - SIDE / 2;
    const double x_rounds = any(flight.hover_freq_min, flight.hover_freq_max), x_start = any(0, TURN);
    const double y_rounds = any(flight.hover_freq_min, flight.hover_freq_max), y_start = any(0, TURN);
    // Everything is captured by value because the tween calls this after play() has returned. `t`
    // runs from 0 to 1 over the hover, and the separate frequencies for x and y make the path
    // differ from token to token.
    const auto hover = [=, radius = flight.hover_drift_radius](double t) {
        return middle + radius * Vec2(std::sin(TURN * x_rounds * t + x_start), std::sin(TURN * y_rounds * t + y_start));
    };
    // Turned by a random angle about `middle`, a point on the x axis becomes a point in a random
    // direction at the chosen distance.
    const Transform2D aside = Transform2D::make(middle, float(any(0, TURN)), Vec2(1));
    set_visual_offset(aside * Vec2(any(0, flight.spawn_spread_radius), 0));
    set_opacity(0);
    set_scale(0);
    _leave_trail(trail);
    _pulse(flight);
    // By default the steps last 0.15 + 0.6 + delay + 0.4 + 0.08 seconds, the sum that
    // RewardFxSpawner::spawn() returns; change both together. The rise takes 0.14 of the 0.4
    // seconds of flight and starts from hover(1), where the hover ended, so the token doesn't
    // jump.
    tween(*this)
        .opacity(1)
        .over(flight.pop_duration)
        .curve(SINE_OUT)
        .scale(1)
        .over(flight.pop_duration)
        .curve(BACK_OUT)
        .then()
        .value(0, 1, [this, hover](double t) { set_visual_offset(hover(t)); })
        .over(flight.hover_duration)
        .pause(delay)
        .offset(hover(1) - Vec2(0, flight.arc_height))
        .scale(1.2f)
        .over(flight.flight_duration * flight.rise_fraction)
        .curve(SINE_OUT)
        .then()
        .offset(target - SIDE / 2)
        .over(flight.flight_duration * (1 - flight.rise_fraction))
        .curve(CUBIC_IN)
        .then()
        .scale(0)
        .over(LANDING_SECONDS)
        .curve(BACK_IN)
        .call([this, sound = std::move(sound)] {
            if (!sound.empty())
                service<GameEvents>().sfx_requested.emit(sound);
            // Listeners run before the token is given up for deletion.
            landed.emit();
            queue_free();
        });
}
