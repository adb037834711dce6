/*
 * Starts the messaging services and registers their screen. One DirectMessageManager stands behind
 * both OpponentMessages and Correspondence, so the two interfaces share its state.
 */
#include "game/messages/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/messages/direct_message_manager.h"
#include "game/messages/messages_screen.h"
#include "game/messages/messaging_manager.h"

void open_messages(Tree& tree)
{
    tree.start_service<MessagingManager>();
    auto& conversations = tree.start_service<DirectMessageManager>();
    tree.provide_service<OpponentMessages>(conversations);
    tree.provide_service<Correspondence>(conversations);
    scenes::add<MessagesScreen>(MessagesScreen::SCENE, {.name = "Messages"});
}
