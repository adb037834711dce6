#pragma once
#include "game/hud/dice/dice_tray.h"
#include "game/hud/seats/seat_anchor.h"

/// The dice's place beside the yard of whoever plays, on a shared table. They shrink to the room that there is.
class DicePoolDock : public DiceTray, public SeatFollower {
public:
    DicePoolDock();
    void apply_seat_anchor(const SeatAnchor& anchor) override;
    float seat_band_align(float default_align) const override;

private:
    void ready() override;
    void _dress();

    float _reserved_cross = 0; ///< for the bar that confirms the turn
};
