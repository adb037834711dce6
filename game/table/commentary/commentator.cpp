/*
 * Turns the events of a match into requests to the voice. Lines about a roll are prepared at the
 * end of the frame and held until the dice are revealed or a fallback timer runs out, and other
 * lines wait until the board has shown what they speak of. What the rolls and the lead need from
 * earlier turns is kept in `_match` and `_turn`, and `_pawns` holds a copy of the pawns that
 * follows the board. `reset_match` must run at the start of a match, as it clears all this and
 * allows the voice to speak.
 */
#include "game/table/commentary/commentator.h"
#include "engine/scene/tree.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/turns/turn_manager.h"

void Commentator::ready()
{
    CommentaryVoice::ready();
    auto& events = service<GameEvents>();
    events.match_context_started.connect(this, [this] { reset_match(); });
    events.game_started.connect(this, [this] {
        if (!service<GameSetup>().has_come_late)
            say("debut");
    });
    events.dice_outcome.connect(
        this, [this](int seat, const DieValues& values, int, int sixes, bool, bool is_double_six) {
            _dice_rolled(seat, values, sixes, is_double_six);
        });
    events.dice_revealed.connect(this, &Commentator::_dice_revealed);
    // The flag lives for one roll: it is set when there is no legal move, read and cleared by
    // `_lines_for_roll`, and cleared again when the next roll begins.
    const auto set_has_no_move = [this](int seat, bool has_no_move) {
        if (BoardConfig::is_seat(seat))
            _match.seats[std::size_t(seat)].has_no_move = has_no_move;
    };
    events.no_legal_move.connect(this, [set_has_no_move](int seat) { set_has_no_move(seat, true); });
    events.turn_state_changed.connect(this, [set_has_no_move](TurnState, TurnState state) {
        if (state == TurnState::ROLLING) // a turn that was passed after the last roll says nothing about this one
            set_has_no_move(service<TurnManager>().active_player(), false);
    });
    events.turn_ended.connect(this, [this](int, int next_seat) { _between_turns(next_seat); });
    events.turn_timer_started.connect(this, &Commentator::_turn_timer_started);
    events.turn_penalty_changed.connect(this, &Commentator::_strikes_changed);

    events.move_played.connect(
        this, [this](const Pawn& pawn, int, const MoveResult& result) { _move_played(pawn, result); });
    events.capture_impact.connect(this, &Commentator::_captured);
    events.pawn_advanced.connect(this,
        [this](const ShownPawn& pawn, PawnState from, int from_progress, PawnState to, int to_progress, int,
            int distance) { _pawn_advanced(pawn, from, from_progress, to, to_progress, distance); });
    events.barrier_formed.connect(this, [this](const ShownPawn& pawn) {
        if (_turn.exits < 2)
            say("barriere", pawn.player);
    });
    events.pawn_finished.connect(this, &Commentator::_pawn_finished);
    events.captives_released.connect(this, [this](int, const PawnList& released) {
        for (const Pawn& pawn : released)
            if (Pawn* last_shown = _pawns.find(pawn.id))
                *last_shown = pawn;
        _say_when_shown("otages_liberes", -1);
    });
    events.move_undone.connect(this, &Commentator::_move_undone);
    events.freestyle_event.connect(this, &Commentator::_refresh_pawns);
    events.player_left.connect(this, &Commentator::_refresh_pawns);
    events.move_blocked.connect(this, [this](const Pawn&, const std::string& reason) { _move_blocked(reason); });

    events.player_finished_ranked.connect(this, [this](int, int place) {
        if (place == 2 || place == 3)
            _say_when_shown(fmt::format("place_{}", place), -1);
    });
    events.victory.connect(this, [this](int seat) {
        // Otherwise lines about earlier moves would still follow the announcement of the winner.
        forget_waiting();
        // If a stranger or the computer has won, players don't want to hear the line for the winner's colour.
        say_now("victoire", service<GameSetup>().is_played_here(seat) ? seat : -1);
    });
    events.game_over.connect(this, &Commentator::_game_over);
    _reveal.timeout.connect(this, &Commentator::_tell_roll);
    _time_warning.timeout.connect(this, [this] { say("chrono"); });
}

void Commentator::reset_match(PawnList pawns)
{
    begin_match();
    BoardModel* board = service<TurnManager>().board_manager();
    // Pawns passed by the caller take precedence over those of the board. Without either, the list
    // is empty.
    _pawns = pawns.empty() && board ? board->all_pawns : pawns;
    if (board)
        board->leaving.connect(this, &Commentator::_leave_match);
    _match = {};
    // Seat -1 matches no player, so the first roll counts as a new turn.
    _begin_turn(-1);
    _held.clear();
    _awaits_reveal = _is_revealed = false;
    _reveal.stop();
    _time_warning.stop();
}

void Commentator::_leave_match()
{
    end_match();
    _reveal.stop();
    _time_warning.stop();
}

/// Items move pawns in many ways, and the pawns of a player who has left are removed, so this copies all pawns again.
Task<> Commentator::_refresh_pawns()
{
    if (co_await service<TurnManager>().all_shown())
        _pawns = service<TurnManager>().board_manager()->all_pawns;
}

// Dice ----------------------------------------------------------------------------------------------------------------

void Commentator::_begin_turn(int seat)
{
    _turn = {.seat = seat};
}

/// Waits for the end of the frame, when it is known whether the seat can use the dice.
void Commentator::_dice_rolled(int seat, const DieValues& values, int sixes, bool is_double_six)
{
    // Set at once and not in the deferred part, because the dice may be revealed before the frame
    // ends.
    _awaits_reveal = true;
    _is_revealed = false;
    forget_waiting();
    // The arguments are captured by value, since they may be gone when this runs. The match can
    // also end in between, hence the new check.
    tree().defer(*this, [=, this] {
        if (is_in_match() && BoardConfig::is_seat(seat))
            _hold(_lines_for_roll(seat, values, sixes, is_double_six));
    });
}

std::vector<Commentator::Line> Commentator::_lines_for_roll(
    int seat, const DieValues& values, int sixes, bool is_double_six)
{
    Seat& story = _match.seats[std::size_t(seat)];
    const bool is_stuck = _is_stuck_at_home(seat);
    // A roll after a double six belongs to the same turn, so the count of double sixes goes on and
    // `sixless_rolls` isn't counted again.
    if (seat != _turn.seat || !_match.rolls_again) {
        _begin_turn(seat);
        if (!is_stuck)
            story.sixless_rolls = 0;
        else if (sixes == 0)
            story.sixless_rolls++;
    }
    if (is_double_six) {
        story.sixless_rolls = 0; // the waiting is over
        _turn.double_sixes++;
        _match.rolls_again = _turn.double_sixes < BoardConfig::MAX_CONSECUTIVE_ROLLS;
        static constexpr const char* BY_COUNT[] = {"de_double_six", "de_double_six_deuxieme", "de_triple_double_six"};
        // Returns before the pair is named, as the catalogue has no "des_66". The second double
        // six in a turn takes index 1, and any after the third repeat the last entry.
        return {{BY_COUNT[std::min(_turn.double_sixes, 3) - 1], seat}};
    }
    _match.rolls_again = false;

    std::vector<Line> lines;
    if (values.size() >= 2)
        lines.push_back(
            {fmt::format("des_{}{}", std::max(values[0], values[1]), std::min(values[0], values[1])), seat});
    const bool has_no_move = std::exchange(story.has_no_move, false);
    constexpr int LONG_WAIT = 2;
    // For a seat stuck at home, the first roll without a six makes the count 1 and the second
    // makes it 2, which brings "de_attente_six". A six on the third finds the count still at 2, so
    // "de_enfin_six" is said and the count starts again. The branches exclude each other, so at
    // most one line follows the one for the dice.
    if (sixes > 0 && story.sixless_rolls >= LONG_WAIT) {
        story.sixless_rolls = 0;
        lines.push_back({"de_enfin_six", seat, true});
    } else if (sixes == 0 && story.sixless_rolls >= LONG_WAIT && is_stuck)
        lines.push_back({"de_attente_six", seat, true});
    else if (has_no_move)
        lines.push_back({"de_aucun_coup", seat, true});
    return lines;
}

void Commentator::_hold(std::vector<Line> lines)
{
    _held = std::move(lines);
    // If the dice were revealed before the lines were ready, they are told now. Otherwise the
    // timer makes sure that they are told even if no reveal arrives.
    if (std::exchange(_is_revealed, false))
        _tell_roll();
    else
        _reveal.start(reveal_fallback_s, false, Pace::REAL);
}

void Commentator::_dice_revealed()
{
    // Ignores a reveal that no roll is waiting for, for example when the timer has already told
    // the lines.
    if (!std::exchange(_awaits_reveal, false))
        return;
    // `_hold` either tells the lines or starts the timer. Without lines and without a timer, it
    // therefore hasn't run yet for this roll.
    if (_held.empty() && !_reveal.is_running())
        _is_revealed = true; // the lines for this roll follow at the end of the frame
    else
        _tell_roll();
}

void Commentator::_tell_roll()
{
    _reveal.stop();
    _awaits_reveal = false;
    // The line for the dice is tried first. If it starts, the following one is queued behind it,
    // and if it is refused, the following one can start at once.
    for (const Line& line : std::exchange(_held, {}))
        if (line.follows)
            say_after(line.situation, line.seat);
        else
            say(line.situation, line.seat);
}

// Between turns -------------------------------------------------------------------------------------------------------

Task<> Commentator::_say_when_shown(std::string situation, int seat)
{
    if (co_await service<TurnManager>().all_shown())
        say(situation, seat);
}

Task<> Commentator::_between_turns(int next_seat)
{
    _time_warning.stop();
    // The match may have ended during the wait, or a more telling line may be playing, and then
    // nothing is said.
    if (!co_await service<TurnManager>().all_shown() || !is_in_match() || is_speaking())
        co_return;
    const bool has_turn = service<TurnManager>().active_player() == next_seat; // online, the match may be ahead
    // The leader is examined first, even if the silence is too short for "tour", so that
    // `_match.leader` stays up to date.
    if (!_tell_leader() && silent_ms() > QUIET_TURN_MS && has_turn)
        say("tour", next_seat);
}

/// Announces the player who is clearly in the lead, if somebody else was before and nobody has finished yet. Returns
/// true if a line has started.
bool Commentator::_tell_leader()
{
    constexpr int CLEAR_LEAD = 6;
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++)
        if (_count_finished(seat) == BoardConfig::PAWNS_PER_PLAYER)
            return false;
    auto standings = _standings();
    if (standings.size() < 2)
        return false;
    std::ranges::sort(standings, std::greater(), &std::pair<int, int>::second);
    const auto& [seat, score] = standings[0];
    // With 40 to 35 points the lead is 5 and the former leader stays noted. With 41 to 35 it is 6,
    // which is enough.
    if (score - standings[1].second < CLEAR_LEAD)
        return false;
    // The new leader is noted even if the voice refuses the line, so the change isn't announced
    // late. The first leader of a match only fills the empty place.
    const int former = std::exchange(_match.leader, seat);
    return former >= 0 && former != seat && say("leader", seat);
}

void Commentator::_turn_timer_started(int seconds)
{
    constexpr int WARNING = 5, SHORTEST = 8;
    const auto& turns = service<TurnManager>();
    // A turn of 10 s gets its warning after 5 s, while one of 8 s gets none. The warning is for a
    // player at this device in an online match.
    if (is_in_match() && seconds > SHORTEST && turns.online
        && service<GameSetup>().is_local_seat(turns.active_player()))
        _time_warning.start(seconds - WARNING, false, Pace::REAL);
}

void Commentator::_strikes_changed(int strikes)
{
    // The new count is stored in any case, but only a rise is announced: 1 to 2 speaks, while 2 to
    // 0 is silent and lets the next strike count as a rise again.
    if (strikes > std::exchange(_match.strikes, strikes))
        say("penalite");
}

/// Waits until the winner's line is over.
void Commentator::_game_over()
{
    constexpr int PATIENCE_MS = 6000;
    // The usual 2 s in the queue could run out while the winner's line is still playing, so this
    // one may wait for 6 s.
    if (is_speaking())
        say_when_free("fin", PATIENCE_MS);
    else
        say("fin");
}
