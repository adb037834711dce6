#pragma once
#include "engine/ui/containers.h"
#include "game/table/arsenal/hud/item_glyph.h"

/// The items of another seat, drawn small below that player's plate.
class MiniBag : public Row {
public:
    static constexpr float SIDE = 25, GAP = 4, MAX_REACH = 16;

    explicit MiniBag(int slot_count);
    /// How far below an item a touch still counts for it, as a finger is larger than the icon.
    float reach = MAX_REACH;
    void show_items(const std::vector<ItemId>& items);
    Control& slot(int index) const { return static_cast<Control&>(child(index)); }
    /// Emitted when an item is touched.
    Signal<int> slot_pressed;
};
