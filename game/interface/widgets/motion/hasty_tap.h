#pragma once
#include "engine/scene/timer.h"
#include "engine/ui/control.h"

/// Ignores taps on `part` for half a second, because it has just appeared: such a tap was meant for what was there
/// before, or is the second of a double tap.
inline Task<> ignore_hasty_taps(Control& part)
{
    constexpr double MOMENT = 0.5;
    part.set_pointer_mode(PointerMode::IGNORE);
    co_await seconds(MOMENT, Pace::REAL);
    part.set_pointer_mode(PointerMode::STOP);
}
