/*
 * Registers the services on the tree, events first and the turn manager last.
 */
#include "game/match/match_services.h"
#include "engine/scene/tree.h"
#include "game/match/turn_manager.h"

void start_match_services(Tree& tree)
{
    tree.start_service<GameEvents>();
    tree.start_service<GameSetup>();
    tree.start_service<TurnManager>();
}
