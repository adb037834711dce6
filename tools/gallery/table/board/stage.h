#pragma once
#include "engine/scene/tree.h"
#include "game/interface/settings/settings_manager.h"
#include "game/ludo/match/game_setup.h"
#include "game/ludo/match/scenario_state.h"
#include "game/table/board/match_scene.h"

/// Returns a match on one device, in which people play all seats and the first has the turn. `pawns` are placed on the
/// board.
inline std::unique_ptr<MatchScene> staged_match(
    std::vector<Pawn> pawns, bool is_from_above, bool reduces_motion = false)
{
    auto& setup = service<GameSetup>();
    setup.mode = GameSetup::LOCAL;
    setup.player_types.fill(GameSetup::HUMAN);
    setup.rules = MatchRules::tamo();
    auto& settings = service<SettingsManager>();
    settings.reduce_motion_enabled = reduces_motion;
    settings.board_view_mode = is_from_above ? SettingsManager::TOP_DOWN : SettingsManager::IMMERSIVE;
    service<ScenarioState>().set_pending(std::move(pawns), 0);
    return std::make_unique<MatchScene>();
}
