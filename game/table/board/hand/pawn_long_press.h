#pragma once
#include "engine/scene/input.h"
#include "engine/scene/node.h"
#include "engine/scene/timer.h"

class PawnController;

/// Requests the dice menu when the player holds a pawn, or drags the pointer away from it.
class PawnLongPress : public Node {
public:
    static constexpr double PIE_LONG_PRESS_SECONDS = 0.45;
    /// In interface units, times the display's scale.
    static constexpr float PIE_DRAG_THRESHOLD_PX = 20;

    explicit PawnLongPress(const PawnController& pawns) : _pawns(pawns) { }

    /// `at_once` opens the menu without delay, for a pawn that was already selected.
    void begin(int pawn_id, const InputEvent& press, bool at_once);
    void end();

private:
    void ready() override;
    bool _on_input(const InputEvent& event);
    void _open();

    const PawnController& _pawns;
    Timer _timer;
    int _pawn = -1;
    Vec2 _place{0};
};
