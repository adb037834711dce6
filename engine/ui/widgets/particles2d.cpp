/*
 * Runs a particle effect and draws it as one set of triangles. `start` creates the particles and
 * turns processing on; then each `process` advances them by a step, in which `_launch` gives
 * particles their place, velocity and colour. When nothing is running any more, processing is
 * turned off and `finished` is emitted. A start before the control has a width waits in `_missed`
 * for `resize`.
 */
#include "engine/ui/widgets/particles2d.h"
#include "engine/gpu/texture.h"
#include "engine/ui/draw/canvas.h"

Particles2D::Particles2D(Recipe recipe) : _recipe(std::move(recipe))
{
    set_pointer_mode(PointerMode::IGNORE);
}

std::shared_ptr<Texture> Particles2D::soft_disc()
{
    // A weak pointer shares the texture while somebody holds it, but doesn't keep it alive. After
    // that, the next call creates it again.
    static std::weak_ptr<Texture> shared;
    if (const auto texture = shared.lock())
        return texture;
    Image image(16, 16);
    for (int y = 0; y < 16; y++)
        for (int x = 0; x < 16; x++) {
            // Measured from the pixel's middle, the light falls from the centre to 0 at a distance
            // of 8. Pixel (8, 8) is 0.71 away, so its light is 0.91 and its alpha 212. The corners
            // lie beyond 8 and are limited to 0.
            const float light = std::max(0.f, 1 - glm::distance(Vec2(x, y) + 0.5f, Vec2(8)) / 8);
            std::uint8_t* pixel = image.at(x, y);
            std::fill_n(pixel, 3, std::uint8_t(255));
            pixel[3] = std::uint8_t(std::lround(255 * light * light));
        }
    const auto texture = std::make_shared<Texture>(image);
    shared = texture;
    return texture;
}

void Particles2D::start(float seconds)
{
    constexpr float STEP = 1 / 30.f;
    // −1 means that no start is waiting. Without a width, the particles would have no area to be
    // spread over.
    _missed = size().x > 0 ? -1 : seconds;
    if (_missed >= 0)
        return;
    _particles.assign(std::size_t(std::max(_recipe.count, 0)), {});
    _age = 0;
    _is_running = true;
    _is_stopping = false;
    // Runs the first `seconds` at once, in steps of 1/30, so that the effect appears already under
    // way. Ends early if the effect does.
    for (; seconds > 0 && _is_running; seconds -= STEP)
        _step(STEP);
    // Needed even if the effect has ended in the loop above, since `finished` is only emitted by
    // `process`.
    set_process(true);
}

/// Starts an effect that was waiting for a size.
void Particles2D::resize()
{
    if (_missed >= 0)
        start(_missed);
}

int Particles2D::flying_count() const
{
    return int(std::ranges::count_if(_particles, &Particle<Vec2>::is_flying));
}

Color Particles2D::_draw_color()
{
    const auto& colors = _recipe.colors;
    if (colors.empty())
        return {};
    if (!_recipe.own.mixes_colors || colors.size() == 1)
        return colors[_random.below(std::uint32_t(colors.size()))];
    // With three colours, a random 0.75 gives place 1.5, which is half way between the second and
    // the third.
    const float place = float(_random.unit()) * float(colors.size() - 1);
    const auto first = std::min(std::size_t(place), colors.size() - 2); // rounding may reach the end
    return colors[first].mixed(colors[first + 1], place - float(first));
}

void Particles2D::_launch(Particle<Vec2>& particle)
{
    const Vec2 share = _recipe.own.from_everywhere ? Vec2(_random.unit(), _random.unit()) : Vec2(0.5f);
    // The spread counts to either side: 30 means up to 30 degrees left or right of the direction.
    const float angle = std::atan2(_recipe.direction.y, _recipe.direction.x)
        + glm::radians(_recipe.spread) * float(_random.between(-1.0, 1.0));
    particle.position = size() * share;
    particle.velocity = Vec2(std::cos(angle), std::sin(angle)) * _recipe.speed.draw(_random);
    // Such particles live in the interface's coordinates, so those in flight don't follow when
    // this control moves.
    if (!_recipe.is_local) {
        const Transform2D place = to_interface();
        particle.position = place * particle.position;
        particle.velocity = place.turned(particle.velocity);
    }
    particle.begin(_recipe, _random);
    particle.color = _draw_color();
}

void Particles2D::_step(float seconds)
{
    _is_running = advance_particles(
        _particles, _recipe, _age, seconds, !_is_stopping, [this](Particle<Vec2>& particle) { _launch(particle); });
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

void Particles2D::draw(Canvas& canvas)
{
    std::vector<CanvasVertex> corners;
    std::vector<std::uint16_t> triangles;
    for (const Particle<Vec2>& particle : _particles) {
        // The indices have 16 bits. The last square may begin at corner 65,000 and end at 65,003,
        // which still fits; further particles are not drawn.
        if (!particle.is_flying || corners.size() > 65'000)
            continue;
        const float share = particle.share();
        const float half = particle.size * on_curve(_recipe.size_curve, share) / 2;
        const Color color = particle.color * on_ramp(_recipe.color_ramp, share);
        const Vec2 x = Vec2(std::cos(particle.angle), std::sin(particle.angle)) * half;
        // `x` turned by a right angle, so that the four corners form a square turned by the
        // particle's angle.
        const Vec2 y{-x.y, x.x};
        const auto first = std::uint16_t(corners.size());
        for (const Vec2 corner : {Vec2(-1, -1), Vec2(1, -1), Vec2(-1, 1), Vec2(1, 1)})
            corners.push_back({particle.position + x * corner.x + y * corner.y, corner * 0.5f + 0.5f, color});
        for (const int corner : {0, 2, 1, 1, 2, 3})
            triangles.push_back(std::uint16_t(first + corner));
    }
    if (_recipe.own.shines)
        canvas.push_shine();
    // Cancels this control's own place, since the corners are already in the interface's
    // coordinates.
    if (!_recipe.is_local)
        canvas.push(to_interface().inverse());
    canvas.triangles(corners, triangles, _recipe.own.texture);
    if (!_recipe.is_local)
        canvas.pop();
    if (_recipe.own.shines)
        canvas.pop();
}
