#pragma once
#include "engine/scene/input.h"

/// What the player's hand does to the view.
struct Gesture {
    enum Kind {
        NONE,
        BEGIN, ///< also when a second finger joins
        DRAG,
        PINCH,
        END,
    };
    Kind kind = NONE;
    Vec2 way{0}; ///< DRAG: since the last one
    float spread = 0; ///< PINCH: by how much the fingers have parted
    bool is_cancelled = false; ///< END: the system took the touch away
};

/// Makes gestures of fingers, or of a mouse with one of its buttons held.
class Gestures {
public:
    Gesture read(const InputEvent& event, PointerButton mouse_button);
    bool is_under_way() const { return _is_mouse_held || !_fingers.empty(); }
    bool is_mouse_held() const { return _is_mouse_held; }

private:
    Gesture _read_mouse(const InputEvent& event, PointerButton button);
    Gesture _read_touch(const InputEvent& event);
    float _spread() const;

    struct Finger {
        int index;
        Vec2 place;
    };
    std::vector<Finger> _fingers; ///< in the order in which they came
    bool _is_mouse_held = false;
};
