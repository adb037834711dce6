/*
 * Lets a variant's items act within the turn. The session decides whether an item or an answer is
 * valid; the referee supplies the state of the turn and works out the phase again after a success,
 * since dice or pawns may have changed.
 */
#include "server/matches/referee.h"

void Referee::play_with(FreestyleSession& session)
{
    // Only the pointer is kept, so the session must outlive this referee and its copies.
    _session = &session;
    _rules.move_modifiers = session.get_move_modifiers();
    session.start(_seats);
    session.begin_turn(_turn.seat);
}

ItemTurn Referee::item_turn() const
{
    // Outside rolling and selection the phase is empty, which `use_item` takes as a refusal.
    const std::string_view phase = is_rolling() ? FreestyleSession::PHASE_PRE_ROLL
        : _phase == Phase::SELECTION            ? FreestyleSession::PHASE_SELECTION
                                                : std::string_view();
    return {_turn.seat, phase, _pawns, _turn.pool, _turn.locked_pawn_ids, _rules};
}

ItemResult Referee::use_item(int slot, int target, int second_target)
{
    const ItemTurn turn = item_turn();
    if (turn.phase.empty())
        return {.reason = "wrong_phase"};
    const ItemResult result = _session->activate(turn, slot, target, second_target, _turn.pool);
    // An item can free a held turn or leave it without moves. Before a roll, the phase stays.
    if (result.ok && _phase == Phase::SELECTION)
        _follow_dice();
    return result;
}

ItemResult Referee::move_mine(int ring_index)
{
    return _session->move_mine(item_turn(), ring_index);
}

ItemResult Referee::give_up()
{
    if (!_is_held || _phase != Phase::SELECTION)
        return {.reason = "wrong_phase"};
    _phase = Phase::TURN_OVER;
    _is_held = false;
    return {.ok = true};
}

ItemResult Referee::resolve_choice(std::string_view action, int slot)
{
    const ItemResult result = _session->resolve_choice(action, slot);
    // After a refused answer the question stays open.
    if (result.ok)
        _follow_move();
    return result;
}

ItemResult Referee::resolve_portal(bool traverse)
{
    const ItemResult result = _session->resolve_portal(traverse, _pawns);
    if (result.ok)
        _follow_move();
    return result;
}

Json Referee::answer_for_computer()
{
    const Json events = _session->answer_for_computer(_pawns, _rules);
    _follow_move();
    return events;
}
