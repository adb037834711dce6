/*
 * Starts what missions need, offers it to others through their interfaces, registers the screen
 * and adds a feedback layer to matches as they begin.
 */
#include "game/prizes/missions/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"
#include "game/interface/settings_screen/settings_offers.h"
#include "game/prizes/missions/mission_event_tracker.h"
#include "game/prizes/missions/mission_feedback_layer.h"
#include "game/prizes/missions/mission_manager.h"
#include "game/prizes/missions/missions_screen.h"
#include "game/prizes/missions/rewards_at_hand.h"
#include "game/table/board/match_opening.h"
#include "game/table/board/match_scene.h"
#include "game/table/feedback/game_toast_layer.h"

static void _follow_match(MatchScene& match)
{
    // A match without a toast layer gets no feedback layer.
    if (auto* toasts = match.interface_layer().find<GameToastLayer>("GameToastLayer"))
        toasts->add<MissionFeedbackLayer>(*toasts);
}

void open_missions(Tree& tree)
{
    tree.start_service<MissionEventTracker>();
    tree.provide_service<MatchMissions>(tree.start_service<MissionManager>());
    auto& rewards = tree.start_service<RewardsAtHand>();
    // One object stands behind both interfaces, so waiting rewards and match progress share their
    // state.
    tree.provide_service<WaitingRewards>(rewards);
    tree.provide_service<MatchProgress>(rewards);
    service<SettingsOffers>().has_mission_feedback = true;
    service<MatchOpening>().begun.connect(_follow_match);
    scenes::add<MissionsScreen>(MissionsScreen::SCENE, {.name = "Récompenses", .prefetch = 4});
}
