/*
 * Shows what happened in a match one event at a time, while the rules may already be further
 * ahead. enqueue() starts _consume() if it is not running; that coroutine picks the _play() for
 * each event, waits for its animation and then tells the listeners. Without a presenter the
 * listeners are still told, but nothing is animated. Coroutines keep a token of their match and
 * give up after a wait if reset() has ended it. An overlong queue is shortened by moving the pawns
 * to their final places in one go.
 */
#include "game/ludo/match/turns/turn_presentation_queue.h"
#include "engine/scene/timer.h"
#include "game/ludo/rules/rule_engine.h"
#include <numeric>

using B = BoardConfig;

// Rolls and undos make the queue busy, but do not count as motion.
static bool _is_motion(const PresentationEvent& event)
{
    return !std::holds_alternative<RollEvent>(event) && !std::holds_alternative<UndoEvent>(event);
}

void TurnPresentationQueue::enqueue(PresentationEvent event)
{
    _queue.push_back(std::move(event));
    if (!_is_busy) {
        _is_busy = true;
        // Set before the busy event, so that its listeners can already tell whether a motion comes
        // first.
        _is_motion_playing = _is_motion(_queue.front());
        _events.presentation_busy_changed.emit(true);
    }
    // A listener may have added more events, and all of them may have been played already.
    if (!_is_consuming && !_queue.empty())
        _consume();
}

// Marks the waiting events as missed; _consume() does the skipping. Two or fewer are left to play
// normally.
void TurnPresentationQueue::catch_up(const PawnList& pawns)
{
    constexpr std::size_t FEW = 2; // showing them takes only a second or two
    if (_queue.size() <= FEW)
        return;
    const bool ends_with_dice = std::holds_alternative<RollEvent>(_queue.back()); // these dice may still be unplayed
    // A roll at the end is left out of the count: of 5 events ending with a roll, 4 are skipped
    // and the roll is played normally.
    _missed = _queue.size() - ends_with_dice;
    _outcome = pawns;
}

void TurnPresentationQueue::reset()
{
    _queue.clear();
    _missed = 0;
    // Makes the tokens of suspended coroutines stale. They return when they wake up, without
    // touching the flags, which by then may belong to a new consumer.
    _matches.end_all();
    _is_consuming = false;
    _is_motion_playing = false;
    if (std::exchange(_is_busy, false))
        _events.presentation_busy_changed.emit(false);
}

Task<> TurnPresentationQueue::_consume()
{
    const auto match = _matches.now();
    _is_consuming = true;
    while (!_queue.empty()) {
        if (_missed > 0) {
            co_await _skip_missed();
            if (!match.is_current())
                co_return;
            continue; // more may have been missed meanwhile
        }
        // Taken out of the queue before playing, because events may be added, or the queue
        // cleared, during the wait.
        PresentationEvent event = std::move(_queue.front());
        _queue.pop_front();
        _is_motion_playing = _is_motion(event);
        if (_is_motion_playing)
            motion_started.emit();
        co_await std::visit([this](auto& typed_event) { return _play(std::move(typed_event)); }, event);
        // The flags are left as they are, since reset() has already set them.
        if (!match.is_current())
            co_return;
        _is_motion_playing = false;
    }
    _is_consuming = false;
    _is_busy = false;
    _events.presentation_busy_changed.emit(false);
}

Task<> TurnPresentationQueue::_skip_missed()
{
    const auto match = _matches.now();
    const Weak<MatchPresenter> presenter = _presenter;
    // Fixed before the wait. If catch_up() raises _missed from 4 to 7 during the motion, 4 events
    // are handled here and the other 3 on the next pass of _consume().
    const std::size_t count = _missed;
    _is_motion_playing = true;
    if (presenter) {
        Task<> motion = presenter->catch_up_visual(_outcome);
        co_await ended(motion);
    }
    if (!match.is_current())
        co_return;
    _presenter = nullptr; // without a presenter, the missed events take no time
    for (std::size_t i = 0; i < count; i++) {
        PresentationEvent event = std::move(_queue.front());
        _queue.pop_front();
        co_await std::visit([this](auto& typed_event) { return _play(std::move(typed_event)); }, event);
        // Leaves the loop rather than the method, so that the presenter is put back below.
        if (!match.is_current())
            break; // a listener has started another match
        // Lowered only after the event, because the _play() of rolls and moves reads _missed to
        // know that it is being skipped.
        _missed--;
    }
    // A presenter set in the meantime is kept.
    if (!_presenter)
        _presenter = presenter;
}

Task<> TurnPresentationQueue::_play(RollEvent roll)
{
    const DieValues& values = roll.values;
    const bool is_pair = values.size() == 2;
    // Missing dice count as 0: a single 4 gives a = 4, b = 0 and a sum of 4. With three dice the
    // sum covers them all, but b stays 0 and no pair is reported.
    const int a = values.empty() ? 0 : values[0];
    const int b = is_pair ? values[1] : 0;
    const bool is_double_six = is_pair && a == B::ENTRY_DICE_VALUE && b == B::ENTRY_DICE_VALUE;
    const int sum = std::accumulate(values.begin(), values.end(), 0);
    const int sixes = int(std::count(values.begin(), values.end(), B::ENTRY_DICE_VALUE));
    if (_missed == 0) // missed rolls are not animated
        _events.dice_rolled.emit(a, b, is_double_six);
    _events.dice_outcome.emit(roll.player, values, sum, sixes, is_pair && a == b, is_double_six);
    if (_presenter)
        co_await seconds(roll.seconds);
}

Task<> TurnPresentationQueue::_play(MoveEvent move)
{
    const auto match = _matches.now();
    const ShownPawn pawn(move.pawn, move.held_serial);
    // Announced before the motion, unlike the landing events, which wait until the pawn has
    // arrived.
    if (move.old_state == PawnState::MAISON)
        _events.pawn_spawned.emit(pawn);
    if (_presenter) {
        Task<> motion = _presenter->move_pawn_visual(
            {pawn, move.old_state, move.old_progress, move.dice_value, move.capture, !move.transit, move.direct});
        co_await ended(motion);
        if (!match.is_current())
            co_return;
        // The presenter is tested again, as it may have gone during the motion. A negative captor
        // means that nobody holds the pawn, so there is no capture zone to refresh.
        if (move.capture && _presenter && move.capture->captured_pawn.captor_id >= 0)
            _presenter->refresh_capture_zone(move.capture->captured_pawn.captor_id);
    } else if (move.capture && _missed > 0) // otherwise the board emits it on impact
        _events.capture_impact.emit(ShownPawn(move.capture->captured_pawn), pawn);
    _announce_landing(move, pawn);
}

void TurnPresentationQueue::_announce_landing(const MoveEvent& move, const ShownPawn& pawn)
{
    // A pawn leaving MAISON is credited with the value of the die and a freed captive with 0.
    // Otherwise it is the difference in progress: from 10 to 15 gives 5.
    const int distance = move.old_state == PawnState::MAISON ? move.dice_value
        : move.old_state == PawnState::CAPTURED              ? 0
                                                             : pawn.progress - move.old_progress;
    _events.pawn_moved.emit(pawn, move.dice_value);
    _events.pawn_advanced.emit(
        pawn, move.old_state, move.old_progress, pawn.state, pawn.progress, move.dice_value, distance);
    // The special events come after the general ones, so listeners already know the new place of
    // the pawn.
    if (move.forms_barrier)
        _events.barrier_formed.emit(pawn, RuleEngine::get_ring_index(pawn));
    if (move.enters_home)
        _events.pawn_entered_home.emit(pawn);
    if (move.finishes)
        _events.pawn_finished.emit(pawn);
}

Task<> TurnPresentationQueue::_show_capture(CaptureInfo capture)
{
    if (!_presenter)
        co_return;
    const auto match = _matches.now();
    // Read now, because capture is moved away on the next line.
    const int captor = capture.captured_pawn.captor_id;
    Task<> motion = _presenter->capture_pawn_visual(std::move(capture));
    co_await ended(motion);
    if (match.is_current() && _presenter && captor >= 0)
        _presenter->refresh_capture_zone(captor);
}

Task<> TurnPresentationQueue::_play(ExtraCaptureEvent extra)
{
    const auto match = _matches.now();
    // The impact is announced after the animation, or at once if there is no presenter.
    co_await _show_capture(extra.capture);
    if (match.is_current())
        _events.capture_impact.emit(ShownPawn(extra.capture.captured_pawn), ShownPawn(extra.capturing_pawn));
}

Task<> TurnPresentationQueue::_play(CaptiveReleaseEvent release)
{
    if (!_presenter)
        co_return;
    Task<> motion = _presenter->move_pawn_visual({ShownPawn(release.pawn), PawnState::CAPTURED});
    co_await ended(motion);
}

Task<> TurnPresentationQueue::_play(UndoEvent undo)
{
    const auto match = _matches.now();
    if (_presenter) {
        Task<> motion = _presenter->undo_move_visual(undo.changes, undo.record.pawn_id);
        co_await ended(motion);
    }
    // Sent for each undone move, even if its list of changes is empty because an earlier event has
    // moved the pawns.
    if (match.is_current())
        _events.move_undone.emit(undo.record);
}

// The events of a variant may come from the server, so no value in them is trusted.

static double _pause_after(std::string_view type)
{
    static constexpr std::pair<std::string_view, double> FREESTYLE_EVENT_SECONDS[] = {{"item_granted", 0.7},
        {"mine_triggered", 0.55}, {"shield_absorbed", 0.45}, {"device_triggered", 0.35}, {"pawn_frozen", 0.35},
        {"portal_traversed", 0.25}};
    // A type that is not in the table gets no pause.
    for (const auto& [name, length] : FREESTYLE_EVENT_SECONDS)
        if (name == type)
            return length;
    return 0;
}

/// Returns a pawn's id or progress, or -1 for a value that no board has.
static int _number_in(const Json& event, std::string_view key)
{
    const int number = int32_in(event, key, -1);
    return number >= 0 && number <= B::FINISH_PROGRESS ? number : -1;
}

static int _seat_in(const Json& event, std::string_view key)
{
    const int seat = int32_in(event, key);
    // An invalid seat becomes 0, so that the result can be used for board lookups such as
    // get_player_offset().
    return seat >= 0 && seat < B::PLAYER_COUNT ? seat : 0;
}

static PawnState _state_in(const Json& event, std::string_view key)
{
    const int state = int32_in(event, key);
    // The range is tested before the cast, so that no number outside the enumeration becomes a
    // state.
    return state >= 0 && state <= int(PawnState::CAPTURED) ? PawnState(state) : PawnState::MAISON;
}

Task<> TurnPresentationQueue::_play(FreestyleEvents freestyle)
{
    constexpr double REDUCED = 0.4;
    const auto match = _matches.now();
    for (const Json& event : freestyle.events) {
        const std::string type = text_in(event, "type");
        // Listeners get every event as it came, even without a presenter; only the pause and the
        // animation are skipped then.
        _events.freestyle_event.emit(event);
        if (!_presenter)
            continue;
        // The pause comes before the animation of the event. With reduced motion, the 0.7 seconds
        // of "item_granted" become 0.28.
        co_await seconds(_pause_after(type) * (_preferences.reduce_motion_enabled ? REDUCED : 1));
        if (!match.is_current())
            co_return;
        // A portal is shown like any other forced move, and a mine that was blocked captures
        // nobody. Types not named here get only their pause.
        if (type == "forced_move" || type == "portal_traversed")
            co_await _show_forced_move(event);
        else if (type == "forced_capture")
            co_await _show_forced_capture(event);
        else if (type == "mine_triggered" && !bool_in(event, "blocked"))
            co_await _show_capture(
                {{_number_in(event, "victim_pawn_id"), _seat_in(event, "victim_player"), _state_in(event, "new_state"),
                     _number_in(event, "new_progress"), _number_in(event, "captor_id")},
                    PawnState::RING, _number_in(event, "old_progress"), {}});
        if (!match.is_current())
            co_return;
    }
}

Task<> TurnPresentationQueue::_show_forced_move(Json event)
{
    const int from = _number_in(event, "from_progress");
    const int to = _number_in(event, "to_progress");
    // Two invalid numbers both read as -1, so they end here too.
    if (from == to || !_presenter)
        co_return;
    const Pawn pawn{_number_in(event, "pawn_id"), _seat_in(event, "player"), B::state_at(to), to};
    // Remembered for a "forced_capture" event, which does not say where it took place. -1 means
    // that the pawn landed off the ring, and then no capture is shown.
    _last_forced_cell = pawn.state == PawnState::RING ? B::ring_index_of(pawn.player, to) : -1;
    Task<> motion = _presenter->move_pawn_visual(
        {ShownPawn(pawn), PawnState::RING, from, std::abs(to - from), std::nullopt, true, true});
    co_await ended(motion);
}

Task<> TurnPresentationQueue::_show_forced_capture(Json event)
{
    if (_last_forced_cell < 0)
        co_return;
    const int victim_seat = _seat_in(event, "victim_player");
    const int captor = _number_in(event, "captor_id");
    // Without a valid captor the victim goes home instead of into captivity.
    const Pawn victim{_number_in(event, "victim_pawn_id"), victim_seat,
        captor >= 0 ? PawnState::CAPTURED : PawnState::MAISON, -1, captor};
    // The capture needs the victim's own progress, while the remembered cell is counted on the
    // shared ring. The victim's offset is therefore subtracted: cell 20 with an offset of 13
    // passes 7 to ring_index_of().
    co_await _show_capture(
        {victim, PawnState::RING, B::ring_index_of(0, _last_forced_cell - B::get_player_offset(victim_seat)), {}});
}
