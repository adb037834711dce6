#pragma once
#include "engine/base/json.h"
#include "game/ludo/rules/match_op.h"
#include "game/ludo/rules/pawn.h"
#include <functional>
#include <memory>

/// The table at which a match is played: who sits there, and how to reach them.
class GameTable {
public:
    /// The seats that are still taken, in turn order.
    virtual Seats seats() const = 0;
    virtual bool is_computer(int seat) const = 0;

    // Messages to the players; computer players don't receive any
    virtual void tell(int seat, MatchOp op, const Json& data) = 0;
    virtual void tell_all(MatchOp op, const Json& data) = 0;
    static constexpr int WATCHER = 4; ///< stands for spectators, in place of a seat
    /// Sends each player what they may know. Spectators only get what everybody may know.
    virtual void tell_each(MatchOp op, const std::function<Json(int viewer_seat)>& seen_by) = 0;
    /// `more` tells what was refused if that could be unclear: the "index" in a list, or an "action".
    virtual void reject(int seat, MatchOp op, std::string_view reason, const Json& more = Json::object()) = 0;

    /// Removes the player from the seat. Everybody is told, including the `MatchPlay`.
    virtual void remove(int seat, const char* reason) = 0;
    /// Ends the match with the places as they are.
    virtual void finish() = 0;

protected:
    ~GameTable() = default;
};

/// The game that is played in an online match, from its beginning to its end. The match knows who sits where and on
/// which line; this class knows what may happen in the game. It sets its own alarms.
class MatchPlay {
public:
    virtual ~MatchPlay() = default;

    /// Adds to the message that everybody receives at the start: "activePlayers", "allPawns", "activePlayer" and the
    /// like.
    virtual void describe(Json& match_start) const = 0;
    /// Called after that message has been sent.
    virtual void begin() = 0;
    /// Handles a player's request. Returns false if this game has no such request.
    virtual bool take(int seat, MatchOp op, const Json& data) = 0;
    /// Called when the seat has become empty, and others play on.
    virtual void seat_left(int seat) = 0;
    /// The seats that have finished so far, winner first.
    virtual Seats ranking() const = 0;
    /// How many turns the seat's player has played themselves; in a race, cycles.
    virtual int turns_of(int seat) const = 0;

    // For players who come back and spectators who join in the middle
    virtual Json live_state() const = 0;
    struct Message {
        MatchOp op;
        Json data;
    };
    /// Messages that must follow `live_state`, also for players who were cut off for a while. `seat` is the player's
    /// seat or `WATCHER`.
    virtual std::vector<Message> further_state(int seat) const { return {}; }
    /// "turnTimerSec" and "strikes" for the seat on turn. Empty if the game has no turns.
    virtual Json time_left() const { return Json::object(); }
};

/// The settings of a game, which were agreed on before the match.
struct PlayPlan {
    std::string variant = {}; ///< of `FreestyleVariant`
    bool takes_whole_turns = false; ///< each turn is played on the player's device and sent as a whole
    std::vector<Pawn> pawns = {}; ///< for developers: where the pawns stand at the start
    int first_seat = -1; ///< -1: drawn by lot
};

/// Creates the game for races, which have no turns. Provided by the module for races.
class RacePlays {
public:
    virtual std::unique_ptr<MatchPlay> create_play(GameTable& table, const PlayPlan& plan) = 0;

protected:
    ~RacePlays() = default;
};
