#pragma once
#include "engine/base/json.h"
#include "game/ludo/rules/freestyle_session.h"
#include "game/ludo/rules/turn.h"

/// Decides a match by the same rules as the game: what follows from each roll and each request. It knows neither people
/// nor time. To try something out, copy it.
class Referee {
public:
    enum class Phase {
        ROLL,
        REROLL,
        SELECTION,
        QUESTION, ///< the seat has to answer a question that its last move has raised
        TURN_OVER,
        MATCH_OVER,
    };

    /// `seats` in turn order.
    Referee(const Seats& seats, int first_seat);
    /// Moves the pawns with these ids to their positions at the start. Returns false if somebody has already won there.
    bool place_pawns(const std::vector<Pawn>& entries);

    // State
    Phase phase() const { return _phase; }
    /// The phase as clients call it.
    const char* state_name() const;
    bool is_rolling() const { return _phase == Phase::ROLL || _phase == Phase::REROLL; }
    const Turn& turn() const { return _turn; }
    const PawnList& pawns() const { return _pawns; }
    const Seats& seats() const { return _seats; }
    const RankingSnapshot& ranking() const { return _ranking; }
    /// The Tamo rules, which hold for all online matches, with what a variant adds.
    const MatchRules& rules() const { return _rules; }
    /// The current turn, for somebody who joins in the middle.
    Json live_state() const;

    // Actions. Each returns what clients are told about it.
    Json roll(const DieValues& dice);
    struct Play {
        std::string_view refusal; ///< a code; if it isn't empty, nothing has changed
        Json message = nullptr;
    };
    /// A computer player immediately answers the question that its move raises.
    Play play(int die_id, int pawn_id, bool is_computer = false);
    // Both return what happens to items, as the events of a `FreestyleSession`.
    /// Begins the turn of the next seat.
    Json pass_turn();
    /// Takes the seat out of the match and its pawns off the ring. If only one seat is left, the match is over.
    Json withdraw(int seat);

    // referee_items.cpp: a variant that adds items to the turns. The match owns the variant's session.
    /// Call this when the match begins, before anything else. Copies of the referee share the session.
    void play_with(FreestyleSession& session);
    ItemTurn item_turn() const;
    /// True if no die can move a pawn, but an item might change that.
    bool is_held() const { return _is_held; }
    ItemResult use_item(int slot, int target, int second_target);
    ItemResult move_mine(int ring_index);
    /// Ends a turn that is held.
    ItemResult give_up();
    ItemResult resolve_choice(std::string_view action, int slot);
    ItemResult resolve_portal(bool traverse);
    Json answer_for_computer();

private:
    void _conclude(const FinishVerdict& verdict);
    void _follow_dice();
    void _follow_move();

    Seats _seats;
    PawnList _pawns;
    RankingSnapshot _ranking;
    Turn _turn;
    Phase _phase = Phase::ROLL;
    MatchRules _rules;
    FreestyleSession* _session; ///< does nothing unless a variant is played
    bool _is_held = false;
};
