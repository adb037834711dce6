#pragma once
#include "engine/scene/input.h"
#include "game/table/board/hand/drag_source.h"
#include "game/table/runner/board/runner_board_view.h"

/// What the player has selected: a die and then its pawn, or a pawn and then its target. Shows on the board what can be
/// selected next, and plays the move.
class RunnerChoice : public Node, public DragSource {
public:
    RunnerChoice(RunnerController& race, PawnController& pawns, RunnerBoardView& view);

    /// -1 for none. Only one of the two can be selected.
    int die() const { return _die; }
    int pawn() const { return _pawn; }
    /// True if the die was selected automatically, and not by the player.
    bool is_preselected() const { return _die >= 0 && _is_preselected; }
    /// Selects a die that can move a pawn.
    void choose_die(int die);
    /// Selects a die if it is the only one left that can move a pawn.
    void choose_only_die();
    void clear();
    /// Call after the race has changed: deselects a die or pawn that can no longer be played.
    void follow();
    /// Returns false if the move was refused.
    bool play(int die, int pawn_id);

    /// Emitted when another die or pawn is selected, or none.
    Signal<> changed;
    /// Emitted when a move was accepted.
    Signal<> played;
    /// Emitted when the player touches a pawn that can't move now.
    Signal<int> pawn_refused;

    // For dragging pawns
    int drag_active_pawn_id() const override;
    std::vector<DragOffer> drag_destinations(int pawn_id) const override;
    bool drag_play(int pawn_id, const DragOffer& landing) override;
    bool drag_shows_markers() const override { return false; }

private:
    void ready() override;
    bool _on_press(const InputEvent& event);
    void _choose(int die, int pawn_id);
    void _offer(const RunnerSession::Moves& moves);
    /// The moves of a pawn. If several dice lead to the same cell, only the first is included.
    std::vector<RunnerMove> _landings_of(int pawn_id) const;

    RunnerController& _race;
    PawnController& _pawns;
    RunnerBoardView& _view;
    int _die = -1, _pawn = -1;
    bool _is_preselected = false;

    struct Offer {
        Ids pawns;
        int active_pawn = -1;
        std::vector<RunnerMove> targets;
        bool operator==(const Offer&) const = default;
    };
    Offer _offered;
};
