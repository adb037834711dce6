/*
 * Makes the looks available to the game: the two managers become services of the tree, the preview
 * stage and the toy emotes are added as scenes.
 */
#include "game/belongings/looks/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/belongings/looks/arena_skin_manager.h"
#include "game/belongings/looks/cosmetic_preview_stage.h"
#include "game/belongings/looks/dice_skin_manager.h"
#include "game/belongings/looks/toy_emote.h"

void open_looks(Tree& tree)
{
    tree.start_service<DiceSkinManager>();
    tree.start_service<ArenaSkinManager>();
    scenes::add<CosmeticPreviewStage>(CosmeticPreviewStage::SCENE, {.is_part = true});
    add_toy_emotes();
}
