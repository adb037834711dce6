#pragma once
#include "engine/base/json.h"
#include "game/ludo/rules/match_op.h"
#include "game/ludo/rules/pawn.h"
#include <functional>
#include <memory>

/// The table at which something is played: who sits there, and how to reach them.
class GameTable {
public:
    /// Who is still there, in turn order.
    virtual Seats seats() const = 0;
    virtual bool is_computer(int seat) const = 0;

    // What they hear; computer players hear nothing
    virtual void tell(int seat, MatchOp op, const Json& data) = 0;
    virtual void tell_all(MatchOp op, const Json& data) = 0;
    /// To each what he may know. Whoever only watches sees it from nobody's seat.
    static constexpr int WATCHER = 4;
    virtual void tell_each(MatchOp op, const std::function<Json(int viewer_seat)>& seen_by) = 0;
    /// `more` tells what was refused, if there can be a doubt: the "index" in a list, an "action".
    virtual void reject(int seat, MatchOp op, std::string_view reason, const Json& more = Json::object()) = 0;

    /// Whoever sits there has to go. All are told, what is played as well.
    virtual void remove(int seat, const char* reason) = 0;
    /// It is over, with the places as they are.
    virtual void finish() = 0;

protected:
    ~GameTable() = default;
};

/// What is played in an online match, from its beginning to its end. The match knows who sits where and on which line;
/// this knows what may happen there. It sets its own alarms.
class MatchPlay {
public:
    virtual ~MatchPlay() = default;

    /// Adds what all are told at the start: "activePlayers", "allPawns", "activePlayer" and the like.
    virtual void describe(Json& match_start) const = 0;
    /// All have been told.
    virtual void begin() = 0;
    /// Somebody wishes for something; false when nobody can wish for that here.
    virtual bool take(int seat, MatchOp op, const Json& data) = 0;
    /// Nobody sits there any more, and others play on.
    virtual void seat_left(int seat) = 0;
    /// Who has come in so far, the winner first.
    virtual Seats ranking() const = 0;
    /// How many turns the seat's player has played himself; in a race, cycles.
    virtual int turns_of(int seat) const = 0;

    // For somebody who comes in the middle, to watch or to play on
    virtual Json live_state() const = 0;
    struct Message {
        MatchOp op;
        Json data;
    };
    /// What he must hear after that; also whoever has been cut off for a while. `seat`: his, or `WATCHER`.
    virtual std::vector<Message> further_state(int seat) const { return {}; }
    /// For the seat on turn: "turnTimerSec", "strikes". Nothing where there are no turns.
    virtual Json time_left() const { return Json::object(); }
};

/// What was agreed on before the beginning.
struct PlayPlan {
    std::string variant = {}; ///< of `FreestyleVariant`
    bool takes_whole_turns = false; ///< played on the player's device and sent as one
    std::vector<Pawn> pawns = {}; ///< for developers: where they stand at the start
    int first_seat = -1; ///< -1: drawn by lot
};

/// Makes what is played in a race without turns. The room of the race provides it.
class RacePlays {
public:
    virtual std::unique_ptr<MatchPlay> create_play(GameTable& table, const PlayPlan& plan) = 0;

protected:
    ~RacePlays() = default;
};
