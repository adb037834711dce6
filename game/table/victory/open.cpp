#include "game/table/victory/open.h"
#include "engine/scene/tree.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/layer.h"
#include "game/table/board/match_opening.h"
#include "game/table/board/match_scene.h"
#include "game/table/board/pawns/pawn_controller.h"
#include "game/table/hud/player_hud.h"
#include "game/table/victory/victory_screen.h"

static void _add_screen(MatchScene& match)
{
    auto& screen = match.interface_layer().add<VictoryScreen>();
    screen.pawn_controller = match.pawns();
    // Fade the HUD out, as nobody has the turn any more.
    if (auto* hud = match.interface_layer().find<PlayerHUD>("PlayerHUD"))
        screen.shown_changed.connect(
            hud, [hud] { tween(*hud).opacity(0).over(0.2).real_time().call([hud] { hud->hide(); }); });
}

void open_victory(Tree&)
{
    service<MatchOpening>().prepared.connect(_add_screen);
}
