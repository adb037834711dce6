/*
 * Draws one flat mark per landing, in the order of the list, so that an index means the same
 * landing here and in the caller. `show_markers` clears the former marks, then lets the new ones
 * grow in; `set_hover` recolours and resizes one of them. Each mark keeps its running tween, which
 * is killed before another takes over the same node. Cleared marks leave the list at once, while
 * their nodes may still be fading.
 */
#include "game/table/board/hand/move_destination_markers.h"
#include "engine/world/meshes/mesh_builder.h"
#include "game/table/board/hand/landing_aim.h"

static constexpr float CELL_PITCH = LudoBoardLayout::CELL_PITCH;
static constexpr float DOT_RADIUS_CELLS = 0.3f;
static constexpr float RING_INNER_RADIUS_CELLS = 0.42f;
static constexpr float RING_OUTER_RADIUS_CELLS = 0.62f;
static constexpr float HEIGHT_OFFSET = 0.012f;
static constexpr Color IDLE_COLOR{0.05f, 0.06f, 0.1f, 0.62f};
static constexpr Color CAPTURE_COLOR{0.86f, 0.12f, 0.12f, 0.95f};
static constexpr Color HOVER_COLOR{1, 0.7f, 0.1f, 0.95f};
static constexpr float DOT_HOVER_SCALE = 1.85f;
static constexpr float RING_HOVER_SCALE = 1.2f;
static constexpr double APPEAR_DURATION = 0.2;
static constexpr double APPEAR_STAGGER = 0.03;
static constexpr double HOVER_DURATION = 0.09;
static constexpr double DISAPPEAR_DURATION = 0.12;

/// A golden rim makes the mark stand out from cells and pawns of any colour: everything golden can be touched.
static constexpr Color RIM_COLOR{1, 0.74f, 0.16f}, RIM_OUTLINE_COLOR{0.23f, 0.14f, 0.06f};
static constexpr float RIM_CELLS = 0.08f;
// The drawn rim must end exactly where `LandingTap` stops accepting taps on a ring, or the build
// fails.
static_assert(RING_OUTER_RADIUS_CELLS + RIM_CELLS == LandingTap::RING_RADIUS_CELLS);

static Look _paint(int priority)
{
    return {.shading = Shading::UNSHADED, .transparency = Transparency::BLEND, .priority = priority};
}

static std::shared_ptr<Mesh> _shape(bool is_ring)
{
    return mesh(is_ring ? "landing ring" : "landing dot", [is_ring](MeshBuilder& b) {
        b.surface("mark", std::make_shared<Material>(_paint(3)));
        if (is_ring)
            b.ring(RING_INNER_RADIUS_CELLS * CELL_PITCH, RING_OUTER_RADIUS_CELLS * CELL_PITCH);
        else
            b.disc(DOT_RADIUS_CELLS * CELL_PITCH);
    });
}

static std::shared_ptr<Mesh> _rim(bool is_ring)
{
    return mesh(is_ring ? "landing ring rim" : "landing dot rim", [is_ring](MeshBuilder& b) {
        auto paint = std::make_shared<Material>(_paint(2));
        Look behind_pawns = _paint(2);
        behind_pawns.is_seen_through_walls = true;
        behind_pawns.color.a = is_ring ? 0.4f : 0.8f; // most of a ring is visible anyway
        // The next pass draws the rim again, fainter, where something stands before it.
        paint->set_next_pass(std::make_shared<Material>(behind_pawns));

        const float inner = is_ring ? RING_OUTER_RADIUS_CELLS : DOT_RADIUS_CELLS;
        const float outer = inner + RIM_CELLS;
        b.surface("rim", paint).color(RIM_COLOR).ring(inner * CELL_PITCH, outer * CELL_PITCH);
        b.color(RIM_OUTLINE_COLOR).ring(outer * CELL_PITCH, (outer + 0.03f) * CELL_PITCH);
    });
}

// The rim must be the first child. Its opacity follows the mark's: at the idle 0.62 it is full, at
// 0.31 half, and stronger colours are capped at 1.
static void _paint(MeshInstance& node, Color color)
{
    node.set_tint(color);
    static_cast<MeshInstance&>(node.child(0)).set_opacity(std::min(color.a / IDLE_COLOR.a, 1.f));
}

void MoveDestinationMarkers::show_markers(const DragDestinations& landings, float dot_scale)
{
    clear_markers();
    for (const DragDestination& landing : landings) {
        // The count is 0 after clearing and grows with each mark, so it is also the index of the
        // new one.
        const int index = get_marker_count();
        auto& node = add<MeshInstance>(_shape(landing.is_occupied()));
        // A ring ignores `dot_scale`, so that its radius stays the one that taps are tested
        // against.
        Mark mark{node, landing.captures ? CAPTURE_COLOR : IDLE_COLOR, landing.is_occupied() ? 1 : dot_scale,
            landing.is_occupied() ? RING_HOVER_SCALE : DOT_HOVER_SCALE, {}};
        node.set_name(fmt::format("MoveTarget{}", index));
        node.set_casts_shadow(false);
        node.set_position(landing.world + UP * HEIGHT_OFFSET);
        node.set_scale(0.35f);
        node.add<MeshInstance>(_rim(landing.is_occupied())).set_casts_shadow(false);
        // Starts invisible, as later marks wait for their turn: the third one begins after 0.06
        // seconds.
        _paint(node, mark.color.with_alpha(0));
        auto growing = tween(node);
        growing.scale(mark.scale).delay(APPEAR_STAGGER * index).over(APPEAR_DURATION).curve(BACK_OUT);
        growing
            .value(0, mark.color.a, [&node](double opacity) { _paint(node, node.tint().with_alpha(float(opacity))); })
            .delay(APPEAR_STAGGER * index)
            .over(0.7 * APPEAR_DURATION)
            .curve(SINE_OUT);
        mark.motion = growing;
        _marks.push_back(mark);
    }
}

void MoveDestinationMarkers::clear_markers(bool immediate)
{
    _hovered = -1;
    // Emptying the list first makes the old marks unreachable by index, so a new set can be built
    // while they fade.
    for (Mark& mark : std::exchange(_marks, {})) {
        mark.motion.kill();
        MeshInstance* node = mark.node.get();
        if (!node)
            continue;
        if (immediate) {
            node->queue_free();
            continue;
        }
        // Fades from the present tint and scale, since the mark may have been hovered or still
        // growing.
        tween(*node)
            .scale(node->scale() * 0.6f)
            .value(
                node->tint().a, 0, [node](double opacity) { _paint(*node, node->tint().with_alpha(float(opacity))); })
            .over(DISAPPEAR_DURATION)
            .curve(SINE_IN)
            .call([node] { node->queue_free(); });
    }
}

void MoveDestinationMarkers::set_hover(int index)
{
    if (index < 0 || index >= get_marker_count())
        index = -1;
    // A drag sets the hover again in each frame; without this test the tween would keep
    // restarting.
    if (index == _hovered)
        return;
    if (_hovered >= 0) {
        Mark& former = _marks[std::size_t(_hovered)];
        _look(former, former.color, former.scale);
    }
    _hovered = index;
    if (index >= 0) {
        Mark& mark = _marks[std::size_t(index)];
        _look(mark, HOVER_COLOR, mark.hover_scale);
    }
}

void MoveDestinationMarkers::_look(Mark& mark, Color color, float scale)
{
    MeshInstance* node = mark.node.get();
    if (!node)
        return;
    // Hovering can interrupt the growth, so the colour is mixed from what is shown now, not from
    // the idle one.
    mark.motion.kill();
    const Color from = node->tint();
    mark.motion =
        tween(*node)
            .scale(scale)
            .value(0, 1, [node, from, color](double share) { _paint(*node, from.mixed(color, float(share))); })
            .over(HOVER_DURATION)
            .curve(SINE_OUT);
}

MeshInstance* MoveDestinationMarkers::get_marker_node(int index) const
{
    return index >= 0 && index < get_marker_count() ? _marks[std::size_t(index)].node.get() : nullptr;
}
