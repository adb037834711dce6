#pragma once
#include "engine/ui/control.h"

/// A control that sets the position and size of its children. Hidden and floating children are left out.
class Container : public Control {
public:
    /// Emitted when the children have been placed.
    Signal<> arranged;

protected:
    /// Places each of `parts()` within `size()`.
    virtual void arrange() = 0;

    /// The children that take part in the layout.
    const std::vector<Control*>& parts() const;
    /// The width that `child` gets in a space `room` wide, and its height at that width.
    static float width_in(const Control& child, float room);
    static float height_in(const Control& child, float room) { return child.height_for(width_in(child, room)); }
    /// Places `child` in `room` according to its alignment.
    void put(Control& child, const Rect& room);
    /// The largest minimum width, natural width and height among the children.
    float widest_minimum() const;
    float widest_natural() const;
    float highest_for(float width) const;

    /// Has `_arranged` called after the layout pass.
    void report_arranged();
    void _arranged() override { arranged.emit(); }

    std::string_view theme_type() const override { return "Container"; }

private:
    void _arrange_children() final;
    bool _is_container() const final { return true; }

    mutable std::vector<Control*> _parts;
};
