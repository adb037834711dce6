/*
 * Keeps the listeners sorted in the order in which they are asked, so that dispatching is a plain
 * walk until one consumes the event. Queued events take the same path through `dispatch`. Bindings
 * are separate: `starts` only compares an event with them, and handlers have to ask.
 */
#include "engine/scene/input.h"
#include <algorithm>
#include <functional>

void Input::listen(Object& owner, Stage stage, Handler handler, int priority)
{
    std::erase_if(_listeners, [](const auto& listener) { return !listener->owner; });
    // Stops at the first entry that is not strictly ahead, so the new one precedes its equals:
    // between priorities 5 and 0, another 0 goes directly after the 5.
    const auto place = std::ranges::find_if(_listeners,
        [&](const auto& other) { return std::pair(other->stage, -other->priority) >= std::pair(stage, -priority); });
    _listeners.insert(place, std::make_shared<Listener>(Listener{owner, stage, priority, std::move(handler)}));
}

void Input::stop_listening(const Object& owner, Stage stage)
{
    // Only clears the owner, as this may run during a dispatch. The next `listen` removes the
    // entry.
    for (const auto& listener : _listeners)
        if (listener->stage == stage && listener->owner == &owner)
            listener->owner = {};
}

bool Input::dispatch(const InputEvent& event)
{
    if (event.is_pointer())
        _pointer = event.position;
    // The copy lets handlers add or stop listeners. Added ones miss this event; stopped ones are
    // skipped, because the owner is checked just before each call.
    const auto listeners = _listeners;
    for (const auto& listener : listeners)
        if (listener->owner && listener->handler(event))
            return true;
    return false;
}

void Input::dispatch_waiting()
{
    // Events that a handler pushes now wait for the next call.
    const auto events = std::exchange(_waiting, {});
    for (const InputEvent& event : events)
        dispatch(event);
}

void Input::bind(std::string_view action, Key key)
{
    _bindings.push_back({.action = std::string(action), .key = key});
}

void Input::bind(std::string_view action, PointerButton button)
{
    _bindings.push_back({.action = std::string(action), .button = button});
}

void Input::bind_pad(std::string_view action, int pad_button)
{
    _bindings.push_back({.action = std::string(action), .pad_button = pad_button});
}

bool Input::starts(std::string_view action, const InputEvent& event) const
{
    return std::ranges::any_of(_bindings, [&](const Binding& binding) {
        if (binding.action != action)
            return false;
        switch (event.kind) {
        case InputEvent::Kind::KEY_DOWN:
            return !event.is_repeat && binding.key != Key::NONE && binding.key == event.key;
        case InputEvent::Kind::PRESS:
            return binding.button != PointerButton::NONE
                && (binding.button == event.button || (binding.button == PointerButton::LEFT && event.finger == 0));
        case InputEvent::Kind::PAD_DOWN:
            return binding.pad_button >= 0 && binding.pad_button == event.pad_button;
        default:
            return false;
        }
    });
}
