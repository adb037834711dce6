#pragma once
#include "engine/scene/timer.h"
#include "game/interface/theme/ink.h"
#include "game/interface/widgets/kit/icon_label.h"

/// Shows how much time is left for the turn of an online match.
class TurnTimerView : public IconLabel {
public:
    static constexpr int LOW_TIME_THRESHOLD_SEC = 5;
    static constexpr Color LOW_TIME_COLOR = ink::ALERT;

    TurnTimerView();

private:
    void ready() override;
    void _start(int seconds);
    void _refresh();

    Timer _second;
    int _seconds_left = 0;
};
