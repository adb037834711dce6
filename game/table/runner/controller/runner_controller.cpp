/*
 * Runs a race on this device when offline and follows the server's when online. Offline, process()
 * advances the session's clock and cycles, and the moves of computers and player alike go through
 * _play_local() and _place_local(). Online, the player's requests are sent and kept in _pending,
 * and _predict() replays them on a copy so that dice, moves and cells already look spent. setup()
 * has to come before begin(), and _finish() closes the race once.
 */
#include "game/table/runner/controller/runner_controller.h"
#include "engine/scene/tree.h"
#include "game/ludo/match/game_events.h"

// Offline the time is the sum of the frames processed so far, so it stands still whenever
// processing is off. After 1.5 seconds of play the clock reads 1500.
RunnerController::RunnerController()
    : clock([this] { return online ? tree().clock().milliseconds() : std::int64_t(_elapsed * 1000); }),
      rng(Random::from_entropy()),
      _show(add<RunnerPawnShow>(*this))
{
    set_name("RunnerController");
}

void RunnerController::setup(BoardModel& board, MatchPresenter* presenter, bool is_online, int seat,
    const Seats& computer_seats, const Json& config)
{
    board_manager = board;
    online = is_online;
    local_seat = seat;
    _racers.seats = computer_seats;
    session = RunnerSession(RunnerSession::parse_config(config));
    _show.setup(board, presenter);
    // Offline the session decides everything itself, so no server events are needed.
    if (!online)
        return;
    auto& events = service<GameEvents>();
    events.net_runner_cycle.connect(this, &RunnerController::apply_server_cycle);
    events.net_runner_move.connect(this, &RunnerController::apply_server_move);
    events.net_runner_state.connect(this, &RunnerController::apply_server_state);
    events.net_runner_rejected.connect(this, &RunnerController::apply_server_reject);
    events.net_runner_mine.connect(this, &RunnerController::apply_server_mine);
    events.net_runner_wave.connect(this, &RunnerController::apply_server_wave);
    events.net_game_over.connect(this, &RunnerController::apply_game_over);
    if (auto* server = find_service<MatchServer>())
        server->caught_up.connect(this, [this] { _show.catch_up(); });
}

void RunnerController::begin()
{
    _running = true;
    // Only an offline race is started and driven from here. Online, a spectator sends nothing.
    if (!online) {
        session.start(board_manager->active_players, clock(), LOCAL_FIRST_CYCLE_DELAY_MS);
        set_process(true);
    } else if (auto* server = find_service<MatchServer>(); server && !spectating)
        server->send_board_open();
    state_changed.emit();
}

// Offline

void RunnerController::hold(bool is_held)
{
    // Stopping the frames also stops the offline clock, so a cycle loses no time while held. The
    // check for a finished race keeps a late release from restarting what _finish() has stopped.
    if (_running && !_over && !online)
        set_process(!is_held);
}

bool RunnerController::can_skip_to_end() const
{
    // The local player must have finished, and each seat still racing must belong to a computer,
    // so no person loses a turn.
    return _running && !_over && !online && session.finish_order.contains(local_seat)
        && std::ranges::all_of(session.active_seats(), [this](int seat) { return _racers.seats.contains(seat); });
}

void RunnerController::skip_to_end()
{
    if (!can_skip_to_end())
        return;
    _racers.finish(session, board_manager->all_pawns, clock(), rng);
    // The rest of the race was played without _after_move(), so the pawns are put in their final
    // places here instead of being animated move by move.
    for (const Pawn& pawn : board_manager->all_pawns)
        _show.place(pawn);
    _finish(session.finish_order);
}

void RunnerController::process(double seconds)
{
    // Comes before the clock is read, so that the tick already counts this frame.
    _elapsed += seconds;
    if (!board_manager)
        return;
    const std::int64_t now = clock();
    const RunnerSession::Tick events = session.tick(now, rng, board_manager->all_pawns, _racers.resting());
    // One tick can report both a closed and an opened cycle. The closing is handled first, so
    // listeners hear of the wave and the old cycle before the new dice.
    if (events.closed_cycle) {
        _after_wave(events.swallowed);
        cycle_closed.emit(events.closed_cycle);
        state_changed.emit();
    }
    if (events.opened_cycle) {
        // The computers must be prepared for the new cycle before _play_computers() asks for their
        // turns below.
        _racers.begin_cycle(now, rng);
        cycle_opened.emit(session.cycle, session.dice);
        state_changed.emit();
    }
    _play_computers(now);
}

void RunnerController::_play_computers(std::int64_t now_ms)
{
    // Several turns may be due in one frame. Each is asked for anew, since the one before has
    // changed the session and the pawns.
    while (const auto turn = _racers.next_turn(session, board_manager->all_pawns, now_ms, rng)) {
        const RunnerAi::Action& action = turn->action;
        if (action.kind == RunnerAi::Action::MINE)
            _place_local(turn->seat, action.die, action.cell, "");
        else
            _play_local(turn->seat, action.die, action.pawn, action.progress, "");
    }
}

bool RunnerController::_play_local(int seat, int die, int pawn_id, int dest, const std::string& action)
{
    const auto done = session.move(seat, session.cycle, die, pawn_id, dest, action, clock(), board_manager->all_pawns);
    // Only the local player hears of a refusal. A computer's failed move just returns false.
    if (!done.ok())
        return seat == local_seat && _refuse(done.reason);
    // Has to precede _finish(), which reports the number of lost pawns that this may still raise.
    _after_move(done.record);
    if (session.is_over())
        _finish(session.finish_order);
    return true;
}

bool RunnerController::_place_local(int seat, int die, int cell, const std::string& action)
{
    const auto done = session.place_mine(seat, session.cycle, die, cell, action, clock(), board_manager->all_pawns);
    if (!done.ok())
        return seat == local_seat && _refuse(done.reason);
    mine_placed.emit(done.record);
    state_changed.emit();
    return true;
}

// Offline and online

void RunnerController::_after_move(const RunnerMoveRecord& move)
{
    auto& events = service<GameEvents>();
    const auto announce = [&](int seat, int place) {
        seat_ranked.emit(seat, place);
        events.player_finished_ranked.emit(seat, place);
    };
    move_applied.emit(move);
    // The condition adds 0 or 1: only an unshielded local pawn that hits a mine counts as lost.
    _pawns_lost += move.seat == local_seat && move.mine >= 0 && !move.shielded;
    if (move.rank > 0)
        announce(move.seat, move.rank);
    // Seats ranked automatically take the places right after the mover's. With rank 2 and seats 3
    // and 0 in the list, seat 3 comes third and seat 0 fourth.
    for (int i = 0; i < move.auto_ranked.size(); i++)
        announce(move.auto_ranked[i], move.rank + 1 + i);
    _show.show_move(move);
    state_changed.emit();
}

void RunnerController::_after_wave(const SwallowedPawns& swallowed)
{
    // Sent even if the wave swallowed nobody.
    wave_advanced.emit(swallowed);
    for (const SwallowedPawn& pawn : swallowed) {
        _pawns_lost += pawn.seat == local_seat && !pawn.shielded;
        _show.show_swallowed(pawn);
    }
}

// Takes the ranking by value because the coroutine is suspended between frames and a reference
// might not outlast that.
Task<> RunnerController::_finish(Seats ranking)
{
    // A second call finds the flag set and leaves, so the results are announced once.
    if (std::exchange(_over, true))
        co_return;
    set_process(false);
    _forget_requests();
    state_changed.emit();
    race_over.emit(ranking);
    // The final events wait for running animations, but not forever: 600 frames are about 10
    // seconds at 60 frames a second.
    constexpr int PATIENCE = 600; ///< frames
    for (int frame = 0; frame < PATIENCE && is_animating(); frame++)
        co_await next_frame();

    auto& events = service<GameEvents>();
    const auto& setup = service<GameSetup>();
    if (!ranking.empty())
        events.victory.emit(ranking[0]);
    // Finds the first match, so if several seats count for the local profile, the best placed one
    // is reported. Places start at 1, and -1 means that none was ranked.
    const int* local = std::ranges::find_if(ranking, [&](int seat) { return setup.counts_for_local_profile(seat); });
    const int placement = local == ranking.end() ? -1 : int(local - ranking.begin()) + 1;
    events.match_context_ended.emit(ranking, placement, _pawns_lost, 0, session.cycle);
    events.game_over.emit(ranking);
}

// State of the race

std::int64_t RunnerController::remaining_ms() const
{
    return session.remaining_ms(clock());
}

std::int64_t RunnerController::next_cycle_in_ms() const
{
    // The clock can pass the opening time before a tick opens the cycle, hence the lower limit of
    // 0.
    return phase() == RunnerSession::PHASE_WAITING ? std::max<std::int64_t>(0, session.opens_at_ms - clock()) : 0;
}

RunnerController::Prediction RunnerController::_predict() const
{
    // Works on copies, so the real session and board change only through confirmed actions.
    Prediction race{session, board_manager ? board_manager->all_pawns : PawnList()};
    // Requests are replayed as if made one millisecond before the cycle ends, for example at 11999
    // if it ends at 12000. They were made in time, and the present clock might make them look
    // late.
    const std::int64_t in_time = session.ends_at_ms - 1;
    // The order matters, as a later request may build on where an earlier one left a pawn. A pawn
    // number of 0 or more marks a move, anything else a mine.
    for (const Request& request : _pending)
        if (request.pawn >= 0)
            race.session.move(
                local_seat, session.cycle, request.die, request.pawn, request.dest, "", in_time, race.pawns);
        else
            race.session.place_mine(local_seat, session.cycle, request.die, request.cell, "", in_time, race.pawns);
    return race;
}

DieValues RunnerController::dice() const
{
    return session.dice_for(local_seat);
}

bool RunnerController::is_die_used(int die) const
{
    if (die < 0)
        return false;
    // A die counts as used as soon as it is requested, so it can't be spent twice while the answer
    // is on its way.
    const bool is_pending = std::ranges::any_of(_pending, [die](const Request& request) { return request.die == die; });
    return is_pending || (local_seat >= 0 && session.used_by(local_seat).contains(die));
}

bool RunnerController::can_act() const
{
    // The prediction copies the whole session, so it is made only if requests are pending. They
    // may already have used up what the seat could play.
    return _running && !_over && !spectating && session.can_play(local_seat) && remaining_ms() > 0
        && (_pending.empty() || _predict().session.can_play(local_seat));
}

RunnerSession::Moves RunnerController::legal_moves_for(int die) const
{
    RunnerSession::Moves moves;
    if (local_seat < 0)
        return moves;
    const Prediction race = _predict();
    for (const RunnerMove& move : race.session.legal_moves(local_seat, race.pawns))
        if ((die == ALL_DICE || move.die == die) && !is_die_used(move.die))
            moves.add(move);
    return moves;
}

// An empty text means that the die can be played. The other answers are tested from the most
// general to the most specific.
std::string_view RunnerController::die_block_reason(int die) const
{
    if (local_seat < 0 || die < 0 || die >= dice().size())
        return "none";
    if (is_die_used(die))
        return "used";
    if (!legal_moves_for(die).empty())
        return "";
    const Prediction race = _predict();
    // needs_six holds only if every unfinished pawn needs a six, while one pawn is enough for the
    // other two. With one pawn waiting for a six and another behind a barrier, the answer is
    // "barrier".
    bool has_pawn = false, needs_six = true, meets_barrier = false, overshoots = false;
    for (const Pawn& pawn : race.pawns) {
        // A finished pawn can't move for a different reason and would wrongly clear needs_six.
        if (pawn.player != local_seat || RuleEngine::is_finished(pawn))
            continue;
        const PawnList others = race.session.pawns_for(local_seat, pawn, race.pawns);
        const std::string_view reason = RuleEngine::try_move(pawn, dice()[die], others).reason;
        has_pawn = true;
        needs_six &= reason == "needs_six_to_enter" || reason == "needs_six_to_escape_capture";
        meets_barrier |= reason == "path_blocked_by_barrier";
        overshoots |= reason == "overshoot_home_center";
    }
    // Has to be tested first, because needs_six is still true if the loop found no pawn.
    if (!has_pawn)
        return "none";
    return needs_six ? "needs_six" : meets_barrier ? "barrier" : overshoots ? "overshoot" : "mixed";
}

int RunnerController::wave_of(int seat) const
{
    // The board view takes -1 as a seat without a wave.
    return session.is_active(seat) ? session.waves[std::size_t(seat)] : -1;
}

std::vector<int> RunnerController::free_mine_cells() const
{
    if (!mines_enabled())
        return {};
    // Uses the predicted race, so mines and moves that await an answer are taken into account.
    const Prediction race = _predict();
    return race.session.free_mine_cells(race.pawns);
}

bool RunnerController::can_place_mine(int die) const
{
    return can_act() && die >= 0 && die < dice().size() && !is_die_used(die) && !free_mine_cells().empty();
}

int RunnerController::my_mine_count() const
{
    return local_seat < 0 ? 0 : session.mine_count(local_seat);
}

const Pawn* RunnerController::pawn_by_id(int pawn_id) const
{
    return board_manager ? board_manager->get_pawn_by_id(pawn_id) : nullptr;
}

std::vector<RunnerController::Row> RunnerController::leaderboard() const
{
    std::vector<Row> rows;
    for (const int seat : session.seats) {
        const int* place = std::ranges::find(session.finish_order, seat);
        // A rank of 0 stands for a seat that hasn't finished.
        Row row{.seat = seat,
            .rank = place == session.finish_order.end() ? 0 : int(place - session.finish_order.begin()) + 1,
            .departed = session.departed.contains(seat),
            .active = session.is_active(seat)};
        for (const Pawn& pawn : board_manager->pawns_of(seat)) {
            row.finished += RuleEngine::is_finished(pawn);
            row.progress += std::max(0, pawn.progress);
            // Each pawn adds an equal share of the way: nothing at progress -1 and its full share
            // at the finish. A seat with all its pawns there reaches 1.
            row.distance += (pawn.progress + 1.0) / (BoardConfig::FINISH_PROGRESS + 1) / BoardConfig::PAWNS_PER_PLAYER;
        }
        rows.push_back(row);
    }
    const auto key = [&](const Row& row) {
        // Ranked seats come first. The others share a number beyond any rank, such as 5 with four
        // rows, and are ordered by presence, then by greater progress. The seat breaks ties, so
        // the order is stable between calls.
        return std::tuple(row.rank ? row.rank : rows.size() + 1, row.departed, -row.progress, row.seat);
    };
    std::ranges::sort(rows, {}, key);
    return rows;
}

// Requests of the player

bool RunnerController::_refuse(const std::string& reason)
{
    // The result is false so that callers can return the refusal directly.
    move_rejected.emit(reason);
    return false;
}

std::string RunnerController::_next_action()
{
    // The counter tells apart several requests in one cycle. Seat 2's ninth request, made in cycle
    // 5, is "2-5-9".
    return fmt::format("{}-{}-{}", local_seat, session.cycle, ++_action_counter);
}

bool RunnerController::request_move(int die, int pawn_id)
{
    // A used die is named as the reason even if the cycle is closed as well.
    if (!can_act() || is_die_used(die))
        return _refuse(is_die_used(die) ? "runner_die_used" : "runner_closed");
    const auto moves = legal_moves_for(die);
    const RunnerMove* move = std::ranges::find(moves, pawn_id, &RunnerMove::pawn);
    if (move == moves.end())
        return _refuse("runner_illegal");
    const std::string action = _next_action();
    if (!online)
        return _play_local(local_seat, die, pawn_id, move->progress, action);
    // Must be stored before state_changed, whose listeners then see the die as used and the move
    // as made.
    _pending.push_back({.action = action, .die = die, .pawn = pawn_id, .dest = move->progress});
    if (auto* server = find_service<MatchServer>())
        server->send_runner_move(session.cycle, die, pawn_id, move->progress, action);
    // The move is passed on for display right away, without waiting for the server.
    _show.go_ahead(*move, action);
    state_changed.emit();
    return true;
}

bool RunnerController::request_mine(int die, int cell)
{
    if (!can_act() || is_die_used(die))
        return _refuse(is_die_used(die) ? "runner_die_used" : "runner_closed");
    // These cells already allow for pending requests, so the same cell can't be asked for twice in
    // a row.
    const auto cells = free_mine_cells();
    if (std::ranges::find(cells, cell) == cells.end())
        return _refuse("runner_cell_taken");
    const std::string action = _next_action();
    if (!online)
        return _place_local(local_seat, die, cell, action);
    // No pawn is given, which is how _predict() tells a mine from a move.
    _pending.push_back({.action = action, .die = die, .cell = cell});
    if (auto* server = find_service<MatchServer>())
        server->send_runner_mine(session.cycle, die, cell, action);
    state_changed.emit();
    return true;
}
