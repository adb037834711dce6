/*
 * Plays a match turn by turn, for people and computer players alike. A request passes the checks
 * in _take_in_play(), and _game decides it. _tell_step() then sends the result, adds up how long
 * the boards need to show it, and either finishes the match or goes on. _go_on() passes the turn
 * if it is over and sets _alarm for the seat that has to act. If that rings first, _act() plays
 * for the seat and leads back into _tell_step(), so a match also moves on without any requests.
 */
#include "game/rules/ai_strategy.h"
#include "server/live/live_figures.h"
#include "server/matches/online_match.h"

// The match is played. Everybody sees the same, in the same order; what the boards need to show it is left to them
// before time is counted and before computer players go on.

static constexpr double SECONDS_FOR_ROLL = 1.1, SECONDS_FOR_CELL = 0.16, SECONDS_FOR_MOVE = 0.5;
// Limits how far the expected display may lag behind the clock, so that many quick steps can't
// delay the next turn without end.
static constexpr double MOST_SECONDS_BEHIND = 10;
static constexpr double THINKING = 0.6;
/// What a message may need on its way, there and back.
static constexpr double LENIENCE = 2;

int OnlineMatch::_seconds_for(const Player& player) const
{
    return player.strikes > 0 ? SHORT_TURN_SECONDS : TURN_SECONDS;
}

void OnlineMatch::_add_time_and_strikes(Json& told)
{
    // This describes the seat on turn at the time of the call, not the one that made the move. It
    // therefore has to be called after _game has changed.
    const Player& player = _player_at(_game->turn().seat);
    told["turnTimerSec"] = _seconds_for(player);
    told["strikes"] = player.strikes;
}

void OnlineMatch::_take_in_play(Player& player, MatchOp op, const Json& data)
{
    if (!has_begun())
        return _reject(player, op, "not_started");
    if (player.seat != _game->turn().seat || _game->phase() == Referee::Phase::MATCH_OVER)
        return _reject(player, op, "not_your_turn");
    // A roll is only accepted while the game waits for one, and every other operation only while
    // it doesn't.
    if ((op == MatchOp::INTENT_ROLL) != _game->is_rolling())
        return _reject(player, op, "not_now");
    if (op == MatchOp::INTENT_VALIDATE_TURN)
        return _play_all(player, data);
    if (op == MatchOp::INTENT_SELECT) {
        // A missing id becomes -1 and is left to the game to judge. Without a refusal, the move is
        // already made when this returns.
        Referee::Play play = _game->play(int32_in(data, "dieId", -1), int32_in(data, "pawnId", -1));
        if (!play.refusal.empty())
            return _reject(player, op, play.refusal);
        return _tell_step(MatchOp::MOVE_APPLIED, std::move(play.told), SECONDS_FOR_MOVE);
    }
    // Only this shows that he is there: his game makes forced moves by itself.
    player.strikes = 0;
    // The person takes over again, even if the computer had begun to play this turn for him.
    _plays_for_person = false;
    _roll(plan.kind == Kind::PRIVATE && bool_in(data, "deferred"));
}

void OnlineMatch::_roll(bool is_deferred)
{
    static DiceCup system_dice;
    auto* cup = _back_end.find<DiceCup>();
    // This must be set before _tell_step(), which marks the roll as deferred if a move has to be
    // chosen next.
    _is_deferred = is_deferred;
    _tell_step(MatchOp::ROLL_RESULT, _game->roll((cup ? *cup : system_dice).throw_dice()), SECONDS_FOR_ROLL);
}

/// A whole turn that was played on the player's device: every move of it is made, or none.
void OnlineMatch::_play_all(Player& player, const Json& data)
{
    const auto refuse = [&](std::string_view reason, int index = -1) {
        _reject(player, MatchOp::INTENT_VALIDATE_TURN, reason, index);
    };
    const Json& moves = list_in(data, "moves");
    const bool has_list = data.contains("moves") && data["moves"].is_array();
    if (!has_list || !std::ranges::all_of(moves, [](const Json& move) { return move.is_object(); }))
        return refuse("malformed_payload");
    if (moves.empty())
        return refuse("empty_batch");
    // Each move uses a die, so a list longer than the pool is refused before anything is tried.
    if (int(moves.size()) > _game->turn().pool.size())
        return refuse("too_many_moves");
    // The moves are tried on a copy. A refusal at the third of four moves therefore leaves _game
    // as it was, and no player has heard of the first two.
    Referee trial = *_game;
    std::vector<Json> told;
    for (const Json& move : moves) {
        // The index in a refusal is the number of moves that were accepted before, which is the
        // position of the faulty one, counted from 0.
        if (trial.phase() != Referee::Phase::SELECTION)
            return refuse("move_after_turn_end", int(told.size()));
        Referee::Play play = trial.play(int32_in(move, "dieId", -1), int32_in(move, "pawnId", -1));
        if (!play.refusal.empty())
            return refuse(play.refusal, int(told.size()));
        told.push_back(std::move(play.told));
    }
    // The list must use up the turn: if a move could still be chosen after it, the whole list is
    // refused.
    if (trial.phase() == Referee::Phase::SELECTION)
        return refuse("incomplete_turn", int(told.size()));
    _game.emplace(trial);
    // All moves but the last are only told. The last goes through _tell_step(), so that the match
    // goes on just once, with the display time of all moves: three take 1.5 seconds plus the cells
    // of the last.
    for (std::size_t i = 0; i + 1 < told.size(); i++) {
        _add_time_and_strikes(told[i]);
        _tell_all(MatchOp::MOVE_APPLIED, told[i]);
    }
    _tell_step(MatchOp::MOVE_APPLIED, std::move(told.back()), SECONDS_FOR_MOVE * double(told.size()));
}

/// One roll or move has been decided: all hear of it, and the match goes on.
void OnlineMatch::_tell_step(MatchOp op, Json told, double seconds_to_show)
{
    // A move with a die value of 6 takes 0.5 + 6 * 0.16 = 1.46 seconds.
    for (const int value : ints_in(told, "dieValues"))
        seconds_to_show += value * SECONDS_FOR_CELL;
    if (_is_deferred && _game->phase() == Referee::Phase::SELECTION)
        told["deferred"] = true;
    _add_time_and_strikes(told);
    _tell_all(op, told);
    const double now = double(_back_end.clock.milliseconds()) / 1000;
    // Steps queue up behind each other. At second 100, with boards busy until 103, a step of 1.46
    // seconds ends at 104.46. If they were busy until 109, it would end at 110.46, which is cut to
    // 110.
    _boards_busy_until = std::min(std::max(now, _boards_busy_until) + seconds_to_show, now + MOST_SECONDS_BEHIND);
    if (_game->phase() == Referee::Phase::MATCH_OVER)
        _finish();
    else
        _go_on();
}

void OnlineMatch::_go_on()
{
    if (_game->phase() == Referee::Phase::TURN_OVER) {
        // The seat must be read before pass_turn(), which replaces it.
        const int previous = _game->turn().seat;
        _game->pass_turn();
        _plays_for_person = _is_deferred = false;
        Json told{{"previous", previous}, {"next", _game->turn().seat}};
        _add_time_and_strikes(told);
        _tell_all(MatchOp::TURN_CHANGED, told);
    }
    // If the turn isn't over, the same seat gets its full time again for its next step.
    _await_seat(std::max(0.0, _boards_busy_until - double(_back_end.clock.milliseconds()) / 1000));
}

/// A person has his time; the computer only thinks for a moment.
void OnlineMatch::_await_seat(double seconds_to_show)
{
    const Player& player = _player_at(_game->turn().seat);
    const bool plays_itself = player.is_computer || _plays_for_person;
    // The time to act only starts when the boards have caught up. With 3 seconds left to show, a
    // computer player acts after 3.6 seconds.
    _alarm.set(seconds_to_show + (plays_itself ? THINKING : _seconds_for(player) + LENIENCE));
}

/// Nobody has acted for the seat on turn.
void OnlineMatch::_act()
{
    if (_game->phase() == Referee::Phase::MATCH_OVER)
        return abandoned.emit(); // and nobody has anything left to say
    const int seat = _game->turn().seat;
    const auto player = std::ranges::find(_players, seat, &Player::seat);
    if (!player->is_computer && !_plays_for_person) {
        // A missed deadline is one strike. Below the limit, the computer plays until the turn
        // passes or the person rolls, and no more strikes are added meanwhile. At the limit the
        // player is removed, and player mustn't be used after that.
        if (++player->strikes >= MOST_STRIKES)
            return _remove(player, "timeout_ejected");
        _plays_for_person = true;
    }
    if (_game->is_rolling())
        return _roll(false);
    const Turn& turn = _game->turn();
    _is_deferred = false;
    const auto choice = AiStrategy::choose_die_and_pawn(AiDifficulty::HEURISTIC, seat, _game->pawns(), turn.pool,
        turn.locked_pawn_ids, turn.double_six_active, Referee::rules(), _random);
    _tell_step(MatchOp::MOVE_APPLIED, _game->play(choice->die_id, choice->pawn.id).told, SECONDS_FOR_MOVE);
}

void OnlineMatch::_finish()
{
    constexpr double TIME_TO_TALK = 600;
    static constexpr const char* MODES[] = {"quick", "private", "ranked"};
    const Seats& ranking = _game->ranking().finish_order;
    Json told = Json::array();
    for (const int seat : ranking)
        told.push_back(seat);
    _tell_all(MatchOp::GAME_OVER, {{"ranking", std::move(told)}});
    // The match is kept for ten minutes after its end. When this alarm rings, _act() finds the
    // match over and gives it up.
    _alarm.set(TIME_TO_TALK);
    auto& figures = _back_end.part<LiveFigures>();
    // Only people still in the match are subtracted, as computer players aren't part of this
    // figure.
    figures.players_in_match -= int(std::ranges::count(_players, false, &Player::is_computer));
    if (!ranking.empty() && !_player_at(ranking[0]).is_computer)
        figures.note_winner(_back_end, _player_at(ranking[0]).known.display_name, MODES[int(plan.kind)]);
}
