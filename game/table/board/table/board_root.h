#pragma once
#include "engine/world/light.h"
#include "game/table/board/table/ludo_board_layout.h"

/// The board on its table (`scenes/board/board_root`), with nodes for all places that pawns and decorations can take.
///
/// Other classes find its parts by name: "Yards" and "Sanctuaries" hold a "Player%d" for each seat with its places
/// "Slot%d"; "CaptureZones", "YardAnchors" and "StickerSpawnPoints" hold one node for each seat.
class BoardRoot : public Node3D {
public:
    static constexpr std::string_view SCENE = "scenes/board/board_root";
    static constexpr float YARD_SIZE = 6 * LudoBoardLayout::CELL_PITCH;
    static constexpr float GAP = 0.0125f; ///< between a yard's edge and what lies in the yard
    static constexpr float HOME = 0.72f; ///< from the board's corner to where the yard's pawns wait, along both edges

    BoardRoot();

    Node3D& yards_root;
    Node3D& capture_zones_root; ///< with a node in the middle of each prison
    Node3D& sanctuaries_root;
    Node3D& yard_anchors_root; ///< with a node among each seat's waiting pawns, facing the board's middle
    Node3D& arena_anchor;
    Node3D& sticker_spawn_points_root;
    Node3D& flags_root;
    Node3D& sides_root; ///< with a node where each seat sits: the middle of its edge of the board
    Sun& key_light;
    PointLight& fill_light;

private:
    template <class Group = Node3D> Node3D& _group(std::string name);
    void _place_slots(int seat);
    void _place_lights();
};
