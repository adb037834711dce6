#pragma once
#include "engine/scene/input.h"
#include "game/table/board/hand/drag_source.h"
#include "game/table/runner/board/runner_board_view.h"

/// What the player is about to play: a die and then its pawn, or a pawn and then where it goes. It shows on the board
/// what can follow, and plays it.
class RunnerChoice : public Node, public DragSource {
public:
    RunnerChoice(RunnerController& race, PawnController& pawns, RunnerBoardView& view);

    /// -1 for none; only one of the two is chosen.
    int die() const { return _die; }
    int pawn() const { return _pawn; }
    /// The die has chosen itself: the player has not touched it yet.
    bool is_given() const { return _die >= 0 && _is_given; }
    /// It can move a pawn.
    void choose_die(int die);
    /// When it is the only one left that can move a pawn.
    void choose_only_die();
    void clear();
    /// The race has changed: what can no longer be played is let go.
    void follow();
    /// False when it was refused.
    bool play(int die, int pawn_id);

    /// Another die or pawn is chosen, or none.
    Signal<> changed;
    /// A move was accepted.
    Signal<> played;
    /// The player touched a pawn that he can't move now.
    Signal<int> pawn_refused;

    // For the hand that carries pawns
    int drag_active_pawn_id() const override;
    std::vector<DragOffer> drag_destinations(int pawn_id) const override;
    bool drag_play(int pawn_id, const DragOffer& landing) override;
    bool drag_shows_markers() const override { return false; }

private:
    void ready() override;
    bool _on_press(const InputEvent& event);
    void _choose(int die, int pawn_id);
    void _offer(const RunnerSession::Moves& moves);
    /// Of several dice that lead to one place, the first.
    std::vector<RunnerMove> _landings_of(int pawn_id) const;

    RunnerController& _race;
    PawnController& _pawns;
    RunnerBoardView& _view;
    int _die = -1, _pawn = -1;
    bool _is_given = false;

    struct Offer {
        Ids pawns;
        int active_pawn = -1;
        std::vector<RunnerMove> targets;
        bool operator==(const Offer&) const = default;
    };
    Offer _offered;
};
