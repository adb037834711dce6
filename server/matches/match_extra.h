#pragma once
#include "server/matches/match_play.h"

/// A match as other rooms know it.
struct MatchFacts {
    struct Player {
        std::string user_id; ///< of a computer player as in `COMPUTER_USER_ID`
        int seat = -1; ///< -1 in the lobby
        bool is_computer = false, is_guest = false;
        int place = 0; ///< 1 for the winner; 0 until it is over
        std::string left_because = {}; ///< "disconnected" or "timeout_ejected" when he went before the end
    };
    std::string id;
    std::string mode; ///< "quick", "private" or "ranked"
    std::string variant; ///< of `FreestyleVariant`
    std::string event_id, table; ///< what a quick match was looked for, if anything
    std::int64_t began_at_ms = 0, ended_at_ms = 0; ///< Unix time; 0 before
    std::vector<Player> players; ///< who is there; once it is over all who began it, the winner first
};

/// What another room adds to every match: looks, clubs, stakes, reactions, voices, rewards, statistics. It is known
/// from `back_end.provide<MatchExtra>(room)` on; a match knows none of them by name.
///
/// What a room changes in the database while it hears of a match is a transaction of its own: when that fails, neither
/// the match nor another room notices.
class MatchExtra {
public:
    /// Why this player may not come in, in one word that his game knows; "" when he may. Asked before he is sent there,
    /// and again when he comes.
    virtual std::string why_not(const MatchFacts& match, const std::string& user_id) { return ""; }
    /// Adds to what all are told in the lobby, each time it changes (message 100).
    virtual void describe_lobby(const MatchFacts& match, Json& lobby_state) { }
    /// Adds to what all are told at the start (message 101), and whoever comes to watch later.
    virtual void describe_start(const MatchFacts& match, Json& match_start) { }
    /// The match begins; nobody has been told yet.
    virtual void begins(const MatchFacts& match) { }
    /// A wish that is no part of what is played, also in the lobby, where `seat` is -1; false when it is not for this
    /// room. It tells by the table what comes of it.
    virtual bool take(
        GameTable& table, const MatchFacts& match, const std::string& user_id, MatchOp op, const Json& data)
    {
        return false;
    }
    /// The match is over. What players are told now reaches them before its result (message 106).
    virtual void ended(const MatchFacts& match) { }

protected:
    ~MatchExtra() = default;
};
