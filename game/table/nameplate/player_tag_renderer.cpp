/*
 * Shows a player's tag with child widgets in a column and a row. Setters store their value and
 * then call the narrowest step that covers it: _arrange_parts() moves the widgets and ends in
 * _refresh(), which fills them from the tag and ends in _fit(), which sets the widths. The glow is
 * not a widget but is painted in draw().
 */
#include "game/table/nameplate/player_tag_renderer.h"
#include "engine/scene/tree.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/picture.h"
#include "game/interface/settings/settings_manager.h"
#include "game/interface/widgets/kit/country_flag.h"
#include "game/interface/widgets/kit/part.h"
#include "game/table/nameplate/plate_look.h"

PlayerTagRenderer::PlayerTagRenderer(DetailLevel level)
    : _avatar(add_part<Avatar>(_row, "Avatar", Avatar::S32)),
      _badge(add_part<Picture>(_row, "Badge")),
      _flag(add_part<CountryFlag>(_row, "Flag")),
      _name(add_part<Label>(_row, "NameLabel")),
      _title(add_part<Label>(_column, "Title", "", "Caption")),
      _signature(add_part<Picture>(_column, "Signature")),
      _level(level)
{
    set_pointer_mode(PointerMode::IGNORE);
    _row.set_vertical(Align::CENTER);
    _badge.set_minimum_size(Vec2(20));
    _badge.set_vertical(Align::CENTER);
    _title.override_theme("text", Color::hex("#F2D08A"));
    _arrange_parts();
}

void PlayerTagRenderer::enter()
{
    if (auto* settings = find_service<SettingsManager>())
        settings->graphics_quality_changed.connect(this, &PlayerTagRenderer::queue_redraw);
    _name.theme_changed.connect(this, &PlayerTagRenderer::_fit);
    // _fit() does nothing outside the tree, so whatever was set before this point is measured here
    // for the first time.
    _refresh();
}

void PlayerTagRenderer::set_tag(PlayerTagData tag)
{
    _tag = std::move(tag);
    _refresh();
}

void PlayerTagRenderer::set_detail_level(DetailLevel level)
{
    // The exchange returns the old level, so setting the same level again costs no refresh.
    if (std::exchange(_level, level) != level)
        _refresh();
}

void PlayerTagRenderer::set_stacked(bool stacked)
{
    if (std::exchange(_is_stacked, stacked) != stacked)
        _arrange_parts();
}

void PlayerTagRenderer::set_avatar_size_override(Avatar::Size size)
{
    _avatar_size_override = size;
    _refresh();
}

void PlayerTagRenderer::set_show_avatar(bool shown)
{
    _avatar.set_visible(shown);
    _fit();
}

void PlayerTagRenderer::set_effects_enabled(bool enabled)
{
    _effects_enabled = enabled;
    queue_redraw();
}

void PlayerTagRenderer::set_max_width(float width)
{
    _max_width = width;
    _fit();
    // The limit also caps content_natural_width(), so the parent has to hear of the change even if
    // no widget changed.
    content_changed();
}

void PlayerTagRenderer::set_name_place(Box* place)
{
    if (std::exchange(_name_place, place) != place)
        _arrange_parts();
}

void PlayerTagRenderer::_arrange_parts()
{
    constexpr int MOST_LINES = 2;
    // The profile picture must move first. When stacked, it pushes the row from index 0 to 1, so
    // that the name lands at index 2, right below the row with badge and flag.
    if (_is_stacked)
        _avatar.move_to(_column, 0);
    else
        _avatar.move_to(_row, 0);
    if (_name_place)
        _name.move_to(*_name_place);
    else if (_is_stacked)
        _name.move_to(_column, _row.index() + 1);
    else
        _name.move_to(_row);
    for (Control* picture : std::initializer_list<Control*>{&_avatar, &_signature})
        picture->set_horizontal(_is_stacked ? Align::CENTER : Align::START);
    _row.set_packing(_is_stacked ? Align::CENTER : Align::START);
    for (Label* text : {&_name, &_title}) {
        text->set_text_align(_is_stacked ? HorizontalAlign::CENTER : HorizontalAlign::LEFT);
        text->set_wrap(_is_stacked);
        text->set_most_lines(_is_stacked ? MOST_LINES : 0);
        text->set_cut(!_is_stacked);
    }
    _refresh();
}

void PlayerTagRenderer::_refresh()
{
    const bool is_decorated = _level != MINIMAL, is_full = _level == FULL;
    _avatar.set_avatar_size(_avatar_size_override.value_or(is_decorated ? Avatar::S32 : Avatar::S24));
    _avatar.set_seat_id(_tag.seat);
    _avatar.set_identity(_tag.has_own_name ? _tag.name : "");
    _avatar.set_icon_name(_tag.is_computer ? "bot" : "");
    _avatar.set_user_id(_tag.user_id);

    // Names chosen by players are shown as they are. "Ordinateur" and the names of the colours go
    // through translation.
    _name.set_translated(!_tag.has_own_name);
    const bool has_club = is_decorated && !_tag.club_tag.empty() && _tag.has_own_name;
    _name.set_text(has_club ? fmt::format("[{}] {}", _tag.club_tag, _tag.name) : _tag.name);
    _flag.set_user_id(_tag.user_id);
    _flag.set_country_code(_tag.country);
    _flag.set_enabled(is_decorated);

    const PlateLook look(_tag.items);
    _glow = look.glow;
    _badge.set_texture(look.badge);
    _badge.set_visible(is_decorated && look.badge);
    set_optional_text(_title, is_full ? look.title : "");
    _signature.set_texture(look.signature);
    _signature.set_visible(is_full && look.signature);

    // The override is set on each refresh, so a frame disappears again when the player or the
    // detail level changes.
    StyleBox plain;
    plain.margin = Sides::all(4);
    override_theme("panel", is_decorated && look.frame_style ? *look.frame_style : plain);
    _fit();
}

/// Makes the plate as wide as its items need, if there is room.
void PlayerTagRenderer::_fit()
{
    constexpr float MOST = 240, AIR = 6, BANNER = 140;
    if (!is_in_tree())
        return;
    // Letters of size 20 give a flag of 17. The limits keep it between 11 and 22.
    _flag.set_flag_height(std::clamp(std::round(_name.theme_number("text_size") * 0.85f), 11.f, 22.f));
    float width = 0;
    // Below FULL, the minimum width stays 0 and the plate follows its parts.
    if (_level == FULL) {
        // The limit applies to the whole plate, so the frame's margins are taken off first.
        // Without a limit, a row of 150 and a title of 100 give 150 + 6 = 156.
        const float room = _max_width < 0 ? MOST : _max_width - theme_box("panel").margin.total().x;
        _signature.set_minimum_size(Vec2(1, 0.2f) * std::min(BANNER, room));
        // When stacked, the name is no longer in the row and has to be measured by itself.
        const float row = _is_stacked ? _name.natural_width() : _row.natural_width();
        width = std::min(
            std::ceil(std::max(row, _title.is_visible() ? _title.natural_width() : 0)) + AIR, std::min(room, MOST));
    }
    _column.set_minimum_size({width, 0});
}

float PlayerTagRenderer::content_natural_width() const
{
    const float width = PanelBox::content_natural_width();
    return _max_width < 0 ? width : std::min(width, _max_width);
}

void PlayerTagRenderer::theme_change()
{
    // Another theme can change the letters, and with them the flag's height and the natural
    // widths.
    _fit();
}

void PlayerTagRenderer::draw(Canvas& canvas)
{
    const auto* settings = find_service<SettingsManager>();
    const bool is_low = settings && settings->graphics_quality == SettingsManager::LOW;
    // Painted before the panel, so that the glow lies behind it. An alpha of 0 means that no
    // effect is worn. Without a settings service, the quality counts as high enough.
    if (_level == FULL && _effects_enabled && !is_low && _glow.a > 0)
        canvas.box(plate_glow(_glow), {{}, size()});
    PanelBox::draw(canvas);
}
