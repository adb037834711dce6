#pragma once
#include "engine/ui/control.h"
#include "game/ludo/arsenal_rules/item_id.h"

/// Flies from a box on the board into a bag, and turns up the items until it stops at its own.
class PickupFlight : public Control {
public:
    PickupFlight();
    /// Waits until it has arrived. `to`: the place in the bag, which may move meanwhile.
    Task<> fly(ItemId item, Vec2 from, Weak<Control> to);
};
