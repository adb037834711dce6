#pragma once
#include "server/base/back_end.h"

/// A message that a player has written to others.
struct ChatMessage {
    std::string id;
    std::string channel_id;
    std::string circle_id; ///< "" in a conversation of two
    std::string sender_id, sender_name;
    std::string text;
    std::string reference; ///< an id that the sender's client has chosen
    std::int64_t created_at_ms = 0; ///< in whole seconds
    std::int64_t number = 0; ///< its position in the channel, from 1; the same for all readers
};
Json as_json(const ChatMessage& message);
/// The beginning of the text, on one line.
std::string preview_of(const std::string& text);

/// Groups of players who share a conversation, called circles. Groups and clubs provide theirs with
/// `back_end.provide<Circles>(…)`.
class Circles {
public:
    virtual bool is_there(const std::string& circle_id) const = 0;
    virtual bool is_member(const std::string& circle_id, const std::string& user_id) const = 0;
    virtual std::vector<std::string> members(const std::string& circle_id) const = 0;
    /// Notifies the other members of a message, as suits this kind of circle. Those for whom `Messages::is_reading` is
    /// true have received it already.
    virtual void announce(const std::string& circle_id, const ChatMessage& message) = 0;

protected:
    ~Circles() = default;
};

/// Stores and delivers what players write to each other outside matches. Each conversation is a channel, either of two
/// players or of a circle. Its messages have the same order for everybody.
class Messages final : public Object {
public:
    static constexpr int LONGEST_TEXT = 500; ///< characters
    static constexpr Rate RATE{1, 20}; ///< per player, in all channels together
    static constexpr int MOST_COUNTED = 100; ///< as unread; there may be more

    explicit Messages(BackEnd& back_end);
    ~Messages() override;

    // Channels
    std::string channel_of_circle(const std::string& circle_id) const { return circle_id; }
    std::string channel_of_two(const std::string& one, const std::string& other) const;
    /// Creates the channel if there is none yet. Nothing can be written there before.
    std::string open_channel_of_two(const std::string& one, const std::string& other);
    /// True if the player is one of the two, or a member of the circle.
    bool may_read(const std::string& channel_id, const std::string& user_id) const;
    /// Deletes the circle's channel and everything that was written there.
    void forget_circle(const std::string& circle_id);

    // Writing
    struct Written {
        std::string refusal; ///< "invalid_message", "muted", "suspended" or "rate_limited"; then nothing was written
        ChatMessage message;
    };
    /// Also sends the message to the others. If the reference was used before, returns that message and writes nothing.
    /// Callers have to check whether the player may write there.
    Written write(const std::string& channel_id, const std::string& sender_id, const std::string& text,
        const std::string& reference);

    // Reading
    std::optional<ChatMessage> find(const std::string& message_id) const;
    /// Newest first. `cursor` is where the page begins, or "" for the newest messages; in the reply, "" means that
    /// there are no older ones.
    Json page(const std::string& channel_id, const std::string& reader_id, int limit, const std::string& cursor) const;
    struct News {
        std::int64_t last_at_ms = 0; ///< 0: no message yet
        std::string preview, sender_id, sender_name; ///< of the last message
        int unread = 0; ///< messages from others that the reader hasn't read
    };
    News news(const std::string& channel_id, const std::string& reader_id) const;
    /// Marks everything up to this message as read, and tells all devices of the player.
    void mark_read(const std::string& user_id, const ChatMessage& message);
    /// How far the player has read, by channel.
    Json read_state(const std::string& user_id);
    /// The player's conversations of two, latest first.
    struct Conversation {
        std::string channel_id, other_id, other_name;
    };
    std::vector<Conversation> conversations_of(const std::string& user_id) const;

    // Open conversations, one at a time on each device: new messages are sent there at once
    void join(Line& line, const std::string& channel_id);
    void leave(const Line& line);
    /// Returns "" if no conversation is open.
    std::string current_channel(const Line& line) const;
    /// True if the player has the conversation open on any device.
    bool is_reading(const std::string& channel_id, const std::string& user_id) const;

private:
    using Two = std::tuple<std::string, std::string>;
    std::optional<Two> _two_of(const std::string& channel_id) const;
    Circles* _circles_of(const std::string& channel_id) const;
    /// Returns the message with this number and older ones, newest first.
    std::vector<ChatMessage> _find(const std::string& channel_id, std::int64_t number, int most) const;
    std::vector<ChatMessage> _find_visible(
        const std::string& channel_id, const std::string& reader_id, std::int64_t number, int most) const;
    bool _can_see(const std::string& reader_id, const std::string& sender_id, bool is_of_two) const;
    struct Mark {
        std::int64_t number = 0, at_ms = 0; ///< of the last message that was read
    };
    using Marks = std::unordered_map<std::string, Mark>; ///< by channel
    std::int64_t _read_up_to(const std::string& channel_id, const std::string& user_id) const;
    void _store_marks();
    std::string _why_not(const std::string& sender_id, const std::string& text);
    void _send_to_both(const Two& two, const ChatMessage& message);
    void _send_to_circle(const ChatMessage& message);
    void _mark_deleted(const std::string& id);
    void _delete_marked();

    BackEnd& _back_end;
    Database& _database;
    std::unordered_map<std::string, std::vector<Line*>> _readers; ///< by channel
    std::unordered_map<const Line*, std::string> _current_channels; ///< the open channel of each line
    std::unordered_map<std::string, ChatMessage> _latest; ///< of each channel that is open somewhere
    /// How far players have read, as far as that isn't stored yet. All members of a circle may read each new message at
    /// once, so their marks are only stored every few seconds, together.
    std::unordered_map<std::string, Marks> _marks;
    Alarm _next_storing{_back_end, [this] { _store_marks(); }};
    Alarm _next_deletion{_back_end, [this] { _delete_marked(); }};
    Allowances _allowances{RATE};
};
