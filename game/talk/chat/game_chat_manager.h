#pragma once
#include "engine/base/json.h"
#include "engine/scene/node.h"
#include "game/table/hud/rail/match_chat.h"
#include <set>
#include <vector>

/// A message in the chat of an online match.
struct GameChatMessage {
    std::string message_id;
    std::string sender_id; ///< "" if no player wrote it
    std::string display_name;
    int seat = -1;
    std::string kind; ///< "text", "quick" or "emote"
    std::string id; ///< the id of a quick phrase, or the emote itself
    std::string text;
    std::int64_t created_at_ms = 0; ///< Unix time
};

/// The chat of the player's online match, from its lobby until the player joins another match. The player's own
/// messages also appear only when the back end has sent them back.
class GameChatManager : public Node, public MatchChat {
public:
    static constexpr std::size_t HISTORY_MAX = 60;
    /// The chat panel, which can be shown over any screen.
    static constexpr std::string_view PANEL_SCENE = "ui/social/game_chat_panel";

    /// True if the player can read and write now. Check this before offering the chat.
    bool is_available() const override;
    /// Oldest first, without those of muted and blocked players.
    const std::vector<GameChatMessage>& get_messages() const { return _messages; }
    bool has_messages() const override { return !_messages.empty(); }
    int get_unread_count() const override { return _unread; }
    /// Call when all messages have been shown outside the chat panel.
    void mark_read();
    /// True when the match is over.
    bool is_read_only() const { return _is_read_only; }

    // Sending. The result is reported by `message_received` or `send_failed`.
    void send_text(const std::string& text);
    void send_quick(const std::string& id);
    void send_emote(const std::string& id);
    /// Returns the reason of a refusal as a text for the player.
    static std::string map_error(const std::string& code);

    /// Hides the player's messages during this match.
    void mute_player(const std::string& user_id);
    void unmute_player(const std::string& user_id);
    bool is_muted(const std::string& user_id) const { return _muted.contains(user_id); }

    bool is_panel_open() const override { return _is_panel_open; }
    void set_panel_open(bool open) override;
    void toggle_panel() { set_panel_open(!_is_panel_open); }

    Signal<GameChatMessage> message_received;
    Signal<> history_reset; ///< the messages were replaced, or some were removed
    Signal<std::string> send_failed; ///< the reason, as a text for the player
    Signal<bool> read_only_changed;
    Signal<int, std::string> emote_received; ///< seat, emoji

private:
    void ready() override;
    void _handle_message(const Json& content);
    void _apply_history(const Json& messages, bool is_read_only);
    /// Adds the message. Returns false if it is hidden from the player, or was added before.
    bool _add(const GameChatMessage& message);
    void _set_unread(int count);
    void _set_read_only(bool read_only);
    void _reset();

    std::vector<GameChatMessage> _messages;
    std::set<std::string> _seen; ///< ids of all messages, including hidden ones
    std::set<std::string> _muted;
    std::string _match_id; ///< the match in which they are muted
    int _unread = 0;
    bool _is_read_only = false;
    bool _is_panel_open = false;
};
