/*
 * Listens to the game's events and turns them into named counts, both for all time and for the
 * current match. `_begin_match` decides whether the match counts and whose seats are local; the
 * handlers rely on both. Most counts pass through `_count`, which filters and adds the name for
 * the type of match, and then `_add`, which stores, announces and schedules saving. Pawn steps
 * that may still be undone first go through `_when_final`.
 */
#include "game/prizes/missions/mission_event_tracker.h"
#include "engine/platform/device.h"
#include "engine/scene/tree.h"

void MissionEventTracker::ready()
{
    auto& events = service<GameEvents>();
    events.match_context_started.connect(
        this, [this](auto, auto, int, const Seats& local_seats, const Seats& computer_seats) {
            _begin_match(local_seats, computer_seats);
        });
    events.match_context_ended.connect(this, [this](const Seats&, int place) { _end_match(place); });
    events.seat_handed_to_ai.connect(this, &MissionEventTracker::_hand_over);
    // These three settle what `_held` has stashed: a confirmed move is counted, an undone one is
    // forgotten, and a new game starts with nothing left over.
    events.move_confirmed.connect(this, [this](int serial) { _held.release(serial); });
    events.move_undone.connect(this, [this](const UndoRecord& record) { _held.drop(record.serial); });
    events.game_started.connect(this, [this] { _held.clear(); });

    // Rolls of all seats count here. Flags serve as amounts, and `_count` ignores 0. A double six
    // adds 2 to "six_count" and 1 each to "double_count", "double_six_count" and "dice_sum_12".
    events.dice_outcome.connect(
        this, [this](int, const DieValues&, int sum, int sixes, bool is_double, bool is_double_six) {
            _count("dice_rolls");
            _count("six_count", sixes);
            _count("double_count", is_double);
            _count("double_six_count", is_double_six);
            _count("dice_sum_" + std::to_string(sum));
        });
    events.pawn_captured.connect(this, [this](const Pawn& victim, const Pawn& captor) {
        if (_is_own(victim))
            _count("pawns_lost");
        if (_is_own(captor)) {
            _count("captures");
            if (captor.id >= 0) // mines capture, too, but aren't pawns
                stepped.emit(captor.id, "capture");
        }
    });
    events.move_validated.connect(this, [this](const Pawn& pawn, int, const MoveResult& result) {
        if (result.extra_captured_pawns.empty() || !result.gate_break || !_is_own(pawn))
            return;
        _count("doors_broken");
        // The extra pawns come on top of the first one, so two extra pawns make 3.
        _count("multi_capture_count", 1 + int(result.extra_captured_pawns.size()));
    });
    events.pawn_advanced.connect(
        this, [this](const ShownPawn& pawn, PawnState from, int, auto, int, int, int distance) {
            _when_final(pawn, [this, from, distance] {
                _count("moves");
                _count("distance_moved", distance);
                // Adds 1 only if the pawn was a captive before the move.
                _count("escapes", from == PawnState::CAPTURED);
            });
        });
    events.pawn_spawned.connect(this, [this](const ShownPawn& pawn) { _step(pawn, "spawn", "pawns_spawned"); });
    events.pawn_finished.connect(this, [this](const ShownPawn& pawn) { _step(pawn, "finish", "pawns_finished"); });
    events.pawn_entered_home.connect(
        this, [this](const ShownPawn& pawn) { _step(pawn, "enter_home", "home_lane_entries"); });
    events.barrier_formed.connect(this, [this](const ShownPawn& pawn) { _step(pawn, "barrier", "barriers_formed"); });
    events.barrier_set_changed.connect(this, [this](int owner, const Ids& created, const Ids& dissolved) {
        if (_local_seats.contains(owner))
            _count("barriers_created", int(created.size()));
        // Unlike new barriers, dissolved ones count whoever owned them.
        _count("barriers_dissolved", int(dissolved.size()));
    });
    events.turn_busted.connect(this, [this](int seat) { _count("turns_busted", _local_seats.contains(seat)); });
    events.captives_released.connect(this, [this](int finisher, const PawnList& released) {
        if (_local_seats.contains(finisher))
            _count("hostages_released", int(released.size()));
    });

    _saving.timeout.connect(this, [this] { _statistics.save(); });
    // Not every platform has to provide this service, hence the check.
    if (auto* device = find_service<Device>())
        device->paused.connect(this, &MissionEventTracker::leave); // a phone may end the game without further notice
}

void MissionEventTracker::leave()
{
    // The timer runs only while there are unsaved counts, so a pause without changes writes
    // nothing. Stopping it afterwards avoids a second write.
    if (_saving.is_running())
        _statistics.save();
    _saving.stop();
}

void MissionEventTracker::_begin_match(const Seats& local_seats, const Seats& computer_seats)
{
    const auto& setup = service<GameSetup>();
    _session.clear();
    _local_seats = local_seats;
    // Outside matches that count for missions, `_count` and `_is_own` shut out everything; only
    // `_challenge` can still lead to a count.
    _counts = setup.missions_count_this_match();
    _match_type = _counts ? setup.current_online_match_type() : OnlineMatchType::NOT_ONLINE;
    _challenge = -1;
    if (setup.mode != GameSetup::VS_COMPUTER)
        return;
    // Looks for the lowest difficulty: opponents of strength 2 and 1 make a challenge of 1.
    for (const int seat : computer_seats)
        if (const int strength = int(setup.difficulty_for(seat)); _challenge < 0 || strength < _challenge)
            _challenge = strength;
}

/// A match that the computer finishes alone isn't a challenge.
void MissionEventTracker::_hand_over()
{
    const auto& setup = service<GameSetup>();
    if (std::ranges::all_of(setup.get_active_players(), [&](int seat) { return setup.is_ai(seat); }))
        _challenge = -1;
}

void MissionEventTracker::_end_match(int place)
{
    _count("matches_played");
    _count("matches_won", place == 1);
    // Calls `_add` directly because `_count` would drop a match that doesn't count online. A match
    // of strength 2 also counts for the lower levels: "ai_matches_played",
    // "ai_matches_played_floor1" and "ai_matches_played_floor2" each gain 1. With -1 the loop
    // doesn't run.
    for (int strength = 0; strength <= _challenge; strength++)
        _add({strength == 0 ? "ai_matches_played" : "ai_matches_played_floor" + std::to_string(strength)}, 1);
}

void MissionEventTracker::_count(const std::string& stat, int amount)
{
    if (!_counts || amount <= 0)
        return;
    // The plain name must come first, since `_add` uses the first one for the count of the match.
    if (OnlineMatchType::is_concrete(_match_type))
        _add({stat, OnlineMatchType::scoped_key(stat, _match_type)}, amount);
    else
        _add({stat}, amount);
}

void MissionEventTracker::_add(const std::vector<std::string>& stats, int amount)
{
    constexpr double PATIENCE = 10; // a single roll changes several counts, so wait before writing to the disk
    // Stored before the signal is sent, so that listeners receive the new total.
    _statistics.increment_many(stats, amount);
    _session[stats[0]] += amount;
    for (const std::string& stat : stats)
        stat_changed.emit(stat, get_stat(stat), amount);
    // A running timer isn't restarted. Otherwise steady play could put off saving again and again.
    if (!_saving.is_running())
        _saving.start(PATIENCE, false, Pace::REAL);
}

int MissionEventTracker::get_session_stat(const std::string& stat, int otherwise) const
{
    const auto found = _session.find(stat);
    return found == _session.end() ? otherwise : found->second;
}

void MissionEventTracker::_when_final(const ShownPawn& pawn, std::function<void()> count)
{
    // Ownership is checked now, not when the move is confirmed. If the pawn's move is held,
    // `_held` keeps the function; otherwise it runs at once.
    if (_is_own(pawn) && !_held.stash_if_held(pawn, count))
        count();
}

void MissionEventTracker::_step(const ShownPawn& pawn, const char* step, const char* stat)
{
    // Copies the id because the pawn may be gone by the time this runs. `step` and `stat` are kept
    // as bare pointers, so callers must pass literals.
    _when_final(pawn, [this, id = pawn.id, step, stat] {
        _count(stat);
        stepped.emit(id, step);
    });
}
