#pragma once
#include "engine/scene/timer.h"
#include "engine/ui/control.h"

/// `part` has just come up: a tap within a moment was meant for what lay there before, or is the second of two.
inline Task<> spare_hasty_tap(Control& part)
{
    constexpr double MOMENT = 0.5;
    part.set_pointer_mode(PointerMode::IGNORE);
    co_await seconds(MOMENT, Pace::REAL);
    part.set_pointer_mode(PointerMode::STOP);
}
