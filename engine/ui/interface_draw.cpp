/*
 * Brings the control tree to the screen in two passes. Recording lays the tree out and lets
 * changed controls draw into Drawings that they keep. Painting then walks down from the top
 * controls, combines places and tints, and hands those Drawings to the Painter. Pictures take the
 * same path into a render target.
 */
#include "engine/gpu/device.h"
#include "engine/gpu/render_target.h"
#include "engine/scene/tree.h"
#include "engine/ui/draw/drawing.h"
#include "engine/ui/draw/painter.h"
#include "engine/ui/interface.h"

void Control::_record()
{
    _needs_recording = false;
    const auto record = [this](std::shared_ptr<Drawing>& list, void (Control::*draw)(Canvas&)) {
        // Most controls draw nothing over their children, and many nothing at all: they need no Drawing of their own.
        static Drawing sketch;
        // A list that exists is reused, even if it ends up empty. The sketch is shared by all
        // calls and given away once it holds something, so it must be cleared before each use.
        Drawing& target = list ? *list : sketch;
        target.clear();
        Canvas canvas(target);
        (this->*draw)(canvas);
        if (!list && !sketch.is_empty())
            list = std::make_shared<Drawing>(std::move(sketch));
    };
    record(_under, &Control::draw);
    record(_over, &Control::draw_over);
    _forget_extent();
}

// Clears the flag on the way down, so that a subtree without changes costs one test. Invisible
// children keep theirs, so showing one has to mark the controls above it again.
void Control::_record_below()
{
    if (!std::exchange(_has_unrecorded, false))
        return;
    if (_needs_recording)
        _record();
    for (Control* child : _controls())
        if (child->is_visible())
            child->_record_below();
}

void Interface::record()
{
    lay_out();
    about_to_draw.emit();
    for (Control* top : _tops)
        if (top->is_shown())
            top->_record_below();
}

void Interface::draw(Painter& painter)
{
    record();
    painter.begin(_pixels_per_unit);
    _paint_all(painter, {}, {});
    painter.end();
}

void Interface::_paint_all(Painter& painter, const Transform2D& place, Color tint)
{
    for (Control* top : top_controls())
        if (top->is_shown())
            _paint(painter, *top, place, tint);
}

// Children with a negative draw order come first, under the control's own drawing and outside its
// clip; then an inner interface, the other children and the drawing on top. This relies on
// `_in_draw_order` being sorted.
void Interface::_paint(Painter& painter, Control& control, const Transform2D& parent_place, Color tint)
{
    tint = tint * control._tint;
    // Opacity multiplies downwards: 0.5 within 0.5 leaves 0.25, and 0 drops the whole subtree.
    tint.a *= control._opacity;
    if (tint.a <= 0)
        return;
    const Transform2D place = parent_place * control.to_parent();
    if (painter.is_out_of_sight(place, control._extent()))
        return;

    const auto& children = control._in_draw_order();
    std::size_t next = 0;
    for (; next < children.size() && children[next]->draw_order() < 0; next++)
        if (children[next]->is_visible())
            _paint(painter, *children[next], place, tint);
    if (control._under)
        painter.paint(*control._under, place, tint);
    Interface* inner = control._inner();
    const Rect inside = control._clip_area();
    if ((next < children.size() || inner) && !(control._clips && painter.is_out_of_sight(place, inside))) {
        if (control._clips)
            painter.push_clip(place, inside);
        if (inner)
            inner->_paint_all(painter, place * control._inner_place(), tint);
        for (; next < children.size(); next++)
            if (children[next]->is_visible())
                _paint(painter, *children[next], place, tint);
        if (control._clips)
            painter.pop_clip();
    }
    if (control._over)
        painter.paint(*control._over, place, tint);
}

Image Interface::take_picture(Color background)
{
    if (!gpu::is_on())
        return {};
    const gpu::Detour detour;
    RenderTarget target(glm::ivec2(_size * _pixels_per_unit));
    gpu::draw_to(&target);
    gpu::clear(background);
    Painter painter;
    draw(painter);
    target.finish();
    return target.read();
}
