#pragma once
#include "engine/scene/input.h"

/// What the player's fingers or mouse do to the view.
struct Gesture {
    enum Kind {
        NONE,
        BEGIN, ///< also when a second finger joins
        DRAG,
        PINCH,
        END,
    };
    Kind kind = NONE;
    Vec2 movement{0}; ///< DRAG: since the last event
    float spread = 0; ///< PINCH: change of the distance between the fingers
    bool is_swipe = false; ///< END: the drag was long enough to fling the view
};

/// Recognizes gestures made with fingers, or with a mouse button held. A tap is not a gesture, however much the finger
/// trembles.
class Gestures {
public:
    Gesture read(const InputEvent& event, PointerButton mouse_button);
    bool is_under_way() const { return _is_mouse_held || !_fingers.empty(); }
    bool is_mouse_held() const { return _is_mouse_held; }

private:
    Gesture _read_mouse(const InputEvent& event, PointerButton button);
    Gesture _read_touch(const InputEvent& event);
    Gesture _press(bool may_be_tap);
    Gesture _drag(Vec2 movement);
    Gesture _release(bool is_cancelled);
    float _spread() const;

    struct Finger {
        int index;
        Vec2 place;
    };
    std::vector<Finger> _fingers; ///< in the order in which they touched the screen
    bool _is_mouse_held = false;
    bool _has_begun = false;
    Vec2 _travel{0}; ///< since the last press
    bool _is_swipe = false;
};
