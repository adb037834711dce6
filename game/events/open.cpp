#include "game/events/open.h"
#include "engine/scene/tree.h"
#include "game/events/event_manager.h"

void open_events(Tree& tree)
{
    auto& events = tree.start_service<EventManager>();
    tree.provide_service<MatchEvents>(events);
    tree.provide_service<EventArenas>(events);
}
