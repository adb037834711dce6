/*
 * Builds and fills the head of a profile: pawn and picture standing on a drawn table, a name, and
 * a line of small facts. The constructor creates the parts for both kinds of profile; show_me or
 * show_player then fills them. Both go through _show for picture, handle, country and presence,
 * and hide what their kind of profile doesn't use. The data comes in as a Person, while skin, flag
 * and pass tier come from services that may be absent. A press on the picture is passed on through
 * photo_pressed.
 */
#include "game/community/profile/profile_stage.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/theme/ink.h"
#include "game/interface/widgets/kit/country_flag.h"
#include "game/interface/widgets/kit/drawn.h"
#include "game/interface/widgets/kit/lamp.h"
#include "game/interface/widgets/kit/part.h"
#include "game/table/board/pawns/seat_pawn_view.h"
#include "game/table/nameplate/player_tag_renderer.h"
#include "game/table/victory/match_progress.h"

/// Draws the table top in the light, with the board's gold line around it.
static void _draw_table(Canvas& canvas, Vec2 size)
{
    // Draws circles in coordinates whose vertical axis is squeezed to 0.17, so the radius of 150
    // becomes an ellipse reaching 25.5 above and below its centre. The centre lies those same 25.5
    // above the bottom edge, so the table just touches it.
    constexpr float RADIUS = 150, FLAT = 0.17f;
    canvas.push({{1, 0}, {0, FLAT}, {size.x / 2, size.y - RADIUS * FLAT}});
    canvas.disc({}, RADIUS, Color::hex("#C9A24A"));
    canvas.disc({}, RADIUS - 3, Color::hex("#2A45B0"));
    canvas.disc({}, RADIUS * 0.72f, Color::hex("#3A5BD6").with_alpha(0.6f));
    canvas.pop();
}

static void _draw_pencil(Canvas& canvas)
{
    // The dark disc lies 2 lower than the white one and shows beneath it as an edge. The icon
    // starts at 7 and is 18 wide, so its middle is at 7 + 9 = 16, the centre of the white disc.
    canvas.disc({16, 18}, 16, ink::DARK);
    canvas.disc({16, 16}, 16, ink::WHITE);
    IconCatalog::get_icon("edit").draw(canvas, {Vec2(7), Vec2(18)}, ink::DARK);
}

static Row& _add_figures(Column& column)
{
    auto& light = column.add<Lamp>(Lamp::COOL, 1.25f);
    light.set_floating(true);
    light.place(anchors::FULL, {-90, -90, 90, 60});
    auto& table = add_part<Row>(column, "Table", 0.f);
    table.set_horizontal(Align::CENTER);
    // The drawing function keeps a reference to the row, which is the parent of the drawing.
    table.add<Drawn>([&table](Canvas& canvas) { _draw_table(canvas, table.size()); }).set_floating(true);
    return table;
}

static Label& _add_fact(Node& facts, std::string name)
{
    auto& fact = add_part<Label>(facts, std::move(name), "", "BodyS");
    fact.set_translated(false);
    return fact;
}

// Members are initialized in the order of their declaration in the header, and some are the
// parents of later ones: _figures of _pawn and _photo, _photo of _face, _country of _flag. Keep
// parents first when moving fields there.
ProfileStage::ProfileStage()
    : Column(8),
      _figures(_add_figures(*this)),
      _pawn(add_part<SeatPawnView>(_figures, "PawnPreview")),
      _photo(add_part<Button>(_figures, "PhotoButton", "", "AvatarButton")),
      _face(add_part<Avatar>(_photo, "Avatar", Avatar::S120)),
      _pencil(add_part<Drawn>(_photo, "PhotoBadge", _draw_pencil)),
      _plate(add_part<PlayerTagRenderer>(*this, "IdentityTag")),
      _name(add_part<Label>(*this, "NameLabel", "", "TitleM")),
      _facts(add<Flow>(Vec2(14, 2))),
      _presence(_add_fact(_facts, "PresenceLabel")),
      _handle(_add_fact(_facts, "HandleLabel")),
      _country(add_part<Row>(_facts, "CountryBox", 6.f)),
      _flag(add_part<CountryFlag>(_country, "CountryFlag")),
      _country_name(_add_fact(_country, "CountryLabel")),
      _tier(_add_fact(_facts, "TierLabel"))
{
    set_packing(Align::CENTER);
    _pawn.set_minimum_size({150, 176});
    _photo.set_vertical(Align::CENTER);
    _pencil.set_floating(true);
    // The offsets leave a box of 32 by 32, from -34 to -2 and from -36 to -4, which matches the
    // white disc of the badge.
    _pencil.place(anchors::BOTTOM_RIGHT, {-34, -36, -2, -4});
    _plate.set_horizontal(Align::CENTER);
    _plate.set_show_avatar(false);
    _plate.name_label().set_variation("TitleM");
    _plate.name_label().set_text_align(HorizontalAlign::CENTER);
    _name.set_translated(false);
    _name.set_text_align(HorizontalAlign::CENTER);
    _name.set_cut(true);
    _facts.set_packing(Align::CENTER);
    _flag.set_vertical(Align::CENTER);
    _tier.override_theme("text", ink::GOLD);
    _tier.override_theme("text", Font{.bold = true});
    _photo.pressed.connect(this, [this] { photo_pressed.emit(); });
}

void ProfileStage::_show(const Person& person)
{
    _face.set_identity(person.name);
    _face.set_user_id(person.user_id);
    set_optional_text(_handle, person.handle);
    auto* countries = find_service<PlayerCountries>();
    // Without the service the icon stays empty, and the test of the icon below then hides the
    // whole country box.
    const Icon flag = countries ? countries->flag_icon(person.country) : Icon();
    _flag.set_country_code(person.country);
    _country_name.set_text(flag.name);
    _country.set_visible(bool(flag));
    set_optional_text(_presence, person.presence ? PresenceManager::status_label(*person.presence) : "");
}

void ProfileStage::show_me(const Person& person, bool can_change_photo)
{
    _show(person);
    // The plate carries the name on this kind of profile.
    _name.hide();
    auto* skins = find_service<PawnSkins>();
    _pawn.show_pawn(0, skins ? skins->my_skin_id() : "");
    _photo.set_disabled(!can_change_photo);
    _photo.set_tooltip(can_change_photo ? "Changer ma photo de profil" : "");
    _pencil.set_visible(can_change_photo);
    _show_own_plate(person);
    const auto* progress = find_service<MatchProgress>();
    set_optional_text(_tier, progress ? tr("PASS %d", progress->current_pass_tier()) : "");
}

/// Reduces the font size for long names, so that they fit completely.
void ProfileStage::_show_own_plate(const Person& person)
{
    constexpr float LARGEST = 26, SMALLEST = 15, MOST = 234, FLAG = 30;
    const float room = person.country.empty() ? MOST : MOST - FLAG;
    PlayerTagData tag = PlayerTagData::preview();
    tag.name = person.name;
    Label& name = _plate.name_label();
    _plate.set_tag(std::move(tag));
    // Tries 26, 25 and so on down to 15, and stops at the first size that fits into 234, or 204
    // with a country. The tag has to be set before, as the width is measured on the label's text.
    // A name that is too wide even at 15 keeps that size.
    for (float size = LARGEST; size >= SMALLEST; size--) {
        name.override_theme("text_size", size);
        if (name.natural_width() <= room)
            break;
    }
}

void ProfileStage::show_player(const Person& person)
{
    _show(person);
    for (Control* own : std::initializer_list<Control*>{&_pawn, &_pencil, &_plate, &_tier})
        own->hide();
    _photo.set_disabled(true);
    _name.set_text(person.name);
}
