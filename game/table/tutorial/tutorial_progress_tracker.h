#pragma once
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/turns/held_progress.h"

/// What the people at this device achieve in a match, as the board shows it. What can still be undone is told once it
/// is final.
class TutorialProgressTracker : public Node {
public:
    Signal<int, Ids> pawn_selection_offered; ///< player, pawns
    Signal<int, int> pawn_selected; ///< player, pawn
    Signal<int, int> pawn_advanced; ///< player, pawn
    Signal<int> pawn_captured; ///< by that player
    Signal<int> barrier_formed;
    Signal<int> pawn_finished;
    Signal<int> victory;

private:
    void ready() override;
    Task<> _offer(int seat, Ids pawns);
    void _tell_when_final(const ShownPawn& pawn, Signal<int>& achieved);

    HeldProgress _held;
};
