/*
 * Puts a glyph box and a label in one row and hides whichever has nothing to show, so that a lone
 * icon or text stands without a gap. Both are created empty and then filled through the public
 * setters, which decide the visibility.
 */
#include "game/interface/widgets/kit/icon_label.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/part.h"

IconLabel::IconLabel(std::string icon, std::string text, std::string label_variation)
    : Row(6),
      _icon(add<GlyphBox>("", 18)),
      _label(add<Label>("", std::move(label_variation)))
{
    set_pointer_mode(PointerMode::IGNORE);
    _icon.set_vertical(Align::CENTER);
    _label.set_vertical(Align::CENTER);
    set_icon(std::move(icon));
    set_text(std::move(text));
}

void IconLabel::set_text(std::string text)
{
    set_optional_text(_label, std::move(text));
}

void IconLabel::set_icon(std::string icon)
{
    _icon.set_icon_name(std::move(icon));
}

void IconLabel::set_icon_side(float icon_side)
{
    // Sets the size directly because GlyphBox::set_side() would raise anything below 12.
    _icon.set_minimum_size(Vec2(std::clamp(icon_side, 8.f, 96.f)));
}

void IconLabel::set_icon_trailing(bool icon_trailing)
{
    // Index 0 is before the text, -1 is the last place.
    move_child(_icon, icon_trailing ? -1 : 0);
}

void IconLabel::set_color(Color color)
{
    _label.override_theme("text", color);
    _icon.set_tint(color);
}

void IconLabel::set_tint_token(std::string_view token)
{
    set_color(Tokens::color(token));
}
