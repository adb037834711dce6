/*
 * Starts the event service and registers the badge, the list and the detail screen with the scene
 * registry, so that they can be opened by name.
 */
#include "game/prizes/events/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/home/menus/home/main_menu.h"
#include "game/prizes/events/event_badge.h"
#include "game/prizes/events/event_detail_screen.h"
#include "game/prizes/events/event_manager.h"
#include "game/prizes/events/events_screen.h"

void open_events(Tree& tree)
{
    auto& events = tree.start_service<EventManager>();
    // One and the same manager answers for all three interfaces, so it must be started first.
    tree.provide_service<MatchEvents>(events);
    tree.provide_service<MatchCalls>(events);
    tree.provide_service<EventArenas>(events);
    scenes::add<EventBadge>(MainMenu::EVENT_BADGE, {.is_part = true});
    scenes::add<EventsScreen>(EventsScreen::SCENE, {.name = "Événements", .prefetch = 9});
    scenes::add<EventDetailScreen>(
        EventDetailScreen::SCENE, {.name = "Événement", .parameters = {&EventDetailScreen::pending_event_id}});
}
