#include "engine/base/log.h"
#include "engine/scene/tree.h"
#include "engine/ui/control.h"
#include "engine/ui/interface.h"
#include <set>

/// A control that isn't in the tree yet uses the theme of the window.
const Theme* Control::_interface_theme() const
{
    const Interface* interface = _interface ? _interface : find_service<Interface>();
    return interface ? interface->theme() : nullptr;
}

/// Reports a misspelled variation, which would otherwise go unnoticed as a plain look.
void Control::_check_variation() const
{
    const Theme* theme = _interface_theme();
    if (!theme || theme->has_type(_variation) || Theme::standard().has_type(_variation))
        return;
    for (const Control* control = this; control; control = control->_parent_control())
        if (control->_theme && control->_theme->has_type(_variation))
            return;
    log_error_once("Theme: style inconnu '{}'", _variation);
}

void Control::_theme_changed()
{
    if (_interface && !_variation.empty())
        _check_variation();
    _look_version++;
    content_changed();
    queue_redraw();
    // Handlers may override items, which leads back here.
    if (std::exchange(_is_handling_theme_change, true))
        return;
    const Weak<Control> self(this);
    theme_change();
    if (self)
        theme_changed.emit();
    if (self)
        _is_handling_theme_change = false;
}

void Control::_theme_changed_below()
{
    const Weak<Control> self(this);
    _theme_changed();
    if (!self)
        return;
    for (Control* child : std::vector(_controls()))
        child->_theme_changed_below();
    if (Interface* inner = self ? _inner() : nullptr)
        for (Control* top : std::vector(inner->_tops))
            top->_theme_changed_below();
}

void Control::set_variation(std::string variation)
{
    if (_variation == variation)
        return;
    _variation = std::move(variation);
    _theme_changed();
}

void Control::set_theme(std::shared_ptr<const Theme> theme)
{
    _theme = std::move(theme);
    _theme_changed_below();
}

/// Reports a misspelled item, which would otherwise just have no effect.
static void _check_item(std::string_view name, const Theme* theme)
{
    // Used by widgets, but not in the standard theme.
    static std::set<std::string, std::less<>> known_names{"icon", "line_spacing", "outline_size", "text_hover"};
    if (known_names.contains(name))
        return;
    if (Theme::standard().has_item(name) || (theme && theme->has_item(name)))
        known_names.emplace(name);
    else
        log_error_once("Theme: élément inconnu '{}'", name);
}

void Control::override_theme(std::string_view name, ThemeItem item)
{
    _check_item(name, _interface_theme());
    if (!_overrides)
        _overrides = std::make_unique<ThemeItems>();
    _overrides->set(name, std::move(item));
    _theme_changed();
}

/// A control's own type may lack items, but an item that is looked up in a given type must exist.
template <class T> const T& Control::_theme_item(std::string_view name, std::string_view type, const T& nothing) const
{
    const T* found = find_theme<T>(name, type);
    if (!found && !type.empty() && _interface_theme())
        log_error_once("Theme: '{}' n'a pas de '{}'", type, name);
    return found ? *found : nothing;
}

Color Control::theme_color(std::string_view name, std::string_view type) const
{
    return _theme_item(name, type, Color{0, 0, 0, 0});
}

float Control::theme_number(std::string_view name, std::string_view type) const
{
    return _theme_item(name, type, 0.f);
}

const Font& Control::theme_font(std::string_view name, std::string_view type) const
{
    static const Font nothing;
    return _theme_item(name, type, nothing);
}

const StyleBox& Control::theme_box(std::string_view name, std::string_view type) const
{
    static const StyleBox nothing;
    return _theme_item(name, type, nothing);
}
