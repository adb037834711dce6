#include "engine/world/particles3d.h"
#include "engine/scene/tree.h"
#include <glm/gtc/constants.hpp>

static float _draw(Random& random, Span span)
{
    return float(random.between(double(span.least), double(span.most)));
}

static Vec3 _any_direction(Random& random)
{
    const float height = float(random.between(-1.0, 1.0));
    const float around = float(random.unit()) * glm::two_pi<float>();
    const float level = std::sqrt(1 - height * height);
    return {level * std::cos(around), height, level * std::sin(around)};
}

/// Somewhere within `spread` radians of `direction`.
static Vec3 _spread(Random& random, Vec3 direction, float spread)
{
    const Vec3 axis = glm::normalize(direction);
    const Vec3 side = glm::normalize(glm::cross(axis, std::abs(axis.y) < 0.9f ? UP : Vec3(1, 0, 0)));
    const Vec3 other = glm::cross(axis, side);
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

void Particles3D::_launch(Particle& particle)
{
    const Mat4 place = _recipe.is_local ? Mat4(1) : global_transform();
    const Vec3 start = _recipe.emission_radius > 0
        ? _any_direction(_random) * _recipe.emission_radius * std::cbrt(float(_random.unit()))
        : _recipe.emission_box
            * Vec3(_random.between(-0.5, 0.5), _random.between(-0.5, 0.5), _random.between(-0.5, 0.5));
    particle.position = Vec3(place * Vec4(start, 1));
    const Vec3 way = _spread(_random, _recipe.direction, glm::radians(_recipe.spread));
    particle.velocity = way * _draw(_random, _recipe.speed);
    particle.axis = _any_direction(_random);
    particle.life = _recipe.lifetime * (1 - _recipe.lifetime_randomness * float(_random.unit()));
    particle.angle = glm::radians(_draw(_random, _recipe.angle));
    particle.spin = glm::radians(_draw(_random, _recipe.spin));
    particle.damping = _draw(_random, _recipe.damping);
    particle.size = _draw(_random, _recipe.size);
    particle.color = _recipe.colors.empty() ? Color() : _recipe.colors[_random.below(unsigned(_recipe.colors.size()))];
    particle.age = 0;
    particle.is_flying = true;
}

void Particles3D::_move(Particle& particle, float seconds)
{
    particle.age += seconds;
    particle.velocity += _recipe.gravity * seconds;
    const float speed = glm::length(particle.velocity);
    if (speed > 0)
        particle.velocity *= std::max(0.f, speed - particle.damping * seconds) / speed;
    particle.position += particle.velocity * seconds;
    particle.angle += particle.spin * seconds;
    particle.is_flying = particle.age < particle.life;
}

void Particles3D::process(double frame)
{
    const float seconds = float(frame) * _speed;
    const float before = _age;
    _age += seconds;
    bool any = false;
    for (std::size_t i = 0; i < _particles.size(); i++) {
        Particle& particle = _particles[i];
        if (particle.is_flying)
            _move(particle, seconds);
        // Each has its moment in the lifetime; an endless one comes back every time round.
        const float moment = (1 - _recipe.explosiveness) * _recipe.lifetime * float(i)
            / float(std::max<std::size_t>(_particles.size(), 1));
        const float round = _recipe.is_endless ? std::max(0.f, std::floor((_age - moment) / _recipe.lifetime)) : 0;
        const float due = moment + round * _recipe.lifetime;
        if (!_is_stopping && due <= _age && (due > before || (before == 0 && due == 0)))
            _launch(particle);
        any |= particle.is_flying || (!_is_stopping && (_recipe.is_endless || due > _age));
    }
    _update_copies();
    changed();
    if (any)
        return;
    _is_running = false;
    set_process(false);
    finished.emit();
}

static float _on_curve(const std::vector<Vec2>& curve, float share)
{
    if (curve.empty())
        return 1;
    std::size_t next = 0;
    while (next < curve.size() && curve[next].x < share)
        next++;
    if (next == 0 || next == curve.size())
        return curve[next ? next - 1 : 0].y;
    const Vec2 from = curve[next - 1];
    const Vec2 to = curve[next];
    return std::lerp(from.y, to.y, (share - from.x) / (to.x - from.x));
}

static Color _on_ramp(const std::vector<std::pair<float, Color>>& ramp, float share)
{
    if (ramp.empty())
        return {};
    std::size_t next = 0;
    while (next < ramp.size() && ramp[next].first < share)
        next++;
    if (next == 0 || next == ramp.size())
        return ramp[next ? next - 1 : 0].second;
    const auto& [from, start] = ramp[next - 1];
    const auto& [to, end] = ramp[next];
    return start.mixed(end, (share - from) / (to - from));
}

void Particles3D::_update_copies()
{
    _copies.clear();
    const Mat4 place = _recipe.is_local ? global_transform() : Mat4(1);
    for (const auto& particle : _particles) {
        if (!particle.is_flying)
            continue;
        const float share = particle.age / particle.life;
        const float size = particle.size * _on_curve(_recipe.size_curve, share);
        const Vec3 axis = _recipe.mesh ? particle.axis : Vec3(0, 0, 1);
        glm::mat3 turn = glm::mat3_cast(glm::angleAxis(particle.angle, axis));
        const Mat4 own(
            Vec4(turn[0] * size, 0), Vec4(turn[1] * size, 0), Vec4(turn[2] * size, 0), Vec4(particle.position, 1));
        _copies.push_back({place * own, particle.color * _on_ramp(_recipe.color_ramp, share)});
    }
}
