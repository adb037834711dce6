/*
 * Keeps a list of items for each seat, which stays empty until the first write to it. Reads fill
 * in the missing slots as NONE, so callers can't tell an untouched bag from an emptied one. add()
 * and load_dict() put items in through replace(), which checks the seat and slot.
 */
#include "game/ludo/arsenal_rules/item_inventory.h"

using B = BoardConfig;

ItemInventory::ItemInventory(int slot_count) : _slot_count(std::clamp(slot_count, 1, ArsenalConfig::MAX_SLOTS)) { }

ItemInventory::Bag ItemInventory::items_of(int seat) const
{
    Bag bag = B::is_seat(seat) ? _bags[std::size_t(seat)] : Bag();
    while (bag.size() < _slot_count)
        bag.add(ItemId::NONE);
    return bag;
}

ItemId ItemInventory::item_at(int seat, int slot) const
{
    const bool exists = B::is_seat(seat) && slot >= 0 && slot < _bags[std::size_t(seat)].size();
    return exists ? _bags[std::size_t(seat)][slot] : ItemId::NONE;
}

int ItemInventory::count(int seat) const
{
    return _slot_count - int(std::ranges::count(items_of(seat), ItemId::NONE));
}

int ItemInventory::find(int seat, ItemId item) const
{
    for (int slot = 0; slot < _slot_count; slot++)
        if (item_at(seat, slot) == item)
            return slot;
    return -1;
}

int ItemInventory::add(int seat, ItemId item)
{
    // In a full bag the slot is -1, which replace() ignores, so the item is dropped and the bag
    // stays as it was.
    const int slot = first_free_slot(seat);
    replace(seat, slot, item);
    return slot;
}

ItemId ItemInventory::replace(int seat, int slot, ItemId item)
{
    if (!B::is_seat(seat) || slot < 0 || slot >= _slot_count)
        return ItemId::NONE;
    // The padded copy is stored first, so that bag[slot] exists. With two slots, writing to slot 1
    // of an untouched bag turns [] into [NONE, item].
    Bag& bag = _bags[std::size_t(seat)] = items_of(seat);
    return std::exchange(bag[slot], item);
}

Json ItemInventory::to_dict() const
{
    Json bags = Json::object();
    // An untouched bag adds no key. In the others, empty slots are written as "", which keeps the
    // items at their positions.
    for (int seat = 0; seat < B::PLAYER_COUNT; seat++)
        for (const ItemId item : _bags[std::size_t(seat)])
            bags[std::to_string(seat)].push_back(name_of(item));
    return bags;
}

void ItemInventory::load_dict(const Json& bags)
{
    _bags = {};
    for (int seat = 0; seat < B::PLAYER_COUNT; seat++) {
        const Json& items = list_in(bags, std::to_string(seat));
        for (int slot = 0; slot < int(items.size()); slot++) {
            const Json& item = items[std::size_t(slot)];
            // A name that isn't in ITEM_NAMES gives index 10, which is UNKNOWN. Entries beyond the
            // slot count are ignored by replace().
            replace(seat, slot, item.is_string() ? item_named(item.get<std::string>()) : ItemId::NONE);
        }
    }
}
