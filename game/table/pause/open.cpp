/*
 * Registers the screen of saved matches and binds Escape as "cancel", then adds the match menu
 * whenever a match with a HUD begins.
 */
#include "game/table/pause/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"
#include "game/table/board/match_opening.h"
#include "game/table/board/match_scene.h"
#include "game/table/hud/player_hud.h"
#include "game/table/pause/load_game_screen.h"
#include "game/table/pause/match_menu.h"

void open_pause(Tree& tree)
{
    scenes::add<LoadGameScreen>(LoadGameScreen::SCENE, {.name = "Parties sauvegardées"});
    tree.input().bind("cancel", Key::ESCAPE);
    // The menu needs a reference to the HUD, so a match without one gets no menu.
    service<MatchOpening>().begun.connect([](MatchScene& match) {
        if (auto* hud = match.interface_layer().find<PlayerHUD>("PlayerHUD"))
            match.interface_layer().add<MatchMenu>(*hud);
    });
}
