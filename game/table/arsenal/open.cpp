/*
 * Makes the arsenal variant selectable and hooks into the opening of matches, so that each one
 * that begins gets the arsenal's board view and, if the player HUD exists, its own HUD.
 */
#include "game/table/arsenal/open.h"
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"
#include "game/table/arsenal/board/arsenal_board_view.h"
#include "game/table/arsenal/hud/arsenal_hud.h"
#include "game/table/board/match_opening.h"
#include "game/table/board/match_scene.h"
#include "game/table/hud/player_hud.h"

static void _begin(MatchScene& match)
{
    auto* board = ArsenalBoardView::add_to(match);
    auto* player_hud = match.interface_layer().find<PlayerHUD>("PlayerHUD");
    if (!board || !player_hud)
        return;
    // Directly above the player HUD that it extends, so that dialogs and menus stay above both.
    auto hud = std::make_unique<ArsenalHud>(*player_hud, match.pawns(), match.camera());
    // The weak reference makes the callback return false once the board view is gone.
    hud->targeting().ghost_3d = [board = Weak(*board)](ItemId item, int target) {
        return board && board->show_ghost(name_of(item), target);
    };
    match.interface_layer().add_child(std::move(hud), player_hud->index() + 1);
}

void open_arsenal(Tree& tree)
{
    // Static because the tree is given this very object, which must outlive the call.
    static ArsenalSessions sessions;
    tree.provide_service<FreestyleSessions>(sessions);
    service<GameSetup>().playable_variants.emplace_back(FreestyleVariant::ARSENAL);
    service<MatchOpening>().begun.connect(_begin);
}
