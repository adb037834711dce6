#pragma once
#include "engine/scene/timer.h"
#include "engine/ui/control.h"

/// `answer` has just come up, perhaps where the button lies that asked for it: the second tap of two isn't its own.
inline Task<> spare_second_tap(Control& answer)
{
    constexpr double PAUSE = 0.5;
    answer.set_pointer_mode(PointerMode::IGNORE);
    co_await seconds(PAUSE, Pace::REAL);
    answer.set_pointer_mode(PointerMode::STOP);
}
