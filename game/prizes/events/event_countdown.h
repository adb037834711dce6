#pragma once
#include "engine/scene/timer.h"
#include "game/interface/widgets/kit/icon_label.h"

/// How long until something begins or ends: "Se termine dans 2j 4h".
class EventCountdown : public IconLabel {
public:
    EventCountdown();
    /// `prefix` is a French text.
    void set_target(std::int64_t unix_seconds, std::string prefix = "");
    /// Says that, and counts no more.
    void stop(std::string text);

    /// That moment has come while the player was looking.
    Signal<> reached;

private:
    void _refresh();

    std::int64_t _target = 0;
    std::string _prefix;
    Timer _next_look;
};
