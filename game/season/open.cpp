/*
 * Starts the season service on the tree, then the battle pass service.
 */
#include "game/season/open.h"
#include "engine/scene/tree.h"
#include "game/season/battle_pass_manager.h"
#include "game/season/season_manager.h"

void open_season(Tree& tree)
{
    tree.start_service<SeasonManager>();
    tree.start_service<BattlePassManager>();
}
