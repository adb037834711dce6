/*
 * Draws a timed particle effect as four layers of copied flat meshes. set_up chooses the colours
 * and random values once, so that a pose follows from the time, the stored particles and the
 * direction of view, and moments can be drawn in any order. pose empties the shared copy lists,
 * lets the _add methods fill them and hands them to the layers. Stars spiral up, circle as a crown
 * and burst one after the other; sparks, rays and paper take their start from the burst times.
 */
#include "game/belongings/emotes/victory_confetti.h"
#include "engine/base/random.h"
#include "engine/world/camera.h"
#include "engine/world/meshes/mesh_builder.h"
#include "engine/world/world_view.h"
#include "game/ludo/rules/player_palette.h"
#include <glm/gtc/constants.hpp>

static constexpr float TURN = glm::two_pi<float>();
static constexpr double LENGTH = 2.2;
static constexpr int STAR_COUNT = 5, TRAIL_COUNT = 3, SPARKS_PER_STAR = 4, CONFETTI_COUNT = 16, WAVE_COUNT = 10;
// Times in seconds
static constexpr float RISE_START = 0.04f, RISE_STAGGER = 0.05f, RISE_SECONDS = 0.9f; // one star after the other
// The last star has risen at 0.04 + 4 * 0.05 + 0.9 = 1.14 s, before the first one bursts, so the
// whole crown is seen for a moment.
static constexpr float BURST_AT = 1.4f, BURST_APART = 0.025f;
// The last paper ends at 1.4 + 0.06 + 0.72 = 2.18 s, the last spark at 1.5 + 0.04 + 0.6 = 2.14 s
// and the rays at 2.15 s. Keep these sums below LENGTH, or particles are still visible at the end.
static constexpr float WAVE_LIFE = 0.55f, SPARK_LIFE = 0.6f, CONFETTI_LIFE = 0.72f, RAYS_LIFE = 0.75f;
// Relative to the pawn's height
static constexpr float CROWN_Y = 0.95f, CROWN_RADIUS = 0.25f;
static constexpr float RAYS_Y = 0.8f, RAYS_BEHIND = 0.25f;
static constexpr float SPIN = 1.6f; // of the crown, in radians a second
static constexpr Color GOLD{1, 0.74f, 0.12f}, PEARL{1, 0.97f, 0.86f}, WHITE{}, OUTLINE{0.16f, 0.11f, 0.08f};

// Easing functions from 0 to 1
static float _clamped(float x)
{
    return std::clamp(x, 0.f, 1.f);
}
static float _ease_out(float x)
{
    return 1 - std::pow(1 - x, 3.f);
}
static float _ease_in(float x)
{
    return x * x * x;
}
static float _back_out(float x)
{
    // Overshoots to about 1.1 near x = 0.58 and settles at 1, which makes shapes pop up. It holds
    // for x from 0 to 1 only, so callers clamp first.
    return 1 + 2.70158f * std::pow(x - 1, 3.f) + 1.70158f * (x - 1) * (x - 1);
}

// Shapes --------------------------------------------------------------------------------------------------------------

static void _add_fan(MeshBuilder& b, int tips, Vec2 radii, float depth, Color middle, Color outer, Color inner)
{
    // The rim has 2 * tips vertices, alternately at radii.x and radii.y, beginning with a tip that
    // points up. The triangles count on consecutive indices after the centre; the modulo joins the
    // last rim vertex to the first.
    b.color(middle);
    const auto center = b.vertex({0, 0, depth}, {0, 0, 1});
    for (int k = 0; k < 2 * tips; k++) {
        const float angle = TURN / 4 + TURN * float(k) / float(2 * tips);
        const float radius = k % 2 ? radii.y : radii.x;
        b.color(k % 2 ? inner : outer);
        b.vertex({std::cos(angle) * radius, std::sin(angle) * radius, depth}, {0, 0, 1});
    }
    for (int k = 0; k < 2 * tips; k++)
        b.triangle(center, center + 1 + std::uint32_t(k), center + 1 + std::uint32_t((k + 1) % (2 * tips)));
}

static std::shared_ptr<Mesh> _star(int tips, float notch, float outline)
{
    return mesh([=](MeshBuilder& b) {
        // The dark fan is larger and lies 0.06 behind, so that just its rim shows: with outline
        // 1.3 its tips reach 0.65 instead of 0.5.
        _add_fan(b, tips, Vec2(0.5f, notch) * outline, -0.06f, OUTLINE, OUTLINE, OUTLINE);
        _add_fan(b, tips, {0.5f, notch}, 0, WHITE, {0.86f, 0.74f, 0.62f}, {1, 0.96f, 0.9f});
    });
}

static void _add_ray(MeshBuilder& b, float angle, float half_width, float tip, float lean, Color base, Color end)
{
    // The depth grows with the radius. A negative lean thus keeps an outline behind its ray along
    // the whole length.
    const auto corner = [&](float at, float radius, Color color) {
        b.color(color);
        return b.vertex({std::cos(at) * radius, std::sin(at) * radius, lean * radius}, {0, 0, 1});
    };
    const auto right = corner(angle - half_width, 0.5f, base), top = corner(angle, tip, end);
    b.triangle(right, top, corner(angle + half_width, 0.5f, base));
}

static std::shared_ptr<Mesh> _sunburst()
{
    return mesh([](MeshBuilder& b) {
        // Rays are 0.524 rad apart and their outlines 0.48 rad wide, which leaves a small gap
        // between neighbours.
        for (int k = 0; k < 12; k++) {
            const float angle = TURN * float(k) / 12, length = k % 2 ? 0.75f : 0.95f;
            _add_ray(b, angle, 0.24f, length + 0.06f, -0.05f, OUTLINE, OUTLINE);
            _add_ray(b, angle, 0.2f, length, 0, WHITE, {0.9f, 0.82f, 0.72f});
        }
    });
}

VictoryConfetti::VictoryConfetti() : EmoteEffect({.length = LENGTH, .still_at = 1.25})
{
    // The paper tumbles and shows its back as well, so both faces are drawn.
    const auto paint = std::make_shared<Material>(Look{.shading = Shading::UNSHADED, .faces = Faces::BOTH});
    const auto paper = mesh([](MeshBuilder& b) { b.at(Vec3(0), {TURN / 4, 0, 0}).sheet({1, 0.5f}); });
    // The order must match the enum Layer, since pose gives _copies[i] to _layers[i].
    const std::shared_ptr<Mesh> shapes[] = {_sunburst(), _star(5, 0.21f, 1.3f), _star(4, 0.15f, 1.45f), paper};
    for (std::size_t i = 0; i < _layers.size(); i++)
        _layers[i] = &add<MeshLayer>(shapes[i], paint);
}

// Colors and particles, chosen once per emote -------------------------------------------------------------------------

static float _hue(Color color)
{
    // The hue is a fraction of the colour circle, and greys count as 0. GOLD has a range of 0.88,
    // so its sixth is 0.62 / 0.88 = 0.705 and its hue about 0.117.
    const float most = std::max({color.r, color.g, color.b}), range = most - std::min({color.r, color.g, color.b});
    if (range <= 0)
        return 0;
    const float sixth = most == color.r ? (color.g - color.b) / range
        : most == color.g               ? 2 + (color.b - color.r) / range
                                        : 4 + (color.r - color.g) / range;
    // Reds that lean towards blue have a negative sixth. Subtracting the floor wraps it: -0.5 / 6
    // becomes 0.917.
    return sixth / 6 - std::floor(sixth / 6);
}

/// Returns pearl for a yellow pawn, around which gold would hardly be visible.
static Color _tint_for(Color camp)
{
    // Hues lie on a circle, so a gap of 0.95 counts as 0.05 below. Weakly saturated colours keep
    // gold whatever their hue, and the test for most > 0 avoids a division by zero for black.
    const float gap = std::abs(_hue(camp) - _hue(GOLD));
    const float most = std::max({camp.r, camp.g, camp.b}), least = std::min({camp.r, camp.g, camp.b});
    return std::min(gap, 1 - gap) < 0.08f && most > 0 && (most - least) / most > 0.5f ? PEARL : GOLD;
}

void VictoryConfetti::set_up(const Context& context)
{
    constexpr std::uint64_t SAME_EACH_TIME = 20261114;
    const Color camp = PlayerPalette::shared().main(context.player_id);
    _light = PlayerPalette::shared().light(context.player_id);
    _tint = _tint_for(camp);
    // Without a pawn, or with one that has hardly any height, the default stays, as a height near
    // 0 would shrink the whole effect to nothing.
    if (const float top = context.pawn ? context.pawn->bounds().to.y : 0; top > 0.02f)
        _height = top;

    // The seed is fixed, so each play scatters the particles alike. Adding or reordering calls of
    // any() changes all values drawn after them.
    Random random(SAME_EACH_TIME);
    const auto any = [&](float from, float to) { return float(random.between(double(from), double(to))); };
    const Color of_sparks[] = {_tint, WHITE, _light, _tint};
    const Color of_confetti[] = {camp, _tint, _light, camp, WHITE, _tint};
    // Spark i belongs to star i % 5. As 4 and 5 share no divisor, each star gets all four entries:
    // sparks 0, 5, 10 and 15 take the colours 0, 1, 2 and 3.
    for (int i = 0; i < STAR_COUNT * SPARKS_PER_STAR; i++)
        _sparks.push_back(
            {any(-0.8f, 0.8f), any(0.08f, 0.2f), any(0.15f, 0.55f), any(0.055f, 0.08f), of_sparks[i % 4]});
    for (int i = 0; i < CONFETTI_COUNT; i++) {
        // Papers are 0.393 rad apart and shifted by at most 0.15 rad, so neighbours never change
        // places and no side stays empty.
        Paper paper{TURN * float(i) / CONFETTI_COUNT + any(-0.15f, 0.15f), any(0.2f, 0.32f), any(0.2f, 0.6f),
            any(0, TURN), any(7, 12), {any(-1, 1), any(-1, 1), any(-1, 1)}, of_confetti[i % 6]};
        // The small shift keeps normalize from dividing by zero if all three random numbers are 0.
        paper.axis = glm::normalize(paper.axis + Vec3(0, 0.001f, 0));
        _confetti.push_back(paper);
    }
}

// The pose at a given time --------------------------------------------------------------------------------------------

static float _start_time(int star)
{
    return RISE_START + RISE_STAGGER * float(star);
}
static float _burst_time(int star)
{
    return BURST_AT + BURST_APART * float(star);
}
static float _rise(int star, float time)
{
    // Star 2 starts at 0.14 s. Halfway through its rise, at 0.59 s, the result is already 1 - 0.5³
    // = 0.875; it stays 0 before the start and 1 after the end.
    return _ease_out(_clamped((time - _start_time(star)) / RISE_SECONDS));
}
static float _angle(int star, float time)
{
    // Rising adds exactly one full turn, so the stars are evenly spaced again, 72 degrees apart,
    // once all are up.
    return TURN * float(star) / STAR_COUNT + TURN * _rise(star, time) + SPIN * time;
}

static Vec3 _around(float angle, float radius, float height)
{
    return {std::cos(angle) * radius, height, std::sin(angle) * radius};
}

Vec3 VictoryConfetti::_star_at(int star, float time) const
{
    const float rise = _rise(star, time);
    // The bobbing fades in with the rise, so that a star doesn't sway at its start.
    const float bob = rise * rise * 0.012f * std::sin(6 * time + 1.3f * float(star));
    return _around(_angle(star, time), std::lerp(0.36f, CROWN_RADIUS, rise), std::lerp(0.3f, CROWN_Y, rise) + bob)
        * _height;
}

Mat4 VictoryConfetti::_facing(Vec3 place, float size, float roll) const
{
    // The roll is applied first, in the plane of the shape, and then the turn to the viewer.
    // `size` is relative to the pawn, but `place` must already be multiplied by _height.
    const glm::mat3 turned = _to_viewer * glm::mat3_cast(glm::angleAxis(roll, Vec3(0, 0, 1)));
    const float scale = size * _height;
    return {Vec4(turned[0] * scale, 0), Vec4(turned[1] * scale, 0), Vec4(turned[2] * scale, 0), Vec4(place, 1)};
}

/// Returns the rotation of the node in the world, without its scale.
static glm::mat3 _turn_of(const Node3D& node)
{
    // Dividing each axis by its length removes the scale. pose needs a pure rotation, since only
    // then is the transpose the inverse.
    const Mat4 place = node.global_transform();
    return {glm::normalize(Vec3(place[0])), glm::normalize(Vec3(place[1])), glm::normalize(Vec3(place[2]))};
}

void VictoryConfetti::pose(double moment)
{
    const float time = float(moment);
    // The node's own rotation is cancelled here, as the layers are drawn inside the node and would
    // be turned twice. Without a camera, the last known rotation is kept.
    if (const Camera* eye = WorldView::camera_on(*this))
        _to_viewer = glm::transpose(_turn_of(*this)) * _turn_of(*eye);
    for (auto& copies : _copies)
        copies.clear();
    _add_rays(time);
    for (int star = 0; star < STAR_COUNT; star++) {
        _add_star(star, time);
        _add_trail(star, time);
    }
    _add_sparks(time);
    _add_waves(time);
    _add_confetti(time);
    // Layers with an empty list are updated too, so that nothing remains from the previous moment.
    for (std::size_t i = 0; i < _layers.size(); i++)
        _layers[i]->set_copies(_copies[i]);
}

void VictoryConfetti::_add_star(int star, float time)
{
    // A star pops up within 0.2 s and pulses by 10% once it has risen. After its burst it swells
    // to 1.4 times its size in 0.07 s and is gone 0.13 s later: star 0 peaks at 1.47 s and
    // vanishes at 1.6 s.
    const float since_burst = time - _burst_time(star);
    float size = time < _start_time(star) ? 0 : 0.12f * _back_out(_clamped((time - _start_time(star)) / 0.2f));
    if (since_burst >= 0)
        size *= std::lerp(1.f, 1.4f, _clamped(since_burst / 0.07f))
            * (1 - _ease_in(_clamped((since_burst - 0.07f) / 0.13f)));
    else if (_rise(star, time) >= 1)
        size *= 1 + 0.1f * std::sin(15 * time + 1.7f * float(star));
    if (size > 0.002f)
        _copies[STARS].push_back(
            {_facing(_star_at(star, time), size, 0.35f * std::sin(4 * time + float(star))), _tint});
}

void VictoryConfetti::_add_trail(int star, float time)
{
    for (int k = 1; k <= TRAIL_COUNT; k++) {
        // Past places are computed again from an earlier time instead of being stored, so the
        // trail is right even if pose jumps to another moment.
        const float then = time - 0.06f * float(k);
        // The last factor ties the trail to the motion: it is 1 until the rise reaches about 0.55
        // and falls to 0 when the star has arrived.
        const float size = 0.07f * (1 - 0.22f * float(k)) * _clamped(2.2f * (1 - _rise(star, then)));
        if (then >= _start_time(star) && time < _burst_time(star) && size > 0.004f)
            _copies[SPARKLES].push_back({_facing(_star_at(star, then), size, 5 * time + float(k)),
                _tint.mixed(_light, float(k) / TRAIL_COUNT)});
    }
}

void VictoryConfetti::_add_sparks(float time)
{
    for (std::size_t i = 0; i < _sparks.size(); i++) {
        const int star = int(i) % STAR_COUNT;
        const Spark& spark = _sparks[i];
        const float since = time - _burst_time(star) - 0.04f, life = since / SPARK_LIFE;
        if (since <= 0 || life >= 1)
            continue;
        // Place and direction are those at the moment of the burst, otherwise the sparks would go
        // on circling with the crown. With upward = 0.5, a spark is highest after 0.5 / 3.2 = 0.16
        // s and then falls.
        const Vec3 flown = _around(_angle(star, _burst_time(star)) + spark.offset, spark.outward * since,
            spark.upward * since - 1.6f * since * since);
        const float size = spark.size * _back_out(_clamped(since / 0.1f)) * (1 - _ease_in(life));
        _copies[SPARKLES].push_back(
            {_facing(_star_at(star, _burst_time(star)) + flown * _height, size, 6 * since + float(star)), spark.color});
    }
}

/// Adds sparkles around the pawn's foot, at the beginning.
void VictoryConfetti::_add_waves(float time)
{
    const float life = time / WAVE_LIFE;
    // The limits on life are part of the loop's condition, so no sparkle is added at time 0 or
    // after WAVE_LIFE.
    for (int k = 0; k < WAVE_COUNT && life > 0 && life < 1; k++) {
        const float radius = std::lerp(0.28f, 0.62f, _ease_out(life));
        const Vec3 place = _around(TURN * float(k) / WAVE_COUNT + 0.3f, radius, 0.04f) * _height;
        const float size = 0.075f * _back_out(_clamped(life / 0.25f)) * (1 - _ease_in(life));
        _copies[SPARKLES].push_back({_facing(place, size, 4 * life + float(k)), k % 2 ? _tint : _light});
    }
}

void VictoryConfetti::_add_rays(float time)
{
    const float since = time - BURST_AT;
    if (since <= 0 || since >= RAYS_LIFE)
        return;
    // The rays reach full size after 0.22 s, begin to shrink at 0.45 s and are at 0 after 0.75 s,
    // which is RAYS_LIFE. Change these numbers together.
    const float size = 0.36f * _back_out(_clamped(since / 0.22f)) * (1 - _ease_in(_clamped((since - 0.45f) / 0.3f)));
    // A camera looks along its −z, so column 2 points to the viewer. Subtracting it keeps the rays
    // behind the crown from any side.
    const Vec3 behind = UP * (RAYS_Y * _height) - _to_viewer[2] * (RAYS_BEHIND * _height);
    if (size > 0.001f)
        _copies[RAYS].push_back({_facing(behind, size, -1.2f * since), _tint});
}

void VictoryConfetti::_add_confetti(float time)
{
    for (int i = 0; i < int(_confetti.size()); i++) {
        const Paper& paper = _confetti[std::size_t(i)];
        const float since = time - BURST_AT - 0.02f * float(i % 4);
        if (since <= 0 || since >= CONFETTI_LIFE)
            continue;
        // The speed begins at `upward` and approaches a fall of 0.8 pawn heights per second. With
        // upward = 0.6, a paper ends at a height of about 0.74 after 0.72 s.
        const float height =
            0.9f + (paper.upward + 0.8f) / 3 * (1 - std::exp(-3 * since)) - 0.8f * since; // slowed by the air
        const float flutter = 0.025f * std::sin(9 * since + paper.phase);
        const Vec3 place =
            (_around(paper.angle, (paper.radius + 0.1f * since), height) + Vec3(flutter, 0, 0)) * _height;
        // Shrinking ends at 0.52 + 0.2 = 0.72 s, which is CONFETTI_LIFE, so no paper disappears
        // suddenly.
        const float size =
            0.085f * _clamped(since / 0.08f) * (1 - _ease_in(_clamped((since - 0.52f) / 0.2f))) * _height;
        // Paper spins around its own axis instead of facing the viewer, so the matrix is built
        // here and not by _facing.
        const glm::mat3 turn = glm::mat3_cast(glm::angleAxis(paper.phase + since * paper.speed, paper.axis));
        _copies[CONFETTI].push_back(
            {{Vec4(turn[0] * size, 0), Vec4(turn[1] * size, 0), Vec4(turn[2] * size, 0), Vec4(place, 1)}, paper.color});
    }
}
