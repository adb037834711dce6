/*
 * Assembles a seat's card from nested containers and keeps it current through setters. The
 * constructor creates the widgets once; the setters then fill, show or hide them. `set_action` and
 * `set_difficulty` end with `_lay_out`, because the margins depend on whether the button and the
 * tabs are visible. Presses and tab choices leave the card through its two signals.
 */
#include "game/interface/widgets/kit/seat_card.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/display/responsive.h"
#include "game/interface/theme/game_theme.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/avatar.h"
#include "game/interface/widgets/kit/country_flag.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/icon_label.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/kit/segmented_tabs.h"
#include "game/ludo/rules/player_palette.h"

static Column& _add_texts(Row& row)
{
    auto& column = row.add<Column>(2);
    column.set_horizontal(Align::FILL, 1);
    column.set_vertical(Align::CENTER);
    return column;
}

// The initialisers run in the order of the members' declaration, which is also the order of the
// widgets in their containers. Several of them reach through earlier members: the title joins the
// flag's row, and the subtitle goes into the column around that row. Reordering the members would
// therefore change the layout or use a reference before it is bound.
SeatCard::SeatCard(int seat_id)
    : PanelBox("Surface1"),
      _content(add_part<Margin>(*this, "Content")),
      _row(add_part<Row>(add_part<Column>(_content, "Column"), "Row")),
      _avatar(add_part<Avatar>(_row, "Avatar")),
      _flag(add_part<CountryFlag>(_add_texts(_row).add<Row>(Tokens::number("space_2")), "Flag")),
      _title(add_part<Label>(*_flag.parent(), "TitleLabel", "", "BodyM")),
      _subtitle(add_part<Label>(*_flag.parent()->parent(), "SubtitleLabel", "", "Caption")),
      _state(add_part<IconLabel>(_row, "StateBox", "", "", "Caption")),
      _action(add_part<IconButton>(_row, "ActionButton")),
      _difficulty_row(_row.parent()->add<Row>(8)),
      _difficulty(add_part<SegmentedTabs>(_difficulty_row, "Difficulty"))
{
    _title.set_cut(true);
    _title.set_horizontal(Align::FILL, 1);
    _subtitle.set_cut(true);
    _state.set_vertical(Align::CENTER);
    _state.set_tint_token("text_secondary");
    _action.set_vertical(Align::CENTER);
    // The button's disc keeps clear of the card's edges, but the area that a finger can hit doesn't have to.
    for (const char* state : {"normal", "hover", "pressed"}) {
        // This is a copy, so shrinking the disc by 4 on each side leaves the theme's own box
        // unchanged.
        StyleBox disc = *game_theme()->find<StyleBox>("IconButton", state);
        disc.expand = Sides::all(-4);
        _action.override_theme(state, disc);
    }
    _action.pressed.connect(this, [this] { action_pressed.emit(); });
    auto& caption = add_part<Label>(_difficulty_row, "DifficultyCaption", "Niveau", "Caption");
    caption.set_vertical(Align::CENTER);
    // The caption is created after the tabs, which are a member, and so has to be moved in front
    // of them.
    _difficulty_row.move_child(caption, 0);
    _difficulty.set_horizontal(Align::FILL, 1);
    add_part<Control>(_difficulty_row, "BesideAction"); // aligns the end of the tabs with that of the text above
    _difficulty.set_fill(true);
    _difficulty.tab_selected.connect(this, [this](int index) { difficulty_selected.emit(index); });
    // The setters put the card into its plain state, with the optional parts hidden. They come
    // last because `_lay_out` looks up "BesideAction", which must exist by then.
    set_seat(seat_id);
    set_state("", "");
    set_action("");
    set_difficulty({}, {});
}

void SeatCard::enter()
{
    Responsive::bind(this, &SeatCard::_lay_out);
}

void SeatCard::_lay_out()
{
    const float margin = Tokens::number("space_3");
    set_minimum_size({0, Responsive::pick(MIN_HEIGHT_PORTRAIT, MIN_HEIGHT_LANDSCAPE)});
    // The row is already high enough for a finger. More margin would only push seats off the screen.
    const float vertical = Responsive::pick(4.f, 0.f);
    // A visible button gets a margin of 4 instead of `space_3`. Together with the 4 by which its
    // disc is shrunk, the disc ends 8 from the edge.
    _content.set_margins(
        {margin, vertical, _action.is_visible() ? 4 : margin, _difficulty_row.is_visible() ? 8 : vertical});
    _difficulty_row.find("BesideAction")->set_visible(_action.is_visible());
    static_cast<Column*>(_row.parent())->set_gap(Tokens::number("space_1"));
    _row.set_gap(margin);
}

void SeatCard::set_seat(int seat_id, std::string title, std::string subtitle)
{
    // The identity is cleared only if `set_player` was called before. Clearing also turns
    // translation back on, so it matters for the title set below.
    if (std::exchange(_has_player, false))
        _show_player("", "");
    _avatar.set_seat_id(seat_id);
    const auto& names = PlayerPalette::shared().player_names;
    // A seat number outside the palette, such as -1, leaves an empty title empty. The range is
    // tested before the index is used.
    _title.set_text(title.empty() && seat_id >= 0 && seat_id < int(names.size()) ? names[std::size_t(seat_id)] : title);
    set_optional_text(_subtitle, std::move(subtitle));
}

void SeatCard::set_player(std::string name, std::string user_id)
{
    // Remembered so that the next `set_seat` knows that it has an identity to remove.
    _has_player = true;
    // Must precede the move below, which may leave `name` empty.
    _show_player(name, user_id);
    _title.set_text(std::move(name));
}

void SeatCard::_show_player(const std::string& name, const std::string& user_id)
{
    _avatar.set_identity(name);
    _avatar.set_user_id(user_id);
    _flag.set_user_id(user_id);
    // A player's name must appear as it is, while the empty name passed by `set_seat` makes the
    // title translatable again.
    _title.set_translated(name.empty());
}

void SeatCard::set_state(std::string glyph, std::string text, Icon icon)
{
    _state.set_visible(!glyph.empty() || !text.empty() || icon);
    _state.set_icon(std::move(glyph));
    _state.set_text(std::move(text));
    _state.icon_rect().set_icon(icon);
    // An icon can come with an empty glyph, so its rectangle is shown explicitly.
    if (icon)
        _state.icon_rect().show();
}

void SeatCard::set_action(std::string glyph, std::string tooltip, Icon icon)
{
    _action.set_visible(!glyph.empty() || icon);
    // A glyph that has neither a texture in the catalog nor an icon to replace it is also passed
    // on as the second argument below.
    const bool is_known = icon || IconCatalog::glyph_texture(glyph);
    IconCatalog::decorate_button(_action, is_known ? "" : glyph, glyph, 24);
    // Comes after the decoration, so that a given icon takes precedence over the glyph.
    if (icon)
        _action.set_icon(std::move(icon));
    _action.set_tooltip(std::move(tooltip));
    _lay_out();
}

void SeatCard::set_difficulty(std::vector<std::string> tabs, std::vector<std::string> short_tabs, int index)
{
    _difficulty_row.set_visible(!tabs.empty());
    // The old short names go first. If there were three of them and three new tabs, `set_tabs`
    // would take them as a matching set and could show them on the new tabs.
    _difficulty.set_short_tabs({});
    _difficulty.set_tabs(std::move(tabs));
    _difficulty.set_short_tabs(std::move(short_tabs));
    // Has to follow `set_tabs`, which limits the previous selection to the new number of tabs.
    // Without tabs, the index is still stored, so `difficulty_index` returns 0 by default.
    _difficulty.set_selected(index);
    _lay_out();
}

int SeatCard::difficulty_index() const
{
    return _difficulty.selected();
}

void SeatCard::set_dimmed(bool dimmed)
{
    set_opacity(dimmed ? 0.55f : 1);
}
