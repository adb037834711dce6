#pragma once
#include "game/ludo/rules/pawn_move_planner.h"

/// How a match continues.
enum class TurnStep {
    ROLL, ///< the same seat rolls again
    MOVE, ///< the seat moves a pawn with one of its dice
    PASS, ///< the turn passes to the next seat
};

/// The turn of one seat: its dice, and how the turn continues. Used by local matches, simulated games and the server.
struct Turn {
    int seat = 0;
    DicePool pool; ///< the dice that may still be played
    Ids locked_pawn_ids; ///< pawns that have captured and may not move again this turn
    int roll_chain_count = 0;
    bool double_six_active = false; ///< a double six was rolled, so that a gate can be broken
    bool bonus_roll_earned = false; ///< the seat rolls again once the dice are played
    int next_die_id = 0; ///< keeps counting during the whole match

    /// Begins the turn of the given seat.
    void begin(int next_seat);
    /// Adds the roll to the pool. Returns PASS if it was one roll too many, which loses all dice. Returns MOVE even if
    /// no pawn can move.
    TurnStep take_roll(const DieValues& roll, const MatchRules& rules);
    bool can_move(const PawnList& pawns, const MatchRules& rules) const;
    /// Returns the dice that would be spent if the pawn played the die, and the result of the move.
    DieChoicePlan plan(const Pawn& pawn, const Die& die, const PawnList& pawns, const MatchRules& rules) const;
    /// Plays the dice as one move of the pawn, an entry of `pawns`. Changes nothing if the move is not legal.
    MoveResult play(Pawn& pawn, const DicePool& dice, PawnList& pawns, const MatchRules& rules);
    /// Like play(), for a move that has already been judged.
    void carry_out(const MoveResult& move, const Ids& die_ids, Pawn& pawn, PawnList& pawns, const MatchRules& rules);
    /// Returns true if the seat has earned another roll, which begins with an empty pool.
    bool take_bonus_roll(const PawnList& pawns);
    /// Returns how the turn continues after a roll or a move. Uses up an earned bonus roll if no pawn can move.
    TurnStep next_step(const PawnList& pawns, const MatchRules& rules);
};

/// The seats that still play, in turn order, and those that have finished, the winner first.
struct RankingSnapshot {
    Seats remaining_players;
    Seats finish_order;

    /// Gives the seat the next place.
    FinishVerdict rank(int seat, const MatchRules& rules);
    /// Returns the seat whose turn follows, or `seat` itself if nobody else plays. `seats` are all seats in turn order.
    int next_after(int seat, const Seats& seats) const;
};

/// Releases the hostages of a seat that has finished, if the rules say so. Returns them in their new state.
PawnList release_hostages_of_finisher(int seat, PawnList& pawns, const MatchRules& rules);
/// Call when a player leaves while others play on. Takes the seat's pawns off the ring, where they could block the way
/// for ever, and releases its hostages. Returns all of these pawns in their new state.
PawnList withdraw_pawns(int seat, PawnList& pawns);
