#include "game/talk/chat/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"
#include "game/ludo/match/game_setup.h"
#include "game/table/board/match_opening.h"
#include "game/table/board/match_scene.h"
#include "game/talk/chat/game_chat_panel.h"

static void _add_panel(MatchScene& match)
{
    if (service<GameSetup>().mode == GameSetup::ONLINE)
        match.interface_layer().add<GameChatPanel>();
}

void open_chat(Tree& tree)
{
    tree.provide_service<MatchChat>(tree.start_service<GameChatManager>());
    scenes::add<GameChatPanel>(GameChatManager::PANEL_SCENE, {.is_part = true});
    if (auto* opening = find_service<MatchOpening>())
        opening->prepared.connect(_add_panel);
}
