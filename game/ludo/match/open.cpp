/*
 * Starts the services of a match, in an order that matters: TurnManager's constructor looks up
 * GameEvents and GameSetup, and SaveManager connects to GameEvents when it becomes ready.
 */
#include "game/ludo/match/open.h"
#include "engine/scene/tree.h"
#include "game/ludo/match/line_watch.h"
#include "game/ludo/match/save_manager.h"
#include "game/ludo/match/scenario_state.h"

void open_match(Tree& tree)
{
    tree.start_service<GameEvents>();
    tree.start_service<LineWatch>();
    tree.start_service<GameSetup>();
    tree.start_service<TurnManager>();
    tree.start_service<SaveManager>();
    tree.start_service<ScenarioState>();
}
