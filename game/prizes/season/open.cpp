/*
 * Starts the season manager and then the battle pass manager as services of the given tree.
 */
#include "game/prizes/season/open.h"
#include "engine/scene/tree.h"
#include "game/prizes/season/battle_pass_manager.h"
#include "game/prizes/season/season_manager.h"

void open_season(Tree& tree)
{
    tree.start_service<SeasonManager>();
    tree.start_service<BattlePassManager>();
}
