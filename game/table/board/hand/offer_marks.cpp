/*
 * Hangs its marks on the pawn's `ground` node, so that they belong to the figure. A halo is found
 * again by its name, and its presence also records that a pawn is being offered; the one ring is
 * held by `_ring`. Pulse and ring motion are kept as tweens, so that stopping can kill them at any
 * moment. Where `Motion::loops` is false, the marks appear without repeating movement.
 */
#include "game/table/board/hand/offer_marks.h"
#include "engine/world/meshes/mesh_builder.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/table/board/pawns/pawn_controller.h"
#include "game/table/board/table/board_meshes.h"

static constexpr float PULSE_SCALE_FACTOR = 1.12f;
static constexpr double PULSE_HALF_DURATION = 0.5;
static constexpr float ACTIVE_RING_INNER_RADIUS = 0.135f;
static constexpr float ACTIVE_RING_OUTER_RADIUS = 0.175f;
static constexpr float ACTIVE_RING_HEIGHT_OFFSET = 0.015f;
static constexpr float ACTIVE_RING_BREATH_SCALE = 1.06f;
static constexpr double ACTIVE_RING_BREATH_HALF_DURATION = 0.7;
/// After this many pulses the animation stops, so that the device can idle. Halo and ring stay.
static constexpr int PULSES = 8;

static std::shared_ptr<Material> _glow()
{
    return std::make_shared<Material>(
        Look{.shading = Shading::UNSHADED, .transparency = Transparency::BLEND, .priority = 1});
}

/// Shows from afar which pawns can move.
static std::shared_ptr<Mesh> _halo()
{
    return mesh("pawn halo", [](MeshBuilder& b) {
        b.surface("halo", _glow());
        const Color gold = Color::hex("#FFB01A");
        add_glow(b, 0.074f, 0.104f, Color::hex("#FFE27A"), gold, 28);
        // Starts where the first glow ends and fades to nothing, which gives the halo a soft edge.
        add_glow(b, 0.104f, 0.19f, gold.with_alpha(0.95f), gold.with_alpha(0), 28);
    });
}

static std::shared_ptr<Mesh> _active_ring()
{
    return mesh("active pawn ring", [](MeshBuilder& b) {
        constexpr float EDGE = 0.012f;
        b.surface("ring", _glow());
        add_glow(b, 0, ACTIVE_RING_INNER_RADIUS, Color::hex("#FFF4C8"), Color::hex("#FFC02E"), 28);
        b.color({0, 0, 0});
        // The black band runs from 0.147 to 0.163, between two golden edges.
        b.ring(ACTIVE_RING_INNER_RADIUS + EDGE, ACTIVE_RING_OUTER_RADIUS - EDGE);
        b.color(Color::hex("#FFC02E"));
        b.ring(ACTIVE_RING_INNER_RADIUS, ACTIVE_RING_INNER_RADIUS + EDGE);
        b.ring(ACTIVE_RING_OUTER_RADIUS - EDGE, ACTIVE_RING_OUTER_RADIUS);
    });
}

void OfferMarks::start_pulse(int pawn_id)
{
    PawnFigure* figure = _pawns.get_pawn_body(pawn_id);
    // An existing halo means that the pulse has been started; a second one would be left behind by
    // `stop_pulse`.
    if (!figure || figure->ground.at("OfferHalo"))
        return;
    auto& halo = figure->ground.add<MeshInstance>(_halo());
    halo.set_name("OfferHalo");
    halo.set_position({0, 0.012f, 0});
    halo.set_scale(std::max(figure->size(), 0.8f));
    halo.set_casts_shadow(false);
    figure->emerging.finish_now();
    if (!Motion::loops())
        return;
    // Read after `emerging` has finished, so the pulse swells from the size that the pawn has then
    // and returns to it. Eight pulses of twice 0.5 seconds last 8 seconds.
    const float base = figure->size();
    auto pulse = tween(*figure->mesh_node);
    pulse.scale(base * PULSE_SCALE_FACTOR).over(PULSE_HALF_DURATION).curve(SINE_IN_OUT).then();
    figure->pulsing = pulse.scale(base).over(PULSE_HALF_DURATION).curve(SINE_IN_OUT).loops(PULSES);
}

void OfferMarks::stop_pulse(int pawn_id)
{
    PawnFigure* figure = _pawns.get_pawn_body(pawn_id);
    Node* halo = figure ? figure->ground.at("OfferHalo") : nullptr;
    if (!halo)
        return;
    halo->queue_free();
    figure->pulsing.kill();
    // The pulse may be killed while the pawn is enlarged, so its size is set back.
    figure->set_size(_pawns.get_rest_scale(pawn_id));
}

void OfferMarks::set_dimmed(int pawn_id, bool is_dimmed)
{
    PawnFigure* figure = _pawns.get_pawn_body(pawn_id);
    if (auto* halo = figure ? figure->ground.at<MeshInstance>("OfferHalo") : nullptr)
        halo->set_opacity(is_dimmed ? 0.7f : 1);
}

void OfferMarks::show_ring(int pawn_id)
{
    // The former ring goes without fading, and its tween first, as only one ring is shown at a
    // time.
    _ring_motion.kill();
    if (_ring)
        _ring->queue_free();
    PawnFigure* figure = _pawns.get_pawn_body(pawn_id);
    if (!figure)
        return;
    auto& ring = figure->ground.add<MeshInstance>(_active_ring());
    _ring = ring;
    ring.set_name("ActivePawnRing");
    ring.set_position({0, ACTIVE_RING_HEIGHT_OFFSET, 0});
    ring.set_casts_shadow(false);
    ring.set_scale(1.5f);
    ring.set_opacity(0);
    auto appearing = tween(ring);
    appearing.scale(1).over(0.22).curve(BACK_OUT);
    appearing.value(0, 1, [&ring](double opacity) { ring.set_opacity(float(opacity)); }).over(0.18).curve(SINE_OUT);
    _ring_motion = appearing.call([this, &ring] {
        if (!Motion::loops())
            return;
        // Runs after the ring has appeared and replaces the finished tween in `_ring_motion`, so
        // that `hide_ring` can stop the breathing too.
        auto breath = tween(ring);
        breath.scale(ACTIVE_RING_BREATH_SCALE).over(ACTIVE_RING_BREATH_HALF_DURATION).curve(SINE_IN_OUT).then();
        _ring_motion = breath.scale(1).over(ACTIVE_RING_BREATH_HALF_DURATION).curve(SINE_IN_OUT).loops(PULSES);
    });
}

void OfferMarks::hide_ring()
{
    _ring_motion.kill();
    // Forgets the ring before it fades, so a new `show_ring` does not cut this fade short.
    MeshInstance* ring = std::exchange(_ring, {}).get();
    if (!ring)
        return;
    auto leaving = tween(*ring);
    leaving.scale(0.6f).value(ring->tint().a, 0, [ring](double opacity) { ring->set_opacity(float(opacity)); });
    leaving.over(0.12).curve(SINE_IN).call([ring] { ring->queue_free(); });
}
