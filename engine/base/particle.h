#pragma once
#include "engine/base/geometry.h"
#include "engine/base/random.h"
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>
#include <vector>

// What particles in the plane and in space have in common: how they come, live and change, by their recipe.

/// From the least to the most; each particle draws its own.
struct Span {
    float least = 0, most = 0;
    Span() = default;
    Span(float both) : least(both), most(both) { }
    Span(float least, float most) : least(least), most(most) { }
    float draw(Random& random) const { return float(random.between(double(least), double(most))); }
};

/// How a cloud of particles comes, flies and looks. `Kind` holds what only those of the plane, or of space, have, and
/// their defaults.
template <class Kind> struct ParticleRecipe {
    int count = 16;
    float lifetime = 1;
    float lifetime_randomness = 0; ///< 0 to 1: how much shorter some live
    float explosiveness = 1; ///< 1: all at once, 0: one after another over the lifetime
    bool is_endless = false;

    // How they fly, in units and seconds
    bool is_local = Kind::IS_LOCAL; ///< they move with what sends them off; else they stay behind
    typename Kind::Point direction = Kind::UP;
    float spread = 45; ///< degrees away from `direction`
    Span speed = Kind::SPEED;
    typename Kind::Point gravity = Kind::GRAVITY;
    Span damping; ///< speed lost each second
    Span angle; ///< degrees at the start
    Span spin; ///< degrees each second

    // How they look
    Span size = Kind::SIZE;
    std::vector<Vec2> size_curve; ///< (share of its life, factor), in order
    std::vector<std::pair<float, Color>> color_ramp; ///< (share of its life, colour), in order
    std::vector<Color> colors; ///< each draws one of these, multiplied

    Kind own;
};

template <class Point> struct Particle {
    float age = 0, life = 1, angle = 0, spin = 0, damping = 0, size = 1;
    Point position{0}, velocity{0};
    Color color;
    bool is_flying = false;

    /// Draws from the recipe how it will live.
    template <class Recipe> void begin(const Recipe& recipe, Random& random)
    {
        life = recipe.lifetime * (1 - recipe.lifetime_randomness * float(random.unit()));
        angle = glm::radians(recipe.angle.draw(random));
        spin = glm::radians(recipe.spin.draw(random));
        damping = recipe.damping.draw(random);
        size = recipe.size.draw(random);
        age = 0;
        is_flying = true;
    }
    void move(Point gravity, float seconds)
    {
        age += seconds;
        velocity += gravity * seconds;
        if (const float speed = glm::length(velocity); speed > 0)
            velocity *= std::max(0.f, speed - damping * seconds) / speed;
        position += velocity * seconds;
        angle += spin * seconds;
        is_flying = age < life;
    }
    /// The part of its life that is over.
    float share() const { return age / life; }
};

/// Brings all forward; `age` is the time since the start. Has `launch` set off those whose moment has come, if they
/// still may. False when the last has gone.
template <class Particle, class Recipe, class Launch>
bool advance_particles(
    std::vector<Particle>& particles, const Recipe& recipe, float& age, float seconds, bool may_start, Launch launch)
{
    const float before = std::exchange(age, age + seconds);
    bool any = false;
    for (std::size_t i = 0; i < particles.size(); i++) {
        if (particles[i].is_flying)
            particles[i].move(recipe.gravity, seconds);
        // Each has its moment in the lifetime; an endless one comes back every time round.
        const float moment = (1 - recipe.explosiveness) * recipe.lifetime * float(i) / float(particles.size());
        const float round = recipe.is_endless ? std::max(0.f, std::floor((age - moment) / recipe.lifetime)) : 0;
        const float due = moment + round * recipe.lifetime;
        if (may_start && due <= age && (due > before || (before == 0 && due == 0)))
            launch(particles[i]);
        any |= particles[i].is_flying || (may_start && (recipe.is_endless || due > age));
    }
    return any;
}

/// What stops along a life, in order, give at one share of it; 1 and white where there are none.
float on_curve(const std::vector<Vec2>& curve, float share);
Color on_ramp(const std::vector<std::pair<float, Color>>& ramp, float share);
