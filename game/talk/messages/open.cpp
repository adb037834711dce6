/*
 * Starts the messaging services and registers the list screen. WritingDesk comes last, since its
 * ready() looks up MessagingManager. The one DirectMessageManager is also provided as
 * OpponentMessages and Correspondence, so users of either share its state.
 */
#include "game/talk/messages/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/talk/messages/direct_message_manager.h"
#include "game/talk/messages/messages_screen.h"
#include "game/talk/messages/messaging_manager.h"
#include "game/talk/messages/writing_desk.h"

void open_messages(Tree& tree)
{
    tree.start_service<MessagingManager>();
    auto& conversations = tree.start_service<DirectMessageManager>();
    tree.provide_service<OpponentMessages>(conversations);
    tree.provide_service<Correspondence>(conversations);
    scenes::add<MessagesScreen>(MessagesScreen::SCENE, {.name = "Messages"});
    tree.start_service<WritingDesk>();
}
