#pragma once
#include "engine/scene/input.h"
#include "engine/scene/node.h"

/// Rolls when the player taps the board anywhere that the interface left free, or presses a key for it.
class BoardRollTrigger : public Node {
public:
    /// A finger that moved farther meant something else.
    static constexpr float CLICK_MOVE_TOLERANCE_PX = 20;

private:
    void enter() override;
    bool _on_input(const InputEvent& event);
    void _try_roll();

    struct Press {
        int finger;
        Vec2 place;
    };
    std::optional<Press> _press;
};
