/*
 * Builds the parts of a row once, in the constructor; the setters then change their texts, colours
 * and visibility. What depends on several settings is decided in one place: _lay_out() for sizes
 * and margins, _refresh_avatar() for the picture and _refresh_badge() for the count or dot.
 * Setters that affect one of these store their value and then call it. The two derived rows change
 * the look, and DashedRow also draws its own outline.
 */
#include "game/interface/widgets/kit/list_row.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/display/responsive.h"
#include "game/interface/theme/game_theme.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/country_flag.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/interface/widgets/kit/notification_badge.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/kit/progress_track.h"
#include <numbers>

/// Adds a named part that is centred vertically in its row.
template <class T> static T& _centered(Node& parent, std::string name, auto&&... arguments)
{
    T& part = add_part<T>(parent, std::move(name), std::forward<decltype(arguments)>(arguments)...);
    part.set_vertical(Align::CENTER);
    return part;
}

static Column& _text_column(Row& row)
{
    auto& column = _centered<Column>(row, "Texts", 0);
    // Takes the spare width, which pushes the meta text, badge and check mark to the right edge.
    column.set_horizontal(Align::FILL, 1);
    return column;
}

// The order of the fields in the class matters: it is the order in which the parts are created,
// and so their order in the row. The flag creates the title row, which the title and then the tag
// reach through the parent of the part before them.
ListRow::ListRow(std::string title, std::string subtitle, std::string meta)
    : Button("", "ListRowButton"),
      _content(_centered<Margin>(*this, "Content")),
      _row(_centered<Row>(_content, "Row")),
      _avatar(_centered<Avatar>(_row, "Avatar")),
      _texts(_text_column(_row)),
      _flag(_centered<CountryFlag>(_centered<Row>(_texts, "TitleRow"), "Flag")),
      _title(_centered<Label>(*_flag.parent(), "TitleLabel", "", "RowTitle")),
      _tag(_centered<Label>(*_title.parent(), "TagLabel", "", "RowTag")),
      _subtitle(_centered<Label>(_texts, "SubtitleLabel", "", "Caption")),
      _progress(_centered<ProgressTrack>(_texts.add<Margin>(Sides{0, 4, 0, 2}), "Progress")),
      _meta(_centered<Label>(_row, "MetaLabel", "", "BodyS")),
      _badge(_centered<NotificationBadge>(_row, "Badge")),
      _check(_centered<GlyphBox>(_row, "CheckLabel", "check", 24.f, "accent_success")),
      _overflow(add_part<Button>(*this, "OverflowButton", "", "FlatButton")),
      _rail(add<ColorFill>())
{
    _title.set_cut(true);
    _title.set_horizontal(Align::FILL, 1);
    _subtitle.set_wrap(true);
    _subtitle.set_most_lines(2);
    // A badge floats over a corner by default; here it takes a place in the row like the other
    // parts.
    _badge.set_floating(false);
    _rail.set_floating(true);
    _rail.set_pointer_mode(PointerMode::IGNORE);
    for (Control* part : std::initializer_list<Control*>{&_avatar, &_check, &_overflow, &_rail})
        part->hide();
    set_show_progress(false);
    IconCatalog::decorate_button(_overflow, "", "more", 24);
    _overflow.set_floating(true);
    _overflow.place(anchors::RIGHT_WIDE, {-TOUCH, 0, 0, 0});
    _overflow.pressed.connect(this, [this] { overflow_pressed.emit(); });
    set_tag("");
    set_row(std::move(title), std::move(subtitle), std::move(meta));
    set_unread(false);
}

void ListRow::enter()
{
    Responsive::bind(this, &ListRow::_lay_out);
}

// Bound to the display in enter(), and also called by the setters that change which parts take up
// space. It can run before the row is on the screen, since the constructor gets here through
// set_meta().
void ListRow::_lay_out()
{
    const float horizontal = Tokens::number("space_3");
    const float vertical = Tokens::number(Responsive::is_landscape() ? "space_1" : "space_2");
    set_minimum_size({TOUCH, Responsive::pick(HEIGHT_PORTRAIT, HEIGHT_LANDSCAPE)});
    _meta.set_visible(!_meta.text().empty() && !Responsive::is_compact());
    // The overflow button floats and so reserves no space itself. While it is visible, the right
    // margin grows to its width of 48 to keep the texts from running beneath it.
    _content.set_margins({horizontal, vertical, _overflow.is_visible() ? TOUCH : horizontal, vertical});
    _row.set_gap(horizontal);
    _avatar.set_avatar_size(Responsive::pick(AVATAR_PORTRAIT, AVATAR_LANDSCAPE));
    // Starts inside the border: with a border of 1, the strip reaches from 3 to 6. The vertical
    // margin shortens it at both ends.
    const float rail = RAIL_INSET + theme_box("normal").border.left;
    _rail.place(anchors::LEFT_WIDE, {rail, vertical, rail + RAIL_WIDTH, -vertical});
}

void ListRow::disabled_change()
{
    _content.set_opacity(is_disabled() ? 0.5f : 1);
}

// ---------------------------------------------------------------------------------------------------------------------

void ListRow::set_row(std::string title, std::string subtitle, std::string meta)
{
    // The flag is cleared before _show_player() runs, because _refresh_avatar() reads it. A row
    // without a player skips this and keeps its glyph, icon and user id.
    if (std::exchange(_has_player, false))
        _show_player("", "");
    set_title(std::move(title));
    set_subtitle(std::move(subtitle));
    set_meta(std::move(meta));
}

void ListRow::set_title(std::string title)
{
    _title.set_text(std::move(title));
}

void ListRow::set_player(std::string name, std::string user_id)
{
    // Must be set before _show_player(), so that the name reaches the avatar even if the row also
    // has a seat.
    _has_player = true;
    // Takes the name by reference, so this has to come before the name is moved into the title.
    _show_player(name, std::move(user_id));
    set_title(std::move(name));
}

// Serves both to show a player and, with an empty name, to remove one. Translation is turned off
// for a real name, and on again for ordinary titles. The previous icon is dropped, but the seat
// stays.
void ListRow::_show_player(const std::string& name, std::string user_id)
{
    _title.set_translated(name.empty());
    _glyph = name;
    _icon_name.clear();
    _user_id = std::move(user_id);
    _refresh_avatar();
}

void ListRow::set_subtitle(std::string subtitle)
{
    set_optional_text(_subtitle, std::move(subtitle));
}

void ListRow::set_meta(std::string meta)
{
    _meta.set_text(std::move(meta));
    // The visibility of this text depends on the screen's width as well as on the text, so the
    // layout decides it.
    _lay_out();
}

void ListRow::set_tag(std::string tag)
{
    set_optional_text(_tag, std::move(tag));
}

void ListRow::set_seat_id(int seat_id)
{
    _seat_id = seat_id;
    _refresh_avatar();
}

void ListRow::set_user_id(std::string user_id)
{
    _user_id = std::move(user_id);
    _refresh_avatar();
}

void ListRow::set_glyph(std::string glyph)
{
    _glyph = std::move(glyph);
    _refresh_avatar();
}

void ListRow::set_icon_name(std::string icon_name)
{
    _icon_name = std::move(icon_name);
    _refresh_avatar();
}

void ListRow::set_country_code(std::string country_code)
{
    _flag.set_country_code(std::move(country_code));
}

// A seat id from 0 up counts as a seat, and a negative one means none. A seat suppresses the icon,
// and also the glyph unless that is a player's name: seat 2 with the glyph "AB" passes on an empty
// identity, but seat 2 after set_player("Ana") passes on "Ana". With no seat and three empty
// strings, the avatar is hidden.
void ListRow::_refresh_avatar()
{
    const bool has_seat = _seat_id >= 0;
    _flag.set_user_id(_user_id);
    _avatar.set_user_id(_user_id);
    _avatar.set_seat_id(_seat_id);
    _avatar.set_identity(has_seat && !_has_player ? "" : _glyph);
    _avatar.set_icon_name(has_seat ? "" : _icon_name);
    _avatar.set_visible(has_seat || !_glyph.empty() || !_icon_name.empty() || !_user_id.empty());
}

void ListRow::set_rail(Color rail)
{
    _rail.set_color(rail);
    _rail.set_visible(rail.a > 0);
}

void ListRow::set_unread(bool unread)
{
    _is_unread = unread;
    _title.set_variation(unread ? "BodyM" : "RowTitle");
    _subtitle.override_theme("text", Font{.bold = unread});
    _refresh_badge();
}

void ListRow::set_badge(int count)
{
    _count = count;
    _refresh_badge();
}

// A count has priority over the dot. An unread row with a count of 3 shows "3"; when the count
// returns to 0 the dot comes back, or the badge hides if the row has been read.
void ListRow::_refresh_badge()
{
    if (_count > 0)
        _badge.set_count(_count);
    else
        _badge.set_dot(_is_unread);
}

void ListRow::set_check(bool checked)
{
    _check.set_visible(checked);
}

void ListRow::set_show_overflow(bool show_overflow)
{
    _overflow.set_visible(show_overflow);
    // The right margin depends on whether the button is visible.
    _lay_out();
}

void ListRow::set_show_progress(bool show_progress)
{
    // Hides the margin around the bar, not the bar alone, so that its 4 above and 2 below vanish
    // too.
    _progress.parent()->set_visible(show_progress);
}

void ListRow::set_progress(double ratio, bool animate)
{
    set_show_progress(true);
    _progress.set_ratio(ratio, animate);
}

void ListRow::make_inert()
{
    set_pointer_mode(PointerMode::IGNORE);
    set_focus_mode(FocusMode::NONE);
}

// ---------------------------------------------------------------------------------------------------------------------

PaperRow::PaperRow(std::string title, std::string subtitle, std::string meta)
    : ListRow(std::move(title), std::move(subtitle), std::move(meta))
{
    set_variation("PaperRow");
    set_theme(on_paper());
}

DashedRow::DashedRow(std::string title, std::string icon_name) : ListRow(std::move(title))
{
    set_icon_name(std::move(icon_name));
    title_label().set_cut(false);
    title_label().set_wrap(true);
    StyleBox empty;
    empty.margin = {};
    override_theme("normal", empty);
    // Gives the outline its colour before the first drawing.
    set_accent(false);
}

void DashedRow::set_accent(bool accent)
{
    _ink = Tokens::color(accent ? "accent_primary" : "text_secondary");
    title_label().override_theme("text", _ink);
    queue_redraw();
}

void DashedRow::draw(Canvas& canvas)
{
    constexpr float LINE_WIDTH = 2, DASH = 6, GAP = 5;
    constexpr int ARC_STEPS = 8;
    ListRow::draw(canvas);
    // Moves the path inwards by half the line width, so that the whole stroke stays within the
    // row.
    const Rect edge = Rect{{}, size()}.grown(-LINE_WIDTH / 2);
    if (edge.is_empty())
        return;
    const float radius = std::min(Tokens::number("radius_m"), std::min(size().x, size().y) / 2);
    constexpr Vec2 CORNERS[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    std::vector<Vec2> path;
    for (int corner = 0; corner < 4; corner++) {
        // Picks the centre of each corner's arc per axis: {1, 0} takes the right x and the upper
        // y.
        const Vec2 center = glm::mix(edge.position + radius, edge.end() - radius, CORNERS[corner]);
        for (int i = 0; i <= ARC_STEPS; i++) {
            // Each corner turns by 90 degrees, beginning at 180 for the upper left one, which runs
            // from its left end to its top. As y points down, the path goes clockwise. Nine points
            // per corner make 36, and the straight sides arise between one arc's last point and
            // the next one's first.
            const float angle = float(std::numbers::pi / 2) * (float(corner + 2) + float(i) / ARC_STEPS);
            path.push_back(center + radius * Vec2(std::cos(angle), std::sin(angle)));
        }
    }
    canvas.dashed_polyline(path, LINE_WIDTH, DASH, GAP, _ink, true);
}
