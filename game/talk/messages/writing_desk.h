#pragma once
#include "engine/base/flow.h"
#include "engine/scene/timer.h"
#include "game/talk/messages/message_thread.h"
#include <map>
#include <set>

/// What the player has written to others and they have not got yet, and the conversations as he has left them: nothing
/// is lost when he goes elsewhere or ends the game. A service.
class WritingDesk : public Node {
public:
    // Letters: messages that are on their way, or have failed and wait for another try
    /// Sends a text that bears that reference. The task belongs to a service: the letter goes on without its screen.
    using Send = std::function<Task<SentMessage>(std::string text, std::string reference)>;

    /// Oldest first.
    std::vector<ThreadMessage> letters_to(const std::string& channel_id) const;
    /// Kept from now on; to be sent right after.
    ThreadMessage write(const std::string& channel_id, const std::string& text);
    /// Letters to one channel go one after another, and so arrive in the order in which they were written.
    void send(const std::string& reference, Send send);
    void throw_away(const std::string& reference);
    /// One of them, perhaps, as it was heard on the channel or read there.
    void recognize(const ChannelMessage& message);
    Signal<std::string, SentMessage> answered; ///< its reference, and how it went

    // Conversations
    struct Conversation {
        std::string channel_id;
        MessageThread::Messages messages;
        std::string cursor; ///< where older ones begin; "" when there are none
        std::optional<MessageThread::Place> place; ///< where he was reading; nothing at the end
        std::string draft;
        std::int64_t left_at_ms = 0; ///< since the start
    };
    /// For a quarter of an hour.
    void put_away(const std::string& name, Conversation conversation);
    std::optional<Conversation> take_out(const std::string& name);

private:
    struct Letter : ThreadMessage {
        Send send; ///< nothing once it has left
    };

    void ready() override;
    void leave() override;
    void _forget_others();
    void _load();
    void _save();
    void _changed();
    std::vector<Letter>::iterator _find(const std::string& reference);
    Letter* _next_to(const std::string& channel_id);
    Task<> _deliver(std::string channel_id);
    Task<SentMessage> _send_whole(Send send, std::string text, std::string reference);
    void _take_answer(const std::string& reference, const SentMessage& answer);

    std::string _owner; ///< whose they are
    std::vector<Letter> _letters;
    std::set<std::string> _busy; ///< channels to which one is under way
    Generation _lines; ///< ended when the connection goes, and when it is back
    std::map<std::string, Conversation> _conversations;
    Timer _saving;
};
