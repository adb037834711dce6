#pragma once
#include "engine/base/json.h"
#include "game/ludo/rules/freestyle_session.h"
#include "game/ludo/rules/turn.h"

/// A match as the back end decides it: what each roll and each wish leads to, by the rules that the game itself plays
/// by. It knows neither people nor time. To try something out, copy it.
class Referee {
public:
    enum class Phase {
        ROLL,
        REROLL,
        SELECTION,
        QUESTION, ///< the seat has to answer what its landing raised
        TURN_OVER,
        MATCH_OVER,
    };

    /// `seats` in turn order.
    Referee(const Seats& seats, int first_seat);
    /// From where the pawns stand, as far as there are such pawns; false when somebody has won there already.
    bool place_pawns(const std::vector<Pawn>& entries);

    // How things stand
    Phase phase() const { return _phase; }
    /// The phase in the clients' words.
    const char* state_name() const;
    bool is_rolling() const { return _phase == Phase::ROLL || _phase == Phase::REROLL; }
    const Turn& turn() const { return _turn; }
    const PawnList& pawns() const { return _pawns; }
    const Seats& seats() const { return _seats; }
    const RankingSnapshot& ranking() const { return _ranking; }
    /// The house's, for all online matches, with what a variant adds.
    const MatchRules& rules() const { return _rules; }
    /// The turn under way, for somebody who comes in the middle.
    Json live_state() const;

    // What happens. Each gives what the clients are told of it.
    Json roll(const DieValues& dice);
    struct Play {
        std::string_view refusal; ///< the reason in one word; then nothing has changed
        Json told = nullptr;
    };
    /// A computer player answers at once what its landing asks.
    Play play(int die_id, int pawn_id, bool is_computer = false);
    // Both return what happens to items.
    /// The next seat begins.
    Json pass_turn();
    /// The seat plays no more, and its pawns leave the ring. With only one left, the match is over.
    Json withdraw(int seat);

    // referee_items.cpp: a variant on top of the turns, whose session belongs to this match
    /// The match begins; to be called before anything happens. Copies of the referee share the session.
    void play_with(FreestyleSession& session);
    ItemTurn item_turn() const;
    /// No die moves a pawn, but an item might.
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
    FreestyleSession* _session; ///< one that does nothing, unless a variant is played
    bool _is_held = false;
};
