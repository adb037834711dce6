/*
 * Ties the HUD to a match's opening: added to the interface layer on entry, it is handed the turn
 * manager, board and camera once the match begins.
 */
#include "game/hud/open.h"
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"
#include "game/board/match_opening.h"
#include "game/board/match_scene.h"
#include "game/hud/player_hud.h"

static void _add_hud(MatchScene& match)
{
    match.interface_layer().add<PlayerHUD>();
}

static void _begin(MatchScene& match)
{
    // The HUD is looked up by name; if it is not there, nothing is set up.
    if (auto* hud = match.interface_layer().find<PlayerHUD>("PlayerHUD"))
        hud->setup(service<TurnManager>(), match.board_manager(), &match.camera());
}

void open_hud(Tree& tree)
{
    auto& opening = service<MatchOpening>();
    opening.entered.connect(_add_hud);
    opening.begun.connect(_begin);
}
