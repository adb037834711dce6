#pragma once
#include "engine/scene/tween.h"
#include "game/table/hud/dice/dice_tray.h"
#include "game/table/hud/seats/seat_anchor.h"

/// The dice's place beside the yard of whoever plays, on a shared table. They shrink to the room that there is.
class DicePoolDock : public DiceTray, public SeatFollower {
public:
    DicePoolDock();
    void apply_seat_anchor(const SeatAnchor& anchor) override;
    float seat_band_align(float default_align) const override;
    float distance_from_yard(const SeatAnchor& anchor) const override;

    /// It stands elsewhere in its band from now on.
    Signal<> way_changed;

private:
    void ready() override;
    void _dress();
    void _make_way();
    void _appear();

    bool _shares_band = false; ///< with the bar that confirms the turn
    bool _is_beside_buttons = false;
    bool _gives_way = false;
    Tween _appearing;
};
