/*
 * Runs a set of particles and turns them into a list of matrices and colours. `start` resets the
 * set and switches processing on; each `process` then lets `advance_particles` move the particles,
 * with `_launch` as the callback that sets one up, and rebuilds `_copies`. `stop` only sets a flag
 * that is passed along, and the run ends when `advance_particles` returns false.
 */
#include "engine/world/particles3d.h"
#include "engine/scene/tree.h"
#include <glm/gtc/constants.hpp>

static Vec3 _any_direction(Random& random)
{
    // An even height with an even angle around covers the sphere evenly, without crowding at the
    // poles.
    const float height = float(random.between(-1.0, 1.0));
    const float around = float(random.unit()) * glm::two_pi<float>();
    const float level = std::sqrt(1 - height * height);
    return {level * std::cos(around), height, level * std::sin(around)};
}

/// Returns a random direction within `spread` radians of `direction`.
static Vec3 _spread(Random& random, Vec3 direction, float spread)
{
    const Vec3 axis = glm::normalize(direction);
    // The helper axis changes near the vertical, where a cross product with `UP` would vanish.
    // `direction` itself must not be zero.
    const Vec3 side = glm::normalize(glm::cross(axis, std::abs(axis.y) < 0.9f ? UP : Vec3(1, 0, 0)));
    const Vec3 other = glm::cross(axis, side);
    // The root evens out the density, as outer circles are longer: a draw of 0.25 gives half the
    // spread.
    const float away = spread * std::sqrt(float(random.unit()));
    const float around = float(random.unit()) * glm::two_pi<float>();
    return axis * std::cos(away) + (side * std::cos(around) + other * std::sin(around)) * std::sin(away);
}

void Particles3D::start()
{
    _particles.assign(std::size_t(std::max(_recipe.count, 0)), {});
    _age = 0;
    _is_running = true;
    _is_stopping = false;
    set_process(true);
}

void Particles3D::stop()
{
    _is_stopping = true;
}

void Particles3D::_launch(Speck& particle)
{
    const Mat4 place = _recipe.is_local ? Mat4(1) : global_transform();
    // The cube root fills the ball evenly. Half the radius holds an eighth of the volume, and a
    // draw of 0.125 gives just that half.
    const Vec3 start = _recipe.own.radius > 0
        ? _any_direction(_random) * _recipe.own.radius * std::cbrt(float(_random.unit()))
        : _recipe.own.box * Vec3(_random.between(-0.5, 0.5), _random.between(-0.5, 0.5), _random.between(-0.5, 0.5));
    particle.position = Vec3(place * Vec4(start, 1));
    const Vec3 direction = _spread(_random, _recipe.direction, glm::radians(_recipe.spread));
    particle.velocity = direction * _recipe.speed.draw(_random);
    particle.axis = _any_direction(_random);
    particle.begin(_recipe, _random);
    particle.color = _recipe.colors.empty() ? Color() : _recipe.colors[_random.below(unsigned(_recipe.colors.size()))];
}

void Particles3D::process(double seconds)
{
    _is_running = advance_particles(_particles, _recipe, _age, float(seconds) * _speed, !_is_stopping,
        [this](Speck& particle) { _launch(particle); });
    _update_copies();
    changed();
    if (_is_running)
        return;
    // Comes before the signal, so that a handler can call `start` without having its processing
    // switched off again.
    set_process(false);
    finished.emit();
}

void Particles3D::_update_copies()
{
    _copies.clear();
    // The node's transform is applied once, either here or in `_launch`. Local particles therefore
    // follow the node, and others stay where they were launched.
    const Mat4 place = _recipe.is_local ? global_transform() : Mat4(1);
    for (const auto& particle : _particles) {
        if (!particle.is_flying)
            continue;
        const float share = particle.share();
        const float size = particle.size * on_curve(_recipe.size_curve, share);
        const Vec3 axis = _recipe.own.mesh ? particle.axis : Vec3(0, 0, 1);
        glm::mat3 turn = glm::mat3_cast(glm::angleAxis(particle.angle, axis));
        const Mat4 own(
            Vec4(turn[0] * size, 0), Vec4(turn[1] * size, 0), Vec4(turn[2] * size, 0), Vec4(particle.position, 1));
        _copies.push_back({place * own, particle.color * on_ramp(_recipe.color_ramp, share)});
    }
}
