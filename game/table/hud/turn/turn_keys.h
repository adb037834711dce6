#pragma once
#include "engine/scene/input.h"
#include "engine/scene/node.h"

/// Plays without a pointer: a key goes from pawn to pawn, that of a figure plays the die that shows it.
class TurnKeys : public Node {
private:
    void ready() override;
    bool _on_input(const InputEvent& event);
    void _choose_next_pawn();
};
