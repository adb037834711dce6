/*
 * Leads a new player through a chain of steps that advance on signals from the match and the
 * progress tracker: a pawn is offered, selected and moved, then the same happens with the last
 * die. Each change of step passes through one function, which withdraws the old tip, restarts the
 * timer for hints and switches the merging of interchangeable pawns. Completion is stored in the
 * tutorial file. If the turn ends before a second die is offered, the guide counts as completed
 * too.
 */
#include "game/table/tutorial/guided_tutorial_flow.h"
#include "engine/files/config_file.h"
#include "engine/scene/tree.h"
#include "game/ludo/match/save_manager.h"
#include "game/table/tutorial/tutorial_file.h"
#include "game/table/tutorial/tutorial_manager.h"
#include "game/table/tutorial/tutorial_progress_tracker.h"

static constexpr std::string_view SECTION = "guided", COMPLETED = "v1_completed";

void GuidedTutorialFlow::ready()
{
    auto& events = service<GameEvents>();
    events.game_started.connect(this, &GuidedTutorialFlow::_on_game_started);
    events.turn_ended.connect(this, &GuidedTutorialFlow::_on_turn_ended);
    auto& progress = service<TutorialProgressTracker>();
    progress.pawn_selection_offered.connect(this, [this](int, const Ids& pawns) { _on_pawns_offered(pawns); });
    progress.pawn_selected.connect(this, [this](int, int pawn_id) { _on_pawn_selected(pawn_id); });
    progress.pawn_advanced.connect(this, [this](int, int pawn_id) { _on_pawn_advanced(pawn_id); });
    _hesitation.timeout.connect(this, &GuidedTutorialFlow::_hint);
    _load();
}

// Completion ----------------------------------------------------------------------------------------------------------

void GuidedTutorialFlow::_load()
{
    const ConfigFile file(TUTORIAL_FILE);
    // The presence of the key decides, not its value: a stored false means that the guide has been
    // started but not finished.
    if (file.has(SECTION, COMPLETED)) {
        _is_completed = bool_in(file.section(SECTION), COMPLETED);
    } else if (bool_in(file.section("roll"), "learned")) {
        // The player has played before the guide existed.
        _is_completed = true;
        _save();
    }
}

void GuidedTutorialFlow::_save() const
{
    ConfigFile file(TUTORIAL_FILE);
    file.set(SECTION, COMPLETED, _is_completed);
    (void)file.save();
}

// Writes an explicit false, so that a later reload doesn't take a learned roll for earlier
// experience and complete the guide again.
void GuidedTutorialFlow::reset_for_tests()
{
    _is_completed = false;
    _target_pawn = -1;
    _save();
    _set_step(INACTIVE);
}

// Steps ---------------------------------------------------------------------------------------------------------------

void GuidedTutorialFlow::_set_step(Step step)
{
    _step = step;
    if (step != WAIT_SECOND_PAWN_MOVE) // follows at once, as the pawn that has just moved stays selected
        service<TutorialManager>().withdraw(_tip);
    // This flag belongs to the TurnManager and outlives the guide, so the guide must end through
    // this function to switch merging back on.
    service<TurnManager>().merge_interchangeable_pawns = step == INACTIVE || step == DONE;
    // Steps that wait for an offer get no countdown, since the player has nothing to select or
    // assign yet.
    _hesitation.stop();
    if (step == WAIT_PAWN_SELECT || step == WAIT_PAWN_MOVE || step == WAIT_SECOND_PAWN_SELECT
        || step == WAIT_SECOND_PAWN_MOVE)
        _hesitation.start(hesitation_seconds);
    step_changed.emit(step);
}

// Only a view of the id is kept until the next step, so pass string literals.
void GuidedTutorialFlow::_show_tip(std::string_view concept_id)
{
    _tip = concept_id;
    service<TutorialManager>().show_concept(concept_id);
}

static bool _is_anybody_out()
{
    const auto& setup = service<GameSetup>();
    return std::ranges::any_of(service<TurnManager>().board_manager()->all_pawns,
        [&](const Pawn& pawn) { return pawn.state != PawnState::MAISON && setup.is_played_here(pawn.player); });
}

static bool _is_anybody_here()
{
    const auto& setup = service<GameSetup>();
    return std::ranges::any_of(setup.get_active_players(), [&](int seat) { return setup.is_played_here(seat); });
}

void GuidedTutorialFlow::_on_game_started()
{
    if (!_is_completed)
        _save(); // so that the first roll, even online, doesn't count as having played before
    if (_is_completed || service<GameSetup>().mode == GameSetup::ONLINE || _is_anybody_out())
        return _set_step(INACTIVE);
    _target_pawn = -1;
    _set_step(WAIT_SIX_OFFER);
    // A resumed match gets the steps of the guide but no welcome.
    if (!service<SaveManager>().is_resumed() && _is_anybody_here())
        _show_tip("guided_v1_welcome");
}

void GuidedTutorialFlow::_on_pawns_offered(const Ids& pawns)
{
    const auto& turns = service<TurnManager>();
    const bool is_choice = pawns.size() > 1;
    if (_step == WAIT_SIX_OFFER) {
        // If the computer has played for the player, pawns that are already out may be offered without a six.
        const auto is_home = [&](int id) {
            return turns.board_manager()->get_pawn_by_id(id)->state == PawnState::MAISON;
        };
        if (std::ranges::none_of(pawns, is_home))
            return;
        // The step comes before the tip, as _set_step() withdraws the last tip shown.
        _set_step(WAIT_PAWN_SELECT);
        _show_tip(is_choice ? "guided_v1_select_pawn_multi" : "guided_v1_select_pawn");
    } else if (_step == WAIT_SECOND_DIE_OFFER && turns.dice_pool().size() == 1) {
        // Kept for _on_pawn_advanced(), which praises the use of both dice only if the turn had
        // exactly 2. With any other number, the guide just finishes.
        _turn_dice = turns.turn_dice().size();
        _set_step(WAIT_SECOND_PAWN_SELECT);
        _show_tip(is_choice ? "guided_v3_second_die_multi" : "guided_v3_second_die");
    }
}

Task<> GuidedTutorialFlow::_on_pawn_selected(int pawn_id)
{
    const bool is_first = _step == WAIT_PAWN_SELECT;
    // The target follows the latest selection in any step, so a player who changes their mind can
    // go on with the other pawn.
    _target_pawn = pawn_id;
    // Relies on the order of the enum, in which each selection step is directly followed by its
    // move step.
    if (is_first || _step == WAIT_SECOND_PAWN_SELECT)
        _set_step(Step(_step + 1));
    if (!is_first)
        co_return;
    // If the player tapped a die or dragged the pawn, a die is already assigned.
    co_await next_frame();
    // Tested again, because the step may have changed during the frame.
    if (_step == WAIT_PAWN_MOVE && !service<TurnManager>().is_presenting())
        _show_tip("guided_v1_assign_die");
}

static void _congratulate(const char* text)
{
    service<GameEvents>().tutorial_congrats.emit(text);
}

void GuidedTutorialFlow::_on_pawn_advanced(int pawn_id)
{
    if (pawn_id != _target_pawn)
        return;
    if (_step == WAIT_PAWN_MOVE) {
        _congratulate("Bravo ! Ton pion est en mouvement.");
        _set_step(WAIT_SECOND_DIE_OFFER);
    } else if (_step == WAIT_SECOND_PAWN_MOVE) {
        if (_turn_dice == 2)
            _congratulate("Bravo ! Tu as utilisé tes deux dés.");
        _finish();
    }
}

/// Completes the guide if there was no second die to play. Waits for the board, as the match is ahead of it.
Task<> GuidedTutorialFlow::_on_turn_ended()
{
    // The step is read after the wait, so it reflects whatever happened while the board caught up.
    if (co_await service<TurnManager>().all_shown() && _step == WAIT_SECOND_DIE_OFFER)
        _finish();
}

void GuidedTutorialFlow::_finish()
{
    _congratulate("Tu maîtrises les bases ! Tu sais déplacer tes pions, utiliser tes dés et jouer une partie. Bonne "
                  "chance, champion !");
    // Set before the step changes, so that listeners of step_changed already find is_completed()
    // true.
    _is_completed = true;
    _save();
    _set_step(DONE);
}

// The timer runs in just four steps, two for selecting and two for moving. So if the step isn't a
// selection, the player still has to assign a die.
void GuidedTutorialFlow::_hint()
{
    if (service<TurnManager>().can_local_player_select()) // the player may have left
        _show_tip(_step == WAIT_PAWN_SELECT || _step == WAIT_SECOND_PAWN_SELECT ? "guided_hint_select_pawn"
                                                                                : "guided_hint_assign_die");
}
