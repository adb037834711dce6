#pragma once
#include "game/interface/navigation/top_bar.h"
#include "game/talk/messages/composer.h"
#include "game/talk/messages/writing_desk.h"

class Avatar;
class EmptyState;
class GlyphBox;
class PanelBox;
class ThreadSkeleton;

/// The screen of a conversation, with one player or a group. Derived classes only say which conversation it is.
///
/// Messages are shown as soon as they are written. The back end confirms them later, or they can be sent again, even if
/// the player has left the screen in the meantime. When the player returns, everything is as it was.
class ChatScreenBase : public Control {
public:
    static constexpr float MIN_THREAD_HEIGHT = 96;

    /// Shows only these messages, without a back end. They are numbered in the given order.
    void show_messages(std::vector<ChannelMessage> messages, std::string channel_id = "chan-test");
    MessageThread& thread() const { return _thread; }
    Composer& composer() const { return _composer; }

protected:
    ChatScreenBase();
    void ready() override;
    void resize() override { _lay_out(); }
    void leave() override;

    // To be defined by derived classes
    /// Requests the conversation from the back end, then calls `start_conversation_async`, or `refuse_async`. Called
    /// again if there was no connection.
    virtual Task<> open_conversation_async() = 0;
    /// Joins the channel to receive its new messages. Returns the channel's id, or "" if that is impossible.
    virtual Task<std::string> open_channel_async() = 0;
    virtual WritingDesk::Send sender() const = 0;
    /// Returns the text for an error of the back end.
    virtual std::string map_error(const std::string& code) const;
    /// True to show the names and colours of the other authors, as in a group.
    virtual bool colors_authors() const { return false; }
    /// The notifications that are marked as read together with the conversation: their type, and whether one with this
    /// data belongs to it.
    virtual std::string notification_type() const { return ""; }
    virtual bool notification_matches(const Json&) const { return false; }
    struct EmptyCopy {
        std::string glyph = "chat", title = "Aucun message", message = "", greeting = "Salut !";
    };
    virtual EmptyCopy empty_state_copy() const { return {}; }
    virtual std::string greeting_action_text() const { return "Saluer"; }
    /// Shown above the very first message.
    virtual std::string history_start_text() const { return "Début de la conversation"; }

    // For derived classes
    /// Call at the end of `ready`. Shows at once what is known of the conversation, and opens it. `name` identifies it
    /// on this device. If its channel is known, the messages are loaded without waiting for anything else, and
    /// `can_write` lets the player write at once.
    void begin(std::string name, std::string known_channel_id = "", bool can_write = false);
    /// `suppression_key` is that of the notices that would only repeat the conversation.
    void setup_chat(std::string suppression_key, int most_characters);
    /// Joins the channel and loads the messages. If joining fails, `fallback_channel_id` is used: the player can read
    /// and write, but new messages don't arrive by themselves.
    Task<> start_conversation_async(std::string fallback_channel_id);
    /// Call if the conversation can't be opened. Its history can still be read if the channel is known. If only the
    /// connection is missing, the player can already write, unless the conversation `was_closed` before.
    Task<> refuse_async(std::string error, std::string known_channel_id, bool was_closed = false);
    /// Keeps the player from writing, and shows the reason.
    void lock_composer(std::string reason);
    /// Call if there is nothing to show, with the reason.
    void give_up(std::string reason);

    // The bar
    TopBar& bar() const { return _bar; }
    /// Adds the avatar of the player or group. Pressing it or the name calls `action`.
    Avatar& install_header_identity(std::function<void()> action);
    void tint_subtitle(Color color);
    const std::string& channel_id() const { return _channel_id; }

private:
    void _lay_out();

    // Opening and closing
    Task<> _open();
    void _restore(WritingDesk::Conversation conversation);
    void _show_connection_lost();
    void _show_reconnected();
    void _follow_line(bool is_waiting);
    void _forget_player();
    /// Opens the conversation, or loads what was missed.
    void _refresh_conversation();

    // History
    Task<> _load_initial_async();
    Task<bool> _catch_up_async();
    void _on_message_received(const ChannelMessage& message);
    void _check_for_gaps();
    static void _recognize(const ChannelPage& page);
    Task<> _fetch_older_page_async();
    void _mark_read();

    // Writing
    void _show_letters();
    void _write(const std::string& text);
    void _try_again(const std::string& reference);
    void _handle_answer(const std::string& reference, const SentMessage& answer);
    void _on_bubble_tapped(const MessageBubble* bubble);
    void _offer_actions(const MessageBubble* bubble);
    void _on_message_action(const std::string& action, const ChannelMessage& message);

    // Empty state and banner
    void _refresh();
    void _refresh_history_header();
    void _update_empty_state();
    void _press_empty_state();
    void _show_banner(std::string text, bool is_transient);

    Margin& _content;
    Control& _stage;
    MessageThread& _thread;
    ThreadSkeleton& _skeleton;
    EmptyState& _empty;
    PanelBox& _banner;
    GlyphBox& _banner_dot;
    Label& _banner_label;
    Composer& _composer;
    TopBar& _bar;
    Timer _banner_timer;

    std::string _name, _channel_id, _suppression_key;
    std::string _player; ///< the player whose conversation it is
    bool _is_opening = false;
    bool _has_begun = false; ///< the back end has opened the conversation
    bool _is_joined = false; ///< new messages arrive at once
    bool _is_connection_lost = false; ///< the player was shown a message about it

    enum { UNKNOWN, KNOWN, MISSING } _history = UNKNOWN; ///< MISSING: it couldn't be loaded
    std::string _cursor; ///< where older messages start; "" if there are none
    std::int64_t _complete_up_to = 0; ///< no message is missing up to this number
    std::int64_t _marked_number = 0; ///< the number of the last message that was marked as read
    bool _is_first_loading = true; ///< the first loading scrolls to the unread messages
    bool _is_loading_older = false;
    bool _has_failed_to_load = false;
    Timer _next_check;
};
