#pragma once
#include "engine/ui/control.h"
#include "game/ludo/arsenal_rules/item_id.h"

/// Shows how an item flies from a box on the board into a bag. Its card shows several items in turn before the right
/// one.
class PickupFlight : public Control {
public:
    PickupFlight();
    /// Finishes when the item has arrived. `to` is the slot in the bag, which may move in the meantime.
    Task<> fly(ItemId item, Vec2 from, Weak<Control> to);
};
