#pragma once
#include "engine/base/flow.h"
#include "engine/scene/timer.h"
#include "game/talk/messages/message_thread.h"
#include <map>
#include <set>

/// Keeps the player's messages until they have arrived, and conversations as the player has left them, so that nothing
/// is lost by changing the screen or closing the game. A service.
class WritingDesk : public Node {
public:
    // Letters: messages that are being sent, or that have failed and can be sent again
    /// Sends a text with its reference. The task has to belong to a service, so that it continues when the screen is
    /// closed.
    using Send = std::function<Task<SentMessage>(std::string text, std::string reference)>;

    /// Oldest first.
    std::vector<ThreadMessage> letters_to(const std::string& channel_id) const;
    /// Saves a new letter. Call send() right after.
    ThreadMessage write(const std::string& channel_id, const std::string& text);
    /// Letters to the same channel are sent one after another, so that they arrive in the order in which they were
    /// written.
    void send(const std::string& reference, Send send);
    void throw_away(const std::string& reference);
    /// Call for messages that were received or loaded. If one of them is a letter, that has arrived.
    void recognize(const ChannelMessage& message);
    Signal<std::string, SentMessage> answered; ///< reference and result

    // Conversations
    struct Conversation {
        std::string channel_id;
        MessageThread::Messages messages;
        std::string cursor; ///< where older messages start; "" if there are none
        std::optional<MessageThread::Place> place; ///< what the player was reading; empty at the latest message
        std::string draft;
        std::int64_t left_at_ms = 0; ///< since the start of the game; set by `put_away`
    };
    /// Keeps a conversation for a quarter of an hour.
    void put_away(const std::string& name, Conversation conversation);
    /// Returns the conversation and stops keeping it. Returns nothing if none is kept.
    std::optional<Conversation> take_out(const std::string& name);

private:
    struct Letter : ThreadMessage {
        Send send; ///< empty once the letter is being sent
    };

    void ready() override;
    void leave() override;
    void _forget_player();
    void _load();
    void _save();
    void _changed();
    std::vector<Letter>::iterator _find(const std::string& reference);
    Letter* _next_to(const std::string& channel_id);
    Task<> _deliver(std::string channel_id);
    Task<SentMessage> _send_whole(Send send, std::string text, std::string reference);
    void _handle_answer(const std::string& reference, const SentMessage& answer);

    std::string _owner; ///< the player whose letters and conversations these are
    std::vector<Letter> _letters;
    std::set<std::string> _busy; ///< channels to which a letter is being sent
    Generation _lines; ///< changes when the connection is lost, and when it is back
    std::map<std::string, Conversation> _conversations;
    Timer _saving;
};
