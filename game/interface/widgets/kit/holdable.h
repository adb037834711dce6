#pragma once
#include "engine/ui/control.h"

/// A control that the player can drag away from its place. Reports a press until its end, wherever the finger goes.
/// Positions are in the interface's coordinates.
class Holdable : public Control {
public:
    Signal<InputEvent> press_moved;
    Signal<InputEvent> press_ended;

protected:
    /// Return false if there is nothing to drag.
    virtual bool press_begins(const InputEvent& event) = 0;
    bool pointer_event(const InputEvent& event) final;
};
