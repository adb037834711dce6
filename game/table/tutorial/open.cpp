/*
 * Starts the services for tips, progress, firsts and the guide, and connects them to the settings
 * and to each match that begins. The tracker is started before the achievements and the guide, as
 * both look it up in their ready().
 */
#include "game/table/tutorial/open.h"
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"
#include "game/interface/settings_screen/settings_offers.h"
#include "game/table/board/match_opening.h"
#include "game/table/board/match_scene.h"
#include "game/table/hud/player_hud.h"
#include "game/table/tutorial/first_time_achievements.h"
#include "game/table/tutorial/guided_tutorial_flow.h"
#include "game/table/tutorial/roll_affordance.h"
#include "game/table/tutorial/tutorial_manager.h"
#include "game/table/tutorial/tutorial_popup.h"
#include "game/table/tutorial/tutorial_progress_tracker.h"

void open_tutorial(Tree& tree)
{
    auto& tips = tree.start_service<TutorialManager>();
    tree.provide_service<MatchTips>(tips);
    tree.start_service<TutorialProgressTracker>();
    tree.start_service<FirstTimeAchievements>();
    tree.start_service<GuidedTutorialFlow>();
    service<SettingsOffers>().reset_tutorial_tips = [&tips] { tips.reset_all(); };
    service<MatchOpening>().begun.connect([&tips](MatchScene& match) {
        auto* hud = match.interface_layer().find<PlayerHUD>("PlayerHUD");
        // Without a HUD, the match gets no ring and the popup isn't placed over anything, but the
        // services keep running.
        if (!hud)
            return;
        hud->add<RollAffordance>().move_to(*hud, 0); // at the back, so that everything else covers it
        tips.popup().stand_over(*hud);
    });
}
