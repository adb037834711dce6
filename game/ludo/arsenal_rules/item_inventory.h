#pragma once
#include "engine/base/json.h"
#include "game/ludo/arsenal_rules/arsenal_config.h"
#include "game/ludo/arsenal_rules/item_id.h"

/// The bags of all seats. A seat or slot that doesn't exist is always empty.
class ItemInventory {
public:
    using Bag = Few<ItemId, ArsenalConfig::MAX_SLOTS>;

    explicit ItemInventory(int slot_count = 2);

    int slot_count() const { return _slot_count; }
    /// Returns one entry for each slot.
    Bag items_of(int seat) const;
    ItemId item_at(int seat, int slot) const;
    int count(int seat) const;
    bool is_full(int seat) const { return first_free_slot(seat) < 0; }
    /// Returns -1 if the bag is full.
    int first_free_slot(int seat) const { return find(seat, ItemId::NONE); }
    /// Returns the lowest slot with the item, or -1 if there is none.
    int find(int seat, ItemId item) const;

    /// Returns the slot of the new item, or -1 if the bag is full.
    int add(int seat, ItemId item);
    /// Returns what the slot held before.
    ItemId replace(int seat, int slot, ItemId item);
    ItemId remove(int seat, int slot) { return replace(seat, slot, ItemId::NONE); }

    /// Returns an object with the seats as keys and the lists of their items as values.
    Json to_dict() const;
    void load_dict(const Json& bags);

private:
    int _slot_count;
    std::array<Bag, BoardConfig::PLAYER_COUNT> _bags; ///< a bag has no slots until its seat gets an item
};
