/*
 * Throws an object in an arc and lets it burst. launch() fixes the path and adds the toy,
 * process() moves it along by _t from 0 to 1, and _land() then starts the sound, the drops, the
 * stain and the squashing. What differs between objects is in the table of _burst_of(). The stain
 * and the toy are children of this node, which frees itself at the end of _flatten().
 */
#include "game/talk/reactions/board/throwable_fx.h"
#include "engine/base/random.h"
#include "engine/world/mesh_instance.h"
#include "engine/world/meshes/mesh_builder.h"
#include "game/belongings/looks/toy.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/interface/widgets/motion/sounds.h"
#include "game/table/board/effects/puff.h"
#include <glm/gtc/constants.hpp>
#include <glm/gtc/quaternion.hpp>

using Outline = std::vector<Vec2>;

namespace {

/// How an object bursts.
struct Burst {
    std::string_view id;
    Color color;
    int count;
    // The upper limit of the drops' speed; the lower one is 0.7 for all objects.
    float fastest;
    std::shared_ptr<Mesh> (*drop)();
    Outline (*stain)(); ///< null if it leaves none
    // Of the stain only. The drops have a fixed roughness.
    float roughness;
};

}

static constexpr float SIZE = ThrowableFx::OBJECT_SIZE;
static constexpr float TURN = glm::two_pi<float>();

static std::shared_ptr<Mesh> _drop()
{
    return sphere_mesh(0.13f * SIZE);
}

static std::shared_ptr<Mesh> _flake()
{
    return box_mesh(Vec3(0.24f, 0.03f, 0.16f) * SIZE);
}

/// Returns a blot with this many round arms of different lengths.
static Outline _blot(float radius, int arms, std::uint64_t seed)
{
    constexpr int STEPS = 10;
    // The seed is fixed by the caller, so a blot has the same shape each time.
    Random random(seed);
    Outline outline;
    for (int arm = 0; arm < arms; arm++) {
        const double reach = random.between(0.35, 1.0);
        for (int step = 0; step < STEPS; step++) {
            const double part = double(step) / STEPS;
            // 0 where two arms meet and 1 in the middle of an arm; the root makes the arm round
            // rather than pointed. The distance from the centre is 0.55 of the radius between
            // arms, and at the tips from about 0.71 (reach 0.35) up to the full radius (reach 1).
            const double bulge = std::sqrt(std::sin(part * glm::pi<double>()));
            // part stays below 1, so the first point of the next arm isn't added twice.
            const double angle = -TURN * (arm + part) / arms;
            outline.push_back(Vec2(std::cos(angle), std::sin(angle)) * float(radius * (0.55 + 0.45 * reach * bulge)));
        }
    }
    return outline;
}

static Outline _splat()
{
    return _blot(1.3f * SIZE, 9, 5);
}

static Outline _puddle()
{
    return _blot(1.4f * SIZE, 6, 11);
}

static Outline _heart()
{
    Outline outline;
    for (int i = 0; i < 32; i++) {
        // The negative angle makes up for the flipped y below, so that the outline runs in the
        // same direction as a blot.
        const float a = -TURN * float(i) / 32;
        const float x = 16 * std::pow(std::sin(a), 3.f);
        const float y = 13 * std::cos(a) - 5 * std::cos(2 * a) - 2 * std::cos(3 * a) - std::cos(4 * a);
        // x reaches 16 at most, so the heart is 1.1 * SIZE wide to each side.
        outline.push_back(Vec2(x, -y) * (1.1f * SIZE / 16));
    }
    return outline;
}

static const Burst& _burst_of(std::string_view id)
{
    static const Burst BURSTS[] = {{"throw_tomato", Color::hex("#E0322C"), 22, 1.9f, _drop, _splat, 0.35f},
        {"throw_water", Color::hex("#5CB4EE"), 34, 2.3f, _drop, _puddle, 0.15f},
        {"throw_kiss", Color::hex("#F0508C"), 22, 1.7f, _drop, _heart, 0.5f},
        {"throw_crown", Color::hex("#E9B23C"), 22, 2.0f, _flake, nullptr, 0.9f}};
    const auto* found = std::ranges::find(BURSTS, id, &Burst::id);
    // An unknown id gets the first entry, the tomato.
    return found == std::end(BURSTS) ? BURSTS[0] : *found;
}

// ---------------------------------------------------------------------------------------------------------------------

Vec3 ThrowableFx::position_at(Vec3 from, Vec3 to, float apex, float t)
{
    // The added height is 0 at both ends and exactly apex at t = 0.5, where 4 * 0.5 * 0.5 = 1.
    return glm::mix(from, to, t) + UP * (4 * apex * t * (1 - t));
}

void ThrowableFx::launch(const std::string& id, Vec3 from, Vec3 to)
{
    constexpr float LAUNCH_LIFT = 0.22f;
    // Takes the id from the table, so that an unknown one also gets the fallback's toy and sound.
    _id = _burst_of(id).id;
    _from = from + UP * LAUNCH_LIFT;
    // The centre of the object ends half its size above the target. _stain() and _flatten() rely
    // on this to find the ground.
    _to = to + UP * (SIZE / 2);
    // Longer throws fly higher: a distance of 1 gives 0.45 + 0.28 = 0.73.
    _apex = 0.45f + 0.28f * glm::distance(_from, _to);
    const Vec3 direction = (_to - _from) * Vec3(1, 0, 1);
    // A horizontal axis across the path, so that the object tumbles forwards. A throw straight up
    // or down has no such direction, and normalizing a zero vector would fail.
    _axis = glm::length(direction) > 0.001f ? glm::normalize(glm::cross(UP, direction)) : Vec3(1, 0, 0);
    // The plan is used without a check, so each id in the table of bursts needs one.
    _toy = add<Toy>(*Toy::plan_of(_id));
    _t = Motion::reduced() ? 1 : 0; // without motion, it is there at once
    set_global_position(position_at(_from, _to, _apex, _t));
    // Without motion, _t is already 1 and the first call of process() lands the object, so both
    // cases burst in the same way.
    set_process(true);
    if (_t == 0)
        Sounds::play("throw_whoosh");
}

void ThrowableFx::process(double seconds)
{
    constexpr double TURNS = 1.6; // per second
    // The limit makes the flight end exactly at _to, even after a long frame.
    _t = float(std::min(_t + seconds / FLIGHT_SEC, 1.0));
    set_global_position(position_at(_from, _to, _apex, _t));
    // Calculated from _t instead of added up, so the rotation doesn't depend on the frame rate.
    _toy->set_orientation(glm::angleAxis(float(TURN * TURNS * FLIGHT_SEC * _t), _axis));
    if (_t < 1)
        return;
    // Stopped before landing, so that the object bursts only once.
    set_process(false);
    _land();
}

static void _splash(Node3D& place, const Burst& burst)
{
    start_puff(&place, place.global_position(),
        {.count = burst.count,
            .lifetime = 0.75f,
            .spread = 70,
            .speed = {0.7f, burst.fastest},
            .gravity = {0, -6, 0},
            .spin = {-360, 360},
            .size = {0.5f, 1.2f},
            .size_curve = {{0, 1}, {0.7f, 0.8f}, {1, 0}},
            .own = {.mesh = burst.drop(),
                .material = std::make_shared<Material>(
                    Look{.color = burst.color, .roughness = 0.3f, .emission = burst.color, .emission_energy = 0.2f})}});
}

static void _stain(Node3D& place, const Burst& burst)
{
    constexpr float LEAST = 0.2f;
    // The name contains the id to keep the shapes of different objects apart.
    const auto shape = mesh(fmt::format("stain {}", burst.id), [&](MeshBuilder& b) { b.polygon(burst.stain()); });
    auto& stain = place.add<MeshInstance>(shape);
    stain.set_name("Stain");
    stain.set_casts_shadow(false);
    stain.set_material(std::make_shared<Material>(Look{.color = burst.color.darkened(0.1f),
        .roughness = burst.roughness,
        .emission = burst.color,
        .emission_energy = 0.1f}));
    // Goes down from the object's centre to the ground, but stays 0.004 above it so that the two
    // surfaces don't flicker.
    stain.set_position(UP * (0.004f - SIZE / 2));
    stain.set_scale({LEAST, 1, LEAST});
    // Spreads, stays and shrinks in 0.12 + 0.9 + 0.6 = 1.62 seconds. The height stays at 1 since
    // the shape is flat.
    tween(stain).scale(Vec3(1)).over(0.12).curve(CUBIC_OUT).pause(0.9).scale(Vec3(0, 1, 0)).over(0.6).curve(SINE_IN);
}

void ThrowableFx::_land()
{
    const Burst& burst = _burst_of(_id);
    Sounds::play(_id);
    _splash(*this, burst);
    // The crown has no stain function, and _stain() calls it without checking.
    if (burst.stain)
        _stain(*this, burst);
    // Not awaited, so landed is emitted at the impact and not when the object has disappeared.
    _flatten();
    landed.emit();
}

/// Squashes the object, which lies flat on the ground for a moment.
Task<> ThrowableFx::_flatten()
{
    constexpr float THIN = 0.3f;
    // The object arrives at some angle of its tumbling. Upright again, it is squashed vertically.
    _toy->set_rotation(Vec3(0));
    auto fall = tween(*_toy);
    // Lowers the centre while the object gets thinner, so that its underside stays on the ground:
    // at 0.3 of the height, the centre moves down by 0.35 * SIZE, and half the remaining height is
    // 0.15 * SIZE.
    fall.scale({1.5f, THIN, 1.5f}).position(UP * ((THIN - 1) * SIZE / 2)).over(0.08);
    fall.then().scale({1.3f, 1.4f * THIN, 1.3f}).over(0.09).then().scale({1.45f, THIN, 1.45f}).over(0.12);
    fall.pause(0.3).scale(0).over(0.3).curve(SINE_IN);
    // Also has to be long enough for the stain and the drops' sound of the impact to make sense,
    // as the stain disappears with this node.
    co_await seconds(AFTER_IMPACT_SEC);
    queue_free();
}
