/*
 * Registers the two chat scenes. `asked` lists the pending user id and display name for one, and
 * the pending group id for the other.
 */
#include "game/conversations/open.h"
#include "engine/scene/scenes.h"
#include "game/conversations/dm_chat_screen.h"
#include "game/conversations/group_chat_screen.h"

void open_conversations(Tree&)
{
    scenes::add<DmChatScreen>(DmChatScreen::SCENE,
        {.name = "Discussion", .asked = {&DmChatScreen::pending_user_id, &DmChatScreen::pending_display_name}});
    scenes::add<GroupChatScreen>(
        GroupChatScreen::SCENE, {.name = "Groupe", .asked = {&GroupChatScreen::pending_group_id}});
}
