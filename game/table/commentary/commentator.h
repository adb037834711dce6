#pragma once
#include "game/ludo/match/turns/move_record.h"
#include "game/ludo/match/turns/shown_pawn.h"
#include "game/ludo/rules/board_config.h"
#include "game/ludo/rules/move_result.h"
#include "game/table/commentary/commentary_voice.h"

/// A service that comments on matches aloud, in French.
///
/// Follows the match by its events, remembers the pawns as the board shows them, and recognises special moments: a
/// revenge, a third double six, a new leader, time running out.
class Commentator : public CommentaryVoice {
public:
    static constexpr int QUIET_TURN_MS = 6000; ///< silence after which the next player is announced
    static constexpr int NEAR_FINISH_PROGRESS = 39; ///< where the last quarter of the ring begins
    static constexpr int BIG_MOVE = 10; ///< cells that one pawn covers in a turn

    /// Starts commenting on a match, with the given pawns or, if there are none, those on the board.
    void reset_match(PawnList pawns = {});
    /// Seconds after which a roll is commented on even if nobody has reported that the dice are visible.
    double reveal_fallback_s = 1.9;

protected:
    void ready() override;

private:
    // commentator.cpp: a match, its turns and its dice
    struct Line {
        std::string situation;
        int seat = -1;
        bool follows = false; ///< waits for the other lines and never interrupts
    };
    void _leave_match();
    Task<> _refresh_pawns();
    void _dice_rolled(int seat, const DieValues& values, int sixes, bool is_double_six);
    std::vector<Line> _lines_for_roll(int seat, const DieValues& values, int sixes, bool is_double_six);
    void _begin_turn(int seat);
    void _hold(std::vector<Line> lines);
    void _dice_revealed();
    void _tell_roll();
    Task<> _say_when_shown(std::string situation, int seat);
    Task<> _between_turns(int next_seat);
    bool _tell_leader();
    void _turn_timer_started(int seconds);
    void _strikes_changed(int strikes);
    void _game_over();

    // commentator_moves.cpp: what the pawns do
    void _move_played(const Pawn& pawn, const MoveResult& result);
    void _captured(const ShownPawn& victim, const ShownPawn& captor);
    void _pawn_advanced(
        const ShownPawn& pawn, PawnState from, int from_progress, PawnState to, int to_progress, int distance);
    void _pawn_finished(const ShownPawn& pawn);
    void _move_undone(const UndoRecord& undone);
    void _move_blocked(std::string_view reason);
    void _say_best(const std::vector<Line>& candidates);
    bool _is_threatened(const Pawn& pawn) const;
    bool _is_stuck_at_home(int seat) const;
    int _count_finished(int seat) const;
    /// The seats that are still playing, with the progress of all their pawns.
    std::vector<std::pair<int, int>> _standings() const;

    PawnList _pawns; ///< as the board has shown them so far
    bool _is_sorry = false; ///< alternates between the two kinds of lines for ordinary captures

    struct Seat {
        int suffered = 0; ///< captures
        int last_captor = -1;
        int sixless_rolls = 0; ///< first rolls in a row without a six, while no pawn is out
        bool has_no_move = false; ///< reported since the last roll, and without a comment so far
    };
    struct Match {
        std::array<Seat, BoardConfig::PLAYER_COUNT> seats;
        int leader = -1;
        int strikes = 0; ///< turns in a row that the seat on turn has let run out
        int captor = -1; ///< the pawn that has captured and hasn't landed yet
        bool rolls_again = false; ///< the last roll was a double six that did not end the turn
    } _match;

    /// Whether a pawn has broken a gate this turn, and whether this has been commented on.
    enum class Gate : char { NONE, BROKEN, TOLD };
    struct Turn {
        int seat = -1;
        int double_sixes = 0, captures = 0, exits = 0;
        bool is_praised = false;
        std::array<int, PawnList::CAPACITY> distances{}; ///< cells that each pawn has covered
        std::array<Gate, PawnList::CAPACITY> gates{};
    } _turn;

    // Lines about a roll wait until the dice can be read
    std::vector<Line> _held;
    Timer _reveal, _time_warning;
    bool _awaits_reveal = false, _is_revealed = false;
};
