/*
 * Shows a countdown with a timer that each refresh sets for the next change of the text, and
 * signals when the target has passed.
 */
#include "game/prizes/events/event_countdown.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/prizes/events/event_catalog.h"

EventCountdown::EventCountdown() : IconLabel("timer", "", "BodyS")
{
    set_icon_side(18);
    _next_refresh.timeout.connect(this, [this] {
        _refresh();
        // `_refresh` has just restarted the timer unless the target has passed.
        if (!_next_refresh.is_running())
            reached.emit();
    });
}

void EventCountdown::set_target(std::int64_t unix_seconds, std::string prefix)
{
    _target = unix_seconds;
    _prefix = std::move(prefix);
    _refresh();
}

void EventCountdown::stop(std::string text)
{
    _next_refresh.stop();
    set_text(std::move(text));
}

/// Runs again when the text has to change.
void EventCountdown::_refresh()
{
    constexpr std::int64_t MINUTE = 60, HOUR = 60 * MINUTE, DAY = 24 * HOUR;
    const std::int64_t now = tree().clock().unix_seconds(), left = EventCatalog::seconds_until(_target, now);
    set_text(tr(_prefix) + EventCatalog::format_countdown(left));
    // With 3725 seconds left (1h 2min), the wait is 3725 % 60 + 1 = 6 seconds, after which 3719
    // seconds show as 1h 1min.
    const std::int64_t step = left >= DAY ? HOUR : left >= HOUR ? MINUTE : 1;
    if (now <= _target) // an event is still on in its last second
        _next_refresh.start(double(left % step + 1), false, Pace::REAL);
}
