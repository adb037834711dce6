#pragma once
#include "engine/base/geometry.h"
#include "engine/base/random.h"
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>
#include <vector>

// What 2D and 3D particles have in common: how a recipe describes their start, movement and appearance.

/// A range from which each particle draws a value of its own.
struct Span {
    float least = 0, most = 0;
    Span() = default;
    Span(float both) : least(both), most(both) { }
    Span(float least, float most) : least(least), most(most) { }
    float draw(Random& random) const { return float(random.between(double(least), double(most))); }
};

/// Describes a cloud of particles. `Kind` adds the settings that only 2D or only 3D particles have, and the default
/// values.
template <class Kind> struct ParticleRecipe {
    int count = 16;
    float lifetime = 1;
    float lifetime_randomness = 0; ///< 0 to 1: the largest share by which a particle's life is shortened
    float explosiveness = 1; ///< 1: all start at once; 0: they start one after another over the lifetime
    bool is_endless = false;

    // Movement, in units and seconds
    bool is_local = Kind::IS_LOCAL; ///< particles move along with their emitter, instead of staying behind
    typename Kind::Point direction = Kind::UP;
    float spread = 45; ///< largest angle to `direction`, in degrees
    Span speed = Kind::SPEED;
    typename Kind::Point gravity = Kind::GRAVITY;
    Span damping; ///< speed lost per second
    Span angle; ///< initial rotation in degrees
    Span spin; ///< degrees per second

    // Appearance
    Span size = Kind::SIZE;
    std::vector<Vec2> size_curve; ///< (share of the lifetime, factor), in ascending order
    std::vector<std::pair<float, Color>> color_ramp; ///< (share of the lifetime, colour), in ascending order
    std::vector<Color> colors; ///< each particle takes one of these at random and multiplies it with the ramp

    Kind own;
};

template <class Point> struct Particle {
    float age = 0, life = 1, angle = 0, spin = 0, damping = 0, size = 1;
    Point position{0}, velocity{0};
    Color color;
    bool is_flying = false;

    /// Starts the particle with values drawn from the recipe.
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
    /// The share of its life that has passed.
    float share() const { return age / life; }
};

/// Advances all particles, and `age`, the time since the start. Calls `launch` for those that are due, if `may_start`.
/// Returns false when the last particle has gone.
template <class Particle, class Recipe, class Launch>
bool advance_particles(
    std::vector<Particle>& particles, const Recipe& recipe, double& age, float seconds, bool may_start, Launch launch)
{
    const double before = std::exchange(age, age + seconds);
    bool any = false;
    for (std::size_t i = 0; i < particles.size(); i++) {
        if (particles[i].is_flying)
            particles[i].move(recipe.gravity, seconds);
        // Each particle has its own start time within the lifetime. An endless one starts again in every round.
        const float moment = (1 - recipe.explosiveness) * recipe.lifetime * float(i) / float(particles.size());
        const double round = recipe.is_endless ? std::max(0.0, std::floor((age - moment) / recipe.lifetime)) : 0;
        const double due = moment + round * recipe.lifetime;
        if (may_start && due <= age && (due > before || (before == 0 && due == 0)))
            launch(particles[i]);
        any |= particles[i].is_flying || (may_start && (recipe.is_endless || due > age));
    }
    return any;
}

/// Interpolates between the given points, which are in ascending order. Without points, returns 1 or white.
float on_curve(const std::vector<Vec2>& curve, float share);
Color on_ramp(const std::vector<std::pair<float, Color>>& ramp, float share);
