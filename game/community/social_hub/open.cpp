/*
 * Registers the hub and its two chat screens as scenes, each under its own SCENE name. The chats
 * also register the pending fields that say whose conversation to open, so a new field of that
 * kind belongs here too.
 */
#include "game/community/social_hub/open.h"
#include "engine/scene/scenes.h"
#include "game/community/social_hub/dm_chat_screen.h"
#include "game/community/social_hub/group_chat_screen.h"
#include "game/community/social_hub/social_hub_screen.h"

void open_social_hub(Tree& tree)
{
    scenes::add<SocialHubScreen>(SocialHubScreen::SCENE, {.name = "Social", .prefetch = 4});
    scenes::add<DmChatScreen>(DmChatScreen::SCENE,
        {.name = "Conversation", .parameters = {&DmChatScreen::pending_user_id, &DmChatScreen::pending_display_name}});
    scenes::add<GroupChatScreen>(
        GroupChatScreen::SCENE, {.name = "Conversation", .parameters = {&GroupChatScreen::pending_group_id}});
}
