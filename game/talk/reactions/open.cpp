/*
 * Sets up reactions for a tree. It registers the pictures of the goods, starts the services behind
 * reactions, and hooks the wheel into the start of each match. `ReactionStage` starts first, since
 * the manager reads seats, board and mutes from it. `MatchOpening` has to be running already,
 * because its signal is connected here.
 */
#include "game/talk/reactions/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"
#include "game/shared/goods/looks.h"
#include "game/table/board/match_opening.h"
#include "game/table/board/match_scene.h"
#include "game/table/hud/player_hud.h"
#include "game/talk/reactions/reaction_deck.h"
#include "game/talk/reactions/reaction_stage.h"
#include "game/talk/reactions/reaction_suggester.h"
#include "game/talk/reactions/sticker_manager.h"
#include "game/talk/reactions/sticker_screen.h"
#include "game/talk/reactions/wheel/match_reactions.h"

/// Registers the picture under the good's id.
static void _add_pictures(const Good& good)
{
    // The good "sticker_laugh" gets "pictures/reactions/sticker_laugh.png".
    IconCatalog::add_picture(good.id, "pictures/reactions/" + good.id + ".png");
}

void open_reactions(Tree& tree)
{
    std::ranges::for_each(StickerCatalog::shared().all(), _add_pictures);
    std::ranges::for_each(ThrowableCatalog::shared().all(), _add_pictures);
    std::ranges::for_each(AnimatedEmoteCatalog::shared().all(), _add_pictures);
    // One object serves under both types, so code that asks for `ReactionMutes` shares its state
    // with the stage.
    tree.provide_service<ReactionMutes>(tree.start_service<ReactionStage>());
    tree.start_service<StickerManager>();
    tree.start_service<ReactionDeck>();
    tree.start_service<ReactionManager>();
    tree.start_service<ReactionSuggester>();
    // A match whose interface has no "PlayerHUD" gets no wheel.
    service<MatchOpening>().begun.connect([](MatchScene& match) {
        if (auto* hud = match.interface_layer().find<PlayerHUD>("PlayerHUD"))
            hud->add<MatchReactions>(*hud);
    });
    scenes::add<StickerScreen>(StickerScreen::SCENE, {.name = "Mes stickers"});
}
