#pragma once
#include "engine/base/json.h"
#include "game/ludo/rules/match_op.h"
#include <optional>

/// A match as other rooms know it.
struct MatchFacts {
    struct Player {
        std::string user_id; ///< of a computer player as in `COMPUTER_USER_ID`
        int seat = -1; ///< -1 in the lobby
        bool is_computer = false, is_guest = false;
        /// 0 until it is over; then 1 for the winner. Those who had not come in by then share the next place.
        int place = 0;
        int turns = 0; ///< that he has played himself; in a race, cycles
        /// "left", "disconnected" or "timeout_ejected" when he went before he had come in
        std::string left_because = {};
    };
    std::string id;
    std::string mode; ///< "quick", "private" or "ranked"
    std::string variant; ///< of `FreestyleVariant`
    std::string event_id, table; ///< what a quick match was looked for, if anything
    int size = 4; ///< how many seats there are
    bool is_arranged = false; ///< others have chosen who meets there
    std::string host_id; ///< of a private room; "" until he has come
    std::int64_t began_at_ms = 0, ended_at_ms = 0; ///< Unix time; 0 before
    /// Who is there. Once it is over all who began it, the winner first, and last whoever left first; without accounts
    /// that are deleted by then.
    std::vector<Player> players;
};

/// Those at a match, as other rooms reach them.
class MatchAudience {
public:
    virtual void tell(const std::string& user_id, MatchOp op, const Json& data) = 0;
    /// Those who watch, too.
    virtual void tell_all(MatchOp op, const Json& data) = 0;

protected:
    ~MatchAudience() = default;
};

/// What another room adds to every match: looks, clubs, stakes, reactions, voices, rewards, statistics. It is known
/// from `back_end.provide<MatchExtra>(room)` on; a match knows none of them by name.
///
/// What a room changes in the database and tells players while it hears of a match happens as a whole or not at all.
/// When it fails, neither the match nor another room notices.
class MatchExtra {
public:
    /// Whether there is such an event, or such a table, to look for a quick match by. Who may come in is asked apart.
    virtual bool has_event(const std::string& event_id) { return false; }
    virtual bool has_table(const std::string& table) { return false; }
    /// How many people make a match for that event; it waits for them before computer players take the other seats.
    virtual int people_for(const std::string& event_id) { return 1; }
    /// Who alone may meet in this player's match for that event, himself among them; everybody when there is none.
    virtual std::vector<std::string> party_for(const std::string& event_id, const std::string& user_id) { return {}; }
    /// Why this player may not come in, in one word that his game knows; "" when he may. Asked before he is sent there,
    /// and again when he comes. "match_not_found" hides the match from him.
    virtual std::string why_not(const MatchFacts& match, const std::string& user_id) { return ""; }
    /// Adds to what all are told in the lobby, each time it changes (message 100).
    virtual void describe_lobby(const MatchFacts& match, Json& lobby_state) { }
    /// Adds to what all are told at the start (message 101), and whoever comes to watch later.
    virtual void describe_start(const MatchFacts& match, Json& match_start) { }
    /// The match begins; nobody has been told yet.
    virtual void begins(const MatchFacts& match) { }
    /// A wish that is no part of what is played, also in the lobby. Nothing when it is not for this room; else why it
    /// is refused, in one word, or "". What comes of it is told by `audience`.
    virtual std::optional<std::string> take(
        MatchAudience& audience, const MatchFacts& match, const std::string& user_id, MatchOp op, const Json& data)
    {
        return {};
    }
    /// The match is over. What players are told now reaches them before its result (message 106). Asked again while the
    /// database refuses what some room writes.
    virtual void ended(const MatchFacts& match) { }

protected:
    ~MatchExtra() = default;
};
