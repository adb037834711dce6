#pragma once
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/turns/held_progress.h"

/// Reports what the players on this device achieve in a match, when the board shows it. What can still be undone is
/// reported once it is final.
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
