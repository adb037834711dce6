/*
 * Feeds TweenBuilder's track with a getter, a setter and a target for the values that need more
 * than a plain pair of member functions. The lambdas hold a pointer to the control and not to the
 * ControlTween, so the builder may go away before they run, but the control must still exist then.
 */
#include "engine/ui/control_tween.h"

ControlTween& ControlTween::scale(Vec2 to)
{
    Control* control = &_control;
    return track<Vec2>([control] { return control->scale(); }, [control](const Vec2& v) { control->set_scale(v); }, to);
}

ControlTween& ControlTween::offset_x(float to)
{
    Control* control = &_control;
    // The setter reads y anew at every call, so a change that offset_y makes in the meantime isn't
    // overwritten.
    return track<float>([control] { return control->visual_offset().x; },
        [control](const float& x) { control->set_visual_offset({x, control->visual_offset().y}); }, to);
}

ControlTween& ControlTween::offset_y(float to)
{
    Control* control = &_control;
    return track<float>([control] { return control->visual_offset().y; },
        [control](const float& y) { control->set_visual_offset({control->visual_offset().x, y}); }, to);
}

ControlTween& ControlTween::tint(Color to)
{
    using Light = Vec4; // a colour with the arithmetic that tweens need
    Control* control = &_control;
    return track<Light>(
        [control] {
            const Color tint = control->tint();
            return Light(tint.r, tint.g, tint.b, tint.a);
        },
        [control](const Light& v) { control->set_tint({v.r, v.g, v.b, v.a}); }, Light(to.r, to.g, to.b, to.a));
}
