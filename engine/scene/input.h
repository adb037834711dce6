#pragma once
#include "engine/base/geometry.h"
#include "engine/base/signal.h"
#include <string>

/// The keys that the game knows, by what they do rather than by code.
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

/// Something that the player did. A tap arrives once: finger and mouse make the same pointer events, told apart only by
/// `finger`.
struct InputEvent {
    enum class Kind {
        PRESS,
        RELEASE,
        MOVE, ///< pointer
        WHEEL, ///< `relative` in notches: up and to the left are positive
        MAGNIFY, ///< at `position`, by `relative` or `factor`
        KEY_DOWN,
        KEY_UP,
        TEXT,
        COMPOSITION, ///< `text` typed, or being composed with an input method
        PAD_DOWN,
        PAD_UP, ///< game controller
    };

    Kind kind = Kind::MOVE;
    Vec2 position{0}; ///< in interface units
    Vec2 relative{0};
    int finger = -1; ///< -1: the mouse; 0 is the first finger, which comes as the left button
    PointerButton button = PointerButton::NONE;
    bool is_held = false; ///< MOVE: `button` is down meanwhile
    bool is_cancelled = false; ///< RELEASE: the system took the touch away
    bool is_double = false;
    float factor = 1;
    Key key = Key::NONE;
    bool is_repeat = false;
    bool shift = false, control = false, alt = false;
    int pad_button = 0;
    std::string text;

    bool is_pointer() const { return kind <= Kind::MOVE; }
    bool is_touch() const { return finger >= 0; }
    /// The left button, or the first finger, goes down.
    bool is_tap_down() const
    {
        return kind == Kind::PRESS && (finger == 0 || (finger < 0 && button == PointerButton::LEFT));
    }
    bool is_tap_up() const
    {
        return kind == Kind::RELEASE && (finger == 0 || (finger < 0 && button == PointerButton::LEFT));
    }
};

/// Brings events to those who want them, in three stages: those who see every event first, widgets, then whoever takes
/// what is left. Within a stage the higher priority comes first, and of equals the latest to join.
class Input {
public:
    /// Gives true when it has used the event up: nobody after it hears of it.
    using Handler = std::function<bool(const InputEvent&)>;
    enum Stage { FIRST, WIDGETS, REST };

    /// `handler` hears events as long as `owner` lives.
    void listen(Object& owner, Stage stage, Handler handler, int priority = 0);
    void stop_listening(const Object& owner, Stage stage);

    /// Takes an event from the device or from a test; it is dispatched when the next frame begins.
    void push(InputEvent event) { _waiting.push_back(std::move(event)); }
    /// Dispatches at once; true when somebody used it.
    bool dispatch(const InputEvent& event);
    void dispatch_waiting();
    bool has_waiting() const { return !_waiting.empty(); }

    /// Where the pointer was last.
    Vec2 pointer() const { return _pointer; }

    // Named actions
    void bind(std::string_view action, Key key);
    void bind(std::string_view action, PointerButton button);
    void bind_pad(std::string_view action, int pad_button);
    /// The event begins that action (a key held down does not begin it again).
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
