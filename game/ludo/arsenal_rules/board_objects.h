#pragma once
#include "engine/base/json.h"
#include "game/ludo/arsenal_rules/item_id.h"
#include "game/ludo/rules/position.h"

/// The objects on the ring. A cell has at most one box, one device and one mine of each seat. Several seats can have
/// mines on the same cell, because a refusal would reveal the first one.
/// Turns are those of all seats together.
struct BoardObjects {
    /// Only its owner can see it.
    struct Mine {
        int owner = -1;
        int ring_index = -1;
        int turns_left = 0;
    };
    /// Contains an item for the first pawn that lands on its cell.
    struct Box {
        int ring_index = -1;
        bool available = true;
        int respawn_in = 0; ///< turns until the box contains an item again
    };
    /// Visible to all. Takes up one cell, or two for portals.
    struct Device {
        ItemId kind = ItemId::NONE; ///< RESSORT, TREMPLIN, GLACE or PORTAILS
        int owner = -1;
        Few<int, 2> cells;
        int turns_left = 0;

        /// Returns the cell to which the portal leads.
        int other_end(int ring_index) const { return cells[cells[0] == ring_index ? 1 : 0]; }
    };

    // In the order in which they were placed
    template <class T> using PerCell = Few<T, BoardConfig::RING_SIZE>;
    PerCell<Mine> mines;
    PerCell<Box> boxes;
    PerCell<Device> devices;

    // Null if there is no such object. The pointers are valid until an object is removed.
    const Mine* mine_of(int seat, int ring_index) const;
    /// Returns the first mine on the cell that belongs to another seat.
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
    /// `ring_index` is any of the device's cells.
    void remove_device(int ring_index);
    /// Replaces all boxes by full ones on these cells.
    void setup_boxes(const std::vector<int>& cells);
    void take_box(int ring_index, int respawn_in);

    /// Call when a turn begins. Returns events for expired mines and devices, and for boxes that are full again.
    Json tick();
    /// Removes the seat's mines and devices, and returns the same events for them.
    Json remove_all_of(int seat);

    /// As `viewer_seat`: includes the mines of all seats instead of one.
    static constexpr int ALL = -1;
    Json to_dict(int viewer_seat = ALL) const;
    void load_dict(const Json& objects);
};
