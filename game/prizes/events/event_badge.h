#pragma once
#include "engine/scene/timer.h"
#include "game/belongings/economy/counter_pill.h"

/// Shows on the home screen when the next event ends or begins, and opens the list of events. Hidden if there are none.
class EventBadge : public WalletPill {
public:
    static constexpr double REFRESH_INTERVAL_SEC = 30;

    EventBadge();

private:
    void ready() override;
    void _refresh();

    Timer _next_refresh;
};
