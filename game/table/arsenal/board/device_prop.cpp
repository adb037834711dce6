/*
 * Shows a device on one cell: the base class places the pad and the `symbol` node, and a subclass
 * chosen by `make` fills the symbol with parts. While idle, `move` squashes the symbol under a
 * pawn and lets `move_symbol` animate the parts. `trigger` and `vanish` set `_is_playing`, which
 * is never reset, so from then on tweens alone control the prop. The prop doesn't free itself;
 * DeviceFigure does that.
 */
#include "game/table/arsenal/board/device_prop.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/table/board/effects/puff.h"
#include "game/table/board/pawns/pawn_figure.h"
#include "game/table/variant_marks/effects.h"
#include <glm/gtc/constants.hpp>

using namespace arsenal_shapes;
using marks::add_part;

static constexpr float SQUASHED = 0.3f;
static constexpr double SQUASH_RATE = 10;

// Distances are multiplied by the cell pitch because the particles belong to `stage` and don't
// inherit a prop's scale.
void throw_shards(Node& stage, Vec3 place, int count)
{
    constexpr float P = marks::CELL_PITCH;
    // Built on the first call and shared by later ones.
    static const auto splinter =
        mesh([](MeshBuilder& b) { b.surface("splinter", marks::flat()).corners(3).cone(0.4f, 0, 1.2f); });
    start_puff(&stage, place,
        {.count = marks::particle_count(count),
            .lifetime = 0.75f,
            .spread = 85,
            .speed = {2 * P, 4.5f * P},
            .gravity = {0, -10 * P, 0},
            .angle = {0, 360},
            .spin = {-400, 400},
            .size = {0.1f * P, 0.2f * P},
            .size_curve = {{0, 1}, {0.7f, 1}, {1, 0}},
            .colors = {{}, ICE_COLOR, ICE_COLOR.lightened(0.5f)},
            .own = {.mesh = splinter}});
}

namespace {

/// Throws opponents back.
class Spring : public DeviceProp {
public:
    Spring(int owner, int ring_index)
        : DeviceProp(owner, ring_index),
          _coil(add_part(symbol, "Coil", coil())),
          _plate(add_part(symbol, "Plate", spring_plate(), {0, PLATE_HEIGHT, 0}))
    {
    }

private:
    static constexpr float PLATE_HEIGHT = 0.29f;

    void move_symbol(double time) override
    {
        // Coil and plate use the same factor, between 0.94 and 1.06, so that the plate follows the
        // coil's stretch.
        const float breath = 1 + 0.06f * float(std::sin(3.2 * time));
        _coil.set_scale({1, breath, 1});
        _plate.set_position({0, PLATE_HEIGHT * breath, 0});
    }
    void play(float power, Node& stage) override
    {
        // Two tweens with equal timing, 0.14 + 0.06 + 0.22 seconds, keep plate and coil together.
        // DeviceFigure::trigger waits just these 0.42 seconds before the device vanishes.
        auto plate = tween(_plate);
        plate.height(PLATE_HEIGHT + power).over(0.14).curve(BACK_OUT).then().pause(0.06);
        plate.height(PLATE_HEIGHT).over(0.22).curve(BOUNCE_OUT);
        auto coil = tween(_coil);
        coil.scale({1, 1 + 5 * power, 1}).over(0.14).curve(BACK_OUT).then().pause(0.06);
        coil.scale(1).over(0.22).curve(BOUNCE_OUT);
        // A blocked effect has less power and leaves out this wave; DeviceFigure::trigger has
        // already sent one in the shield's colour.
        if (power >= 1)
            marks::send_wave(stage, effect_place(), {RESSORT_COLOR, 0.4, 3.4f});
    }

    MeshInstance& _coil;
    MeshInstance& _plate;
};

/// Throws any pawn ahead.
class Springboard : public DeviceProp {
public:
    Springboard(int owner, int ring_index) : DeviceProp(owner, ring_index)
    {
        add_part(symbol, "Ramp", ramp());
        for (std::size_t i = 0; i < _chevrons.size(); i++) {
            _chevrons[i] = &add_part(symbol, fmt::format("Chevron{}", i), ramp_chevron(), _place_of(i));
            _chevrons[i]->set_rotation({SLOPE, 0, 0});
        }
    }

private:
    static constexpr float SLOPE = 0.34f; ///< slope of the ramp, in radians

    // The front is towards negative z. Chevron 0 lies at z 0.11 and height 0.11, chevron 1 at z
    // -0.13 and height 0.20, so both follow the slope.
    static Vec3 _place_of(std::size_t chevron)
    {
        const float ahead = 0.24f * float(chevron) - 0.11f;
        return {0, 0.15f + std::tan(SLOPE) * ahead, -ahead};
    }
    /// The chevrons light up one after the other, towards the front.
    void move_symbol(double time) override
    {
        // Changes every 0.4 seconds. The value 2 matches neither chevron, so both are bright for a
        // third of the cycle.
        const int dark = int(2.5 * time) % 3;
        for (std::size_t i = 0; i < _chevrons.size(); i++)
            _chevrons[i]->set_tint(dark == int(i) && !Motion::reduced() ? Color{0.45f, 0.6f, 0.4f} : Color());
    }
    void play(float power, Node& stage) override
    {
        // Squash, stretch and settling take 0.42 seconds together, the time DeviceFigure::trigger
        // waits.
        auto jump = tween(symbol);
        jump.scale({1.15f, 0.5f, 1.15f}).over(0.08).then();
        jump.scale({1, 1.3f, 1}).over(0.14).curve(BACK_OUT).then().scale(1).over(0.2);
        for (std::size_t i = 0; i < _chevrons.size(); i++) {
            // `move_symbol` no longer runs, so a chevron that was dark would stay dark.
            _chevrons[i]->set_tint({});
            // Flies forwards and up from its resting place: 1.6 cells ahead at full power, 0.64 at
            // power 0.4.
            const Vec3 goal = _place_of(i) + Vec3(0, 0.5f * power, -1.6f * power);
            tween(*_chevrons[i]).position(goal).delay(0.06).over(0.4).curve(QUAD_OUT);
        }
        // 22 sparks at full power, 11 at power 0.4.
        marks::throw_sparks(
            stage, effect_place() + UP * (0.2f * marks::CELL_PITCH), TREMPLIN_COLOR, int(18 * power) + 4);
    }

    std::array<MeshInstance*, 2> _chevrons{};
};

/// Freezes opponents.
class Ice : public DeviceProp {
public:
    Ice(int owner, int ring_index)
        : DeviceProp(owner, ring_index),
          _snowflake(add_part(symbol, "Snowflake", snowflake(), {0, 0.05f, 0})),
          _crystals(add_part(symbol, "Crystals", crystals(), {0, 0.04f, 0}))
    {
        add_part(symbol, "Frost", frost());
    }

private:
    void move_symbol(double time) override { _snowflake.set_rotation({0, float(0.5 * time), 0}); }
    void play(float power, Node& stage) override
    {
        // The crystals stay enlarged until the whole prop shrinks.
        tween(_crystals).scale(1 + 0.5f * power).over(0.1);
        // Asks for 28 shards at full power and 14 at power 0.4, before `particle_count` adjusts
        // the number.
        throw_shards(stage, effect_place() + UP * (0.15f * marks::CELL_PITCH), int(22 * power) + 6);
        if (power >= 1)
            marks::send_wave(stage, effect_place(), {ICE_COLOR, 0.4, 3.2f});
    }

    MeshInstance& _snowflake;
    MeshInstance& _crystals;
};

/// One end of a pair of portals.
class Portal : public DeviceProp {
public:
    Portal(int owner, int ring_index)
        : DeviceProp(owner, ring_index),
          _swirl(add_part(symbol, "Swirl", portal_swirl(), {0, 0.05f, 0})),
          _ring(add_part(symbol, "Ring", marks::flat_ring(0.24f, 0.3f), {0, 0.06f, 0}, PORTAL_COLOR))
    {
        add_part(symbol, "Well", portal_well());
    }

private:
    void move_symbol(double time) override
    {
        _swirl.set_rotation({0, float(-2.2 * time), 0});
        const float breath = 1 + 0.06f * float(std::sin(4 * time));
        _ring.set_scale({breath, 1, breath});
    }
    // Ignores the power, so a blocked portal plays the same movement.
    void play(float, Node& stage) override
    {
        // Two full turns, in the same sense as the idle swirl.
        tween(symbol).heading(symbol.rotation().y - 2 * glm::two_pi<float>()).over(0.45).curve(QUAD_IN);
        tween(symbol).scale({1.35f, 1, 1.35f}).over(0.15);
    }

    MeshInstance& _swirl;
    MeshInstance& _ring;
};

}

std::unique_ptr<DeviceProp> DeviceProp::make(ItemId kind, int owner, int ring_index)
{
    switch (kind) {
    case ItemId::RESSORT:
        return std::make_unique<Spring>(owner, ring_index);
    case ItemId::TREMPLIN:
        return std::make_unique<Springboard>(owner, ring_index);
    case ItemId::GLACE:
        return std::make_unique<Ice>(owner, ring_index);
    // Every other kind becomes a portal, so a new kind of device needs its own case here.
    default:
        return std::make_unique<Portal>(owner, ring_index);
    }
}

/// The direction of the ring; at its corners, halfway between both directions.
static float _heading_at(int ring_index)
{
    // Both steps are normalized before they are added, so each counts equally whatever its length.
    // For cell 0 the previous place is requested with index -1, which `place_on_ring` has to
    // accept.
    const Vec3 place = marks::place_on_ring(ring_index);
    const Vec3 from = place - marks::place_on_ring(ring_index - 1);
    const Vec3 on = marks::place_on_ring(ring_index + 1) - place;
    return PawnFigure::heading_from_direction(glm::normalize(from) + glm::normalize(on));
}

// `symbol` exists before a subclass constructor runs, so subclasses can add their parts to it
// while they initialize their members.
DeviceProp::DeviceProp(int owner, int ring_index)
    : ring_index(ring_index),
      symbol(add<Node3D>()),
      _owner(owner),
      _pad(add_part(*this, "Pad", device_pad(owner, {})))
{
    symbol.set_name("Symbol");
    set_position(marks::place_on_ring(ring_index) + UP * marks::HEIGHT_OFFSET);
    set_rotation({0, _heading_at(ring_index), 0});
    // From here on, children are measured in cells.
    set_scale(marks::CELL_PITCH);
}

void DeviceProp::set_gauge(Gauge gauge)
{
    // The gauge is part of the pad's mesh, so a new value needs another mesh.
    _pad.set_mesh(device_pad(_owner, gauge));
}

void DeviceProp::drop_in()
{
    if (Motion::reduced())
        return;
    // Moves the symbol's position and the pad's scale, neither of which `move` writes, so the
    // device can idle and react to pawns while it lands.
    symbol.set_position({0, 0.8f, 0});
    tween(symbol).height(0).over(0.34).curve(BOUNCE_OUT);
    _pad.set_scale({0.2f, 1, 0.2f});
    tween(_pad).scale(1).over(0.4).curve(BACK_OUT);
}

void DeviceProp::move(double time, double seconds, bool is_occupied)
{
    // The scale set below would otherwise overwrite the running tweens in each frame.
    if (_is_playing)
        return;
    // Covers a part of the remaining distance per frame, so the symbol sinks and rises smoothly
    // instead of jumping.
    _squash += ((is_occupied ? SQUASHED : 1) - _squash) * approach(SQUASH_RATE, seconds);
    symbol.set_scale({1, _squash, 1});
    // The offset by cell and owner keeps neighbouring devices from moving in step.
    move_symbol(time + 1.7 * ring_index + _owner);
}

void DeviceProp::trigger(float power, Node& stage)
{
    _is_playing = true;
    // A pawn has usually flattened the symbol by now; the effect starts from full height.
    symbol.set_scale(1);
    play(power, stage);
}

void DeviceProp::vanish(double seconds)
{
    _is_playing = true;
    // Relative to the current scale, which already holds the cell pitch. A small flat remnant is
    // left until the figure is freed.
    tween(*this).scale(scale() * Vec3(0.2f, 0.02f, 0.2f)).over(seconds).curve(BACK_IN);
}
