/*
 * Turns SDL's events into the game's and remembers what is pressed, so that a press can also end
 * without a release from the system. `translate` handles mouse, keys, text and controller buttons
 * itself and hands fingers to `_touch`, which gives each one a slot whose number becomes the
 * event's finger index. The recorded touches and mouse presses link `translate` to
 * `cancel_presses`: after a cancellation, the real release that may still arrive finds no record
 * and is dropped.
 */
#include "engine/platform/sdl_events.h"
#include <glm/geometric.hpp>

using Kind = InputEvent::Kind;

static PointerButton _button(int button)
{
    switch (button) {
    case SDL_BUTTON_LEFT:
        return PointerButton::LEFT;
    case SDL_BUTTON_RIGHT:
        return PointerButton::RIGHT;
    case SDL_BUTTON_MIDDLE:
        return PointerButton::MIDDLE;
    // The extra buttons of a mouse end up here. Their presses still reach the game, but without a
    // named button.
    default:
        return PointerButton::NONE;
    }
}

static PointerButton _held_button(std::uint32_t state)
{
    // The order decides when several buttons are held: with left and right both down, the movement
    // counts as one with the left button.
    for (const int button : {SDL_BUTTON_LEFT, SDL_BUTTON_RIGHT, SDL_BUTTON_MIDDLE})
        if (state & SDL_BUTTON(std::uint32_t(button)))
            return _button(button);
    return PointerButton::NONE;
}

static Key _key(SDL_Keycode code)
{
    const auto in_row = [&](SDL_Keycode first, SDL_Keycode last, Key start, Key& key) {
        if (code < first || code > last)
            return false;
        // Relies on both sides having the row without gaps and in the same order: SDLK_c is 2
        // after SDLK_a and gives Key::C, 2 after Key::A. An entry inserted into such a row of
        // `Key` would shift the ones behind it.
        key = Key(int(start) + code - first);
        return true;
    };
    Key key = Key::NONE;
    if (in_row(SDLK_a, SDLK_z, Key::A, key) || in_row(SDLK_0, SDLK_9, Key::DIGIT_0, key)
        || in_row(SDLK_F1, SDLK_F12, Key::F1, key))
        return key;
    constexpr std::pair<SDL_Keycode, Key> OTHERS[] = {
        {SDLK_ESCAPE, Key::ESCAPE},
        {SDLK_RETURN, Key::ENTER},
        {SDLK_KP_ENTER, Key::ENTER},
        {SDLK_TAB, Key::TAB},
        {SDLK_BACKSPACE, Key::BACKSPACE},
        {SDLK_DELETE, Key::DELETE},
        {SDLK_INSERT, Key::INSERT},
        {SDLK_LEFT, Key::LEFT},
        {SDLK_RIGHT, Key::RIGHT},
        {SDLK_UP, Key::UP},
        {SDLK_DOWN, Key::DOWN},
        {SDLK_HOME, Key::HOME},
        {SDLK_END, Key::END},
        {SDLK_PAGEUP, Key::PAGE_UP},
        {SDLK_PAGEDOWN, Key::PAGE_DOWN},
        {SDLK_SPACE, Key::SPACE},
        {SDLK_SLASH, Key::SLASH},
        {SDLK_KP_DIVIDE, Key::SLASH},
    };
    const auto* found = std::ranges::find(OTHERS, code, &std::pair<SDL_Keycode, Key>::first);
    return found == std::end(OTHERS) ? Key::NONE : found->second;
}

/// French keyboards have the digits and the slash only as the second character of a key.
static Key _second_character(const SDL_Keysym& pressed)
{
    if (pressed.scancode >= SDL_SCANCODE_1 && pressed.scancode <= SDL_SCANCODE_0) // the key after the 9
        return Key(int(Key::DIGIT_0) + (pressed.scancode - SDL_SCANCODE_1 + 1) % 10);
    return pressed.sym == SDLK_COLON && pressed.mod & KMOD_SHIFT ? Key::SLASH : Key::NONE;
}

static void _set_modifiers(InputEvent& event, int held)
{
    event.shift = held & KMOD_SHIFT;
    // The GUI keys, such as Command on a Mac, count as Control, so one check covers the shortcuts
    // of both kinds of keyboard.
    event.control = held & (KMOD_CTRL | KMOD_GUI);
    event.alt = held & KMOD_ALT;
}

std::optional<InputEvent> SdlEvents::translate(const SDL_Event& event, const Scale& scale)
{
    // SDL gives mouse positions in points: at 0.5 units per point, x = 300 becomes 150.
    const auto units = [&](auto x, auto y) { return Vec2(x, y) * scale.units_per_point; };
    InputEvent action;
    _set_modifiers(action, SDL_GetModState());
    switch (event.type) {
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
        action.kind = event.type == SDL_MOUSEBUTTONDOWN ? Kind::PRESS : Kind::RELEASE;
        action.position = units(event.button.x, event.button.y);
        action.button = _button(event.button.button);
        // SDL goes on counting quick clicks, so the third in a row has 3 and isn't double.
        action.is_double = event.button.clicks == 2;
        // A press also removes an older record of its button, which keeps the list at one entry
        // per button even if a release got lost. A release that removes nothing belongs to a press
        // that `cancel_presses` has already ended, and passing it on would end that press twice.
        if (std::erase_if(_mouse_presses, [&](const auto& press) { return press.button == action.button; }) == 0
            && action.kind == Kind::RELEASE)
            return {}; // already cancelled
        if (action.kind == Kind::PRESS)
            _mouse_presses.push_back(action);
        return action;
    case SDL_MOUSEMOTION:
        action.kind = Kind::MOVE;
        action.position = units(event.motion.x, event.motion.y);
        action.relative = units(event.motion.xrel, event.motion.yrel);
        action.button = _held_button(event.motion.state);
        action.is_held = action.button != PointerButton::NONE;
        return action;
    case SDL_MOUSEWHEEL:
        action.kind = Kind::WHEEL;
        action.position = units(event.wheel.mouseX, event.wheel.mouseY);
        // SDL counts scrolling to the right as positive, the game scrolling to the left, so only x
        // changes its sign.
        action.relative = {-event.wheel.preciseX, event.wheel.preciseY};
        return action;
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP:
        return _touch(event.tfinger, scale);
    case SDL_KEYDOWN:
    case SDL_KEYUP: {
        const auto& sym = event.key.keysym;
        action.kind = event.type == SDL_KEYDOWN ? Kind::KEY_DOWN : Kind::KEY_UP;
        action.key = _key(sym.sym);
        // Tried only if the layout's own character has no `Key`, so a key that already has a
        // meaning keeps it.
        if (action.key == Key::NONE)
            action.key = _second_character(sym);
        action.is_repeat = event.key.repeat;
        // The event carries the modifiers that belong to it, which replace the current ones set
        // above.
        _set_modifiers(action, sym.mod);
        return action;
    }
    case SDL_TEXTINPUT:
        action.kind = Kind::TEXT;
        action.text = event.text.text;
        return action;
    case SDL_TEXTEDITING:
        action.kind = Kind::COMPOSITION;
        action.text = event.edit.text;
        return action;
    case SDL_CONTROLLERBUTTONDOWN:
    case SDL_CONTROLLERBUTTONUP:
        action.kind = event.type == SDL_CONTROLLERBUTTONDOWN ? Kind::PAD_DOWN : Kind::PAD_UP;
        action.pad_button = event.cbutton.button;
        return action;
    default:
        return {};
    }
}

/// Returns the finger's index among the current touches, or a free one if the touch begins. Returns -1 if there is
/// none.
int SdlEvents::_index_of(SDL_FingerID finger, bool begins)
{
    // A known finger must be found before a free slot is considered, or it could occupy two.
    for (std::size_t i = 0; i < _touches.size(); i++)
        if (_touches[i].is_on && _touches[i].finger == finger)
            return int(i);
    // Takes the lowest free slot. If finger 0 lifts while finger 1 stays down, the next touch
    // becomes finger 0 again. With all ten in use, the touch and its later movements are ignored.
    for (std::size_t i = 0; begins && i < _touches.size(); i++)
        if (!_touches[i].is_on)
            return int(i);
    return -1;
}

bool SdlEvents::_is_second_tap(Vec2 position, std::uint32_t time)
{
    constexpr std::uint32_t MOST_MILLISECONDS = 350;
    constexpr float MOST_UNITS = 32;
    // A time of 0 means that no first tap is waiting. The unsigned difference stays right when the
    // millisecond counter wraps around.
    const bool is_second =
        _last_tap_time && time - _last_tap_time < MOST_MILLISECONDS && glm::distance(position, _last_tap) < MOST_UNITS;
    _last_tap = position;
    // A second tap uses up the pair. With taps in one place at 1000, 1300 and 1500 ms, the second
    // is double, but the third only begins a new pair.
    _last_tap_time = is_second ? 0 : time;
    return is_second;
}

std::optional<InputEvent> SdlEvents::_touch(const SDL_TouchFingerEvent& event, const Scale& scale)
{
    const int index = _index_of(event.fingerId, event.type == SDL_FINGERDOWN);
    if (index < 0)
        return {};
    Touch& touch = _touches[std::size_t(index)];
    InputEvent action;
    // SDL gives finger positions as fractions of the window: (0.5, 0.25) in a window of 1280 by
    // 720 units is (640, 180).
    action.position = Vec2(event.x, event.y) * scale.window_units;
    action.finger = index;
    action.button = index == 0 ? PointerButton::LEFT : PointerButton::NONE;
    if (event.type == SDL_FINGERDOWN) {
        action.kind = Kind::PRESS;
        // The check records the tap, so it is skipped for further fingers: they neither complete a
        // double tap nor disturb one.
        action.is_double = index == 0 && _is_second_tap(action.position, event.timestamp);
    } else {
        action.kind = event.type == SDL_FINGERUP ? Kind::RELEASE : Kind::MOVE;
        action.relative = action.position - touch.position;
        action.is_held = event.type == SDL_FINGERMOTION;
    }
    // Must follow the computation of `relative`, which needs the previous position. Lifting the
    // finger frees its slot.
    touch = {event.fingerId, action.position, event.type != SDL_FINGERUP};
    return action;
}

void SdlEvents::cancel_presses(Input& input)
{
    // Clearing `is_on` makes `_index_of` return -1 for the finger's later movements and release,
    // so nothing follows the cancelled release until it touches down anew.
    for (std::size_t i = 0; i < _touches.size(); i++)
        if (std::exchange(_touches[i].is_on, false))
            input.push({.kind = Kind::RELEASE,
                .position = _touches[i].position,
                .finger = int(i),
                .button = i == 0 ? PointerButton::LEFT : PointerButton::NONE,
                .is_cancelled = true});
    for (const InputEvent& press : std::exchange(_mouse_presses, {}))
        input.push({.kind = Kind::RELEASE, .position = press.position, .button = press.button, .is_cancelled = true});
}
