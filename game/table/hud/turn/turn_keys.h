#pragma once
#include "engine/scene/input.h"
#include "engine/scene/node.h"

/// Lets the player play with the keyboard: one key selects the next pawn, and a digit plays the die with that value.
class TurnKeys : public Node {
private:
    void ready() override;
    bool _on_input(const InputEvent& event);
    void _choose_next_pawn();
};
