/*
 * Runs a group's conversation on top of ChatScreenBase, with overrides that fill in what depends
 * on the group. ready() takes the group's id from the pending field, fills the header from what
 * GroupManager already holds and calls begin(); open_conversation_async() then fetches the
 * details, renews the header and starts the conversation on the group's channel. Sending, the
 * channel and the notification filter all rest on _group_id, so it has to be set before any of
 * them is used.
 */
#include "game/community/social_hub/group_chat_screen.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/community/groups/group_manager.h"
#include "game/connections/online/player_identity.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/kit/avatar.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/part.h"
#include "game/talk/messages/messaging_manager.h"

GroupChatScreen::GroupChatScreen() : _info(add_part<IconButton>(bar().actions(), "InfoButton", "info"))
{
    _info.set_tooltip("Infos du groupe");
    _info.pressed.connect(this, &GroupChatScreen::_open_info);
}

void GroupChatScreen::ready()
{
    ChatScreenBase::ready();
    _group_id = pending_group_id;
    // Returning here leaves _header_avatar null, so nothing on this path may call _set_header().
    if (_group_id.empty()) {
        _info.hide();
        return give_up("Groupe introuvable.");
    }
    // Has to come before _set_header(), which uses _header_avatar without a null check.
    _header_avatar = &install_header_identity([this] { _open_info(); });
    setup_chat("GROUP:" + _group_id, GroupManager::MAX_MESSAGE_LENGTH);
    // An empty group_id in the summary means the group isn't known yet. The title is then "Groupe"
    // until the details arrive.
    const GroupSummary group = service<GroupManager>().get_group(_group_id);
    _set_header(group.group_id.empty() ? tr("Groupe") : group.name, group.member_count, group.avatar);
    begin("group:" + _group_id);
}

void GroupChatScreen::_set_header(std::string name, int member_count, std::string avatar)
{
    // Kept as a member because empty_state_copy() also puts the name in its message.
    _group_name = std::move(name);
    bar().set_title(_group_name);
    // A count of 0 or less gives no subtitle, 1 gives "1 membre" and 5 gives "5 membres".
    bar().set_subtitle(member_count <= 0 ? ""
            : member_count == 1          ? tr("%d membre", member_count)
                                         : tr("%d membres", member_count));
    _header_avatar->set_icon_name(avatar.empty() ? GroupManager::DEFAULT_AVATAR : std::move(avatar));
}

Task<> GroupChatScreen::open_conversation_async()
{
    const GroupDetails details = co_await service<GroupManager>().fetch_details_async(_group_id);
    if (!details.ok)
        co_return co_await refuse_async(details.error, "");
    for (const GroupMember& member : details.members)
        service<PlayerIdentity>().resolve_entry(member.user_id, member.username, member.display_name);
    _set_header(details.name, details.member_count, details.avatar);
    co_await start_conversation_async(details.channel_id);
}

Task<std::string> GroupChatScreen::open_channel_async()
{
    return service<MessagingManager>().open_group_conversation_async(_group_id);
}

WritingDesk::Send GroupChatScreen::sender() const
{
    // Captures a copy of the id rather than the screen, so the function doesn't depend on the
    // screen's lifetime.
    return [group_id = _group_id](std::string text, std::string reference) {
        return service<GroupManager>().send_message_async(group_id, std::move(text), std::move(reference));
    };
}

std::string GroupChatScreen::map_error(const std::string& code) const
{
    return GroupManager::map_error(code);
}

bool GroupChatScreen::notification_matches(const Json& data) const
{
    return text_in(data, "group_id") == _group_id;
}

ChatScreenBase::EmptyCopy GroupChatScreen::empty_state_copy() const
{
    return {.title = "Lancez la conversation",
        .message = tr("Personne n'a encore écrit dans %s.", _group_name),
        .greeting = "Salut tout le monde !"};
}

void GroupChatScreen::_open_info()
{
    // Set before the push, the same way this screen receives its own pending_group_id.
    GroupInfoDoor::pending_group_id = _group_id;
    service<NavStack>().push(std::string(GroupInfoDoor::SCENE));
}
