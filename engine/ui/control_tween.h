/*
 * Turns chained calls into tracks of a TweenBuilder, each with a way to read a control's value, a
 * way to write it and the value to reach. Properties with a matching getter and setter go through
 * _track; the others build their lambdas in the source file.
 */
#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/control.h"

/// Animates a control's appearance, or its position and size if no container sets them:
///
///     co_await tween(_banner).opacity(1).scale(1).over(0.28).curve(BACK_OUT);
class ControlTween : public TweenBuilder<ControlTween> {
public:
    explicit ControlTween(Control& control) : TweenBuilder(control), _control(control) { }

    ControlTween& opacity(float to) { return _track<float>(&Control::opacity, &Control::set_opacity, to); }
    ControlTween& tint(Color to);
    ControlTween& offset(Vec2 to) { return _track<Vec2>(&Control::visual_offset, &Control::set_visual_offset, to); }
    ControlTween& offset_x(float to);
    ControlTween& offset_y(float to);
    ControlTween& scale(Vec2 to);
    // One factor for both axes: 1.5 becomes (1.5, 1.5).
    ControlTween& scale(float to) { return scale(Vec2(to)); }
    ControlTween& rotation(float to) { return _track<float>(&Control::rotation, &Control::set_rotation, to); }
    ControlTween& position(Vec2 to) { return _track<Vec2>(&Control::position, &Control::set_position, to); }
    ControlTween& size(Vec2 to) { return _track<Vec2>(&Control::size, &Control::set_size, to); }

private:
    template <class Value, class Get, class Set> ControlTween& _track(Get get, Set set, Value to)
    {
        // A local pointer is captured instead of `this`, because tween() returns the builder by
        // value and it is often a temporary.
        Control* control = &_control;
        return track<Value>(
            [control, get] { return (control->*get)(); }, [control, set](const Value& v) { (control->*set)(v); }, to);
    }

    Control& _control;
};

inline ControlTween tween(Control& control)
{
    return ControlTween(control);
}
// The pointer must not be null, since it is dereferenced at once.
inline ControlTween tween(Control* control)
{
    return ControlTween(*control);
}
