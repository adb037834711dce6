#pragma once
#include "engine/scene/timer.h"
#include "game/belongings/economy/counter_pill.h"

/// Tells on the home screen how long the next event runs or when it begins, and leads to all of them. Hidden while
/// there is none.
class EventBadge : public WalletPill {
public:
    static constexpr double REFRESH_INTERVAL_SEC = 30;

    EventBadge();

private:
    void ready() override;
    void _refresh();

    Timer _next_look;
};
