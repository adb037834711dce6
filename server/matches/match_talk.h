#pragma once
#include "server/accounts/accounts.h"
#include <deque>

/// The chat of a match, from the lobby to its end. After that it can still be read.
class MatchTalk {
public:
    static constexpr int LONGEST_TEXT = 500;
    static constexpr std::size_t MOST_MESSAGES = 60; ///< the oldest are deleted
    static constexpr Rate RATE{0.5, 5}; ///< per player

    explicit MatchTalk(BackEnd& back_end) : _back_end(back_end) { }

    struct Said {
        std::string refusal; ///< a code; if it isn't empty, nothing was said
        Json message = nullptr; ///< for all players
    };
    /// `seat` is -1 in the lobby.
    Said say(const KnownPlayer& player, int seat, const Json& wish);
    /// Everything that was said so far, for a player who joins.
    Json history(const std::string& reader_id) const;
    /// Returns false if either of the two has blocked the other.
    bool is_heard(const std::string& sender_id, const std::string& reader_id) const;
    /// Returns what the player said in that message, or nothing if the message is no longer known.
    std::optional<std::string> text_of(const std::string& sender_id, const std::string& message_id) const;

private:
    BackEnd& _back_end;
    std::deque<Json> _messages;
    std::int64_t _count = 0;
    Allowances _allowances{RATE};
};
