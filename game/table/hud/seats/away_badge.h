#pragma once
#include "engine/ui/control.h"

/// Tells that a player's connection is gone for now. It stands at the corner of what stands for him: his plate, his
/// place at the table of a room.
class AwayBadge : public Control {
public:
    static constexpr float DIAMETER = 20, ICON = 14;

    AwayBadge();

private:
    void draw(Canvas& canvas) override;
};
