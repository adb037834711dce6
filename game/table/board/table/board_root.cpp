/*
 * Builds the board's node tree in the constructor: the named groups, the table and board meshes,
 * then each seat's slots, anchors, yard and prison, and last the lights. Places are written for
 * the far left quarter, and Layout::turned() carries them to the seat's own, so changing one
 * number moves the same place for every seat.
 */
#include "game/table/board/table/board_root.h"
#include "engine/world/mesh_instance.h"
#include "game/table/board/sanctuary/sanctuary_view.h"
#include "game/table/board/table/board_meshes.h"
#include "game/table/board/table/prison.h"

using Layout = LudoBoardLayout;

/// The board is flat: only what stands on it casts shadows.
static MeshInstance& _show(Node& parent, std::string name, std::shared_ptr<Mesh> mesh)
{
    auto& shown = parent.add<MeshInstance>(std::move(mesh));
    shown.set_name(std::move(name));
    shown.set_casts_shadow(false);
    return shown;
}

// Members are initialised in the order the header declares them, and each _group() call adds its
// child right then. The groups must exist before _place_slots() fills them.
BoardRoot::BoardRoot()
    : yards_root(_group("Yards")),
      capture_zones_root(_group("CaptureZones")),
      sanctuaries_root(_group<SanctuaryView>("Sanctuaries")),
      yard_anchors_root(_group("YardAnchors")),
      arena_anchor(_group("ArenaAnchor")),
      sticker_spawn_points_root(_group("StickerSpawnPoints")),
      flags_root(_group("Flags")),
      sides_root(_group("Sides")),
      key_light(add<Sun>()),
      fill_light(add<PointLight>())
{
    set_name("BoardRoot");
    arena_anchor.set_position(Layout::CENTER);
    // The table's mesh has its origin at the board's middle, so it is moved there; the board's
    // mesh is already in board coordinates.
    _show(*this, "Table", board_meshes::table()).set_position(Layout::CENTER);
    _show(*this, "Board", board_meshes::board());
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++)
        _place_slots(seat);
    _place_lights();
}

template <class Group> Node3D& BoardRoot::_group(std::string name)
{
    auto& group = add<Group>();
    group.set_name(std::move(name));
    return group;
}

// The "Player" node keeps its default position, so the slots are placed in the group's own
// coordinates. Slots are moved to the seat's quarter but not rotated.
static void _add_slots(Node3D& group, int seat, std::span<const Vec3> places)
{
    auto& own = group.add<Node3D>();
    own.set_name(fmt::format("Player{}", seat));
    for (std::size_t i = 0; i < places.size(); i++) {
        auto& slot = own.add<Node3D>();
        slot.set_name(fmt::format("Slot{}", i));
        slot.set_position(Layout::turned(seat, places[i]));
    }
}

void BoardRoot::_place_slots(int seat)
{
    const auto around = [](Vec3 middle, float reach) {
        return std::array{middle + Vec3(-reach, 0, -reach), middle + Vec3(reach, 0, -reach),
            middle + Vec3(-reach, 0, reach), middle + Vec3(reach, 0, reach)};
    };
    // For seat 0, the middle (0.72, 0.72) is turned three times about (1.5, 1.5) and lands at
    // (0.72, 2.28), near left.
    _add_slots(yards_root, seat, around({HOME, 0, HOME}, 0.17f));
    _add_slots(sides_root, seat, std::array{Vec3(0, 0, Layout::CENTER.z)});
    // Subtracting the negated SINK_Y adds it: before turning, the four slots surround (1.35,
    // SINK_Y, 1.35).
    _add_slots(sanctuaries_root, seat, around(Layout::CENTER - Vec3(0.15f, -SanctuaryView::SINK_Y, 0.15f), 0.0735f));

    const auto mark = [seat](Node3D& group, float from_corner) -> Node3D& {
        auto& anchor = group.add<Node3D>();
        anchor.set_name(fmt::format("Player{}", seat));
        anchor.set_position(Layout::turned(seat, {from_corner, 0, from_corner}));
        // Unlike slots, these nodes are also rotated, so that the meshes hung below them turn with
        // the seat.
        anchor.set_rotation({0, Layout::angle_of(seat), 0});
        return anchor;
    };
    // The middle lies 0.0125 + 0.205 = 0.2175 from both outer edges, which leaves GAP beside the
    // prison.
    _show(mark(capture_zones_root, GAP + prison::SIZE / 2), "Prison", prison::mesh());
    _show(mark(yard_anchors_root, HOME), "Yard", board_meshes::yard(seat));
    mark(sticker_spawn_points_root, HOME);
}

void BoardRoot::_place_lights()
{
    key_light.set_name("KeyLight");
    key_light.set_position({0.1f, 3.6f, 2.7f});
    key_light.look_at(Layout::CENTER);
    key_light.set_light({.color = Color::hex("#FFEFD6"), .energy = 1.15f, .shadows = Shadows::ONE_MAP});
    fill_light.set_name("FillLight");
    fill_light.set_position({3.6f, 1.8f, 3.4f});
    fill_light.set_light({.color = Color::hex("#FFC98A"), .energy = 0.5f, .range = 5});
}
