/*
 * Makes the arsenal variant playable and adds its board view when a match begins. The sessions are
 * static so that they outlive this call.
 */
#include "game/arsenal/open.h"
#include "engine/scene/tree.h"
#include "game/arsenal/board/arsenal_board_view.h"
#include "game/board/match_opening.h"
#include "game/match/game_setup.h"

void open_arsenal(Tree& tree)
{
    static ArsenalSessions sessions;
    tree.provide_service<FreestyleSessions>(sessions);
    service<GameSetup>().playable_variants.emplace_back(FreestyleVariant::ARSENAL);
    service<MatchOpening>().begun.connect([](MatchScene& match) { ArsenalBoardView::add_to(match); });
}
