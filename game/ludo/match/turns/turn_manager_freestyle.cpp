/*
 * Connects the session of an item variant with the turn, from its creation at the start of a match
 * to the questions that a landing can raise. Offline the session itself decides what a landing
 * triggers; online the events sent by the server are replayed on the local board. Either way the
 * results go out as GameEvents, at once or after the board has caught up. An open question is a
 * flag that holds the turn back until an answer clears it and `_question_answered` wakes the
 * waiting task. The server's public and private states are stored separately and merged whenever
 * one of them arrives.
 */
#include "engine/scene/tree.h"
#include "game/ludo/match/turns/turn_manager.h"

// How the effects of a variant's items become part of the turn.

using B = BoardConfig;

/// Creates the variant's session for the match that begins. Saved games and scenarios are played without one.
void TurnManager::_setup_freestyle(bool is_new)
{
    // Everything is reset before the checks, so that a match without a variant doesn't inherit
    // questions or server states from the one before.
    _freestyle.reset();
    _item_question = _portal_question = _item_in_flight = false;
    _server_arsenal_public = _server_arsenal_private = _server_landing = Json();
    auto* sessions = find_service<FreestyleSessions>();
    if (sessions && _board && (is_new || online))
        _freestyle = sessions->create_session(_setup.freestyle_variant);
    if (!_freestyle)
        return;
    _rules.move_modifiers = _freestyle->get_move_modifiers();
    // Offline the first turn has to be opened here, since _end_turn() opens only the later ones.
    // Online the session is merely configured, and its contents come through _restore_session().
    if (!online) {
        _freestyle->start(_board->active_players);
        _freestyle->begin_turn(_turn.seat);
    } else {
        const Json start = _server().last_match_start();
        _freestyle->configure(dictionary_in(dictionary_in(start, "freestyle"), "config"));
    }
    _events.freestyle_session_started.emit(_freestyle.get());
    _events.freestyle_state_changed.emit();
}

/// Emits the events now or, with `when_shown`, after the board has shown what led to them.
void TurnManager::_emit_freestyle(const Json& events, bool when_shown)
{
    // Emitted even for an empty list, because the session may have changed without an event to
    // show. A listener may close the match, hence the check of `_board` after it.
    _events.freestyle_state_changed.emit();
    if (events.empty() || !_board)
        return;
    if (when_shown) {
        _queue.enqueue(FreestyleEvents{events});
        return;
    }
    for (const Json& event : events) {
        _events.freestyle_event.emit(event);
        // These dice come from an item and not from a roll, so the changed pool is announced from
        // here.
        if (text_in(event, "type") == "dice_boosted") {
            _note_dice();
            _events.dice_pool_changed.emit(_turn.seat, _turn.pool);
        }
    }
}

ItemTurn TurnManager::_item_turn(std::string_view phase) const
{
    return {_turn.seat, phase, _board->all_pawns, _turn.pool, _turn.locked_pawn_ids, _rules};
}

ItemTurn TurnManager::item_turn() const
{
    // The phase is empty if the turn is waiting neither for a roll nor for a selection.
    return _item_turn(_is_waiting_for_roll()             ? FreestyleSession::PHASE_PRE_ROLL
            : _state == TurnState::WAITING_FOR_SELECTION ? FreestyleSession::PHASE_SELECTION
                                                         : std::string_view());
}

// Landings

/// Returns the captor for a pawn that a mine has captured: a pawn of the mine's owner with id -1.
static Pawn _mine_of(const Json& event)
{
    // An event without an owner gives seat -1, which _follow_server_landing() sorts out with
    // is_seat().
    return {-1, int32_in(event, "owner", -1), PawnState::RING, -1, -1};
}

static Pawn* _pawn_in(const Json& event, std::string_view key, BoardModel& board)
{
    return board.get_pawn_by_id(int32_in(event, key, -1));
}

static void _announce_forced_capture(const GameEvents& events, const Json& event, BoardModel& board)
{
    // This only reports the capture. Online, _follow_server_landing() carries it out just before.
    const Pawn* victim = _pawn_in(event, "victim_pawn_id", board);
    const Pawn* captor = _pawn_in(event, "pawn_id", board);
    if (victim && captor)
        events.pawn_captured.emit(*victim, *captor);
}

static void _ask_about_portal(const GameEvents& events, const FreestyleSession::Portal& portal, const BoardModel& board)
{
    // The portal names only the pawn, so the player to be asked is looked up through it.
    if (const Pawn* pawn = board.get_pawn_by_id(portal.pawn_id))
        events.freestyle_portal_requested.emit(pawn->player, pawn->id, portal.from_ring, portal.to_ring);
}

// Must run before _follow_move(), which reads the two question flags to decide whether the turn
// has to wait.
void TurnManager::_resolve_landing(Pawn& pawn)
{
    if (!_freestyle || !_board)
        return;
    if (online) {
        _follow_server_landing(pawn);
        return;
    }
    BoardModel& board = *_board;
    Json events = _freestyle->on_pawn_landed(pawn, board.all_pawns, _rules);
    for (const Json& event : events) {
        // Captures are signalled at once, whereas the item events as a whole wait for the board at
        // the end. A blocked mine captures nothing.
        const std::string type = text_in(event, "type");
        if (type == "mine_triggered" && !bool_in(event, "blocked"))
            _events.pawn_captured.emit(pawn, _mine_of(event));
        else if (type == "forced_capture")
            _announce_forced_capture(_events, event, board);
    }
    // The computer answers before the flags are set below, so a question it has settled doesn't
    // hold up the turn. Its events join the same list and are shown in order.
    if (_setup.is_ai(pawn.player))
        add_events(events, _freestyle->answer_for_computer(board.all_pawns, _rules));
    _item_question = _freestyle->pending_choice().has_value();
    _portal_question = _freestyle->pending_portal(board.all_pawns).has_value();
    _emit_freestyle(events, true);
}

/// Asks the player the questions that a landing has raised, one after the other, then continues the turn.
Task<> TurnManager::_follow_after_answers()
{
    // Remembers the current match, because each wait below may end after it was left or replaced.
    const auto match = _matches.now();
    if (_item_question && co_await all_shown()) {
        // The session is asked again after the wait, since the question may have been settled
        // meanwhile, for example by _answer_for_player(). The flag is then cleared, or the loop
        // below would wait for an answer that never comes.
        if (const auto choice = _freestyle->pending_choice())
            _events.freestyle_choice_requested.emit(choice->seat, choice->item_id, choice->ring_index);
        else
            _item_question = false;
        // A loop, because both questions share one signal: only the flag tells which was answered.
        // If a listener has answered during the request, nothing is awaited at all.
        while (_item_question && match.is_current())
            co_await _question_answered;
    }
    if (match.is_current() && _portal_question && co_await all_shown()) {
        if (const auto portal = _freestyle->pending_portal(_board->all_pawns))
            _ask_about_portal(_events, *portal, *_board);
        else
            _portal_question = false;
        while (_portal_question && match.is_current())
            co_await _question_answered;
    }
    // With both flags cleared, this goes past the questions and on to the remaining dice.
    if (match.is_current())
        _follow_move();
}

bool TurnManager::freestyle_resolve_pickup(std::string_view action, int slot)
{
    const auto choice = _freestyle && _board ? _freestyle->pending_choice() : std::nullopt;
    if (!choice)
        return false;
    // Online, true means only that the answer was sent for this device's seat. The question stays
    // open until the server's event with the cause "choice" closes it.
    if (online) {
        if (_is_own_seat(choice->seat))
            _server().send_item_choice(action, slot);
        return _is_own_seat(choice->seat);
    }
    const ItemResult answer = _freestyle->resolve_choice(action, slot);
    // A refused answer leaves the question open, so the player can give another.
    if (!answer.ok)
        return false;
    _emit_freestyle(answer.events, false);
    // Closing comes last because it wakes the waiting turn, which must not go on before the events
    // are out.
    _close_item_question(choice->seat);
    return true;
}

bool TurnManager::freestyle_resolve_portal(bool traverse)
{
    const auto portal = _freestyle && _board ? _freestyle->pending_portal(_board->all_pawns) : std::nullopt;
    const Pawn* pawn = portal ? _board->get_pawn_by_id(portal->pawn_id) : nullptr;
    if (!pawn)
        return false;
    // As with a pickup, the server's reply closes the question, here with the cause "portal".
    if (online) {
        if (_is_own_seat(pawn->player))
            _server().send_portal_choice(traverse);
        return _is_own_seat(pawn->player);
    }
    const ItemResult answer = _freestyle->resolve_portal(traverse, _board->all_pawns);
    if (!answer.ok)
        return false;
    // Unlike those of a pickup, these events wait for the board.
    _emit_freestyle(answer.events, true);
    _close_portal_question(pawn->player);
    return true;
}

/// Answers the pending questions of a player who has handed their seat to the computer.
void TurnManager::_answer_for_player()
{
    if (const auto choice = _item_question ? _freestyle->pending_choice() : std::nullopt) {
        // A negative slot means that the new item isn't worth a place: 2 replaces the item in slot
        // 2, -1 refuses the new one.
        const int slot = _freestyle->choose_replacement(choice->seat, choice->item_id);
        freestyle_resolve_pickup(slot < 0 ? "refuse" : "replace", slot);
    }
    // `_board` is checked again, since listeners to the first answer may have closed the match.
    const auto portal = _portal_question && _board ? _freestyle->pending_portal(_board->all_pawns) : std::nullopt;
    if (const Pawn* pawn = portal ? _board->get_pawn_by_id(portal->pawn_id) : nullptr)
        freestyle_resolve_portal(_freestyle->choose_portal_traverse(*pawn, _board->all_pawns, _rules));
}

void TurnManager::_close_item_question(int seat)
{
    // The flag must be cleared before `_question_answered` is emitted: the task that wakes up
    // tests it and would otherwise go on waiting. The same holds for the portal question.
    _item_question = false;
    _events.freestyle_choice_resolved.emit(seat);
    _question_answered.emit();
}

void TurnManager::_close_portal_question(int seat)
{
    _portal_question = false;
    _events.freestyle_portal_resolved.emit(seat);
    _question_answered.emit();
}

// Messages from the server. Only the seat concerned is told where its mines are and what it may choose.

void TurnManager::apply_server_arsenal_state(const Json& payload)
{
    // A message without a state keeps the last one known.
    if (!dictionary_in(payload, "state").empty())
        _server_arsenal_public = payload["state"];
    _restore_session();
}

void TurnManager::apply_server_arsenal_private(const Json& payload)
{
    if (_is_own_seat(int32_in(payload, "seat", -1)))
        _server_arsenal_private = payload;
    _restore_session();
}

void TurnManager::_restore_session()
{
    // A private state that arrives first is kept, and merged as soon as the public one is there.
    if (!_freestyle || _server_arsenal_public.is_null())
        return;
    Json snapshot = _server_arsenal_public;
    if (!_server_arsenal_private.is_null()) {
        // The mines of the public state are replaced by the list sent to this seat. The merge
        // works on copies, so the stored public state stays as received.
        Json objects = dictionary_in(snapshot, "objects");
        objects["mines"] = list_in(_server_arsenal_private, "mines");
        snapshot["objects"] = objects;
        // A choice that names no seat isn't a pending one, and whatever the public state says is
        // kept.
        if (const Json& choice = dictionary_in(_server_arsenal_private, "pending_choice"); choice.contains("seat"))
            snapshot["pending_choice"] = choice;
    }
    _freestyle->restore(snapshot);
    _events.freestyle_state_changed.emit();
}

void TurnManager::apply_server_dice_pool(const Json& payload)
{
    if (!_board)
        return;
    _take_pool(payload);
    _events.dice_pool_changed.emit(_turn.seat, _turn.pool);
}

/// Moves the pawn of an event that was moved by something other than a die.
static void _follow_forced_move(const Json& event, BoardModel& board)
{
    Pawn* pawn = _pawn_in(event, "pawn_id", board);
    const int progress = int32_in(event, "to_progress", -1);
    // A missing target is read as -1 and ignored like one beyond the finish, so the pawn keeps its
    // place.
    if (!pawn || progress < 0 || progress > B::FINISH_PROGRESS)
        return;
    pawn->progress = progress;
    // The state is derived from the progress, so that the two can't contradict each other.
    pawn->state = B::state_at(progress);
}

void TurnManager::_follow_server_landing(Pawn& pawn)
{
    BoardModel& board = *_board;
    // The events belong to this landing alone. Taking them out keeps the next landing from
    // applying them again.
    const Json events = std::exchange(_server_landing, Json());
    for (const Json& event : events) {
        const std::string type = text_in(event, "type");
        if (type == "mine_triggered" && !bool_in(event, "blocked")) {
            const Pawn mine = _mine_of(event);
            // The mine must have caught the very pawn that landed, and its owner must be a real
            // seat, as the capture is credited to it.
            if (_pawn_in(event, "victim_pawn_id", board) != &pawn || !B::is_seat(mine.player))
                continue;
            RuleEngine::capture_pawn_by_effect(pawn, mine.player, _rules);
            _events.pawn_captured.emit(pawn, mine);
        } else if (type == "forced_move" || type == "portal_traversed")
            _follow_forced_move(event, board);
        else if (type == "forced_capture") {
            Pawn* victim = _pawn_in(event, "victim_pawn_id", board);
            // The victim is captured before the announcement, so listeners see the pawn in its new
            // state.
            if (const Pawn* captor = _pawn_in(event, "pawn_id", board); captor && victim)
                RuleEngine::capture_pawn_by_effect(*victim, captor->player, _rules);
            _announce_forced_capture(_events, event, board);
        } else if (type == "item_choice_required" || type == "portal_offered")
            _ask_for_server(event);
        // The server is playing for this player and has already answered.
        if (type == "item_choice_resolved" || type == "portal_declined" || type == "portal_traversed")
            _item_question = _portal_question = false;
    }
    if (!events.empty())
        _emit_freestyle(events, true);
}

/// Asks this device's player a question whose answer the server is waiting for.
Task<> TurnManager::_ask_for_server(Json event)
{
    const bool is_portal = text_in(event, "type") == "portal_offered";
    // The two events name their seat under different keys.
    const int seat = int32_in(event, is_portal ? "player" : "seat", -1);
    if (!_is_own_seat(seat))
        co_return;
    // A reference to the member, so that the check after the wait sees a change made in the
    // meantime. If "portal_declined" follows "portal_offered" while the board is still busy, the
    // flag is cleared again and the player isn't asked.
    bool& question = is_portal ? _portal_question : _item_question;
    question = true;
    if (!co_await all_shown() || !question)
        co_return;
    const auto number = [&](std::string_view key) { return int32_in(event, key, -1); };
    if (is_portal)
        _ask_about_portal(_events, {number("pawn_id"), number("from_ring"), number("to_ring")}, *_board);
    else
        _events.freestyle_choice_requested.emit(seat, text_in(event, "item_id"), number("ring_index"));
}

/// Asks the question that was pending when the player's game was closed, if any.
void TurnManager::_ask_again()
{
    if (!_freestyle || _item_question || _portal_question)
        return;
    // The pending question is put into the form of the server's event, so that it takes the same
    // path as a new one. An item comes before a portal, as in _follow_after_answers(). The portal
    // knows no seat, so the one whose turn it is stands in.
    if (const auto choice = _freestyle->pending_choice())
        _ask_for_server({{"type", "item_choice_required"}, {"seat", choice->seat}, {"item_id", choice->item_id},
            {"ring_index", choice->ring_index}});
    else if (const auto portal = _freestyle->pending_portal(_board->all_pawns))
        _ask_for_server({{"type", "portal_offered"}, {"player", _turn.seat}, {"pawn_id", portal->pawn_id},
            {"from_ring", portal->from_ring}, {"to_ring", portal->to_ring}});
}

void TurnManager::apply_server_arsenal_event(const Json& payload)
{
    if (!_freestyle || !_board)
        return;
    const std::string cause = text_in(payload, "cause");
    const auto is_cause = [&](std::initializer_list<std::string_view> causes) {
        return std::ranges::find(causes, cause) != causes.end();
    };
    const int seat = int32_in(payload, "seat", -1);
    const Json& events = list_in(payload, "events");
    // These causes answer a request, so another one may be sent.
    if (is_cause({"activate", "choice", "pass", "move_mine", "portal"}))
        _item_in_flight = false;
    for (const Json& event : events) {
        const std::string type = text_in(event, "type");
        // A portal taken after a question arrives with this message and not with a landing, so the
        // pawn has to be moved here.
        if (cause == "portal" && type == "portal_traversed")
            _follow_forced_move(event, *_board);
        // Fresh mines are noted only if both the message and the event name this device's seat.
        if (!_is_own_seat(seat) || int32_in(event, "seat", -1) != seat)
            continue;
        if (type == "mine_placed" && event.contains("ring_index"))
            _freestyle->fresh_mine_cell = int32_in(event, "ring_index", -1);
        else if (type == "mine_moved")
            _freestyle->fresh_mine_cell = int32_in(event, "to", -1);
    }
    // The events of the start are not emitted one by one; the empty list only signals that the
    // state has changed. A portal's events wait for the board.
    _emit_freestyle(cause == "start" ? Json::array() : events, cause == "portal");
    if (cause == "portal")
        _close_portal_question(seat);
    else if (cause == "choice")
        _close_item_question(seat);
    if (!is_cause({"move_mine", "start", "turn", "leave"})) // these don't interrupt the turn
        _follow_item(payload);
}

/// Continues the turn as the server has decided.
void TurnManager::_follow_item(const Json& payload)
{
    const std::string next_state = text_in(payload, "nextState");
    // Without a next state the message leaves the turn as it is.
    if (!_board || next_state.empty())
        return;
    if (next_state == "WAITING_FOR_SELECTION") {
        // Only an activated item suppresses automatic play; other causes leave the flag as it was.
        _auto_play_suppressed |= text_in(payload, "cause") == "activate";
        // The old offer and the active pawn go first, because the choice is made anew from what
        // the server sends.
        _clear_offer();
        clear_active_pawn();
        _choose_again(payload);
    } else if (next_state == "TURN_ENDED") {
        _events.no_legal_move.emit(_turn.seat);
        // _end_turn() isn't called here: online, apply_server_turn_changed() brings the next seat.
        _change_state(TurnState::TURN_ENDING);
    }
    // A missing time counts as 0 and starts no timer.
    if (const int seconds = int32_in(payload, "turnTimerSec"); seconds > 0)
        _events.turn_timer_started.emit(seconds);
    // Tested for presence and not for its value, since 0 strikes is also worth reporting.
    if (payload.contains("strikes"))
        _events.turn_penalty_changed.emit(int32_in(payload, "strikes"));
}
