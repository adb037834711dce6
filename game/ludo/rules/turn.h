#pragma once
#include "game/ludo/rules/pawn_move_planner.h"

/// What a match goes on with.
enum class TurnStep {
    ROLL, ///< by the same seat, once more
    MOVE, ///< of one of its pawns, by one of its dice
    PASS, ///< to the next seat
};

/// The turn of one seat: what it has rolled, what it may still play, and what follows from that. Matches on one device,
/// games played in thought and the back end all take their turns by it.
struct Turn {
    int seat = 0;
    DicePool pool; ///< what it may still play
    Ids locked_pawn_ids; ///< whoever has captured moves no more
    int roll_chain_count = 0;
    bool double_six_active = false; ///< a gate can be broken
    bool bonus_roll_earned = false; ///< which comes once the dice are played
    int next_die_id = 0; ///< goes on through the whole match

    /// The turn of that seat begins.
    void begin(int next_seat);
    /// Adds what was rolled. PASS: that was one roll too many, and all is lost. MOVE: if any pawn can.
    TurnStep take_roll(const DieValues& roll, const MatchRules& rules);
    bool can_move(const PawnList& pawns, const MatchRules& rules) const;
    /// What playing the die on the pawn spends and does.
    DieChoicePlan plan(const Pawn& pawn, const Die& die, const PawnList& pawns, const MatchRules& rules) const;
    /// Those dice as one move of the pawn, which is an entry of `pawns`; nothing has changed when it is not legal.
    MoveResult play(Pawn& pawn, const DicePool& dice, PawnList& pawns, const MatchRules& rules);
    /// The same for a move that was judged already.
    void carry_out(const MoveResult& move, const Ids& die_ids, Pawn& pawn, PawnList& pawns, const MatchRules& rules);
    /// True when the seat rolls again now, with a fresh pool.
    bool take_bonus_roll(const PawnList& pawns);
    /// What comes after a roll or a move; a bonus roll that is due is taken.
    TurnStep next_step(const PawnList& pawns, const MatchRules& rules);
};

/// Who still plays, in turn order, and who has finished, the winner first.
struct RankingSnapshot {
    Seats remaining_players;
    Seats finish_order;

    /// The seat takes the next place.
    FinishVerdict rank(int seat, const MatchRules& rules);
    /// Whose turn comes after that of `seat`; its own again when nobody else plays. `seats`: all, in turn order.
    int next_after(int seat, const Seats& seats) const;
};

/// Frees those whom a finisher still holds, where the rules want it, and returns them as they now are.
PawnList release_hostages_of_finisher(int seat, PawnList& pawns, const MatchRules& rules);
/// Whoever leaves while others play on takes his pawns off the ring, where they could bar the way for ever, and lets
/// his hostages go. Returns all of them as they now are.
PawnList withdraw_pawns(int seat, PawnList& pawns);
