/*
 * Turns a runner session into JSON and back, in two forms. The snapshot holds points in time as
 * they are; the public view holds the time that is left, so that the reader can count from a clock
 * of its own. Both build on the same common state, whose writer and reader must agree on the keys.
 * Between such states, the mirror methods apply single events to the session: a new cycle, a move,
 * a mine, a wave. Seats, used dice and die values are brought into range while reading, since
 * several of them become array indexes.
 */
#include "game/ludo/rules/as_json.h"
#include "game/ludo/runner_rules/runner_session.h"

// The order must be that of RunnerSession::Phase: a phase is used as an index when it is written,
// and a position is cast to a phase when it is read. "OPEN" is found at 1 and becomes Phase(1).
static constexpr std::string_view PHASES[] = {"WAITING", "OPEN", "OVER"};

// A text that is missing or unknown counts as WAITING.
static RunnerSession::Phase _phase_in(const Json& state)
{
    const auto* found = std::find(std::begin(PHASES), std::end(PHASES), text_in(state, "phase"));
    return found == std::end(PHASES) ? RunnerSession::PHASE_WAITING : RunnerSession::Phase(found - PHASES);
}

// Values that belong to seats are stored with the seats' numbers as keys.

template <class Values, class Write> static Json _by_seat(const Seats& seats, const Values& values, Write write)
{
    // Made an object at once, so that a session without seats gives an empty object and not null.
    Json record = Json::object();
    for (const int seat : seats)
        record[std::to_string(seat)] = write(values[std::size_t(seat)]);
    return record;
}

/// Returns a number for each seat, limited to the range. Seats without a number get the lowest.
static std::array<int, 4> _numbers_by_seat(const Json& state, std::string_view key, int lowest, int highest)
{
    std::array<int, 4> numbers;
    // Goes through all four places of the array, whether the seat takes part or not, so that no
    // number stays uninitialized.
    for (std::size_t seat = 0; seat < numbers.size(); seat++)
        numbers[seat] = std::clamp(int32_in(dictionary_in(state, key), std::to_string(seat), lowest), lowest, highest);
    return numbers;
}

/// Returns the numbers within the range, without duplicates.
template <class List> static List _numbers_in(const Json& state, std::string_view key, int lowest, int highest)
{
    List numbers;
    // Numbers outside the range are dropped, not clamped, since a clamped one would name another
    // seat or die. With a range of 0 to 3, [0, 2, 2, 7] becomes [0, 2].
    for (const int number : ints_in(state, key))
        if (number >= lowest && number <= highest && !numbers.contains(number))
            numbers.add(number);
    return numbers;
}

static Seats _seats_in(const Json& state, std::string_view key)
{
    return _numbers_in<Seats>(state, key, 0, BoardConfig::PLAYER_COUNT - 1);
}

static DieValues _dice_in(const Json& state)
{
    DieValues dice;
    // A wrong value is clamped and not dropped, so that the dice after it keep their positions:
    // [0, 4, 9] becomes [1, 4, 6].
    for (const int value : ints_in(state, "dice"))
        dice.add(std::clamp(value, 1, 6));
    return dice;
}

static bool _is_on_ring(int cell)
{
    return cell >= 0 && cell < BoardConfig::RING_SIZE;
}

static auto _bonuses_in(const Json& state)
{
    decltype(RunnerSession::bonuses) bonuses;
    for (const Json& entry : list_in(state, "bonuses"))
        if (const int cell = int32_in(entry, "cell", -1); _is_on_ring(cell))
            bonuses.add({cell, bonus_type_of(text_in(entry, "type")), int32_in(entry, "until")});
    return bonuses;
}

static auto _mines_in(const Json& state)
{
    decltype(RunnerSession::mines) mines;
    for (const Json& entry : list_in(state, "mines"))
        if (const int cell = int32_in(entry, "cell", -1); _is_on_ring(cell))
            mines.add({cell, int32_in(entry, "owner", RunnerSession::NEUTRAL)});
    return mines;
}

Json RunnerSession::_common_state() const
{
    return {{"phase", PHASES[phase]}, {"cycle", cycle}, {"dice", as_json(dice)}, {"seats", as_json(seats)},
        {"used", _by_seat(seats, used, [](const Ids& dice) { return as_json(dice); })}, {"departed", as_json(departed)},
        {"mines", as_json(mines)}, {"waves", _by_seat(seats, waves, [](int front) { return Json(front); })},
        {"bonuses", as_json(bonuses)}, {"shields", as_json(shields)}};
}

void RunnerSession::_restore_common_state(const Json& state)
{
    phase = _phase_in(state);
    cycle = int32_in(state, "cycle");
    dice = _dice_in(state);
    seats = _seats_in(state, "seats");
    // Covers the seats that don't take part as well, so that nothing stays from the session's
    // former state.
    for (std::size_t seat = 0; seat < used.size(); seat++)
        used[seat] = _numbers_in<Ids>(dictionary_in(state, "used"), std::to_string(seat), 0, MAX_DICE - 1);
    departed = _seats_in(state, "departed");
    mines = _mines_in(state);
    waves = _numbers_by_seat(state, "waves", -1, WAVE_END_PROGRESS);
    bonuses = _bonuses_in(state);
    shields = _numbers_in<Ids>(state, "shields", 0, PawnList::CAPACITY - 1);
    // The common state holds no actions. They are emptied here because restore() appends to these
    // lists afterwards.
    actions = {};
}

static Json _extra_dice(const RunnerSession& session)
{
    Json dice = Json::object();
    // A seat without an extra die is left out; the reader gives it 0 again.
    for (const int seat : session.seats)
        if (const int value = session.extra_dice[std::size_t(seat)]; value > 0)
            dice[std::to_string(seat)] = value;
    return dice;
}

/// Limits the value, so that sums with it can't overflow, whatever a file or a server contains.
static std::int64_t _milliseconds_in(const Json& object, std::string_view key)
{
    // In milliseconds this is more than 30,000 years, yet thousands of times less than a 64-bit
    // number can hold, which leaves room for adding the current time.
    constexpr std::int64_t MOST = 1'000'000'000'000'000;
    return std::clamp(int_in(object, key), -MOST, MOST);
}

Json RunnerSession::snapshot() const
{
    Json state = _common_state();
    state["opens_at_ms"] = opens_at_ms;
    state["ends_at_ms"] = ends_at_ms;
    state["actions"] = _by_seat(seats, actions, [](const auto& granted) { return Json(granted); });
    state["finish_order"] = as_json(finish_order);
    state["extra_owed"] = as_json(extra_owed);
    state["extra_dice"] = _extra_dice(*this);
    return state;
}

void RunnerSession::restore(const Json& state)
{
    // Must come before the loop below, as it empties the lists of actions that the loop fills.
    _restore_common_state(state);
    opens_at_ms = _milliseconds_in(state, "opens_at_ms");
    ends_at_ms = _milliseconds_in(state, "ends_at_ms");
    for (std::size_t seat = 0; seat < actions.size(); seat++)
        for (const Json& action : list_in(dictionary_in(state, "actions"), std::to_string(seat)))
            if (action.is_string())
                actions[seat].push_back(action.get<std::string>());
    finish_order = _seats_in(state, "finish_order");
    extra_owed = _seats_in(state, "extra_owed");
    extra_dice = _numbers_by_seat(state, "extra_dice", 0, 6);
}

Json RunnerSession::public_view(std::int64_t now_ms) const
{
    Json view = _common_state();
    view["finishOrder"] = as_json(finish_order);
    view["remainingMs"] = remaining_ms(now_ms);
    // Counts down to the opening, and never below 0: with an opening at 5000, it is 1500 at 3500
    // and 0 at 6000.
    view["nextInMs"] = phase == PHASE_WAITING ? std::max<std::int64_t>(0, opens_at_ms - now_ms) : 0;
    view["extraDice"] = _extra_dice(*this);
    return view;
}

void RunnerSession::restore_public(const Json& view, std::int64_t now_ms)
{
    _restore_common_state(view);
    finish_order = _seats_in(view, "finishOrder");
    // Puts the end on the reader's own clock: 12000 ms left at 50000 gives an end at 62000.
    ends_at_ms = now_ms + _milliseconds_in(view, "remainingMs");
    opens_at_ms = now_ms + _milliseconds_in(view, "nextInMs");
    extra_dice = _numbers_by_seat(view, "extraDice", 0, 6);
}

void RunnerSession::mirror_cycle(const Json& message, std::int64_t received_ms)
{
    // A message without a number counts as the cycle after the current one.
    cycle = int32_in(message, "cycle", cycle + 1);
    dice = _dice_in(message);
    extra_dice = _numbers_by_seat(message, "extraDice", 0, 6);
    extra_owed.clear();
    // Without this key the bonuses on the board stay as they are; an empty list removes them.
    if (message.contains("bonuses"))
        bonuses = _bonuses_in(message);
    phase = PHASE_OPEN;
    ends_at_ms = received_ms + _milliseconds_in(message, "remainingMs");
    // The marks belonged to the dice of the cycle before.
    used = {};
}

void RunnerSession::mirror_move(const RunnerMoveRecord& move, PawnList& pawns)
{
    // A move from another cycle still changes the pawns, but its die is none of the current dice
    // and must not be marked as used.
    if (move.cycle == cycle)
        used[std::size_t(move.seat)].add(move.die);
    _clear_mines(move.mine);
    if (move.shielded || move.finished_pawn)
        consume_shield(move.pawn);
    if (move.rank > 0 && !finish_order.contains(move.seat))
        finish_order.add(move.seat);
    for (const int seat : move.auto_ranked)
        if (!finish_order.contains(seat))
            finish_order.add(seat);
    Pawn* pawn = pawns.find(move.pawn);
    // By now the die, the mine, the shield and the finish order have been dealt with, so these
    // count even when the pawn is not in the list.
    if (!pawn)
        return;
    *pawn = {.id = pawn->id, .player = pawn->player, .state = move.landed.state, .progress = move.landed.progress};
    // The pawn has first been put where it landed, because the bonus is looked up by its cell. The
    // record must agree that a bonus was taken.
    if (const RunnerBonus* bonus = bonus_at(RuleEngine::get_ring_index(*pawn)); bonus && move.bonus != NO_BONUS)
        _grant(*bonus, *pawn);
    // Set after the grant, so that the record has the last word on where the pawn ends up.
    pawn->state = move.to.state;
    pawn->progress = move.to.progress;
}

void RunnerSession::mirror_mine(const RunnerMineRecord& mine)
{
    if (mine.cycle == cycle)
        used[std::size_t(mine.seat)].add(mine.die);
    // Removing comes first, so that a new mine on the same cell is not taken away again.
    mines.remove({mine.removed, mine.seat});
    // A record whose cell is not on the ring lays no mine, but its die and its removal still
    // count.
    if (_is_on_ring(mine.cell))
        mines.add({mine.cell, mine.seat});
}

SwallowedPawns RunnerSession::mirror_wave(const Json& message, PawnList& pawns)
{
    waves = _numbers_by_seat(message, "waves", -1, WAVE_END_PROGRESS);
    const SwallowedPawns swallowed = swallowed_pawns_in(message, "swallowed");
    // A shielded pawn pays with its shield and keeps its place. Another is rebuilt from its id and
    // player alone, which resets its state and progress. One that is not in the list is passed
    // over, but stays in the returned result.
    for (const SwallowedPawn& victim : swallowed)
        if (Pawn* pawn = pawns.find(victim.pawn); victim.shielded)
            consume_shield(victim.pawn);
        else if (pawn)
            *pawn = {.id = pawn->id, .player = pawn->player};
    return swallowed;
}
