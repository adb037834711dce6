#pragma once
#include "engine/ui/control.h"

/// Something that the player can take from its place. It tells of a press on it from its beginning to its end, wherever
/// the finger goes; positions are the interface's.
class Holdable : public Control {
public:
    Signal<InputEvent> press_moved;
    Signal<InputEvent> press_ended;

protected:
    /// False: there is nothing to be taken.
    virtual bool press_begins(const InputEvent& event) = 0;
    bool pointer_event(const InputEvent& event) final;
};
