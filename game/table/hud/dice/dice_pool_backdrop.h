#pragma once
#include "engine/scene/tween.h"
#include "game/table/hud/dice/dice_tray.h"

/// The place of the dice in the lower bar. Its colours fade to those of the next seat.
class DicePoolBackdrop : public DiceTray {
public:
    DicePoolBackdrop();
    void set_seat(int player_id);

private:
    void children_change() override;
    struct Colors {
        Color dark, light;
    };
    void _apply(const Colors& colors);

    Colors _colors;
    Tween _fading, _popping;
};
