#pragma once
#include "engine/ui/control.h"

/// A control that gives its children their position and size, and nothing else of them. Hidden children and floating
/// ones take no part.
class Container : public Control {
public:
    /// The children stand in their places.
    Signal<> arranged;

protected:
    /// Gives each of `parts()` its place within `size()`.
    virtual void arrange() = 0;

    /// The children that take part in the layout.
    const std::vector<Control*>& parts() const;
    /// The width that `child` takes of that room, and the height it then needs.
    static float width_in(const Control& child, float room);
    static float height_in(const Control& child, float room) { return child.height_for(width_in(child, room)); }
    /// Puts `child` into `room`, as its alignment says.
    void put(Control& child, const Rect& room);
    /// What all children need when they stand one over the other.
    float widest_minimum() const;
    float widest_natural() const;
    float highest_for(float width) const;

    /// Has `_arranged` called when the pass is over.
    void report_arranged();
    void _arranged() override { arranged.emit(); }

    std::string_view theme_type() const override { return "Container"; }

private:
    void _arrange_children() final;
    bool _is_container() const final { return true; }

    mutable std::vector<Control*> _parts;
};
