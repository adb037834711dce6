/*
 * Shifts a stack of full-size layers by one common drift plus a sway of their own, under a stream
 * of light specks. `_wake` decides from visibility, the motion setting and the particle switch
 * whether frames and specks run at all. While they do, `process` eases `_drift` towards `_target`,
 * which reads the pointer or a phone's gravity, and gives each layer its offset. The child list
 * owns the layers, while `_layers` holds bare pointers to them with their strengths and random
 * wave values.
 */
#include "game/home/menus/home/menu_parallax_background.h"
#include "engine/scene/tree.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/particles2d.h"
#include "game/interface/widgets/kit/seat_sign.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/rules/player_palette.h"
#include <glm/gtc/constants.hpp>

namespace {

/// The symbols of the four seats, scattered over the background.
class SignLayer : public Control {
public:
    SignLayer(int count, float size, float opacity) : _count(count), _size(size), _opacity(opacity) { }

private:
    void draw(Canvas& canvas) override
    {
        Random random{std::uint64_t(_count)}; // the same picture each time
        for (int i = 0; i < _count; i++) {
            // Place one symbol in each cell of a grid, so that none covers another.
            const int columns = int(std::ceil(std::sqrt(float(_count))));
            // The grid is square, so 9 symbols get 3 columns and 16 get 4. A count that is not a
            // square number leaves the end of the grid empty.
            const Vec2 cell = size() / float(columns);
            const Vec2 place = cell * (Vec2(i % columns, i / columns) + Vec2(random.unit(), random.unit()));
            const int seat = i % BoardConfig::PLAYER_COUNT;
            canvas.push(Transform2D::make(place, float(random.between(-0.5, 0.5)), Vec2(_size)));
            SeatSign::draw(
                canvas, seat, {Vec2(-0.5f), Vec2(1)}, PlayerPalette::shared().light(seat).with_alpha(_opacity));
            canvas.pop();
        }
    }

    const int _count;
    const float _size, _opacity;
};

}

static Particles2D::Recipe _warm_specks()
{
    constexpr Color LIGHT{1, 0.87f, 0.6f};
    Particles2D::Recipe specks{
        .count = 30, .lifetime = 7, .lifetime_randomness = 0.4f, .explosiveness = 0, .is_endless = true};
    specks.spread = 15;
    specks.speed = {6, 16};
    specks.size = {3, 8};
    // The keys are shares of the lifetime: at 7 seconds, a speck fades in for about 1 second and
    // fades out for as long, so it neither pops up nor vanishes abruptly.
    specks.color_ramp = {{0, LIGHT.with_alpha(0)}, {0.15f, LIGHT.with_alpha(0.55f)}, {0.85f, LIGHT.with_alpha(0.55f)},
        {1, LIGHT.with_alpha(0)}};
    specks.own.from_everywhere = specks.own.shines = true;
    specks.own.texture = Particles2D::soft_disc();
    return specks;
}

MenuParallaxBackground::MenuParallaxBackground() : _random(Random::from_entropy())
{
    place(anchors::FULL);
    set_pointer_mode(PointerMode::IGNORE);
    set_clip(true);
    add<Panel>("Surface0").place(anchors::FULL);
    // The margin must exceed the farthest shift. Here that is 46 · 0.2 = 9.2 pixels of 30, and in
    // the next layer 46 · 0.6 + 12 · 0.5 = 33.6 of 60. Larger strengths need larger margins.
    add_layer(std::make_unique<SignLayer>(16, 54.f, 0.05f), 30, 0.2f);
    add_layer(std::make_unique<SignLayer>(9, 130.f, 0.07f), 60, 0.6f, 0.5f);
    _specks = &add<Particles2D>(_warm_specks());
    _specks->place(anchors::FULL);
    shown_changed.connect(this, &MenuParallaxBackground::_wake);
}

void MenuParallaxBackground::add_layer(
    std::unique_ptr<Control> layer, float margin, float parallax_strength, float wiggle_strength)
{
    const auto draw = [this](double least, double most) {
        return Vec2(_random.between(least, most), _random.between(least, most));
    };
    layer->place(anchors::FULL, {-margin, -margin, margin, margin});
    layer->set_pointer_mode(PointerMode::IGNORE);
    // The pointer is taken before the layer moves to the child list below. Phase and frequency are
    // drawn per axis, so that the layers sway out of step with each other.
    _layers.push_back(
        {layer.get(), parallax_strength, wiggle_strength, draw(0, glm::two_pi<double>()), draw(0.7, 1.3)});
    add_child(std::move(layer));
}

void MenuParallaxBackground::set_particles_enabled(bool enabled)
{
    _particles_enabled = enabled;
    _wake();
}

void MenuParallaxBackground::enter()
{
    _wake();
}

void MenuParallaxBackground::_wake()
{
    // The motion setting is read only here, so a change takes effect at the next `enter`, change
    // of visibility or call of `set_particles_enabled`.
    const bool moves = is_shown() && Motion::loops();
    set_process(moves);
    if (!moves || !_particles_enabled)
        _specks->stop();
    else if (!_specks->is_running())
        _specks->start(_specks->recipe().lifetime);
}

/// Returns the shift that the layers move to, from −1 to 1 on each axis.
Vec2 MenuParallaxBackground::_target() const
{
    const auto* device = find_service<Device>();
    // The pointer's place becomes a value from −1 to 1: a quarter of the way across gives 0.25 · 2
    // − 1 = −0.5.
    if (!device || !device->facts().is_phone)
        return glm::clamp(tree().input().pointer() / interface().size() * 2.f - 1.f, Vec2(-1), Vec2(1));
    const Vec3 gravity = device->gravity();
    const Vec2 tilt(invert_tilt_x ? -gravity.x : gravity.x, invert_tilt_y ? -gravity.z : gravity.z);
    // A higher `tilt_sensitivity` demands more tilt: at 4, a pull of 2 m/s² along the axis gives
    // half the shift.
    return glm::clamp(tilt / tilt_sensitivity, Vec2(-1), Vec2(1));
}

void MenuParallaxBackground::process(double delta)
{
    // Covers a share of the remaining way, a tenth per frame at 60 frames per second. The cap of 1
    // keeps a frame longer than 1/6 second from overshooting the target.
    _drift += (_target() - _drift) * std::min(smoothing * float(delta), 1.f);
    _time += float(delta);
    for (const auto& [control, parallax_strength, wiggle_strength, phase, frequency] : _layers) {
        // At 0.8 radians per second and a frequency of 1, a full sway takes about 7.9 seconds.
        const Vec2 sway =
            glm::sin(frequency * (_time * wiggle_speed) + phase) * (wiggle_strength * wiggle_amplitude_px);
        control->set_visual_offset(_drift * (max_shift_px * parallax_strength) + sway);
    }
}
