/*
 * Counts down to the soonest end among active events or, if there are none, to the soonest start
 * among upcoming ones. `_refresh` works everything out anew from the event manager and the clock
 * when the badge is ready, when the events change and when the timer fires.
 */
#include "game/prizes/events/event_badge.h"
#include "engine/scene/tree.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/prizes/events/event_catalog.h"
#include "game/prizes/events/event_manager.h"

EventBadge::EventBadge() : WalletPill(IconCatalog::get_icon("trophy"))
{
    set_name("EventBadge");
    set_translated(true); // it also shows words, unlike other pills
    set_tooltip("Événements");
    pressed.connect(this, [] { service<NavStack>().push(std::string(EventsDoor::SCENE)); });
    _next_refresh.timeout.connect(this, &EventBadge::_refresh);
}

void EventBadge::ready()
{
    service<EventManager>().events_updated.connect(this, &EventBadge::_refresh);
    _next_refresh.start(REFRESH_INTERVAL_SEC, true, Pace::REAL);
    _refresh();
}

void EventBadge::_refresh()
{
    const auto& events = service<EventManager>();
    const std::int64_t now = tree().clock().unix_seconds();
    const auto soonest = [&](EventDefinition::Status status, std::int64_t EventDefinition::* moment) {
        std::optional<std::int64_t> left;
        // The first event is compared with itself, so no starting value is needed. With 500 and
        // 200 seconds left, the result is 200; without events, it stays nullopt.
        for (const EventDefinition* event : events.get_events(status))
            left = std::min(left.value_or(event->*moment - now), event->*moment - now);
        return left;
    };
    auto left = soonest(EventDefinition::ACTIVE, &EventDefinition::ends_at);
    // An active event takes precedence even if an upcoming one begins sooner.
    if (!left)
        left = soonest(EventDefinition::UPCOMING, &EventDefinition::starts_at);
    set_visible(left || events.has_recently_ended_events());
    set_text(left ? EventCatalog::format_countdown(*left) : "Terminé");
}
