/*
 * Starts the chat manager as a service of the tree.
 */
#include "game/chat/open.h"
#include "engine/scene/tree.h"
#include "game/chat/game_chat_manager.h"

void open_chat(Tree& tree)
{
    tree.start_service<GameChatManager>();
}
