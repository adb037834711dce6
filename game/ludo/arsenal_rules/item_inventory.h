#pragma once
#include "engine/base/json.h"
#include "game/ludo/arsenal_rules/arsenal_config.h"
#include "game/ludo/arsenal_rules/item_id.h"

/// The bags of all seats. A seat or slot that does not exist holds nothing, and takes nothing.
class ItemInventory {
public:
    using Bag = Few<ItemId, ArsenalConfig::MAX_SLOTS>;

    explicit ItemInventory(int slot_count = 2);

    int slot_count() const { return _slot_count; }
    /// One entry for each slot.
    Bag items_of(int seat) const;
    ItemId item_at(int seat, int slot) const;
    int count(int seat) const;
    bool is_full(int seat) const { return first_free_slot(seat) < 0; }
    /// -1 when the bag is full.
    int first_free_slot(int seat) const { return find(seat, ItemId::NONE); }
    /// The lowest slot with that item, -1 for none.
    int find(int seat, ItemId item) const;

    /// The slot where it went, -1 when the bag is full.
    int add(int seat, ItemId item);
    /// Returns what the slot held before.
    ItemId replace(int seat, int slot, ItemId item);
    ItemId remove(int seat, int slot) { return replace(seat, slot, ItemId::NONE); }

    /// Seats as text, each with the items in its slots.
    Json to_dict() const;
    void load_dict(const Json& bags);

private:
    int _slot_count;
    std::array<Bag, BoardConfig::PLAYER_COUNT> _bags; ///< without slots until the seat is given something
};
