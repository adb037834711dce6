/*
 * Turns the choice of a pawn and a die into a move, whether it comes from a tap, a chosen landing
 * place, the AI or the rules leaving a single option. A local choice goes through the active pawn;
 * dice tapped while a move is running wait in _pending_die_ids until _enter_selection() takes them
 * up. All of these end in _play_or_send(), which either asks the server or plays the move here.
 * Events can change the turn or end the match before they return, so state and board are tested
 * again after several of them.
 */
#include "engine/base/log.h"
#include "game/ludo/match/turns/turn_manager.h"

// The selection phase: queued dice and forced moves are played first, then the player chooses.

void TurnManager::_enter_selection()
{
    if (_selection_loop)
        return;
    // A fresh number lets a loop notice that it has been replaced. If loop 4 plays a move whose
    // effects clear the selection and start loop 5, loop 4 then finds 5, or 0 once that one is
    // over, and leaves.
    const int loop = _selection_loop = ++_last_selection_loop;
    // One pass for each die and one to spare: with 2 dice, 3 passes may run, and a fourth is
    // logged and stops the loop. The pawns are still offered afterwards.
    int passes_left = _turn.pool.size() + 1;
    while (_state == TurnState::WAITING_FOR_SELECTION && !_awaiting_server_move) {
        if (passes_left-- == 0) {
            log_error("TurnManager : boucle de sélection sans progrès, dépilage interrompu.");
            break;
        }
        const bool has_played = _pending_die_ids.empty() ? _play_forced_move() : _play_queued_die();
        // The effects of the move have cleared the selection. Whatever cleared it has already continued the turn.
        if (_selection_loop != loop)
            return;
        if (!has_played)
            break;
    }
    _selection_loop = 0;
    if (_state == TurnState::WAITING_FOR_SELECTION && !_awaiting_server_move)
        _offer_pawns();
}

void TurnManager::_offer_pawns()
{
    // The event goes out for any seat, but only a local person gets the offer on the board.
    _events.pawns_offered.emit(_turn.seat, _selectable_pawns(), -1);
    if (_is_local_person(_turn.seat))
        _show_offer();
    else
        _clear_offer();
}

Task<> TurnManager::_show_offer()
{
    // The turn may have moved on during the wait, so the right to select is tested after it, and
    // the pawns are computed only then.
    if (!co_await all_shown() || !can_local_player_select())
        co_return;
    const Ids pawns = _selectable_pawns();
    if (_active_pawn_id >= 0 && !pawns.contains(_active_pawn_id))
        clear_active_pawn();
    if (_presenter) {
        _presenter->request_selection(_turn.seat, pawns);
        _presenter->set_active_pawn_visual(_active_pawn_id);
    }
    // An active pawn is kept from one die to the next, so its playable dice are announced again
    // for the current pool.
    if (const Pawn* active = _board ? _board->get_pawn_by_id(_active_pawn_id) : nullptr)
        _events.active_pawn_changed.emit(_turn.seat, _active_pawn_id, _playable_dice(*active));
}

// Resets everything before the events go out, so that listeners find no trace of the old
// selection. Setting _selection_loop to 0 also makes a running loop stop, and lets
// _enter_selection() start a new one.
void TurnManager::_clear_selection()
{
    _active_pawn_id = -1;
    _direct_move_pawn_id = -1;
    _pending_die_ids.clear();
    _awaiting_server_move = false;
    _selection_loop = 0;
    if (_presenter)
        _presenter->set_active_pawn_visual(-1);
    _events.die_queue_changed.emit({});
    _events.active_pawn_changed.emit(_turn.seat, -1, {});
}

void TurnManager::_clear_offer()
{
    if (_presenter)
        _presenter->clear_offer();
}

Ids TurnManager::_playable_dice(const Pawn& pawn) const
{
    return RuleEngine::get_playable_die_ids_for_pawn(
        pawn, _board->all_pawns, _turn.pool, _turn.locked_pawn_ids, _turn.double_six_active, _rules);
}

Ids TurnManager::_selectable_pawns() const
{
    return RuleEngine::get_selectable_pawn_ids(
        _turn.seat, _board->all_pawns, _turn.pool, _turn.locked_pawn_ids, _turn.double_six_active, _rules);
}

// Plays a die without asking when only one pawn can be chosen. Returns false if there is a real
// choice, or if the seat is not a local person's.
bool TurnManager::_play_forced_move()
{
    // After an undo, automatic play stays off, or the move just taken back would be played again
    // at once. A usable item also counts as a choice.
    if (_auto_play_suppressed || !_is_local_person(_turn.seat)
        || (_freestyle && _freestyle->has_usable_item(item_turn())))
        return false;
    const Ids pawns = _selectable_pawns();
    // When interchangeable pawns are merged, several pawns may still count as one option;
    // otherwise a second selectable pawn is enough to ask the player.
    if (pawns.empty()
        || (merge_interchangeable_pawns ? PawnMovePlanner::sole_option(pawns, _board->all_pawns) < 0
                                        : pawns.size() > 1))
        return false;
    // The pawn already active is preferred; otherwise the lowest id gives the same pick whatever
    // the order of the list.
    const int lowest = *std::min_element(pawns.begin(), pawns.end());
    if (!set_active_pawn(pawns.contains(_active_pawn_id) ? _active_pawn_id : lowest))
        return false;
    const Die* highest = nullptr;
    const Ids playable = _playable_dice(*_board->get_pawn_by_id(_active_pawn_id));
    // The highest playable die goes first: of 3 and 5 the 5 is taken, but the 3 if the 5 is not
    // playable. Between equal values the first in the pool wins.
    for (const Die& die : _turn.pool)
        if (playable.contains(die.id) && (!highest || die.value > highest->value))
            highest = &die;
    if (!highest)
        return false;
    _clear_offer();
    return apply_die_to_active_pawn(highest->id);
}

// Plays at most one queued die per call. Ids no longer in the pool are skipped, but a refused die
// drops the whole queue: with 7, 8 and 9 queued and 7 gone, a refusal of 8 also discards 9.
bool TurnManager::_play_queued_die()
{
    while (!_pending_die_ids.empty()) {
        const int die_id = _pending_die_ids[0];
        _pending_die_ids.remove_at(0);
        const Die* die = _turn.pool.find(die_id);
        if (!die)
            continue;
        const Pawn* pawn = _board->get_pawn_by_id(_active_pawn_id);
        if (!pawn) {
            _drop_queue(die_id, "no_active_pawn");
            return false;
        }
        // Worked out before the die is played, so that a rejection can tell the player why.
        const std::string_view reason = _refusal_of(*pawn, die->value).reason;
        _events.die_queue_changed.emit(_pending_die_ids);
        if (!_board)
            return false;
        // No report is asked of _play_die(), since _drop_queue() announces the refusal itself.
        if (reason.empty() && _play_die(die_id, false))
            return true;
        _drop_queue(die_id, reason.empty() ? "illegal_move" : reason);
        return false;
    }
    _events.die_queue_changed.emit({});
    _direct_move_pawn_id = -1;
    return false;
}

void TurnManager::_drop_queue(int die_id, std::string_view reason)
{
    _pending_die_ids.clear();
    _direct_move_pawn_id = -1;
    _events.die_queue_changed.emit({});
    _events.die_queue_rejected.emit(die_id, std::string(reason));
    clear_active_pawn();
}

bool TurnManager::can_local_player_select() const
{
    return _state == TurnState::WAITING_FOR_SELECTION && !_awaiting_server_move && _is_local_person(_turn.seat);
}

// Returns true if the pawn is active afterwards. Choosing the same pawn again keeps the queued
// dice; choosing another one discards them, as they were meant for the first.
bool TurnManager::set_active_pawn(int pawn_id)
{
    if (_state != TurnState::WAITING_FOR_SELECTION || !_is_local_person(_turn.seat))
        return false;
    const Pawn* pawn = _board->get_pawn_by_id(pawn_id);
    if (!pawn || pawn->player != _turn.seat)
        return false;
    if (pawn_id == _active_pawn_id)
        return true;
    const Ids playable = _playable_dice(*pawn);
    if (playable.empty()) {
        _report_refusal(pawn_id);
        return false;
    }
    if (!_pending_die_ids.empty()) {
        _pending_die_ids.clear();
        _events.die_queue_changed.emit({});
    }
    _active_pawn_id = pawn_id;
    if (_presenter)
        _presenter->set_active_pawn_visual(pawn_id);
    _events.active_pawn_changed.emit(_turn.seat, pawn_id, playable);
    return _board != nullptr;
}

// Unlike _clear_selection(), this leaves the selection loop and a pending server move alone, so it
// can be called in the middle of both.
void TurnManager::clear_active_pawn()
{
    if (!_is_local_person(_turn.seat) || (_active_pawn_id < 0 && _pending_die_ids.empty()))
        return;
    _active_pawn_id = -1;
    _pending_die_ids.clear();
    if (_presenter)
        _presenter->set_active_pawn_visual(-1);
    _events.die_queue_changed.emit({});
    _events.active_pawn_changed.emit(_turn.seat, -1, {});
}

void TurnManager::_on_pawn_deactivated()
{
    if (_state == TurnState::WAITING_FOR_SELECTION)
        clear_active_pawn();
}

// With an active pawn the die is simply applied to it. Without one, only a die of the entry value
// may find its own pawn; for any other the player is asked to pick a pawn, and false is returned.
bool TurnManager::tap_die(int pool_id)
{
    if (_active_pawn_id >= 0)
        return apply_die_to_active_pawn(pool_id);
    const Die* die = _turn.pool.find(pool_id);
    if (!die || !can_local_player_select())
        return false;
    if (die->value == BoardConfig::ENTRY_DICE_VALUE) {
        const SixChoice six = PawnMovePlanner::plan_six(
            _turn.seat, _board->all_pawns, _turn.locked_pawn_ids, _turn.double_six_active, _rules);
        if (six.kind != SixPlan::NONE && set_active_pawn(six.pawn_id))
            return apply_die_to_active_pawn(pool_id);
    }
    _events.pawn_selection_required.emit(pool_id);
    return false;
}

// True means that the die was accepted, not that it has been played: during a move, or while the
// server has not replied, it is only queued. A die already queued is refused, so no die is queued
// twice.
bool TurnManager::apply_die_to_active_pawn(int pool_id)
{
    if (_active_pawn_id < 0 || !_is_local_person(_turn.seat) || !_turn.pool.find(pool_id)
        || _pending_die_ids.contains(pool_id))
        return false;
    if (_state == TurnState::MOVING || _state == TurnState::TURN_ENDING || _awaiting_server_move) {
        _pending_die_ids.add(pool_id);
        _events.die_queue_changed.emit(_pending_die_ids);
        return true;
    }
    return _state == TurnState::WAITING_FOR_SELECTION && _play_die(pool_id, true);
}

std::vector<Destination> TurnManager::get_pawn_destinations(int pawn_id) const
{
    if (!can_local_player_select())
        return {};
    return PawnMovePlanner::destinations_for_pawn(
        _turn.seat, pawn_id, _board->all_pawns, _turn.pool, _turn.locked_pawn_ids, _turn.double_six_active, _rules);
}

bool TurnManager::play_pawn_to_landing(int pawn_id, PawnState landing_state, int landing_progress)
{
    const auto destinations = get_pawn_destinations(pawn_id);
    const Destination* chosen = PawnMovePlanner::find_landing(destinations, landing_state, landing_progress);
    if (!chosen || !set_active_pawn(pawn_id))
        return false;
    // Must follow set_active_pawn(), which empties the queue when the pawn changes. For a chain of
    // dice 1 and 2 starting with 1, die 1 is played now and 2 waits in the queue for the next
    // selection.
    _direct_move_pawn_id = pawn_id;
    _pending_die_ids = chosen->chain_die_ids;
    _pending_die_ids.remove(chosen->die_id);
    if (!_pending_die_ids.empty())
        _events.die_queue_changed.emit(_pending_die_ids);
    const bool has_played = _play_die(chosen->die_id, true);
    if (!has_played) {
        _pending_die_ids.clear();
        _events.die_queue_changed.emit({});
    }
    // Online, _direct_move_pawn_id is still needed when the server replies.
    if (!_awaiting_server_move)
        _direct_move_pawn_id = -1;
    return has_played;
}

// Plays straight away, without an active pawn or queue. Legality beyond the locked pawns is left
// to the plan in _play_or_send(), which plays nothing if the plan is not legal.
void TurnManager::play_ai_choice(int die_id, int pawn_id)
{
    if (_state != TurnState::WAITING_FOR_SELECTION || !_setup.is_ai(_turn.seat))
        return;
    const Die* die = _turn.pool.find(die_id);
    Pawn* pawn = _board->get_pawn_by_id(pawn_id);
    if (!die || !pawn || pawn->player != _turn.seat || _turn.locked_pawn_ids.contains(pawn_id))
        return;
    _clear_offer();
    _play_or_send(*pawn, *die);
}

/// Plays a die of the pool on the active pawn.
bool TurnManager::_play_die(int die_id, bool reports_refusal)
{
    const Die* die = _turn.pool.find(die_id);
    Pawn* pawn = _board ? _board->get_pawn_by_id(_active_pawn_id) : nullptr;
    if (!die || !pawn)
        return false;
    if (const MoveRefusal refusal = _refusal_of(*pawn, die->value); !refusal.reason.empty()) {
        if (reports_refusal)
            _events.move_blocked.emit(*pawn, std::string(refusal.reason), refusal.blocking_ring_index);
        return false;
    }
    if (_presenter)
        _presenter->suspend_offer();
    _play_or_send(*pawn, *die);
    return true;
}

// An empty reason means that the die can be played. Locked pawns are tested first, because
// try_move() is not told about them.
MoveRefusal TurnManager::_refusal_of(const Pawn& pawn, int die_value) const
{
    if (_turn.locked_pawn_ids.contains(pawn.id))
        return {"pawn_locked_after_capture"};
    const MoveResult preview =
        RuleEngine::try_move(pawn, die_value, _board->all_pawns, _turn.double_six_active, _rules);
    return {preview.reason, preview.blocking_ring_index};
}

// A negative die_id asks about all dice of the pool. A refusal that names a blocking cell wins at
// once; otherwise the first reason found is returned, even if another die is playable. An empty
// reason therefore means that none of these dice was refused, or that there was no pawn or die to
// test.
MoveRefusal TurnManager::why_refused(int pawn_id, int die_id) const
{
    MoveRefusal first;
    const Pawn* pawn = _board ? _board->get_pawn_by_id(pawn_id) : nullptr;
    if (!pawn)
        return first;
    for (const Die& die : _turn.pool) {
        if (die_id >= 0 && die.id != die_id)
            continue;
        const MoveRefusal refusal = _refusal_of(*pawn, die.value);
        if (refusal.blocking_ring_index >= 0)
            return refusal;
        if (first.reason.empty())
            first = refusal;
    }
    return first;
}

// Gives a reason only if every unfinished pawn of the seat is waiting for a six. Entering outranks
// escaping in either order, so one pawn of each kind gives "needs_six_to_enter". A single pawn
// with another reason, or none, gives an empty result.
std::string_view TurnManager::why_six_is_needed() const
{
    std::string_view reason;
    if (!_board)
        return reason;
    for (const Pawn& pawn : _board->all_pawns) {
        if (pawn.player != _turn.seat || pawn.state == PawnState::FINI)
            continue;
        const std::string_view refusal = why_refused(pawn.id).reason;
        if (refusal == "needs_six_to_enter")
            reason = refusal;
        else if (refusal != "needs_six_to_escape_capture")
            return "";
        else if (reason.empty())
            reason = refusal;
    }
    return reason;
}

void TurnManager::_report_refusal(int pawn_id)
{
    if (!can_local_player_select())
        return;
    if (const MoveRefusal refusal = why_refused(pawn_id); !refusal.reason.empty())
        _events.move_blocked.emit(
            *_board->get_pawn_by_id(pawn_id), std::string(refusal.reason), refusal.blocking_ring_index);
}

void TurnManager::_play_or_send(Pawn& pawn, const Die& die)
{
    if (_sends_to_server()) {
        // Set before sending: until it is cleared, the selection loop stops, no pawns are offered
        // and further taps are queued.
        _awaiting_server_move = true;
        _server().send_select(die.id, pawn.id);
        return;
    }
    const DieChoicePlan plan = _turn.plan(pawn, die, _board->all_pawns, _rules);
    // The plan may need more dice than the chosen one, so all of them are copied out of the pool
    // for the move.
    DicePool dice;
    for (const int id : plan.die_ids)
        dice.add(*_turn.pool.find(id));
    if (plan.legal)
        _play_pawn(pawn, dice);
}
