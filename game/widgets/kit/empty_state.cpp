/*
 * Builds a centred column of icon, title, message and button, and fills it through the same
 * setters that callers use later. Message and button disappear when their text is empty. The
 * message depends on the screen's shape as well, so _refresh_message alone decides whether it is
 * visible.
 */
#include "game/widgets/kit/empty_state.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/display/responsive.h"
#include "game/widgets/kit/glyph_box.h"
#include "game/widgets/kit/narrow.h"
#include "game/widgets/kit/part.h"

static constexpr float ICON_SIZE = 32, HALO = 72, WIDEST = 320;

static GlyphBox& _add_icon(Column& column)
{
    auto& halo = column.add<PanelBox>("GlyphHalo");
    halo.set_minimum_size(Vec2(HALO));
    halo.set_horizontal(Align::CENTER);
    auto& glyph = add_part<GlyphBox>(halo, "Icon", "", ICON_SIZE, "text_secondary");
    glyph.set_horizontal(Align::CENTER);
    glyph.set_vertical(Align::CENTER);
    return glyph;
}

static Label& _add_text(Column& column, std::string name, std::string variation)
{
    auto& label = add_part<Label>(column, std::move(name), "", std::move(variation));
    label.set_text_align(HorizontalAlign::CENTER);
    label.set_wrap(true);
    return label;
}

// Each initializer adds its part to the column, so the order of the members in the class is the
// order from top to bottom, and _column must come first.
EmptyState::EmptyState(std::string title, std::string message, std::string glyph, std::string action_text)
    : _column(add<Narrow>(WIDEST).add<Column>(8)),
      _glyph(_add_icon(_column)),
      _title(_add_text(_column, "TitleLabel", "TitleS")),
      _message(_add_text(_column, "MessageLabel", "BodyS")),
      _action(add_part<Button>(_column.add<Margin>(Sides{0, 8, 0, 0}), "ActionButton", "", "CtaSecondary"))
{
    _action.set_horizontal(Align::CENTER);
    _action.pressed.connect(this, [this] { action_pressed.emit(); });
    set_title(std::move(title));
    set_message(std::move(message));
    set_glyph(std::move(glyph));
    set_action_text(std::move(action_text));
}

void EmptyState::enter()
{
    // The screen's shape can change while the text stays the same, so set_message can't be the
    // only one to refresh.
    Responsive::bind(this, &EmptyState::_refresh_message);
}

void EmptyState::set_title(std::string title)
{
    _title.set_text(std::move(title));
}

void EmptyState::set_message(std::string message)
{
    _message.set_text(std::move(message));
    _refresh_message();
}

void EmptyState::_refresh_message()
{
    // The text is kept while hidden and can return in portrait.
    _message.set_visible(!_message.text().empty() && !Responsive::is_landscape());
}

void EmptyState::set_glyph(std::string glyph)
{
    _glyph.set_glyph(std::move(glyph));
}

void EmptyState::set_icon(Icon icon)
{
    _glyph.set_icon(std::move(icon));
}

void EmptyState::set_action_text(std::string action_text)
{
    _action.set_text(std::move(action_text));
    // Hides the Margin around the button, so that its 8 units of space go too. The cast relies on
    // the constructor having put the button straight into that Margin.
    static_cast<Control*>(_action.parent())->set_visible(!_action.text().empty());
}
