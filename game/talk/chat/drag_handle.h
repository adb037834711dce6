#pragma once
#include "engine/ui/containers.h"

/// A handle by which the player drags the panel that contains it.
class DragHandle : public Margin {
public:
    using Margin::Margin;

    /// How far the pointer is below the place where the drag started, in interface units.
    Signal<float> dragged;
    /// Emits false if the player didn't let go, because a telephone call ended the drag, for example.
    Signal<bool> released;

protected:
    bool pointer_event(const InputEvent& event) override
    {
        const float y = (to_interface() * event.position).y;
        if (event.is_tap_down()) {
            _pressed_at = y;
            return _is_held = true;
        }
        if (!_is_held)
            return false;
        if (event.is_tap_up()) {
            _is_held = false;
            released.emit(!event.is_cancelled);
        } else if (event.kind == InputEvent::Kind::MOVE)
            dragged.emit(y - _pressed_at);
        return true;
    }

private:
    float _pressed_at = 0;
    bool _is_held = false;
};
