/*
 * Declares the chat screen of a group, whose private overrides give ChatScreenBase the group's
 * channel, sender and texts.
 */
#pragma once
#include "game/interface/navigation/doors.h"
#include "game/talk/messages/chat_screen_base.h"

class IconButton;

/// The chat of a group. Its name leads to the group's page.
class GroupChatScreen : public ChatScreenBase, public GroupChatDoor {
public:
    GroupChatScreen();

private:
    void ready() override;
    Task<> open_conversation_async() override;
    Task<std::string> open_channel_async() override;
    WritingDesk::Send sender() const override;
    std::string map_error(const std::string& code) const override;
    bool colors_authors() const override { return true; }
    std::string notification_type() const override { return "GROUP_MESSAGE"; }
    bool notification_matches(const Json& data) const override;
    EmptyCopy empty_state_copy() const override;
    std::string greeting_action_text() const override { return "Saluer le groupe"; }

    void _set_header(std::string name, int member_count, std::string avatar);
    void _open_info();

    IconButton& _info;
    // Null until ready() installs the header, and still null afterwards if no group id was given.
    Avatar* _header_avatar = nullptr;
    // The id is copied in ready(), so a later change of pending_group_id doesn't affect an open
    // chat.
    std::string _group_id, _group_name;
};
