#pragma once
#include "engine/scene/timer.h"
#include "game/connections/friends/presence_manager.h"
#include "game/interface/navigation/doors.h"
#include "game/talk/messages/chat_screen_base.h"

class IconButton;

/// The chat with another player, whose picture, name and presence are shown at the top.
class DmChatScreen : public ChatScreenBase, public DmChatDoor {
public:
    DmChatScreen();

    /// Returns "Vu il y a 5 min", or "" if the time isn't known. Both times are in Unix seconds.
    static std::string format_last_seen(std::int64_t last_seen, std::int64_t now);

private:
    void ready() override;
    Task<> open_conversation_async() override;
    Task<std::string> open_channel_async() override;
    WritingDesk::Send sender() const override;
    std::string map_error(const std::string& code) const override;
    std::string notification_type() const override { return "PRIVATE_MESSAGE"; }
    bool notification_matches(const Json& data) const override;
    EmptyCopy empty_state_copy() const override;
    std::string history_start_text() const override;

    bool _is_friend() const;
    void _show_name(std::string name);
    void _show_presence(PresenceManager::Status status);
    Task<> _refresh_last_seen();
    void _open_profile();
    void _play_together();
    void _open_menu();

    IconButton& _play;
    IconButton& _more;
    Avatar* _header_avatar = nullptr;
    std::string _user_id, _other_name;
    Timer _minute; ///< updates "Vu il y a 5 min"
};
