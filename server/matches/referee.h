#pragma once
#include "engine/base/json.h"
#include "game/rules/turn.h"

/// A match as the back end decides it: what each roll and each wish leads to, by the rules that the game itself plays
/// by. It knows neither people nor time. To try something out, copy it.
class Referee {
public:
    enum class Phase { ROLL, REROLL, SELECTION, TURN_OVER, MATCH_OVER };

    /// `seats` in turn order.
    Referee(const Seats& seats, int first_seat);
    /// From where the pawns stand, as far as there are such pawns; false when somebody has won there already.
    bool place_pawns(const std::vector<Pawn>& entries);

    // How things stand
    Phase phase() const { return _phase; }
    bool is_rolling() const { return _phase == Phase::ROLL || _phase == Phase::REROLL; }
    const Turn& turn() const { return _turn; }
    const PawnList& pawns() const { return _pawns; }
    const Seats& seats() const { return _seats; }
    const RankingSnapshot& ranking() const { return _ranking; }
    /// The house's, for all online matches.
    static const MatchRules& rules() { return HOUSE_RULES; }
    /// The turn under way, for somebody who comes in the middle.
    Json live_state() const;

    // What happens. Each gives what the clients are told of it.
    Json roll(const DieValues& dice);
    struct Play {
        std::string_view refusal; ///< the reason in one word; then nothing has changed
        Json told = nullptr;
    };
    Play play(int die_id, int pawn_id);
    /// The next seat begins.
    void pass_turn();
    /// The seat plays no more; its pawns stay where they are. With only one left, the match is over.
    void withdraw(int seat);

private:
    void _conclude(const FinishVerdict& verdict);

    Seats _seats;
    PawnList _pawns;
    RankingSnapshot _ranking;
    Turn _turn;
    Phase _phase = Phase::ROLL;
};
