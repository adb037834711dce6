/*
 * Rebuilds flat markers on the protected ring cells whenever a game starts. The rules are first
 * turned into two lists of ring indices, then each index gets one child mesh, placed through the
 * board layout. Nothing is carried over between calls: refresh() drops the old markers before it
 * adds new ones.
 */
#include "game/table/board/table/board_safe_markers.h"
#include "engine/base/polygon.h"
#include "engine/scene/tree.h"
#include "engine/world/mesh_instance.h"
#include "engine/world/meshes/mesh_builder.h"
#include "game/interface/widgets/kit/seat_sign.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/board/table/ludo_board_layout.h"

using Layout = LudoBoardLayout;

static const Color STAR_COLOR{1.0f, 0.8f, 0.25f};
static const Color STAR_EDGE = Color::hex("#A8641A");
// The four sizes are radii in cell widths. The outermost, 0.44, stays below half a cell, so a ring
// ends within its own cell.
static constexpr float STAR_OUTER_CELLS = 0.34f;
static constexpr float STAR_INNER_CELLS = 0.15f;
static constexpr float RING_INNER_CELLS = 0.36f;
static constexpr float RING_OUTER_CELLS = 0.44f;
static constexpr float HEIGHT_OFFSET = 0.012f;

BoardSafeMarkers::BoardSafeMarkers()
{
    set_name("BoardSafeMarkers");
}

void BoardSafeMarkers::ready()
{
    // The rules are read when the signal fires, not when it is connected, so TurnManager must
    // already hold the new match's rules by then.
    service<GameEvents>().game_started.connect(this, [this] { refresh(service<TurnManager>().rules()); });
}

// A rule that is off leaves its list empty. The lists are independent: an index found in both
// would get both markers.
BoardSafeMarkers::Marked BoardSafeMarkers::marked_ring_indices(const MatchRules& rules)
{
    Marked marked;
    if (rules.safe_squares_enabled)
        for (const int index : BoardConfig::get_safe_ring_indices())
            marked.safe.push_back(index);
    if (rules.start_squares_protected)
        for (const int index : BoardConfig::get_player_offsets())
            marked.start.push_back(index);
    return marked;
}

static std::shared_ptr<Material> _paint()
{
    // Unshaded, so that the markers keep their colours whatever the light.
    return std::make_shared<Material>(Look{.shading = Shading::UNSHADED, .faces = Faces::BOTH});
}

void BoardSafeMarkers::refresh(const MatchRules& rules)
{
    free_children();
    const Marked marked = marked_ring_indices(rules);
    const auto star = mesh("safe star", [](MeshBuilder& b) {
        // The outline comes with an outer radius of 1 and is scaled to 0.34 * 0.2 = 0.068 units.
        auto outline = star_outline(5, STAR_INNER_CELLS / STAR_OUTER_CELLS);
        for (Vec2& point : outline)
            point *= STAR_OUTER_CELLS * Layout::CELL_PITCH;
        b.surface("star", _paint()).color(STAR_EDGE).polygon(grown(outline, 0.007f));
        // The gold lies 0.002 above the larger, darker star, so that the two do not compete for
        // the same depth and an edge remains visible.
        b.color(STAR_COLOR).at({0, 0.002f, 0}).polygon(outline);
    });
    for (const int index : marked.safe)
        _add(fmt::format("SafeStar{}", index), index, star);
    for (const int index : marked.start) {
        // Each seat's start opens a run of SEGMENT cells, so index 2 * SEGMENT belongs to seat 2.
        const int seat = index / BoardConfig::SEGMENT;
        _add(fmt::format("StartGuard{}", index), index,
            mesh(fmt::format("start guard {}", seat), [seat](MeshBuilder& b) {
                b.surface("ring", _paint())
                    .color(PlayerPalette::shared().light(seat))
                    .ring(RING_INNER_CELLS * Layout::CELL_PITCH, RING_OUTER_CELLS * Layout::CELL_PITCH);
            }));
    }
}

void BoardSafeMarkers::_add(std::string name, int ring_index, std::shared_ptr<Mesh> mesh)
{
    auto& marker = add<MeshInstance>(std::move(mesh));
    marker.set_name(std::move(name));
    // Cell centres are at height 0, level with the cells' tops; the offset lifts the marker clear
    // of them.
    marker.set_position(Layout::center_of(Layout::ring_cell(ring_index)) + UP * HEIGHT_OFFSET);
    marker.set_casts_shadow(false);
}
