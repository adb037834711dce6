#pragma once
#include "game/talk/messages/chat_screen_base.h"

class ClubEmblemView;
class IconButton;
struct ClubRecord;

/// The chat of the player's club, with its emblem at the top.
class ClubChatScreen : public ChatScreenBase {
public:
    static constexpr std::string_view SCENE = "scenes/ui/clubs/club_chat_screen";
    /// The `group_id` of the club. Set it before opening the screen.
    static inline std::string pending_club_id;

    ClubChatScreen();

private:
    void ready() override;
    Task<> open_conversation_async() override;
    Task<std::string> open_channel_async() override;
    WritingDesk::Send sender() const override;
    std::string map_error(const std::string& code) const override;
    bool colors_authors() const override { return true; }
    EmptyCopy empty_state_copy() const override;
    std::string greeting_action_text() const override { return "Saluer le club"; }

    /// Returns the player's club, or null if they aren't in the club of this chat.
    const ClubRecord* _club() const;
    void _show_club();
    void _open_info();

    IconButton& _info;
    ClubEmblemView* _emblem = nullptr;
    std::string _group_id, _club_name;
};
