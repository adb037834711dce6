/*
 * Starts a single EventManager and provides that same object as MatchEvents, MatchCalls and
 * EventArenas, so the three share its state. Also registers the badge and the two event screens;
 * the detail screen is asked for by a pending event id.
 */
#include "game/events/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/events/event_badge.h"
#include "game/events/event_detail_screen.h"
#include "game/events/event_manager.h"
#include "game/events/events_screen.h"
#include "game/menus/home/main_menu.h"

void open_events(Tree& tree)
{
    auto& events = tree.start_service<EventManager>();
    tree.provide_service<MatchEvents>(events);
    tree.provide_service<MatchCalls>(events);
    tree.provide_service<EventArenas>(events);
    scenes::add<EventBadge>(MainMenu::EVENT_BADGE);
    scenes::add<EventsScreen>(EventsScreen::SCENE, {.name = "Événements", .prefetch = 9});
    scenes::add<EventDetailScreen>(
        EventDetailScreen::SCENE, {.name = "Événement", .asked = {&EventDetailScreen::pending_event_id}});
}
