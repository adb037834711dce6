#include "server/matches/turn_play.h"
#include "game/ludo/rules/ai_strategy.h"
#include "game/ludo/rules/as_json.h"
#include <sodium.h>

// All clients see the same events in the same order. They get the time that they need to show them, before a player's
// time is counted and before computer players go on.

/// Seconds until the last player has loaded the match and seen its opening, and until most players have.
static constexpr double LOADING = 8, SOON_LOADED = 3.4;
static constexpr double SECONDS_FOR_ROLL = 1.1, SECONDS_FOR_CELL = 0.16, SECONDS_FOR_MOVE = 0.5;
/// The match waits at most so many seconds for boards that still show what has happened.
static constexpr double MOST_SECONDS_BEHIND = 10;
/// Seconds before a computer player acts.
static constexpr double THINKING = 0.6;
/// Seconds that messages may need to the client and back.
static constexpr double MESSAGE_DELAY = 2;

DieValues DiceCup::throw_dice()
{
    const auto die = [] { return int(randombytes_uniform(6)) + 1; };
    return {die(), die()};
}

static Referee _create_referee(const Seats& seats, const PlayPlan& plan, Random& random)
{
    const int lot = seats[int(random.below(std::uint32_t(seats.size())))];
    Referee referee(seats, plan.first_seat >= 0 ? plan.first_seat : lot);
    return referee.place_pawns(plan.pawns) ? referee : Referee(seats, lot);
}

TurnPlay::TurnPlay(BackEnd& back_end, GameTable& table, const PlayPlan& plan)
    : _back_end(back_end),
      _table(table),
      _plan(plan),
      _referee(_create_referee(table.seats(), plan, _random))
{
    if (auto* sessions = back_end.find<FreestyleSessions>())
        _session = sessions->create_session(plan.variant);
    if (_session)
        _referee.play_with(*_session);
}

void TurnPlay::describe(Json& match_start) const
{
    match_start["activePlayers"] = as_json(_referee.seats());
    match_start["allPawns"] = as_json(_referee.pawns());
    match_start["activePlayer"] = _referee.turn().seat;
    match_start["deferredMoves"] = _plan.takes_whole_turns;
    if (_session)
        match_start["freestyle"] = {{"variant", _plan.variant}, {"config", _session->config_dict()}};
    _add_time_and_strikes(match_start);
}

void TurnPlay::begin()
{
    _tell_state();
    _await_seat(_table.is_computer(_referee.turn().seat) ? SOON_LOADED : LOADING);
}

Json TurnPlay::live_state() const
{
    Json live = _referee.live_state();
    live.update(time_left());
    return live;
}

void TurnPlay::seat_left(int seat)
{
    const Referee::Phase before = _referee.phase();
    _tell_items("leave", seat, _referee.withdraw(seat));
    if (_referee.phase() == before)
        return;
    if (before == Referee::Phase::QUESTION && seat != _referee.turn().seat)
        _tell_items("portal", _referee.turn().seat, Json::array()); // the question has gone with the player who left
    _go_on();
}

// ---------------------------------------------------------------------------------------------------------------------
// Requests of the players

bool TurnPlay::take(int seat, MatchOp op, const Json& data)
{
    if (_session && _take_item(seat, op, data))
        return true;
    const bool wants_roll = op == MatchOp::INTENT_ROLL;
    if (!wants_roll && op != MatchOp::INTENT_SELECT && op != MatchOp::INTENT_VALIDATE_TURN)
        return false;
    if (seat != _referee.turn().seat || _referee.phase() == Referee::Phase::MATCH_OVER)
        _table.reject(seat, op, "not_your_turn");
    else if (wants_roll != _referee.is_rolling() || (op == MatchOp::INTENT_VALIDATE_TURN && !_plan.takes_whole_turns))
        _table.reject(seat, op, "not_now");
    else if (op == MatchOp::INTENT_SELECT)
        _play(seat, data);
    else if (op == MatchOp::INTENT_VALIDATE_TURN)
        _play_all(seat, data);
    else {
        // Only a roll shows that the player is there, as the game makes forced moves by itself.
        _strikes[std::size_t(seat)] = 0;
        _plays_for_person = false;
        _turns[std::size_t(seat)] += _referee.phase() == Referee::Phase::ROLL;
        _roll(_plan.takes_whole_turns && bool_in(data, "deferred"));
    }
    return true;
}

void TurnPlay::_roll(bool is_deferred)
{
    static DiceCup system_dice;
    auto* cup = _back_end.find<DiceCup>();
    _is_deferred = is_deferred;
    _tell_step(MatchOp::ROLL_RESULT, _referee.roll((cup ? *cup : system_dice).throw_dice()), SECONDS_FOR_ROLL);
}

void TurnPlay::_play(int seat, const Json& choice)
{
    Referee::Play play = _referee.play(int32_in(choice, "dieId", -1), int32_in(choice, "pawnId", -1));
    if (!play.refusal.empty())
        return _table.reject(seat, MatchOp::INTENT_SELECT, play.refusal);
    _tell_step(MatchOp::MOVE_APPLIED, std::move(play.message), SECONDS_FOR_MOVE);
}

/// Handles a whole turn that was played on the player's device: makes either all of its moves or none.
void TurnPlay::_play_all(int seat, const Json& data)
{
    const auto refuse = [&](std::string_view reason, int index = -1) {
        _table.reject(seat, MatchOp::INTENT_VALIDATE_TURN, reason, {{"index", index}});
    };
    const Json& moves = list_in(data, "moves");
    const bool has_list = data.contains("moves") && data["moves"].is_array();
    if (!has_list || !std::ranges::all_of(moves, [](const Json& move) { return move.is_object(); }))
        return refuse("malformed_payload");
    if (moves.empty())
        return refuse("empty_batch");
    if (int(moves.size()) > _referee.turn().pool.size())
        return refuse("too_many_moves");
    Referee trial = _referee;
    std::vector<Json> messages;
    for (const Json& move : moves) {
        if (trial.phase() != Referee::Phase::SELECTION)
            return refuse("move_after_turn_end", int(messages.size()));
        Referee::Play play = trial.play(int32_in(move, "dieId", -1), int32_in(move, "pawnId", -1));
        if (!play.refusal.empty())
            return refuse(play.refusal, int(messages.size()));
        messages.push_back(std::move(play.message));
    }
    if (trial.phase() == Referee::Phase::SELECTION)
        return refuse("incomplete_turn", int(messages.size()));
    _referee = trial;
    for (std::size_t i = 0; i + 1 < messages.size(); i++) {
        _add_time_and_strikes(messages[i]);
        _table.tell_all(MatchOp::MOVE_APPLIED, messages[i]);
    }
    _tell_step(MatchOp::MOVE_APPLIED, std::move(messages.back()), SECONDS_FOR_MOVE * double(messages.size()));
}

// ---------------------------------------------------------------------------------------------------------------------
// Results

/// Tells everybody about a roll or a move, and lets the match go on.
void TurnPlay::_tell_step(MatchOp op, Json message, double seconds_to_show)
{
    for (const int value : ints_in(message, "dieValues"))
        seconds_to_show += value * SECONDS_FOR_CELL;
    if (_is_deferred && _referee.phase() == Referee::Phase::SELECTION)
        message["deferred"] = true;
    _add_time_and_strikes(message);
    if (message.contains("freestyle"))
        _table.tell_each(op, [&](int viewer_seat) {
            Json view = message;
            view["freestyle"] = _session->seen_by(viewer_seat, message["freestyle"]);
            return view;
        });
    else
        _table.tell_all(op, message);
    if (op == MatchOp::MOVE_APPLIED)
        _tell_state();
    _note_showing(seconds_to_show + SECONDS_FOR_EVENT * double(list_in(message, "freestyle").size()));
    _go_on();
}

void TurnPlay::_go_on()
{
    if (_referee.phase() == Referee::Phase::MATCH_OVER) {
        _alarm.stop();
        return _table.finish();
    }
    if (_referee.phase() == Referee::Phase::TURN_OVER) {
        const int previous = _referee.turn().seat;
        const Json events = _referee.pass_turn();
        _plays_for_person = _is_deferred = false;
        Json message{{"previous", previous}, {"next", _referee.turn().seat}};
        _add_time_and_strikes(message);
        _table.tell_all(MatchOp::TURN_CHANGED, message);
        _tell_items("turn", _referee.turn().seat, events);
    }
    _await_seat(std::max(0.0, _boards_busy_until - double(_back_end.clock.milliseconds()) / 1000));
}

// ---------------------------------------------------------------------------------------------------------------------
// Time

int TurnPlay::_seconds_for(int seat) const
{
    return _strikes[std::size_t(seat)] > 0 ? SHORT_TURN_SECONDS : TURN_SECONDS;
}

void TurnPlay::_add_time_and_strikes(Json& message) const
{
    const int seat = _referee.turn().seat;
    message["turnTimerSec"] = _plays_for_person ? 0 : _seconds_for(seat); // 0: the player's time is up
    message["strikes"] = _strikes[std::size_t(seat)];
}

Json TurnPlay::time_left() const
{
    Json message = Json::object();
    if (_referee.phase() == Referee::Phase::MATCH_OVER)
        return message;
    _add_time_and_strikes(message);
    const int seat = _referee.turn().seat;
    if (!_table.is_computer(seat) && !_plays_for_person)
        message["turnTimerSec"] = std::clamp(int(_alarm.seconds_left() - MESSAGE_DELAY), 1, _seconds_for(seat));
    return message;
}

/// Clients need so many seconds to show what they have just been told.
void TurnPlay::_note_showing(double seconds)
{
    const double now = double(_back_end.clock.milliseconds()) / 1000;
    _boards_busy_until = std::min(std::max(now, _boards_busy_until) + seconds, now + MOST_SECONDS_BEHIND);
}

/// Starts the time of the seat on turn. People have a limit; the computer only thinks for a moment.
void TurnPlay::_await_seat(double seconds_to_show)
{
    const int seat = _referee.turn().seat;
    const bool plays_itself = _table.is_computer(seat) || _plays_for_person;
    _alarm.set(seconds_to_show + (plays_itself ? THINKING : _seconds_for(seat) + MESSAGE_DELAY));
}

/// Called when the time is up: acts for the seat on turn.
void TurnPlay::_act()
{
    const int seat = _referee.turn().seat;
    if (!_table.is_computer(seat) && !_plays_for_person) {
        if (++_strikes[std::size_t(seat)] >= MOST_STRIKES)
            return _table.remove(seat, "timeout_ejected");
        _plays_for_person = true;
    }
    if (_session && _table.is_computer(seat) && _use_item_for_computer())
        return;
    if (_referee.is_rolling())
        return _roll(false);
    if (_referee.is_held() || _referee.phase() == Referee::Phase::QUESTION)
        return _answer_for_player();
    const Turn& turn = _referee.turn();
    _is_deferred = false;
    const auto choice = AiStrategy::choose_die_and_pawn(AiDifficulty::HEURISTIC, seat, _referee.pawns(), turn.pool,
        turn.locked_pawn_ids, turn.double_six_active, _referee.rules(), _random);
    _tell_step(MatchOp::MOVE_APPLIED, _referee.play(choice->die_id, choice->pawn.id, true).message, SECONDS_FOR_MOVE);
}
