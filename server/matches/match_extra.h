#pragma once
#include "engine/base/json.h"
#include "game/ludo/rules/match_op.h"
#include <optional>

/// A match as other modules know it.
struct MatchFacts {
    struct Player {
        std::string user_id; ///< for a computer player see `COMPUTER_USER_ID`
        int seat = -1; ///< -1 in the lobby
        bool is_computer = false, is_guest = false;
        /// 0 until the match is over, then 1 for the winner. Players who hadn't finished by then share the next place.
        int place = 0;
        int turns = 0; ///< that the player has played themselves; in a race, cycles
        /// "left", "disconnected" or "timeout_ejected" if the player left before finishing
        std::string left_because = {};
    };
    std::string id;
    std::string mode; ///< "quick", "private" or "ranked"
    std::string variant; ///< of `FreestyleVariant`
    std::string event_id, table; ///< what a quick match was searched for, if anything
    int size = 4; ///< number of seats
    bool is_arranged = false; ///< the back end has chosen who may take part
    std::string host_id; ///< of a private room; "" until the host has come
    std::int64_t began_at_ms = 0, ended_at_ms = 0; ///< Unix time; 0 before
    /// Who takes part now. Once the match is over, everybody who was there at its beginning: first the winner, last
    /// whoever left first. Accounts that have been deleted since are missing.
    std::vector<Player> players;
};

/// The participants of a match, to whom other modules can send messages.
class MatchAudience {
public:
    virtual void tell(const std::string& user_id, MatchOp op, const Json& data) = 0;
    /// Also reaches spectators.
    virtual void tell_all(MatchOp op, const Json& data) = 0;

protected:
    ~MatchAudience() = default;
};

/// An extension by which another module adds to every match: looks, clubs, stakes, reactions, voices, rewards,
/// statistics. After `back_end.provide<MatchExtra>(module)`, each match calls the module without knowing it by name.
///
/// The database changes and messages of each of these functions take effect together, or not at all. If one fails,
/// neither the match nor another module notices.
class MatchExtra {
public:
    /// True if a quick match can be searched for this event, or for this table. `why_not` decides who may take part.
    virtual bool has_event(const std::string& event_id) { return false; }
    virtual bool has_table(const std::string& table) { return false; }
    /// How many people a match for the event needs. It waits for them before computer players take the other seats.
    virtual int people_for(const std::string& event_id) { return 1; }
    /// The only players who may meet in this player's match for the event, including the player. Empty if everybody
    /// may.
    virtual std::vector<std::string> party_for(const std::string& event_id, const std::string& user_id) { return {}; }
    /// Returns why the player may not take part, as a code that the game knows, or "" if they may. Called before the
    /// player is sent to the match, and again when they join. "match_not_found" hides the match from the player.
    virtual std::string why_not(const MatchFacts& match, const std::string& user_id) { return ""; }
    /// Adds to the state of the lobby, which is sent to everybody each time it changes (message 100).
    virtual void describe_lobby(const MatchFacts& match, Json& lobby_state) { }
    /// Adds to the message at the start (message 101), which spectators receive when they join.
    virtual void describe_start(const MatchFacts& match, Json& match_start) { }
    /// Called when the match begins, before anybody is told.
    virtual void begins(const MatchFacts& match) { }
    /// Handles a player's request that is not part of the game itself; also called in the lobby. Returns nothing if the
    /// request is not for this module, "" if it was accepted, or else the reason as a code. What follows from the
    /// request is sent by `audience`.
    virtual std::optional<std::string> take(
        MatchAudience& audience, const MatchFacts& match, const std::string& user_id, MatchOp op, const Json& data)
    {
        return {};
    }
    /// Called when the match is over. Messages that are sent now reach the players before the result (message 106).
    /// Called again later if the database refuses what any module writes.
    virtual void ended(const MatchFacts& match) { }

protected:
    ~MatchExtra() = default;
};
