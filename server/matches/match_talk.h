#pragma once
#include "server/accounts/accounts.h"
#include <deque>

/// What the players of a match say to each other, from the lobby to after its end.
class MatchTalk {
public:
    static constexpr int LONGEST_TEXT = 500;
    static constexpr std::size_t MOST_MESSAGES = 60; ///< the oldest are forgotten
    static constexpr Rate RATE{0.5, 5}; ///< of one player

    explicit MatchTalk(BackEnd& back_end) : _back_end(back_end) { }

    struct Said {
        std::string refusal; ///< the reason in one word; then nothing was said
        Json message = nullptr; ///< for all players
    };
    /// `seat` is -1 in the lobby.
    Said say(const KnownPlayer& player, int seat, const Json& wish);
    /// For whoever comes.
    Json history(const std::string& reader_id) const;
    /// Whoever has blocked somebody, or is blocked by him, hears nothing of him.
    bool is_heard(const std::string& sender_id, const std::string& reader_id) const;
    /// What that player has said; nothing when it is not known any more.
    std::optional<std::string> text_of(const std::string& sender_id, const std::string& message_id) const;

private:
    BackEnd& _back_end;
    std::deque<Json> _messages;
    std::int64_t _count = 0;
    Allowances _allowances{RATE};
};
