#pragma once
#include "engine/base/geometry.h"
#include "engine/base/signal.h"
#include <string>

/// The keys that the game handles, named by their function instead of a key code.
enum class Key {
    NONE,
    ESCAPE,
    ENTER,
    TAB,
    BACKSPACE,
    DELETE,
    INSERT,
    LEFT,
    RIGHT,
    UP,
    DOWN,
    HOME,
    END,
    PAGE_UP,
    PAGE_DOWN,
    SPACE,
    A,
    B,
    C,
    D,
    E,
    F,
    G,
    H,
    I,
    J,
    K,
    L,
    M,
    N,
    O,
    P,
    Q,
    R,
    S,
    T,
    U,
    V,
    W,
    X,
    Y,
    Z,
    DIGIT_0,
    DIGIT_1,
    DIGIT_2,
    DIGIT_3,
    DIGIT_4,
    DIGIT_5,
    DIGIT_6,
    DIGIT_7,
    DIGIT_8,
    DIGIT_9,
    SLASH,
    F1,
    F2,
    F3,
    F4,
    F5,
    F6,
    F7,
    F8,
    F9,
    F10,
    F11,
    F12,
};

enum class PointerButton { NONE, LEFT, RIGHT, MIDDLE };

/// One action of the player. Finger and mouse produce the same pointer events, which differ only in `finger`. A tap is
/// reported once, not as a touch and a click.
struct InputEvent {
    enum class Kind {
        PRESS,
        RELEASE,
        MOVE, ///< PRESS, RELEASE and MOVE are the pointer events
        WHEEL, ///< `relative` in notches: up and to the left are positive
        MAGNIFY, ///< a zoom gesture at `position`, by `factor`
        LEAVE, ///< the mouse has left the window
        KEY_DOWN,
        KEY_UP,
        TEXT, ///< `text` was typed
        COMPOSITION, ///< `text` is being composed with an input method
        PAD_DOWN, ///< a button of a game controller
        PAD_UP,
    };

    Kind kind = Kind::MOVE;
    Vec2 position{0}; ///< in interface units
    Vec2 relative{0}; ///< MOVE: the movement since the last event
    int finger = -1; ///< -1: the mouse; 0: the first finger, which also sets `button` to LEFT
    PointerButton button = PointerButton::NONE;
    bool is_held = false; ///< MOVE: a button is held down, or a finger moves
    bool is_cancelled = false; ///< RELEASE: the press has ended, but not because the player let go
    bool is_double = false; ///< PRESS: the second of a double click or double tap
    float factor = 1;
    Key key = Key::NONE;
    bool is_repeat = false;
    bool shift = false, control = false, alt = false; ///< these keys are held, also during pointer events
    int pad_button = 0; ///< an SDL_GameControllerButton
    std::string text;

    bool is_pointer() const { return kind <= Kind::MOVE; }
    bool is_touch() const { return finger >= 0; }
    /// True if the left button or the first finger goes down.
    bool is_tap_down() const
    {
        return kind == Kind::PRESS && (finger == 0 || (finger < 0 && button == PointerButton::LEFT));
    }
    bool is_tap_up() const
    {
        return kind == Kind::RELEASE && (finger == 0 || (finger < 0 && button == PointerButton::LEFT));
    }
};

/// Dispatches events to their listeners in three stages: FIRST sees every event, then the widgets, then REST gets what
/// nobody has consumed. Within a stage, higher priorities come first; among equal ones, the listener added last.
class Input {
public:
    /// Returns true to consume the event: later listeners don't get it.
    using Handler = std::function<bool(const InputEvent&)>;
    enum Stage { FIRST, WIDGETS, REST };

    /// Calls `handler` for each event as long as `owner` lives.
    void listen(Object& owner, Stage stage, Handler handler, int priority = 0);
    void stop_listening(const Object& owner, Stage stage);

    /// Queues an event from the device or from a test. It is dispatched when the next frame begins.
    void push(InputEvent event) { _waiting.push_back(std::move(event)); }
    /// Dispatches an event immediately. Returns true if a listener consumed it.
    bool dispatch(const InputEvent& event);
    void dispatch_waiting();
    bool has_waiting() const { return !_waiting.empty(); }

    /// The last position of the pointer, in interface units.
    Vec2 pointer() const { return _pointer; }

    // Named actions
    void bind(std::string_view action, Key key);
    void bind(std::string_view action, PointerButton button);
    void bind_pad(std::string_view action, int pad_button);
    /// True if the event triggers the action. Key repeats don't.
    bool starts(std::string_view action, const InputEvent& event) const;

private:
    struct Listener {
        Weak<Object> owner;
        Stage stage;
        int priority;
        Handler handler;
    };
    struct Binding {
        std::string action;
        Key key = Key::NONE;
        PointerButton button = PointerButton::NONE;
        int pad_button = -1;
    };
    std::vector<std::shared_ptr<Listener>> _listeners;
    std::vector<Binding> _bindings;
    std::vector<InputEvent> _waiting;
    Vec2 _pointer{0};
};
