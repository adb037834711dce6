#include "engine/ui/widgets/button.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/interface.h"
#include <ranges>

Button::Button(std::string text, std::string variation) : _block(*this, std::move(text), HorizontalAlign::CENTER)
{
    set_variation(std::move(variation));
    set_pointer_mode(PointerMode::STOP);
    set_focus_mode(FocusMode::KEYBOARD);
    set_pointer_shape(PointerShape::HAND);
}

Button::Button(Icon icon, std::string variation) : Button("", std::move(variation))
{
    _icon = std::move(icon);
}

// Contents ------------------------------------------------------------------------------------------------------------

void Button::set_text(std::string text)
{
    const auto words = std::views::filter([](char letter) { return letter < '0' || letter > '9'; });
    if (_is_held && !std::ranges::equal(_block.text() | words, text | words))
        _hold(false);
    _block.set_text(std::move(text));
}

void Button::set_icon(Icon icon)
{
    _icon = std::move(icon);
    content_changed();
    queue_redraw();
}

Vec2 Button::_icon_size() const
{
    if (!_icon)
        return Vec2(0);
    const float most = theme_number("icon_size");
    const float longest = std::max(_icon.size.x, _icon.size.y);
    return most > 0 && longest > 0 ? _icon.size * (most / longest) : _icon.size;
}

float Button::beside_text() const
{
    const float icon = _icon_size().x;
    return icon + (icon > 0 && !_block.is_empty() ? theme_number("gap") : 0);
}

float Button::content_width() const
{
    const float inside = std::max(widest_minimum(), beside_text() + _block.least_width());
    return inside + theme_box("normal").margin.total().x;
}

float Button::content_natural_width() const
{
    const float inside = std::max(widest_natural(), beside_text() + _block.natural_width());
    return inside + theme_box("normal").margin.total().x;
}

float Button::content_height(float width) const
{
    const Vec2 margins = theme_box("normal").margin.total();
    float height = std::max(highest_for(width - margins.x), _icon_size().y);
    if (!_block.is_empty())
        height = std::max(height, _block.height_for(width - margins.x - beside_text()));
    return height + margins.y;
}

Rect Button::_inside(const StyleBox& box) const
{
    return {{box.margin.left, box.margin.top}, size() - box.margin.total()};
}

void Button::arrange()
{
    if (parts().empty())
        return;
    for (Control* part : parts())
        put(*part, _inside(theme_box("normal")));
}

/// Leaves out a tooltip that only repeats the visible text.
std::string Button::tooltip_text() const
{
    const bool is_cut = _block.at(_inside(theme_box("normal")).size.x - beside_text()).is_cut();
    const std::string text = tooltip().empty() ? _block.shown_text() : shown(tooltip());
    return is_cut || text != _block.shown_text() ? text : "";
}

// Drawing -------------------------------------------------------------------------------------------------------------

std::string_view Button::_state_suffix() const
{
    return _is_disabled ? "disabled" : _is_held || _is_on ? "pressed" : is_hovered() ? "hover" : "normal";
}

const StyleBox& Button::state_box() const
{
    const StyleBox* box = find_theme<StyleBox>(_state_suffix());
    return box ? *box : theme_box("normal");
}

Color Button::state_color(std::string_view name) const
{
    const Color* color = find_theme<Color>(fmt::format("{}_{}", name, _state_suffix()));
    return color ? *color : theme_color(name);
}

void Button::draw(Canvas& canvas)
{
    const StyleBox& box = state_box();
    canvas.box(box, {{}, size()});
    // The text moves with the margins of the current box, as on a pressed button. A box without margins uses those of
    // "normal".
    Rect room = _inside(box.margin == Sides() ? theme_box("normal") : box);
    if (_icon) {
        const Vec2 icon = _icon_size();
        const float text = _block.is_empty() ? 0 : std::min(_block.natural_width(), room.size.x - beside_text());
        const float free = std::max(0.0f, room.size.x - beside_text() - text);
        const bool is_left = _block.align() == HorizontalAlign::LEFT && !_block.is_empty();
        const float x = room.position.x + (is_left ? 0 : free / 2);
        const Color* color = find_theme<Color>("icon");
        _icon.draw(canvas, {{x, room.position.y + (room.size.y - icon.y) / 2}, icon},
            color || _icon.paint ? state_color(color ? "icon" : "text") : Color{1, 1, 1, _is_disabled ? 0.4f : 1});
        room = {{x + beside_text(), room.position.y}, {is_left ? room.size.x - beside_text() : text, room.size.y}};
    }
    draw_text(canvas, room);
    draw_focus(canvas);
}

void Button::draw_text(Canvas& canvas, const Rect& room) const
{
    if (!_block.is_empty())
        _block.draw(canvas, room, Align::CENTER, state_color("text"));
}

void Button::draw_focus(Canvas& canvas) const
{
    if (has_focus() && interface().shows_focus())
        canvas.box(theme_box("focus"), {{}, size()});
}

// Presses -------------------------------------------------------------------------------------------------------------

void Button::set_disabled(bool disabled)
{
    if (std::exchange(_is_disabled, disabled) == disabled)
        return;
    if (disabled)
        _hold(false);
    set_pointer_shape(disabled ? PointerShape::ARROW : PointerShape::HAND);
    queue_redraw();
    disabled_change();
    disabled_changed.emit(disabled);
}

void Button::_hold(bool is_held)
{
    if (std::exchange(_is_held, is_held) == is_held)
        return;
    queue_redraw();
    (is_held ? held : released).emit();
}

bool Button::pointer_event(const InputEvent& event)
{
    if (_is_disabled)
        return event.is_tap_down();
    if (event.is_tap_down()) {
        _hold(true);
        return true;
    }
    if (event.is_tap_up()) {
        const bool counts = _is_held && !event.is_cancelled && has_point(event.position);
        const Weak<Button> self(this);
        _hold(false);
        if (self && counts && is_shown())
            press();
        return true;
    }
    return false;
}

bool Button::key_event(const InputEvent& event)
{
    const bool is_press = event.key == Key::ENTER || event.key == Key::SPACE;
    if (event.kind != InputEvent::Kind::KEY_DOWN || !is_press || _is_disabled || !has_focus())
        return false;
    if (!event.is_repeat)
        press();
    return true;
}

void Button::press()
{
    if (_is_disabled)
        return;
    const Weak<Button> self(this);
    if (_is_toggle)
        _toggle();
    if (self)
        pressed.emit();
}

// Toggles -------------------------------------------------------------------------------------------------------------

void Button::_toggle()
{
    const std::shared_ptr<ButtonGroup> group = _group;
    if (group && _is_on && !group->_may_be_empty)
        return;
    const Weak<Button> self(this);
    Button* before = group ? group->chosen() : nullptr;
    set_on(!_is_on);
    const bool is_on = _is_on;
    if (before && before != this)
        before->toggled.emit(false);
    if (self)
        toggled.emit(is_on);
    if (group)
        group->changed.emit(group->chosen());
}

void Button::set_on(bool on)
{
    if (_is_on == on)
        return;
    if (on && _group)
        if (Button* before = _group->chosen())
            before->set_on(false);
    _is_on = on;
    queue_redraw();
}

void Button::set_group(std::shared_ptr<ButtonGroup> group)
{
    if (_group)
        std::erase_if(_group->_buttons, [this](const auto& button) { return button == this; });
    _group = std::move(group);
    if (!_group)
        return;
    _is_toggle = true;
    if (_is_on && _group->chosen())
        _is_on = false;
    _group->_buttons.emplace_back(this);
}

Button* ButtonGroup::chosen() const
{
    for (const auto& button : _buttons)
        if (button && button->is_on())
            return button.get();
    return nullptr;
}
