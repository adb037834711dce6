/*
 * Builds the hop of one pawn as a tween on its pivot node. The caller turns the distance from the
 * blow into an amplitude and a delay with amplitude_for() and delay_for(), then passes both to
 * build(). Height, duration and lean vary by jitter(), which is computed from the pawn's id
 * instead of being drawn at random. No state is kept between calls.
 */
#include "game/table/board/effects/pawn_shockwave.h"
#include <glm/gtc/constants.hpp>

// Share of the total duration that each step takes
static constexpr double KICK_RATIO = 0.08;
static constexpr double RISE_RATIO = 0.22;
static constexpr double HANG_RATIO = 0.11;
static constexpr double FALL_RATIO = 0.19;
static constexpr double LAND_RATIO = 0.09;
static constexpr double REBOUND_RATIO = 0.15;
// The seven shares add up to 1 (0.08 + 0.22 + 0.11 + 0.19 + 0.09 + 0.15 + 0.16), so the hop lasts
// exactly duration_for(). Change one and another has to make up for it.
static constexpr double SETTLE_RATIO = 0.16;

// Share of the full squash or stretch that each step shows
static constexpr float CROUCH_OF_SQUASH = 0.45f;
static constexpr float HANG_OF_STRETCH = 0.3f;
static constexpr float FALL_OF_STRETCH = 0.7f;
static constexpr float REBOUND_OF_STRETCH = 0.4f;
static constexpr float LAND_COUNTER_TILT = 0.35f;
static constexpr double LEAN_SPREAD_DEGREES = 25;
static constexpr double TILT_VARIATION = 0.35;
static constexpr double HEIGHT_VARIATION = 0.06;

namespace {

// Each varied property has its own salt, so that a pawn that jumps high does not also lean far as
// a rule. 0 is left to jitter()'s default.
enum Salt { DURATION = 1, TILT, SPREAD, HEIGHT, DIRECTION };

}

double PawnShockwave::amplitude_for(double distance, const BoardTuning& tuning)
{
    const double far = std::clamp(tuning.shockwave_far_amplitude, 0.0, 1.0);
    // The lower limit prevents a division by zero. With a falloff of 4 cells and a far amplitude
    // of 0.3, a pawn 2 cells away gets 0.65.
    const double falloff = std::max(tuning.shockwave_falloff_cells, 0.001);
    return std::lerp(1.0, far, std::clamp(distance / falloff, 0.0, 1.0));
}

double PawnShockwave::delay_for(double distance, const BoardTuning& tuning)
{
    return std::max(distance, 0.0) * std::max(tuning.shockwave_delay_per_cell, 0.0);
}

double PawnShockwave::duration_for(int pawn_id, const BoardTuning& tuning)
{
    // A duration of 0.8 with a variation of 0.25 gives 0.6 to 1 seconds.
    return std::max(tuning.shockwave_duration, 0.0)
        * (1 + jitter(pawn_id, DURATION) * std::clamp(tuning.shockwave_variation, 0.0, 0.5));
}

double PawnShockwave::height_for(int pawn_id, double amplitude, const BoardTuning& tuning)
{
    return std::max(tuning.shockwave_height, 0.0) * amplitude * (1 + jitter(pawn_id, HEIGHT) * HEIGHT_VARIATION);
}

double PawnShockwave::jitter(int pawn_id, int salt)
{
    // The large factor makes neighbouring ids land far apart; the fraction that is left, from 0 to
    // 1, is then stretched to -1 to 1.
    const double value = std::sin(pawn_id * 12.9898 + salt * 78.233) * 43758.5453;
    return (value - std::floor(value)) * 2 - 1;
}

/// Returns the rotation that tips the pawn's top away from the blow.
static Vec3 _lean(int pawn_id, double amplitude, Vec3 away, const BoardTuning& tuning)
{
    double turn = glm::radians(LEAN_SPREAD_DEGREES) * PawnShockwave::jitter(pawn_id, SPREAD);
    away.y = 0;
    // A pawn right at the blow has no direction to lean in, and normalizing a zero vector would
    // give NaN. It gets a direction of its own from the full circle.
    if (glm::dot(away, away) < 0.000001f) {
        away = Vec3(0, 0, -1);
        turn += glm::pi<double>() * PawnShockwave::jitter(pawn_id, DIRECTION);
    }
    const Vec3 direction = glm::angleAxis(float(turn), UP) * glm::normalize(away);
    const double angle = glm::radians(tuning.shockwave_tilt_degrees) * amplitude
        * (1 + PawnShockwave::jitter(pawn_id, TILT) * TILT_VARIATION);
    // The axis lies on the ground at right angles to the lean: direction (0, 0, -1) gives a
    // negative turn about x, which moves the top towards -z.
    return Vec3(direction.z, 0, -direction.x) * float(angle);
}

/// Fast off the ground, slow at the top.
static double _rise(double share)
{
    // Runs from 0 to 1; at half the time about two thirds of the height is reached.
    return 1 - std::pow(1 - std::pow(share, 1.35), 2.2);
}

Tween PawnShockwave::build(
    Node3D& pivot, int pawn_id, double amplitude, Vec3 away, double delay, const BoardTuning& tuning)
{
    const double length = duration_for(pawn_id, tuning);
    const float height = float(height_for(pawn_id, amplitude, tuning));
    const Vec3 lean = _lean(pawn_id, amplitude, away, tuning);
    // An amplitude of 0 leaves the shape unchanged, and 1 gives the full scale from the tuning.
    const Vec3 stretch = glm::mix(Vec3(1), tuning.shockwave_stretch_scale, float(amplitude));
    const Vec3 squash = glm::mix(Vec3(1), tuning.shockwave_squash_scale, float(amplitude));
    const auto of = [](float share, Vec3 scale) { return glm::mix(Vec3(1), scale, share); };

    auto hop = tween(pivot);
    reset(pivot);
    if (delay > 0)
        hop.pause(delay);
    hop.scale(of(CROUCH_OF_SQUASH, squash)).over(length * KICK_RATIO).curve(QUAD_OUT).then();
    // Height, scale and rotation run side by side up to the next `then`, which is why all three
    // have the same length.
    hop.height(height).over(length * RISE_RATIO).curve(_rise);
    hop.scale(stretch).over(length * RISE_RATIO).curve(QUAD_OUT);
    hop.rotation(lean).over(length * RISE_RATIO).curve(SINE_OUT).then();
    // Height and lean hold still while the stretch eases off.
    hop.scale(of(HANG_OF_STRETCH, stretch)).over(length * HANG_RATIO).curve(SINE_IN_OUT).then();
    hop.height(0).scale(of(FALL_OF_STRETCH, stretch)).over(length * FALL_RATIO).curve(QUAD_IN).then();
    // Tips the pawn back past upright on landing: a lean of 20 degrees becomes 7 degrees the other
    // way.
    hop.scale(squash).rotation(lean * -LAND_COUNTER_TILT).over(length * LAND_RATIO).curve(QUAD_OUT).then();
    hop.scale(of(REBOUND_OF_STRETCH, stretch)).rotation(Vec3(0)).over(length * REBOUND_RATIO).curve(SINE_IN_OUT).then();
    hop.scale(Vec3(1)).over(length * SETTLE_RATIO).curve(SINE_OUT);
    return hop.call([&pivot] { reset(pivot); });
}

void PawnShockwave::reset(Node3D& pivot)
{
    // The whole transform is overwritten, so the pivot must be a node whose rest pose is the
    // identity.
    pivot.set_transform(Mat4(1));
}
