/*
 * Runs a race as a state machine: start() leaves it waiting, tick() closes and opens cycles when
 * their time comes, and settle_if_decided() ends it. While a cycle is open, move() and
 * place_mine() first pass _check_turn(), then change the pawns or the ring, and pay with _spend().
 * Opening a cycle rolls dice and renews the bonuses; closing it advances the waves. What differs
 * between seats within a cycle is kept in arrays indexed by seat, so seats must be valid before
 * they get there.
 */
#include "game/ludo/runner_rules/runner_session.h"

using B = BoardConfig;

/// The start cells, and the cell before each.
static constexpr CellSet FORBIDDEN = [] {
    CellSet cells = 0;
    // Adding HOME_ENTRY_PROGRESS goes nearly once around, so the modulo brings the sum back onto
    // the ring.
    for (const int start : B::get_player_offsets())
        cells |= set_of(start) | set_of((start + B::HOME_ENTRY_PROGRESS) % B::RING_SIZE);
    return cells;
}();

static void _send_home(Pawn& pawn)
{
    // Keeps the identity of the pawn; state and progress fall back to the defaults of a new one.
    pawn = {.id = pawn.id, .player = pawn.player};
}

static RunnerPlace _place_of(const Pawn& pawn)
{
    return {pawn.state, pawn.progress};
}

// Running the race

void RunnerSession::start(const Seats& racing_seats, std::int64_t now_ms, std::int64_t first_delay_ms)
{
    *this = RunnerSession(std::move(config));
    // Everything except the settings has just been reset, so the same session can be started
    // again.
    seats = racing_seats;
    // Extra dice are rolled and waves advanced in this order, so the result doesn't depend on how
    // the caller ordered the seats.
    std::sort(seats.begin(), seats.end());
    opens_at_ms = now_ms + std::max<std::int64_t>(0, first_delay_ms);
    for (const int cell : config.mines)
        mines.add({cell, NEUTRAL});
}

RunnerSession::Tick RunnerSession::tick(std::int64_t now_ms, Random& rng, PawnList& pawns, const Seats& resting)
{
    Tick events;
    if (phase == PHASE_OPEN && (now_ms >= ends_at_ms || (config.early_close && !any_move_left(pawns, resting)))) {
        events.closed_cycle = cycle;
        events.swallowed = close_cycle(now_ms, pawns);
    }
    // Tested after closing, so with a pause of 0 one tick can close cycle 4 and open cycle 5.
    if (phase == PHASE_WAITING && now_ms >= opens_at_ms) {
        open_cycle(now_ms, rng, pawns);
        events.opened_cycle = cycle;
    }
    return events;
}

std::optional<std::int64_t> RunnerSession::next_event_ms() const
{
    if (phase == PHASE_OVER)
        return {};
    return phase == PHASE_OPEN ? ends_at_ms : opens_at_ms;
}

static int _roll(Random& rng)
{
    return rng.between(1, 6);
}

void RunnerSession::open_cycle(std::int64_t now_ms, Random& rng, const PawnList& pawns)
{
    // The first cycle is 1, which leaves 0 free to mean "none" in Tick.
    cycle++;
    dice.clear();
    for (int die = 0; die < config.dice_per_cycle; die++)
        dice.add(_roll(rng));
    extra_dice = {};
    // A seat that has finished or left in the meantime rolls nothing, and its claim lapses below.
    for (const int seat : seats)
        if (extra_owed.contains(seat) && is_active(seat))
            extra_dice[std::size_t(seat)] = _roll(rng);
    extra_owed.clear();
    // Runs backwards, so a removal doesn't shift entries that are still to be checked. With a
    // lifetime of 3, a bonus from cycle 3 has until = 6: it can be taken in cycles 3, 4 and 5. It
    // goes before new ones are placed, so its cell is free for them.
    for (int i = bonuses.size() - 1; i >= 0; i--)
        if (bonuses[i].until <= cycle)
            bonuses.remove_at(i);
    if (config.bonus_every > 0 && cycle % config.bonus_every == 0)
        _spawn_bonuses(rng, pawns);
    phase = PHASE_OPEN;
    ends_at_ms = now_ms + config.cycle_ms;
    // Request ids are forgotten here. A late repeat from an earlier cycle is still refused,
    // because its cycle number no longer matches.
    used = {};
    actions = {};
}

/// Places one bonus for each seat, all at the same distance from the seats' start cells.
void RunnerSession::_spawn_bonuses(Random& rng, const PawnList& pawns)
{
    constexpr int ATTEMPTS = 8;
    const CellSet free = _free_cells(pawns);
    // Draws a new distance while one of the cells is taken. After eight failures there are no
    // bonuses this time.
    for (int attempt = 0; attempt < ATTEMPTS; attempt++) {
        const int distance = rng.between(BONUS_MIN_DISTANCE, BONUS_MAX_DISTANCE);
        // The sum isn't wrapped, so each start plus BONUS_MAX_DISTANCE has to stay on the ring.
        const auto is_free = [&](int start) { return free & set_of(start + distance); };
        const auto starts = B::get_player_offsets();
        if (!std::all_of(starts.begin(), starts.end(), is_free))
            continue;
        // Drawn once for all seats, so that nobody gets a better bonus than the others.
        const BonusType type = bonus_type_of(config.bonus_types[rng.below(std::uint32_t(config.bonus_types.size()))]);
        for (const int start : starts)
            bonuses.add({start + distance, type, cycle + config.bonus_lifetime});
        return;
    }
}

SwallowedPawns RunnerSession::close_cycle(std::int64_t now_ms, PawnList& pawns)
{
    // A second call for the same cycle doesn't advance the waves again.
    if (phase != PHASE_OPEN)
        return {};
    phase = PHASE_WAITING;
    opens_at_ms = now_ms + config.between_cycles_ms;
    // An unused extra die expires with its cycle.
    extra_dice = {};
    return config.wave ? _advance_waves(pawns) : SwallowedPawns();
}

SwallowedPawns RunnerSession::_advance_waves(PawnList& pawns)
{
    SwallowedPawns swallowed;
    for (const int seat : active_seats()) {
        int& front = waves[std::size_t(seat)];
        // With the default settings, the wave appears at 0 when cycle 3 closes and reaches nobody
        // yet. When cycle 4 closes it moves to 5 and takes the pawns at 1 to 5; a pawn at 0 is
        // spared.
        if (front < 0) {
            if (cycle >= config.wave_start_cycle)
                front = 0;
            continue;
        }
        // A wave that has reached the end goes back to 0 at the next close, and starts to advance
        // again at the one after.
        if (front >= WAVE_END_PROGRESS) {
            front = 0;
            continue;
        }
        const int behind = front;
        front = std::min(WAVE_END_PROGRESS, front + config.wave_speed);
        // Tests just the stretch covered in this step. From 5 to 10, that is 6 to 10, so a pawn
        // behind the wave has nothing to fear until the next lap.
        for (Pawn& pawn : pawns) {
            if (pawn.player != seat || pawn.state != PawnState::RING || pawn.progress <= behind
                || pawn.progress > front)
                continue;
            // Kept for the record, because _send_home() resets it.
            const int progress = pawn.progress;
            // A shielded pawn stays where it is. If it doesn't move, the next step begins at or
            // beyond it and doesn't hit it again.
            const bool shielded = consume_shield(pawn.id);
            if (!shielded)
                _send_home(pawn);
            swallowed.add({seat, pawn.id, progress, shielded});
        }
    }
    return swallowed;
}

// Actions of players

std::string_view RunnerSession::_check_turn(
    int seat, int in_cycle, int die, const std::string& action, std::int64_t now_ms) const
{
    if (phase == PHASE_OVER)
        return "runner_over";
    if (!seats.contains(seat) || departed.contains(seat))
        return "runner_not_a_runner";
    if (finish_order.contains(seat))
        return "runner_finished";
    // Comparing the cycle keeps a delayed request from being played with the dice of a later
    // cycle.
    if (phase != PHASE_OPEN || in_cycle != cycle)
        return "runner_bad_cycle";
    // Holds even if tick() hasn't closed the cycle yet.
    if (now_ms >= ends_at_ms)
        return "runner_too_late";
    const auto& granted = actions[std::size_t(seat)];
    // Tested before the die, so a repeated request is reported as a duplicate and not as a used
    // die. Empty ids, as computer players send them, are exempt.
    if (!action.empty() && std::find(granted.begin(), granted.end(), action) != granted.end())
        return "runner_duplicate";
    if (die < 0 || die >= dice_for(seat).size())
        return "runner_bad_die";
    if (used_by(seat).contains(die))
        return "runner_die_used";
    return {};
}

void RunnerSession::_spend(int seat, int die, const std::string& action)
{
    used[std::size_t(seat)].add(die);
    if (!action.empty())
        actions[std::size_t(seat)].push_back(action);
}

RunnerSession::MoveOutcome RunnerSession::move(int seat, int in_cycle, int die, int pawn_id, int dest,
    const std::string& action, std::int64_t now_ms, PawnList& pawns)
{
    if (const auto refusal = _check_turn(seat, in_cycle, die, action, now_ms); !refusal.empty())
        return {std::string(refusal)};
    Pawn* pawn = pawns.find(pawn_id);
    if (!pawn)
        return {"runner_bad_pawn"};
    if (pawn->player != seat)
        return {"runner_not_your_pawn"};
    if (RuleEngine::is_finished(*pawn))
        return {"runner_pawn_finished"};
    const int value = dice_for(seat)[die];
    const MoveResult step = RuleEngine::try_move(*pawn, value, pawns_for(seat, *pawn, pawns));
    if (!step.legal)
        return {"runner_illegal:" + std::string(step.reason)};
    // Compares with where the die alone leads, before a mine or a turbo moves the pawn again. This
    // is the last refusal; from here on the state changes.
    if (dest != NO_DEST && dest != step.new_progress)
        return {"runner_bad_destination"};

    RunnerMoveRecord record{.seat = seat,
        .cycle = cycle,
        .die = die,
        .value = value,
        .pawn = pawn_id,
        .from = _place_of(*pawn),
        .action = action};
    _land(*pawn, step, record);
    // Taken from the step, because a mine may already have sent the pawn home.
    record.landed = {step.new_state, step.new_progress};
    // A hit rules out a bonus, even if a shield has kept the pawn on the cell.
    if (record.mine < 0 && pawn->state == PawnState::RING)
        _take_bonus(*pawn, pawns, record);
    record.to = _place_of(*pawn);
    record.finished_pawn = RuleEngine::is_finished(*pawn);
    if (record.finished_pawn)
        consume_shield(pawn_id);
    _spend(seat, die, action);
    // The rank is the number of finishers including this seat, so the first gets 1. If a single
    // rival is left, it is ranked right after and reported in auto_ranked.
    if (RuleEngine::has_player_won(seat, pawns)) {
        finish_order.add(seat);
        record.rank = finish_order.size();
        record.auto_ranked = settle_if_decided();
    }
    return {.record = record};
}

// Serves both the die and the turbo push, so record.mine may come from either.
void RunnerSession::_land(Pawn& pawn, const MoveResult& step, RunnerMoveRecord& record)
{
    pawn = {.id = pawn.id, .player = pawn.player, .state = step.new_state, .progress = step.new_progress};
    const int cell = RuleEngine::get_ring_index(pawn);
    if (cell < 0 || !is_mine_active_for(pawn.player, cell))
        return;
    record.mine = cell;
    // A hit uses up the mine, whether or not a shield absorbs it.
    _clear_mines(cell);
    record.shielded = consume_shield(pawn.id);
    if (!record.shielded)
        _send_home(pawn);
}

void RunnerSession::_take_bonus(Pawn& pawn, const PawnList& pawns, RunnerMoveRecord& record)
{
    const RunnerBonus* found = bonus_at(RuleEngine::get_ring_index(pawn));
    if (!found)
        return;
    // Copied first: _grant() removes the bonus from the list that `found` points into. For the
    // same reason it takes the bonus by value, and `found` isn't used afterwards.
    record.bonus = found->type;
    _grant(*found, pawn);
    if (record.bonus != BONUS_TURBO)
        return;
    // The push obeys the rules of a die of 3: from 14 it leads to 17. If it is blocked, the pawn
    // stays and the bonus is spent anyway.
    const MoveResult push = RuleEngine::try_move(pawn, TURBO_STEPS, pawns_for(pawn.player, pawn, pawns));
    if (!push.legal)
        return;
    record.turbo = {push.new_state, push.new_progress};
    // The push can hit a mine, but it doesn't collect a second bonus.
    _land(pawn, push, record);
}

void RunnerSession::_grant(RunnerBonus bonus, const Pawn& pawn)
{
    bonuses.remove(bonus);
    // Shields and extra dice don't add up: a pawn holds at most one shield, and a seat is owed at
    // most one die.
    if (bonus.type == BONUS_SHIELD && !has_shield(pawn.id))
        shields.add(pawn.id);
    if (bonus.type == BONUS_EXTRA_DIE && !extra_owed.contains(pawn.player))
        extra_owed.add(pawn.player);
}

RunnerSession::MineOutcome RunnerSession::place_mine(
    int seat, int in_cycle, int die, int cell, const std::string& action, std::int64_t now_ms, const PawnList& pawns)
{
    if (!config.placed_mines)
        return {"runner_mines_disabled"};
    if (const auto refusal = _check_turn(seat, in_cycle, die, action, now_ms); !refusal.empty())
        return {std::string(refusal)};
    // Also refuses cells that are not on the ring.
    if (!is_cell_free(cell, pawns))
        return {"runner_cell_taken"};
    RunnerMineRecord record{
        .seat = seat, .cycle = cycle, .die = die, .value = dice_for(seat)[die], .cell = cell, .action = action};
    if (mine_count(seat) >= config.max_mines_per_player) {
        // New mines are added at the end, so the first one of this seat is its oldest. With a
        // limit of 3, laying a fourth removes the first.
        const RunnerMine* oldest =
            std::find_if(mines.begin(), mines.end(), [seat](const auto& mine) { return mine.owner == seat; });
        record.removed = oldest->cell;
        mines.remove_at(int(oldest - mines.begin()));
    }
    mines.add({cell, seat});
    _spend(seat, die, action);
    return {.record = record};
}

Seats RunnerSession::seat_left(int seat)
{
    // Nothing happens for a seat that has finished, has left before or isn't in the race.
    if (!is_active(seat))
        return {};
    departed.add(seat);
    return settle_if_decided();
}

Seats RunnerSession::settle_if_decided()
{
    Seats ranked;
    // The last active seat gets the next place without playing on. If two of four have finished
    // and the third does so now, the fourth is ranked 4th at once.
    if (const Seats active = active_seats(); active.size() == 1) {
        ranked = active;
        finish_order.add(active[0]);
    }
    // Asks again, because the seat ranked above is no longer active.
    if (active_seats().empty()) {
        phase = PHASE_OVER;
        dice.clear();
    }
    return ranked;
}

// What the seats can do

bool RunnerSession::is_active(int seat) const
{
    return seats.contains(seat) && !finish_order.contains(seat) && !departed.contains(seat);
}

Seats RunnerSession::active_seats() const
{
    Seats active;
    for (const int seat : seats)
        if (is_active(seat))
            active.add(seat);
    return active;
}

std::int64_t RunnerSession::remaining_ms(std::int64_t now_ms) const
{
    return phase == PHASE_OPEN ? std::max<std::int64_t>(0, ends_at_ms - now_ms) : 0;
}

DieValues RunnerSession::dice_for(int seat) const
{
    DieValues own = dice;
    // Added last, so the shared dice have the same indices for all seats. With four of them, the
    // extra die is number 4.
    if (B::is_seat(seat) && extra_dice[std::size_t(seat)] > 0)
        own.add(extra_dice[std::size_t(seat)]);
    return own;
}

Ids RunnerSession::free_dice(int seat) const
{
    Ids free;
    // can_play() also ensures that the seat is in the race before it is used as an index.
    if (can_play(seat))
        for (int die = 0; die < dice_for(seat).size(); die++)
            if (!used_by(seat).contains(die))
                free.add(die);
    return free;
}

PawnList RunnerSession::pawns_for(int seat, const Pawn& pawn, const PawnList& pawns) const
{
    // With no other pawn in the list, none can form a barrier.
    if (!config.own_barriers_block)
        return {pawn};
    PawnList own;
    for (const Pawn& other : pawns)
        if (other.player == seat)
            own.add(other);
    return own;
}

RunnerSession::Moves RunnerSession::legal_moves(int seat, const PawnList& pawns) const
{
    Moves moves;
    const DieValues values = dice_for(seat);
    for (const int die : free_dice(seat))
        for (const Pawn& pawn : pawns) {
            if (pawn.player != seat)
                continue;
            const MoveResult step = RuleEngine::try_move(pawn, values[die], pawns_for(seat, pawn, pawns));
            if (!step.legal)
                continue;
            // Holds where the die leads, without a turbo push, so progress can be passed to move()
            // as `dest`.
            RunnerMove move{.die = die,
                .value = values[die],
                .pawn = pawn.id,
                .state = step.new_state,
                .progress = step.new_progress};
            if (step.new_state == PawnState::RING) {
                const int cell = ring_of(seat, step.new_progress);
                const RunnerBonus* bonus = bonus_at(cell);
                // A shielded pawn stays on the cell, so no mine is announced for it, although
                // move() records the hit.
                if (is_mine_active_for(seat, cell))
                    move.mine = has_shield(pawn.id) ? -1 : cell;
                if (bonus && move.mine < 0)
                    move.bonus = bonus->type;
            }
            moves.add(move);
        }
    return moves;
}

bool RunnerSession::has_any_move(int seat, const PawnList& pawns) const
{
    if (free_dice(seat).empty())
        return false;
    // The test for a free cell comes first, since it is cheaper than listing the moves. With
    // placed mines, one free cell is enough to keep a seat with an unspent die in play.
    return (config.placed_mines && _free_cells(pawns)) || !legal_moves(seat, pawns).empty();
}

bool RunnerSession::any_move_left(const PawnList& pawns, const Seats& resting) const
{
    // Seats that have finished or left have no free dice and don't hold up the cycle.
    return std::any_of(
        seats.begin(), seats.end(), [&](int seat) { return !resting.contains(seat) && has_any_move(seat, pawns); });
}

// The ring

const RunnerMine* RunnerSession::mine_at(int cell) const
{
    const auto* mine = std::find_if(mines.begin(), mines.end(), [cell](const auto& mine) { return mine.cell == cell; });
    // The pointer leads into the list, so it must not be used after mines are added or removed.
    return mine == mines.end() ? nullptr : mine;
}

const RunnerBonus* RunnerSession::bonus_at(int cell) const
{
    const auto* bonus =
        std::find_if(bonuses.begin(), bonuses.end(), [cell](const auto& bonus) { return bonus.cell == cell; });
    return bonus == bonuses.end() ? nullptr : bonus;
}

int RunnerSession::mine_count(int seat) const
{
    return int(std::count_if(mines.begin(), mines.end(), [seat](const auto& mine) { return mine.owner == seat; }));
}

bool RunnerSession::is_mine_active_for(int seat, int cell) const
{
    const RunnerMine* mine = mine_at(cell);
    // NEUTRAL differs from every seat number, so neutral mines hit everybody.
    return mine && mine->owner != seat;
}

void RunnerSession::_clear_mines(int cell)
{
    for (int i = mines.size() - 1; i >= 0; i--)
        if (mines[i].cell == cell)
            mines.remove_at(i);
}

CellSet RunnerSession::_free_cells(const PawnList& pawns) const
{
    // Pawns of all seats count, so a mine can't be laid under a pawn.
    CellSet occupied = FORBIDDEN | cells_with_pawns(pawns);
    for (const RunnerMine& mine : mines)
        occupied |= set_of(mine.cell);
    for (const RunnerBonus& bonus : bonuses)
        occupied |= set_of(bonus.cell);
    return ALL_CELLS & ~occupied;
}

bool RunnerSession::is_cell_free(int cell, const PawnList& pawns) const
{
    // The range is tested first, because the cell may come straight from a request and set_of() is
    // meant for ring cells.
    return cell >= 0 && cell < B::RING_SIZE && _free_cells(pawns) & set_of(cell);
}

std::vector<int> RunnerSession::free_mine_cells(const PawnList& pawns) const
{
    return list_of(_free_cells(pawns));
}

std::vector<int> RunnerSession::forbidden_mine_cells()
{
    return list_of(FORBIDDEN);
}
