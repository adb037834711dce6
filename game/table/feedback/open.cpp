/*
 * Hooks the feedback layers into each match in two steps. Both layers are added when the match is
 * prepared; the pop layer receives the pawn controller in a second step, once the match has begun.
 */
#include "game/table/feedback/open.h"
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"
#include "game/table/board/match_opening.h"
#include "game/table/board/match_scene.h"
#include "game/table/board/pawns/pawn_controller.h"
#include "game/table/feedback/comic_pop_layer.h"
#include "game/table/feedback/game_toast_layer.h"

/// The layers are above those of other modules.
static void _add_layers(MatchScene& match)
{
    Layer& layer = match.interface_layer();
    layer.add<ComicPopLayer>();
    layer.add<GameToastLayer>().follow(match.camera());
}

static void _begin(MatchScene& match)
{
    // A match without this layer is passed over.
    if (auto* pops = match.interface_layer().find<ComicPopLayer>("ComicPopLayer"))
        pops->pawn_controller = match.pawns();
}

void open_feedback(Tree& tree)
{
    auto& opening = service<MatchOpening>();
    opening.prepared.connect(_add_layers);
    opening.begun.connect(_begin);
}
