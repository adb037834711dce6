#pragma once
#include "server/base/back_end.h"

/// Something that a player has written to others.
struct ChatMessage {
    std::string id;
    std::string channel_id;
    std::string circle_id; ///< "" where two talk
    std::string sender_id, sender_name;
    std::string text;
    std::string reference; ///< the sender's own name for it
    std::int64_t created_at_ms = 0; ///< whole seconds
    std::int64_t number = 0; ///< its place in the channel, from 1 on: the same for everybody
};
Json as_json(const ChatMessage& message);
/// Its beginning, on one line.
std::string preview_of(const std::string& text);

/// People who talk with one another. Groups and clubs provide theirs: `back_end.provide<Circles>(…)`.
class Circles {
public:
    virtual bool is_there(const std::string& circle_id) const = 0;
    virtual bool is_member(const std::string& circle_id, const std::string& user_id) const = 0;
    virtual std::vector<std::string> members(const std::string& circle_id) const = 0;
    /// Tells the others of a message, each in his own way of being told. Whoever `Messages::is_reading` has it already.
    virtual void announce(const std::string& circle_id, const ChatMessage& message) = 0;

protected:
    ~Circles() = default;
};

/// What players write to one another. Each conversation is a channel, of two players or of a circle, whose messages
/// have one order for everybody.
class Messages final : public Object {
public:
    static constexpr int LONGEST_TEXT = 500; ///< characters
    static constexpr Rate RATE{1, 20}; ///< of one player, wherever he writes
    static constexpr int MOST_COUNTED = 100; ///< as unread; there may be more

    explicit Messages(BackEnd& back_end);
    ~Messages() override;

    // Channels
    std::string channel_of_circle(const std::string& circle_id) const { return circle_id; }
    std::string channel_of_two(const std::string& one, const std::string& other) const;
    /// Makes it, if there is none yet: only then something can be written there.
    std::string open_channel_of_two(const std::string& one, const std::string& other);
    /// He is one of the two, or a member of the circle.
    bool may_read(const std::string& channel_id, const std::string& user_id) const;
    /// With all that was written there.
    void forget_circle(const std::string& circle_id);

    // Writing
    struct Written {
        std::string refusal; ///< "invalid_message", "muted", "suspended" or "rate_limited"; then nothing was written
        ChatMessage message;
    };
    /// Also tells the others. The same reference again answers as the first time, and writes nothing. Whether he may
    /// write there is for the caller to know.
    Written write(const std::string& channel_id, const std::string& sender_id, const std::string& text,
        const std::string& reference);

    // Reading
    std::optional<ChatMessage> find(const std::string& message_id) const;
    /// Newest first; `cursor` is where the page begins: "" for the newest, and in the answer when nothing is older.
    Json page(const std::string& channel_id, const std::string& reader_id, int limit, const std::string& cursor) const;
    struct News {
        std::int64_t last_at_ms = 0; ///< 0: nobody has written yet
        std::string preview, sender_id, sender_name; ///< of the last message
        int unread = 0; ///< by the reader, of what others have written
    };
    News news(const std::string& channel_id, const std::string& reader_id) const;
    /// He has read up to there, and all his devices hear of it.
    void mark_read(const std::string& user_id, const ChatMessage& message);
    /// By channel, how far he has read.
    Json read_state(const std::string& user_id);
    /// Where he has written with one other, the latest first.
    struct Conversation {
        std::string channel_id, other_id, other_name;
    };
    std::vector<Conversation> conversations_of(const std::string& user_id) const;

    // Having a conversation before one, on each device one at a time: what is written there is heard at once
    void join(Line& line, const std::string& channel_id);
    void leave(const Line& line);
    /// "" when there is none.
    std::string channel_before(const Line& line) const;
    /// He has it before him, on one of his devices.
    bool is_reading(const std::string& channel_id, const std::string& user_id) const;

private:
    using Two = std::tuple<std::string, std::string>;
    std::optional<Two> _two_of(const std::string& channel_id) const;
    Circles* _circles_of(const std::string& channel_id) const;
    /// From that number on downwards.
    std::vector<ChatMessage> _find(const std::string& channel_id, std::int64_t number, int most) const;
    std::vector<ChatMessage> _find_heard(
        const std::string& channel_id, const std::string& reader_id, std::int64_t number, int most) const;
    bool _hears(const std::string& reader_id, const std::string& sender_id, bool is_of_two) const;
    struct Mark {
        std::int64_t number = 0, at_ms = 0; ///< of the last message that was read
    };
    using Marks = std::unordered_map<std::string, Mark>; ///< by channel
    std::int64_t _read_up_to(const std::string& channel_id, const std::string& user_id) const;
    void _keep_marks();
    std::string _why_not(const std::string& sender_id, const std::string& text);
    void _tell_two(const Two& two, const ChatMessage& message);
    void _tell_circle(const ChatMessage& message);
    void _leave_behind(const std::string& id);
    void _clear();

    BackEnd& _back_end;
    Database& _database;
    std::unordered_map<std::string, std::vector<Line*>> _readers; ///< by channel
    std::unordered_map<const Line*, std::string> _before; ///< the channel of each
    std::unordered_map<std::string, ChatMessage> _latest; ///< of each channel that somebody has before him
    /// What players have read just now. Ten read a message at the same moment, and then the next one: it is written
    /// down once for all.
    std::unordered_map<std::string, Marks> _marks;
    Alarm _keeping{_back_end, [this] { _keep_marks(); }};
    Alarm _clearing{_back_end, [this] { _clear(); }};
    Allowances _allowances{RATE};
};
