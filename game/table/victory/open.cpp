#include "game/table/victory/open.h"
#include "engine/scene/tree.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/layer.h"
#include "game/table/board/match_opening.h"
#include "game/table/board/match_scene.h"
#include "game/table/board/pawns/pawn_controller.h"
#include "game/table/victory/victory_screen.h"

static void _add_screen(MatchScene& match)
{
    auto& screen = match.interface_layer().add<VictoryScreen>();
    screen.pawn_controller = match.pawns();
    // Nobody has the turn any more, and the result would dim the notices so much that they can't be read.
    for (const char* name : {"PlayerHUD", "GameToastLayer"})
        if (auto* layer = match.interface_layer().find<Control>(name))
            screen.shown_changed.connect(
                layer, [layer] { tween(*layer).opacity(0).over(0.2).real_time().call([layer] { layer->hide(); }); });
}

void open_victory(Tree&)
{
    service<MatchOpening>().prepared.connect(_add_screen);
}
