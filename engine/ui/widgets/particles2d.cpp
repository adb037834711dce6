#include "engine/ui/widgets/particles2d.h"
#include "engine/gpu/texture.h"
#include "engine/ui/draw/canvas.h"
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

Particles2D::Particles2D(Recipe recipe) : _recipe(std::move(recipe))
{
    set_pointer_mode(PointerMode::IGNORE);
}

std::shared_ptr<Texture> Particles2D::soft_disc()
{
    static std::weak_ptr<Texture> shared;
    if (const auto known = shared.lock())
        return known;
    Image image(16, 16);
    for (int y = 0; y < 16; y++)
        for (int x = 0; x < 16; x++) {
            const float light = std::max(0.f, 1 - glm::distance(Vec2(x, y) + 0.5f, Vec2(8)) / 8);
            std::uint8_t* pixel = image.at(x, y);
            std::fill_n(pixel, 3, std::uint8_t(255));
            pixel[3] = std::uint8_t(std::lround(255 * light * light));
        }
    const auto made = std::make_shared<Texture>(image);
    shared = made;
    return made;
}

void Particles2D::start(float seconds)
{
    constexpr float STEP = 1 / 30.f;
    _missed = size().x > 0 ? -1 : seconds;
    if (_missed >= 0)
        return;
    _particles.assign(std::size_t(std::max(_recipe.count, 0)), {});
    _age = 0;
    _is_running = true;
    _is_stopping = false;
    for (; seconds > 0 && _is_running; seconds -= STEP)
        _step(STEP);
    set_process(_is_running);
}

/// Now that there is a place to start from.
void Particles2D::resize()
{
    if (_missed >= 0)
        start(_missed);
}

int Particles2D::flying_count() const
{
    return int(std::ranges::count_if(_particles, &Particle::is_flying));
}

static float _draw(Random& random, Vec2 range)
{
    return float(random.between(double(range.x), double(range.y)));
}

Color Particles2D::_draw_color()
{
    const auto& colors = _recipe.colors;
    if (colors.empty())
        return {};
    if (!_recipe.mixes_colors || colors.size() == 1)
        return colors[_random.below(std::uint32_t(colors.size()))];
    const float place = float(_random.unit()) * float(colors.size() - 1);
    const auto first = std::size_t(place);
    return colors[first].mixed(colors[first + 1], place - float(first));
}

void Particles2D::_launch(Particle& particle)
{
    const Vec2 share = _recipe.from_everywhere ? Vec2(_random.unit(), _random.unit()) : Vec2(0.5f);
    const float way = std::atan2(_recipe.direction.y, _recipe.direction.x)
        + glm::radians(_recipe.spread) * float(_random.between(-1.0, 1.0));
    particle.position = size() * share;
    particle.velocity = Vec2(std::cos(way), std::sin(way)) * _draw(_random, _recipe.speed);
    if (!_recipe.is_local) {
        const Transform2D place = to_interface();
        particle.position = place * particle.position;
        particle.velocity = place.turned(particle.velocity);
    }
    particle.life = _recipe.lifetime * (1 - _recipe.lifetime_randomness * float(_random.unit()));
    particle.angle = glm::radians(_draw(_random, _recipe.angle));
    particle.spin = glm::radians(_draw(_random, _recipe.spin));
    particle.damping = _draw(_random, _recipe.damping);
    particle.size = _draw(_random, _recipe.size);
    particle.color = _draw_color();
    particle.age = 0;
    particle.is_flying = true;
}

void Particles2D::_move(Particle& particle, float seconds) const
{
    particle.age += seconds;
    particle.velocity += _recipe.gravity * seconds;
    if (const float speed = glm::length(particle.velocity); speed > 0)
        particle.velocity *= std::max(0.f, speed - particle.damping * seconds) / speed;
    particle.position += particle.velocity * seconds;
    particle.angle += particle.spin * seconds;
    particle.is_flying = particle.age < particle.life;
}

/// Each has its moment within the lifetime; an endless one comes back every time round.
bool Particles2D::_is_due(std::size_t index, float before) const
{
    const float moment = (1 - _recipe.explosiveness) * _recipe.lifetime * float(index)
        / float(std::max<std::size_t>(1, _particles.size()));
    const float rounds = _recipe.is_endless ? std::max(0.f, std::floor((_age - moment) / _recipe.lifetime)) : 0;
    const float due = moment + rounds * _recipe.lifetime;
    return due <= _age && (due > before || (before == 0 && due == 0));
}

void Particles2D::_step(float seconds)
{
    const float before = _age;
    _age += seconds;
    bool any = !_is_stopping && (_recipe.is_endless || _age < _recipe.lifetime * (1 - _recipe.explosiveness));
    for (std::size_t i = 0; i < _particles.size(); i++) {
        Particle& particle = _particles[i];
        if (particle.is_flying)
            _move(particle, seconds);
        if (!_is_stopping && _is_due(i, before))
            _launch(particle);
        any |= particle.is_flying;
    }
    _is_running = any;
}

void Particles2D::process(double seconds)
{
    _step(float(seconds));
    queue_redraw();
    if (_is_running)
        return;
    set_process(false);
    finished.emit();
}

// ---------------------------------------------------------------------------------------------------------------------

static float _place_of(const Vec2& stop)
{
    return stop.x;
}
static float _place_of(const std::pair<float, Color>& stop)
{
    return stop.first;
}
static float _between(const Vec2& from, const Vec2& to, float share)
{
    return std::lerp(from.y, to.y, share);
}
static Color _between(const std::pair<float, Color>& from, const std::pair<float, Color>& to, float share)
{
    return from.second.mixed(to.second, share);
}

/// What stops along a life give at one moment of it.
template <class Value, class Stop> static Value _value_at(const std::vector<Stop>& stops, float moment, Value fallback)
{
    if (stops.empty())
        return fallback;
    std::size_t next = 0;
    while (next < stops.size() && _place_of(stops[next]) < moment)
        next++;
    const Stop& to = stops[std::min(next, stops.size() - 1)];
    const Stop& from = stops[next == 0 ? 0 : next - 1];
    const float length = _place_of(to) - _place_of(from);
    return _between(from, to, length > 0 ? (moment - _place_of(from)) / length : 0);
}

void Particles2D::draw(Canvas& canvas)
{
    std::vector<CanvasVertex> corners;
    std::vector<std::uint16_t> triangles;
    for (const Particle& particle : _particles) {
        if (!particle.is_flying || corners.size() > 65'000)
            continue;
        const float moment = particle.age / particle.life;
        const float half = particle.size * _value_at(_recipe.size_curve, moment, 1.f) / 2;
        const Color color = particle.color * _value_at(_recipe.color_ramp, moment, Color{});
        const Vec2 x = Vec2(std::cos(particle.angle), std::sin(particle.angle)) * half;
        const Vec2 y{-x.y, x.x};
        const auto first = std::uint16_t(corners.size());
        for (const Vec2 corner : {Vec2(-1, -1), Vec2(1, -1), Vec2(-1, 1), Vec2(1, 1)})
            corners.push_back({particle.position + x * corner.x + y * corner.y, corner * 0.5f + 0.5f, color});
        for (const int corner : {0, 2, 1, 1, 2, 3})
            triangles.push_back(std::uint16_t(first + corner));
    }
    if (_recipe.shines)
        canvas.push_shine();
    if (!_recipe.is_local)
        canvas.push(to_interface().inverse());
    canvas.triangles(corners, triangles, _recipe.texture);
    if (!_recipe.is_local)
        canvas.pop();
    if (_recipe.shines)
        canvas.pop();
}
