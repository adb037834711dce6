#pragma once
#include "engine/scene/timer.h"
#include "game/ludo/match/game_events.h"

/// Guides a new player through the first match, from the first six to the second die played. The guide starts again in
/// each match until the player has completed it once, but not if pawns are already out.
class GuidedTutorialFlow : public Node {
public:
    enum Step {
        INACTIVE,
        WAIT_SIX_OFFER,
        WAIT_PAWN_SELECT,
        WAIT_PAWN_MOVE,
        WAIT_SECOND_DIE_OFFER,
        WAIT_SECOND_PAWN_SELECT,
        WAIT_SECOND_PAWN_MOVE,
        DONE,
    };

    double hesitation_seconds = 6; ///< until the player gets a hint

    bool is_completed() const { return _is_completed; }
    Step current_step() const { return _step; }
    Signal<Step> step_changed;

    void reset_for_tests();
    void debug_reload_from_disk_for_tests() { _load(); }
    /// Turns the guide off for tests of other things.
    void debug_complete_for_tests() { _is_completed = true; }

private:
    void ready() override;
    void _load();
    void _save() const;
    void _set_step(Step step);
    void _show_tip(std::string_view concept_id);

    void _on_game_started();
    void _on_pawns_offered(const Ids& pawns);
    Task<> _on_pawn_selected(int pawn_id);
    void _on_pawn_advanced(int pawn_id);
    Task<> _on_turn_ended();
    void _hint();
    void _finish();

    bool _is_completed = false;
    Step _step = INACTIVE;
    std::string_view _tip; ///< id of the last one in this step
    int _target_pawn = -1;
    int _turn_dice = 0; ///< number of dice in the turn in which the last one was offered
    Timer _hesitation;
};
