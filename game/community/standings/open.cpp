/*
 * Starts the two services behind the standings and registers the three screens under their scene
 * names. The screens and rows look the services up, so this must run before any of them is opened.
 */
#include "game/community/standings/open.h"
#include "engine/scene/tree.h"
#include "game/community/standings/match_history_manager.h"
#include "game/community/standings/matches/match_details_screen.h"
#include "game/community/standings/matches/match_history_screen.h"
#include "game/community/standings/player_stats_manager.h"
#include "game/community/standings/ranking/leaderboard_screen.h"

void open_standings(Tree& tree)
{
    tree.start_service<PlayerStatsManager>();
    tree.start_service<MatchHistoryManager>();
    scenes::add<LeaderboardScreen>(LeaderboardScreen::SCENE, {.name = "Classement"});
    scenes::add<MatchHistoryScreen>(MatchHistoryScreen::SCENE, {.name = "Historique"});
    // The static pending_match_id is registered as the scene's parameter; MatchRow::open fills it.
    scenes::add<MatchDetailsScreen>(
        MatchDetailsScreen::SCENE, {.name = "Partie", .parameters = {&MatchDetailsScreen::pending_match_id}});
}
