/*
 * Plays computer seats in a loop driven by signals. check_current_turn() picks an action for the
 * turn state, _think() stores it and starts the timer, and _act() runs it when the time is up. The
 * next turn_state_changed signal starts the loop again. While the board is still presenting
 * something, no action is chosen; _is_awaiting_idle remembers that the check has to be repeated
 * afterwards. setup() must run first, as it sets the pointers and connects the signals.
 */
#include "game/ludo/match/ai_controller.h"
#include "engine/scene/tree.h"

void AiController::setup(TurnManager& turn_manager)
{
    _turns = &turn_manager;
    _setup = &service<GameSetup>();
    auto& events = service<GameEvents>();
    events.turn_state_changed.connect(this, &AiController::check_current_turn);
    events.presentation_busy_changed.connect(this, &AiController::_on_presentation_busy_changed);
    events.seat_handed_to_ai.connect(this, &AiController::check_current_turn);
    events.seat_reclaimed_from_ai.connect(this, &AiController::_on_seat_reclaimed);
    _think_timer.timeout.connect(this, &AiController::_act);
}

void AiController::leave()
{
    // Without a setup() there is no _setup to call either.
    if (_turns)
        _setup->restore_seat_handoffs();
}

bool AiController::_is_on_turn() const
{
    return _turns && _setup->is_ai(_turns->active_player());
}

void AiController::check_current_turn()
{
    if (!_is_on_turn())
        return;
    // Once the takeover is complete, the engine emits seat_handed_to_ai, which calls this function again.
    _is_awaiting_idle = !_turns->is_ai_takeover_pending() && _turns->is_presenting();
    if (_turns->is_ai_takeover_pending() || _is_awaiting_idle)
        return;
    switch (_turns->state()) {
    case TurnState::WAITING_FOR_ROLL:
    case TurnState::WAITING_FOR_REROLL:
        _think(&AiController::_roll);
        break;
    case TurnState::WAITING_FOR_SELECTION:
        _think(&AiController::_select);
        break;
    default:
        break;
    }
}

void AiController::_on_presentation_busy_changed()
{
    // Only a check that was put off is repeated. Otherwise the end of any presentation would start
    // the thinking anew.
    if (_is_awaiting_idle && !_turns->is_presenting()) {
        _is_awaiting_idle = false;
        check_current_turn();
    }
}

void AiController::_on_seat_reclaimed(int seat)
{
    // If another seat is reclaimed, the action waiting for the active seat must go on.
    if (seat != _turns->active_player())
        return;
    _think_timer.stop();
    _pending_action = nullptr;
    _is_awaiting_idle = false;
}

void AiController::_think(void (AiController::*action)())
{
    // There is one place for a waiting action, so a later call replaces the earlier one.
    _pending_action = action;
    _think_timer.start(_random.between(MIN_THINK_TIME, MAX_THINK_TIME));
}

void AiController::_act()
{
    // Cleared before the call, because _select() can schedule the next action through
    // check_current_turn(), and clearing afterwards would erase it. The turn is tested again
    // because the seat may have changed during the wait.
    if (const auto action = std::exchange(_pending_action, nullptr); action && _is_on_turn())
        (this->*action)();
}

void AiController::_roll()
{
    _use_item();
    _turns->request_roll();
}

/// Uses an item of a variant if that is worthwhile. Returns false if none was used.
bool AiController::_use_item()
{
    FreestyleSession* session = _turns->arsenal();
    if (!session || !_turns->board_manager())
        return false;
    const auto choice =
        session->choose_activation(_turns->item_turn(), _setup->difficulty_for(_turns->active_player()), _random);
    // A failed activation also returns false, so _select() goes on to play a pawn instead of
    // waiting for an effect.
    return choice && _turns->freestyle_activate(choice->slot, choice->target, true, choice->second_target).ok;
}

void AiController::_select()
{
    if (_use_item()) {
        // The item may have changed the dice or the pawns, so the move is chosen after a fresh
        // check and another pause.
        check_current_turn();
        return;
    }
    if (_turns->is_freestyle_stuck()) {
        _turns->freestyle_pass_turn(true);
        return;
    }
    const BoardModel* board = _turns->board_manager();
    if (!board)
        return;
    const int seat = _turns->active_player();
    const auto choice =
        AiStrategy::choose_die_and_pawn(_setup->difficulty_for(seat), seat, board->all_pawns, _turns->dice_pool(),
            _turns->locked_pawn_ids(), _turns->double_six_active_this_turn(), _turns->rules(), _random);
    if (choice)
        _turns->play_ai_choice(choice->die_id, choice->pawn.id);
}
