/*
 * Keeps the mines, boxes and devices of the ring in three short lists, which are searched from
 * front to back. Removals go through `_extract`, which rebuilds a list in the same order, so
 * pointers from the lookups don't outlast them. `tick` counts down the lifetimes and refills
 * boxes, and its events tell the caller what changed. The cell sets hold one bit per ring cell, so
 * that callers can combine them to find free cells.
 */
#include "game/ludo/arsenal_rules/board_objects.h"
#include "game/ludo/arsenal_rules/arsenal_events.h"
#include "game/ludo/rules/as_json.h"

using namespace arsenal_event;
using B = BoardConfig;
using Mine = BoardObjects::Mine;
using Box = BoardObjects::Box;
using Device = BoardObjects::Device;

const Mine* BoardObjects::mine_of(int seat, int ring_index) const
{
    for (const Mine& mine : mines)
        if (mine.owner == seat && mine.ring_index == ring_index)
            return &mine;
    return nullptr;
}

const Mine* BoardObjects::mine_against(int seat, int ring_index) const
{
    // With mines of several seats on the cell, the one placed first wins, because removals keep
    // the order and a moved mine keeps its place in the list.
    for (const Mine& mine : mines)
        if (mine.owner != seat && mine.ring_index == ring_index)
            return &mine;
    return nullptr;
}

const Box* BoardObjects::box_at(int ring_index) const
{
    for (const Box& box : boxes)
        if (box.ring_index == ring_index)
            return &box;
    return nullptr;
}

const Box* BoardObjects::available_box_at(int ring_index) const
{
    const Box* box = box_at(ring_index);
    return box && box->available ? box : nullptr;
}

const Device* BoardObjects::device_at(int ring_index) const
{
    // A portal is found from either of its two cells.
    for (const Device& device : devices)
        if (device.cells.contains(ring_index))
            return &device;
    return nullptr;
}

int BoardObjects::count_mines_of(int seat) const
{
    return int(std::ranges::count(mines, seat, &Mine::owner));
}

int BoardObjects::count_devices_of(int seat) const
{
    return int(std::ranges::count(devices, seat, &Device::owner));
}

CellSet BoardObjects::mine_cells_of(int seat) const
{
    CellSet cells = 0;
    for (const Mine& mine : mines)
        if (mine.owner == seat)
            cells |= set_of(mine.ring_index);
    return cells;
}

CellSet BoardObjects::box_cells() const
{
    CellSet cells = 0;
    // Includes boxes that are empty for now, so their cells stay reserved until they are full
    // again.
    for (const Box& box : boxes)
        cells |= set_of(box.ring_index);
    return cells;
}

CellSet BoardObjects::device_cells() const
{
    CellSet cells = 0;
    for (const Device& device : devices)
        for (const int cell : device.cells)
            cells |= set_of(cell);
    return cells;
}

void BoardObjects::move_mine(int seat, int from, int to)
{
    // The mine keeps its remaining turns. Nothing here checks `to`, so the caller has to make sure
    // that the seat has no mine there yet.
    for (Mine& mine : mines)
        if (mine.owner == seat && mine.ring_index == from)
            mine.ring_index = to;
}

/// Removes the objects for which `test` is true, and returns them.
template <class T, class Test> static BoardObjects::PerCell<T> _extract(BoardObjects::PerCell<T>& list, Test test)
{
    // `test` is called exactly once for each object and may change it, as the countdown in `tick`
    // does. The object is copied only after the test, so the change is kept in whichever list it
    // goes to.
    BoardObjects::PerCell<T> remaining, removed;
    for (T& object : list)
        (test(object) ? removed : remaining).add(object);
    list = remaining;
    return removed;
}

void BoardObjects::remove_mine(int seat, int ring_index)
{
    _extract(mines, [&](const Mine& mine) { return mine.owner == seat && mine.ring_index == ring_index; });
}

void BoardObjects::remove_device(int ring_index)
{
    _extract(devices, [&](const Device& device) { return device.cells.contains(ring_index); });
}

void BoardObjects::setup_boxes(const std::vector<int>& cells)
{
    boxes.clear();
    for (const int cell : cells)
        boxes.add({cell});
}

void BoardObjects::take_box(int ring_index, int respawn_in)
{
    // The box stays in the list and is only marked as empty, so that `tick` can fill it again.
    for (Box& box : boxes)
        if (box.ring_index == ring_index)
            box = {ring_index, false, respawn_in};
}

/// Removes the mines and devices for which `test` is true, and returns events for them.
template <class Test> static Json _remove_if(BoardObjects& objects, Test test)
{
    Json events = Json::array();
    for (const Mine& mine : _extract(objects.mines, test))
        events.push_back({{"type", MINE_EXPIRED}, {"owner", mine.owner}, {"ring_index", mine.ring_index}});
    for (const Device& device : _extract(objects.devices, test))
        events.push_back({{"type", DEVICE_EXPIRED}, {"kind", name_of(device.kind)}, {"owner", device.owner},
            {"cells", as_json(device.cells)}});
    return events;
}

Json BoardObjects::tick()
{
    // Counts down before comparing: an object with 3 turns left goes to 2, then 1, and expires on
    // the third call. One loaded with 0 turns expires on the first. A second call within a turn
    // would shorten all lifetimes.
    Json events = _remove_if(*this, [](auto& object) { return --object.turns_left <= 0; });
    // Only empty boxes count down, because the second operand isn't evaluated for a full one.
    for (Box& box : boxes)
        if (!box.available && --box.respawn_in <= 0) {
            // The fields that aren't given get their defaults, so the box is available again with
            // no turns to wait.
            box = {box.ring_index};
            events.push_back({{"type", BOX_RESPAWNED}, {"ring_index", box.ring_index}});
        }
    return events;
}

Json BoardObjects::remove_all_of(int seat)
{
    // Boxes belong to no seat and therefore stay.
    return _remove_if(*this, [&](auto& object) { return object.owner == seat; });
}

// Conversion to and from JSON

static Json _as_json(const Mine& mine)
{
    return {{"owner", mine.owner}, {"ring_index", mine.ring_index}, {"turns_left", mine.turns_left}};
}

static Json _as_json(const Box& box)
{
    return {{"ring_index", box.ring_index}, {"available", box.available}, {"respawn_in", box.respawn_in}};
}

static Json _as_json(const Device& device)
{
    return {{"kind", name_of(device.kind)}, {"owner", device.owner}, {"cells", as_json(device.cells)},
        {"turns_left", device.turns_left}};
}

Json BoardObjects::to_dict(int viewer_seat) const
{
    Json visible_mines = Json::array(), all_boxes = Json::array(), all_devices = Json::array();
    // Only mines are filtered. If the result for one seat is loaded again, the other seats' mines
    // are gone.
    for (const Mine& mine : mines)
        if (viewer_seat == ALL || mine.owner == viewer_seat)
            visible_mines.push_back(_as_json(mine));
    for (const Box& box : boxes)
        all_boxes.push_back(_as_json(box));
    for (const Device& device : devices)
        all_devices.push_back(_as_json(device));
    return {{"mines", visible_mines}, {"boxes", all_boxes}, {"devices", all_devices}};
}

static bool _is_on_ring(int ring_index)
{
    return ring_index >= 0 && ring_index < B::RING_SIZE;
}

static Few<int, 2> _cells_in(const Json& device)
{
    Few<int, 2> cells;
    for (const int cell : ints_in(device, "cells"))
        if (_is_on_ring(cell))
            cells.add(cell);
    return cells;
}

void BoardObjects::load_dict(const Json& objects)
{
    *this = {};
    // The old objects have been cleared at this point, so nothing is merged. Entries without a
    // cell on the ring are skipped, since cell numbers are later used as bit positions.
    for (const Json& mine : list_in(objects, "mines"))
        if (const int cell = int32_in(mine, "ring_index", -1); _is_on_ring(cell))
            add_mine(int32_in(mine, "owner", -1), cell, int32_in(mine, "turns_left"));
    for (const Json& box : list_in(objects, "boxes"))
        if (const int cell = int32_in(box, "ring_index", -1); _is_on_ring(cell))
            boxes.add({cell, bool_in(box, "available"), int32_in(box, "respawn_in")});
    for (const Json& device : list_in(objects, "devices")) {
        const ItemId kind = item_named(text_in(device, "kind"));
        // Portals need both ends, because `other_end` reads the second cell. If one of the two is
        // off the ring, `_cells_in` drops it, the count is 1 instead of 2, and the whole device is
        // left out.
        if (const auto cells = _cells_in(device); cells.size() == (kind == ItemId::PORTAILS ? 2 : 1))
            add_device(kind, int32_in(device, "owner", -1), cells, int32_in(device, "turns_left"));
    }
}
