/*
 * Lets the player pick a move by tapping or dragging and turns it into a request to the
 * controller. Each new selection passes through `follow`, which drops a die or pawn without a
 * legal move and hands the rest to `_offer`; that updates the pawns, the targets and the drag
 * controller only if the offer differs from the last one. Tapped targets, dropped pawns and pawns
 * activated while a die is selected all end in `play`.
 */
#include "game/table/runner/hud/runner_choice.h"
#include "engine/scene/tree.h"
#include "engine/world/world_view.h"
#include "game/table/board/camera/camera_rig.h"
#include "game/table/board/hand/pawn_drag_controller.h"
#include "game/table/board/hand/pawn_selection.h"
#include "game/table/board/input_order.h"
#include "game/table/board/pawns/pawn_controller.h"

RunnerChoice::RunnerChoice(RunnerController& race, PawnController& pawns, RunnerBoardView& view)
    : _race(race),
      _pawns(pawns),
      _view(view)
{
}

void RunnerChoice::ready()
{
    _pawns.get_selection().drag_only = true;
    _pawns.get_drag_controller().set_source(*this);
    _pawns.pawn_activated.connect(this, [this](int pawn_id) {
        if (_die >= 0)
            play(_die, pawn_id);
        else
            _choose(-1, pawn_id);
    });
    // While a die is selected no pawn is, so a deactivated pawn must not take the die away.
    _pawns.pawn_deactivated.connect(this, [this] {
        if (_die < 0)
            clear();
    });
    _pawns.pawn_click_rejected.connect(this, [this](int pawn_id) { pawn_refused.emit(pawn_id); });
    // After the interface, so that a button over the board doesn't also play a move, and before the pawns.
    tree().input().listen(
        *this, Input::REST, [this](const InputEvent& event) { return _on_press(event); }, input_order::AIM);
}

// Choosing ------------------------------------------------------------------------------------------------------------

void RunnerChoice::choose_die(int die)
{
    _choose(die, -1);
}

void RunnerChoice::choose_only_die()
{
    // Dice are counted by index, not by value. If die 0 can move two pawns and no other die can
    // move, the list is {0} and die 0 is selected; if die 2 can move one as well, it is {0, 2} and
    // the choice stays with the player.
    Ids dice;
    for (const RunnerMove& move : _race.legal_moves_for())
        if (!dice.contains(move.die))
            dice.add(move.die);
    if (dice.size() != 1)
        return;
    choose_die(dice[0]);
    // Set after the selection, because `_choose` resets it to false.
    _is_preselected = true;
}

void RunnerChoice::clear()
{
    _choose(-1, -1);
}

void RunnerChoice::_choose(int die, int pawn_id)
{
    _die = die;
    _pawn = pawn_id;
    _is_preselected = false;
    follow();
    changed.emit();
}

void RunnerChoice::follow()
{
    // Without the right to act the list is empty, so both selections are dropped and the offer on
    // the board is cleared.
    const auto moves = _race.can_act() ? _race.legal_moves_for() : RunnerSession::Moves();
    if (std::ranges::find(moves, _die, &RunnerMove::die) == moves.end())
        _die = -1;
    if (std::ranges::find(moves, _pawn, &RunnerMove::pawn) == moves.end())
        _pawn = -1;
    _offer(moves);
}

std::vector<RunnerMove> RunnerChoice::_landings_of(int pawn_id) const
{
    std::vector<RunnerMove> landings;
    // The first die that reaches a cell is the one that a tap or drop there will use. With two
    // dice of 3, a pawn at progress 10 reaches 13 twice, and only the first move is kept.
    for (const RunnerMove& move : _race.legal_moves_for())
        if (move.pawn == pawn_id && std::ranges::find(landings, move.progress, &RunnerMove::progress) == landings.end())
            landings.push_back(move);
    return landings;
}

void RunnerChoice::_offer(const RunnerSession::Moves& moves)
{
    Offer offer{.active_pawn = _pawn};
    // With a die selected, the offer holds the pawns that it can move and their targets. Without
    // one, it holds all pawns that can move, so the player can switch between them, and targets
    // only for the selected pawn.
    for (const RunnerMove& move : moves) {
        if (_die >= 0 && move.die != _die)
            continue;
        if (!offer.pawns.contains(move.pawn))
            offer.pawns.add(move.pawn);
        if (_die >= 0)
            offer.targets.push_back(move);
    }
    // Sorted so that the comparison below doesn't depend on the order of the moves.
    std::ranges::sort(offer.pawns);
    if (_pawn >= 0)
        offer.targets = _landings_of(_pawn);
    if (_offered == offer)
        return;
    _offered = std::move(offer);
    if (_offered.pawns.empty())
        _pawns.clear_offer();
    else
        _pawns.request_selection(_race.local_seat, _offered.pawns);
    _pawns.set_active_pawn_visual(_pawn);
    _view.show_targets(_offered.targets, _race.local_seat);
    _pawns.get_drag_controller().queue_refresh();
}

// Playing -------------------------------------------------------------------------------------------------------------

bool RunnerChoice::play(int die, int pawn_id)
{
    // Cleared before the request, so that a listener called during it, such as one of
    // `move_rejected`, finds no selection. The parameters are copies, so a caller may pass `_die`
    // itself.
    _die = _pawn = -1;
    const bool is_accepted = _race.request_move(die, pawn_id);
    if (is_accepted) {
        played.emit();
        choose_only_die();
    }
    // Needed even if no die was selected above: the offer must match the remaining moves, or come
    // back after a refusal.
    follow();
    changed.emit();
    return is_accepted;
}

/// Returns true to keep the press from the pawns.
bool RunnerChoice::_on_press(const InputEvent& event)
{
    if (!event.is_tap_down() || !_race.can_act())
        return false;
    if (event.is_double && is_preselected())
        return true; // a hurried double tap, meant only for the previous die
    const CameraRig* camera = _pawns.camera_rig.get();
    if (camera && camera->is_press_catching_spin())
        return false;
    const int hit = _pawns.raycast_pawn_at(event.position);
    // Passes the press on to the pawns, whose `pawn_activated` then plays or selects. This comes
    // before the targets, so an offered pawn that stands on a target is still taken as a pawn.
    if (_offered.pawns.contains(hit))
        return false;
    // Other pawns may stand on the target. Touching them plays the move, too.
    if (const auto target = _view.target_at_screen(event.position, WorldView::camera_on(*this))) {
        play(target->die, target->pawn);
        return true;
    }
    const Pawn* pawn = _race.pawn_by_id(hit);
    if (_offered.pawns.empty() && pawn && pawn->player == _race.local_seat)
        pawn_refused.emit(hit);
    return false;
}

// Dragging ------------------------------------------------------------------------------------------------------------

int RunnerChoice::drag_active_pawn_id() const
{
    return _race.can_act() ? _pawn : -1;
}

std::vector<DragOffer> RunnerChoice::drag_destinations(int pawn_id) const
{
    std::vector<DragOffer> offers;
    // The first check matters because -1 also stands for no active pawn, and two values of -1
    // would match.
    if (pawn_id >= 0 && pawn_id == drag_active_pawn_id())
        for (const RunnerMove& move : _landings_of(pawn_id))
            offers.push_back({.new_state = move.state, .new_progress = move.progress, .die_values = {move.value}});
    return offers;
}

bool RunnerChoice::drag_play(int pawn_id, const DragOffer& landing)
{
    if (!_race.can_act())
        return false;
    // The landing is looked up again among the current moves, since the dice may have changed
    // during the drag. If it is gone, nothing is played.
    for (const RunnerMove& move : _landings_of(pawn_id))
        if (move.state == landing.new_state && move.progress == landing.new_progress)
            return play(move.die, pawn_id);
    return false;
}
