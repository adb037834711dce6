#pragma once
#include "engine/ui/control.h"

/// Shows that a player's connection is gone for now. It is at the corner of the control that stands for the player:
/// their plate, or their place at the table of a room.
class AwayBadge : public Control {
public:
    static constexpr float DIAMETER = 20, ICON = 14;

    AwayBadge();

private:
    void draw(Canvas& canvas) override;
};
