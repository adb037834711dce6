#pragma once
#include "engine/scene/timer.h"
#include "game/interface/widgets/kit/icon_label.h"

/// Shows how long it is until something begins or ends: "Se termine dans 2j 4h".
class EventCountdown : public IconLabel {
public:
    EventCountdown();
    /// `prefix` is a French text.
    void set_target(std::int64_t unix_seconds, std::string prefix = "");
    /// Stops counting and shows that text.
    void stop(std::string text);

    /// The target time has come while the countdown was running.
    Signal<> reached;

private:
    void _refresh();

    std::int64_t _target = 0;
    std::string _prefix;
    Timer _next_refresh;
};
