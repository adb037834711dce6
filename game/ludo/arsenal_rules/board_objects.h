#pragma once
#include "engine/base/json.h"
#include "game/ludo/arsenal_rules/item_id.h"
#include "game/ludo/rules/position.h"

/// What lies on the ring. A cell has at most one box and one device, and one mine of each seat: whoever lays one does
/// not learn of others.
struct BoardObjects {
    /// Hidden from all but its owner.
    struct Mine {
        int owner = -1;
        int ring_index = -1;
        int turns_left = 0;
    };
    /// Holds an item for whoever lands there.
    struct Box {
        int ring_index = -1;
        bool available = true;
        int respawn_in = 0; ///< turns until there is an item in it again
    };
    /// What everybody sees, on one cell, or on two for portals.
    struct Device {
        ItemId kind = ItemId::NONE; ///< RESSORT, TREMPLIN, GLACE or PORTAILS
        int owner = -1;
        Few<int, 2> cells;
        int turns_left = 0;

        /// Where a portal leads.
        int other_end(int ring_index) const { return cells[cells[0] == ring_index ? 1 : 0]; }
    };

    // In the order in which they were placed
    template <class T> using PerCell = Few<T, BoardConfig::RING_SIZE>;
    PerCell<Mine> mines;
    PerCell<Box> boxes;
    PerCell<Device> devices;

    // Nothing where nothing lies. What comes back is good until something is removed.
    const Mine* mine_of(int seat, int ring_index) const;
    /// The first one laid there by another seat.
    const Mine* mine_against(int seat, int ring_index) const;
    const Box* box_at(int ring_index) const;
    const Box* available_box_at(int ring_index) const;
    const Device* device_at(int ring_index) const;
    int count_mines_of(int seat) const;
    int count_devices_of(int seat) const;
    CellSet mine_cells_of(int seat) const;
    CellSet box_cells() const;
    CellSet device_cells() const;

    void add_mine(int seat, int ring_index, int turns) { mines.add({seat, ring_index, turns}); }
    void move_mine(int seat, int from, int to);
    void remove_mine(int seat, int ring_index);
    void add_device(ItemId kind, int seat, const Few<int, 2>& cells, int turns)
    {
        devices.add({kind, seat, cells, turns});
    }
    /// Whatever cell of it is named.
    void remove_device(int ring_index);
    /// All full, instead of those that were there.
    void setup_boxes(const std::vector<int>& cells);
    void take_box(int ring_index, int respawn_in);

    /// A turn begins: events of what is gone, and of boxes that are full again.
    Json tick();
    /// Takes away all that is the seat's, with the same events.
    Json remove_all_of(int seat);

    /// With the mines of one seat, or all.
    static constexpr int ALL = -1;
    Json to_dict(int viewer_seat = ALL) const;
    void load_dict(const Json& objects);
};
