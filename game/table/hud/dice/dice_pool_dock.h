#pragma once
#include "engine/scene/tween.h"
#include "game/table/hud/dice/dice_tray.h"
#include "game/table/hud/seats/seat_anchor.h"

/// The place of the dice beside the current player's yard, on a shared table. The dice shrink to fit the available
/// room.
class DicePoolDock : public DiceTray, public SeatFollower {
public:
    DicePoolDock();
    void apply_seat_anchor(const SeatAnchor& anchor) override;
    float seat_band_align(float default_align) const override;
    float distance_from_yard(const SeatAnchor& anchor) const override;

    /// Emitted when the dock has to move to another place beside the board.
    Signal<> place_changed;

private:
    void ready() override;
    void _dress();
    void _make_way();
    void _appear();

    bool _shares_band = false; ///< with the bar that confirms the turn
    bool _is_beside_buttons = false;
    bool _gives_way = false; ///< to the dice on the board, until they are thrown
    Tween _appearing;
};
