/*
 * Hosts a second interface and hands pointer and key events on to it. `from_content` is the link
 * between the two: its scale sets the content's resolution, and its inverse turns pointer
 * positions into the content's units. Shortly before the outer interface draws, the content is
 * resized and recorded.
 */
#include "engine/ui/widgets/interface_view.h"

InterfaceView::InterfaceView() : _content(add<Interface>())
{
    set_clip(true);
    set_focus_mode(FocusMode::ALL);
    entered.connect(this, [this] { interface().about_to_draw.connect(this, &InterfaceView::_bring_up_to_date); });
}

void InterfaceView::_bring_up_to_date()
{
    if (!is_shown())
        return;
    resize(); // the window's resolution may change while this view keeps its size
    _content.record();
}

void InterfaceView::set_content_size(std::optional<Vec2> units)
{
    _content_size = units;
    resize();
}

void InterfaceView::resize()
{
    const float outer = is_in_tree() ? interface().pixels_per_unit() : 1;
    _content.set_size(_content_size.value_or(size()), outer * from_content().right.x);
}

Transform2D InterfaceView::from_content() const
{
    if (!_content_size)
        return {};
    const Vec2 ratio = size() / *_content_size;
    // The smaller ratio lets all of the content fit. Content of 200 × 100 in a view of 400 × 400
    // has the ratios 2 and 4, so it is doubled and gets 100 free units above and below.
    const float scale = std::min(ratio.x, ratio.y);
    return Transform2D::make((size() - *_content_size * scale) * 0.5f, 0, Vec2(scale));
}

bool InterfaceView::pointer_event(const InputEvent& event)
{
    const Transform2D to_content = from_content().inverse();
    InputEvent inner = event;
    inner.position = to_content * event.position;
    // A movement has no origin, so it must not be shifted as a position is.
    inner.relative = to_content.turned(event.relative);
    return _content.dispatch(inner);
}

bool InterfaceView::key_event(const InputEvent& event)
{
    return _content.dispatch(event);
}

void InterfaceView::hover_change()
{
    if (!is_hovered())
        _content.forget_mouse();
}
