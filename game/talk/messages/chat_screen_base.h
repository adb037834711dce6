#pragma once
#include "game/interface/navigation/top_bar.h"
#include "game/talk/messages/composer.h"
#include "game/talk/messages/writing_desk.h"

class Avatar;
class EmptyState;
class GlyphBox;
class PanelBox;
class ThreadSkeleton;

/// The screen of a conversation, whoever takes part in it. A screen derived from it only tells which one that is.
///
/// What the player writes stands there at once. The back end confirms it later, or it waits for another try, also when
/// he has left meanwhile. When he comes back, he finds all as it was.
class ChatScreenBase : public Control {
public:
    static constexpr float MIN_THREAD_HEIGHT = 96;

    /// Just these, without a back end; they are numbered as they come.
    void show_messages(std::vector<ChannelMessage> messages, std::string channel_id = "chan-test");
    MessageThread& thread() const { return _thread; }
    Composer& composer() const { return _composer; }

protected:
    ChatScreenBase();
    void ready() override;
    void leave() override;

    // What a conversation tells of itself
    /// Asks the back end for it, then calls `start_conversation_async`, or `refuse_async`. Called anew when there was
    /// no line.
    virtual Task<> open_conversation_async() = 0;
    /// Has the player hear what is written there; gives the channel, or "" when that is impossible.
    virtual Task<std::string> open_channel_async() = 0;
    virtual WritingDesk::Send sender() const = 0;
    virtual std::string map_error(const std::string& code) const;
    /// As a group has it: names and colours for the others.
    virtual bool colors_authors() const { return false; }
    /// Which notifications are read with it.
    virtual std::string notification_type() const { return ""; }
    virtual bool notification_matches(const Json&) const { return false; }
    struct EmptyCopy {
        std::string glyph = "chat", title = "Aucun message", message = "", greeting = "Salut !";
    };
    virtual EmptyCopy empty_state_copy() const { return {}; }
    virtual std::string greeting_action_text() const { return "Saluer"; }
    /// Above the first message of all.
    virtual std::string history_start_text() const { return "Début de la conversation"; }

    // What it does
    /// Last in `ready`: shows at once what is known of it, and opens it. `name` is its own on this device. Where its
    /// channel is known, its messages come without waiting for all else.
    void begin(std::string name, std::string known_channel_id = "", bool can_write = false);
    /// `suppression_key`: of the notices that would only repeat it.
    void setup_chat(std::string suppression_key, int most_characters);
    Task<> start_conversation_async(std::string fallback_channel_id);
    /// It can't be opened. Its past can still be read where its channel is known.
    Task<> refuse_async(std::string error, std::string known_channel_id);
    void lock_composer(std::string reason);
    /// There is nothing to show, for that reason.
    void give_up(std::string reason);

    // The bar
    TopBar& bar() const { return _bar; }
    /// The face and the name of whom one talks with; pressing them calls `action`.
    Avatar& install_header_identity(std::function<void()> action);
    void tint_subtitle(Color color);
    const std::string& channel_id() const { return _channel_id; }

private:
    void _lay_out();

    // Coming and going
    Task<> _open();
    void _restore(WritingDesk::Conversation conversation);
    void _tell_line_is_lost();
    void _follow_line(bool is_waiting);
    void _forget_player();
    /// Opens the conversation, or brings what has been missed.
    void _look_again();

    // History
    Task<> _load_initial_async();
    Task<bool> _catch_up_async();
    void _look_for_gaps();
    static void _recognize(const ChannelPage& page);
    Task<> _load_older();
    void _mark_read();

    // Writing
    void _show_letters();
    void _write(const std::string& text);
    void _try_again(const std::string& reference);
    void _take_answer(const std::string& reference, const SentMessage& answer);
    void _offer_actions(const MessageBubble& bubble);
    void _act(const std::string& action, const ChannelMessage& message);

    // What stands over the messages
    void _refresh();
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
    std::string _player; ///< whose conversation it is
    bool _is_opening = false;
    bool _has_begun = false; ///< the back end has found it
    bool _is_joined = false; ///< what is written there is heard at once
    bool _is_connection_lost = false; ///< so the player was told

    enum { UNKNOWN, KNOWN, MISSING } _history = UNKNOWN;
    std::string _cursor; ///< where older messages begin; "" when there are none
    std::int64_t _whole_up_to = 0; ///< the number of the message up to which none is missing
    std::int64_t _marked = 0; ///< that of the last one that was marked as read
    bool _is_first_look = true; ///< it shows what is new
    bool _is_loading_older = false;
    bool _has_failed_to_load = false;
    Timer _next_look;
};
