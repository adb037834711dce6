#pragma once
#include "engine/base/json.h"
#include "engine/scene/node.h"
#include "game/table/hud/rail/match_chat.h"
#include <set>
#include <vector>

/// What somebody has said in an online match.
struct GameChatMessage {
    std::string message_id;
    std::string sender_id; ///< "" for what no player wrote
    std::string display_name;
    int seat = -1;
    std::string kind; ///< "text", "quick" or "emote"
    std::string id; ///< of a quick phrase; an emote itself
    std::string text;
    std::int64_t created_at_ms = 0; ///< Unix time
};

/// The chat of the online match that the player is in, from its lobby until he is in another one. The back end has the
/// say: also what the player himself has sent is there once it comes back from there.
class GameChatManager : public Node, public MatchChat {
public:
    static constexpr std::size_t HISTORY_MAX = 60;
    /// The chat with all that belongs to it, over whatever is on screen.
    static constexpr std::string_view PANEL_SCENE = "ui/social/game_chat_panel";

    /// The player can write and read now. Whoever offers to, asks first.
    bool is_available() const override;
    /// Oldest first; those of muted and blocked players left out.
    const std::vector<GameChatMessage>& get_messages() const { return _messages; }
    bool has_messages() const override { return !_messages.empty(); }
    int unread_count() const override { return _unread; }
    /// The match is over.
    bool is_read_only() const { return _is_read_only; }

    // An answer comes as a message, or as `send_failed`.
    void send_text(const std::string& text);
    void send_quick(const std::string& id);
    void send_emote(const std::string& id);
    /// What the player is told when it was refused.
    static std::string map_error(const std::string& code);

    /// For this match.
    void mute_player(const std::string& user_id);
    void unmute_player(const std::string& user_id);
    bool is_muted(const std::string& user_id) const { return _muted.contains(user_id); }

    bool is_panel_open() const override { return _is_panel_open; }
    void set_panel_open(bool open) override;
    void toggle_panel() { set_panel_open(!_is_panel_open); }

    Signal<GameChatMessage> message_received;
    Signal<> history_reset; ///< other messages altogether, or fewer
    Signal<std::string> send_failed; ///< why, for the player
    Signal<bool> read_only_changed;
    Signal<int, std::string> emote_received; ///< seat, emoji

private:
    void ready() override;
    void _take_message(const Json& told);
    void _take_history(const Json& messages, bool is_read_only);
    /// False for what the player does not see, or has seen.
    bool _keep(const GameChatMessage& message);
    void _set_unread(int count);
    void _set_read_only(bool read_only);
    void _reset();

    std::vector<GameChatMessage> _messages;
    std::set<std::string> _seen; ///< also those that were left out
    std::set<std::string> _muted;
    std::string _match_id; ///< in which they are muted
    int _unread = 0;
    bool _is_read_only = false;
    bool _is_panel_open = false;
};
