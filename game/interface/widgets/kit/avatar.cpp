/*
 * Draws a player's disc in layers: the coloured surface, then an icon or letters, the photo over
 * them, the seat's sign and the status dot. Setters store a value and ask for a redraw; those that
 * affect the photo, its user or the size, look the texture up again. The lookup needs the scene
 * tree, so it is repeated on entering, and later whenever the picture service reports a change for
 * this user.
 */
#include "game/interface/widgets/kit/avatar.h"
#include "engine/base/text.h"
#include "engine/scene/tree.h"
#include "engine/ui/draw/canvas.h"
#include "game/interface/theme/game_theme.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/photo_disc.h"
#include "game/interface/widgets/kit/profile_pictures.h"
#include "game/interface/widgets/kit/seat_sign.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/rules/player_palette.h"

static constexpr Avatar::Size FULL_VARIANT_MIN_SIZE = Avatar::S60; ///< smaller avatars use the small photo
static constexpr double PHOTO_FADE_SECONDS = 0.15;
static constexpr float LIGHT_THRESHOLD = 0.5f; ///< luminance above which a colour counts as light

Avatar::Avatar(Size size) : _size(size)
{
    set_minimum_size(Vec2(float(size)));
    set_vertical(Align::CENTER);
    set_horizontal(Align::CENTER);
}

void Avatar::set_avatar_size(Size size)
{
    _size = size;
    set_minimum_size(Vec2(float(size)));
    // The new size may need the other variant of the photo, for example when it goes from 40 to
    // 60.
    _refresh_photo(false);
}

void Avatar::set_seat_id(int seat_id)
{
    _seat_id = seat_id;
    queue_redraw();
}

void Avatar::set_identity(std::string identity)
{
    _identity = std::move(identity);
    queue_redraw();
}

void Avatar::set_icon_name(std::string icon_name)
{
    _icon_name = std::move(icon_name);
    queue_redraw();
}

void Avatar::set_status(Status status)
{
    _status = status;
    queue_redraw();
}

void Avatar::set_user_id(std::string user_id)
{
    if (_user_id == user_id)
        return;
    _user_id = std::move(user_id);
    _refresh_photo(false);
}

// ---------------------------------------------------------------------------------------------------------------------

void Avatar::enter()
{
    // A user set before the avatar was in the tree has no photo yet, so it is looked up now.
    _refresh_photo(false);
}

void Avatar::ready()
{
    if (auto* pictures = find_service<ProfilePictures>())
        pictures->picture_changed.connect(this, &Avatar::_picture_changed);
}

void Avatar::_picture_changed(const std::string& user_id)
{
    // The signal carries the ID of the player concerned; changes for others are ignored.
    if (user_id == _user_id)
        _refresh_photo(true);
}

void Avatar::_refresh_photo(bool animate)
{
    // Without a tree, a user or the service, the photo becomes null and the icon or letters
    // return.
    auto* pictures = is_in_tree() && !_user_id.empty() ? find_service<ProfilePictures>() : nullptr;
    const auto detail = _size >= FULL_VARIANT_MIN_SIZE ? ProfilePictures::FULL : ProfilePictures::THUMB;
    const auto former = std::exchange(_photo, pictures ? pictures->texture_for(_user_id, detail) : nullptr);
    queue_redraw();
    // With the same texture as before, a fade that is under way simply continues.
    if (former == _photo)
        return;
    _photo_opacity = 1;
    // Only a photo that arrives where there was none fades in. One that replaces another appears
    // at full opacity, as does one found on entering or after a change of user or size.
    if (!former && animate && !Motion::reduced()) {
        _photo_opacity = 0;
        tween(this)
            .value(0, 1,
                [this](double opacity) {
                    _photo_opacity = float(opacity);
                    queue_redraw();
                })
            .over(PHOTO_FADE_SECONDS);
    }
}

// ---------------------------------------------------------------------------------------------------------------------

std::string Avatar::initials() const
{
    // Names of one or two characters keep their case; longer ones are cut, so "maria" gives "MA".
    if (!_identity.empty())
        return text_length(_identity) <= 2 ? _identity : upper(text_part(_identity, 0, 2));
    return PlayerPalette::shared().initials(_seat_id);
}

std::string_view Avatar::_icon_key() const
{
    if (!_icon_name.empty())
        return _icon_name;
    // The profile glyph is only for an avatar that has neither a name nor a seat.
    return _identity.empty() && _seat_id < 0 ? "profile" : "";
}

Color Avatar::_fill() const
{
    const Color fill = _seat_id >= 0 ? PlayerPalette::shared().main(_seat_id) : Tokens::color("surface_3");
    const float light = fill.luminance();
    // Moves the colour 70 % towards a grey of its own luminance, so it loses its hue but hardly
    // its brightness.
    return _status == OFFLINE ? fill.mixed({light, light, light, fill.a}, 0.7f) : fill;
}

void Avatar::draw(Canvas& canvas)
{
    const float side = float(_size);
    const Color fill = _fill();
    // A copy, so that the fill set here doesn't alter the theme's own style.
    StyleBox disc = *game_theme()->find<StyleBox>("AvatarSurface", "panel");
    disc.fill = fill;
    canvas.box(disc, {{}, Vec2(side)});

    const Color ink = Tokens::color(fill.luminance() > LIGHT_THRESHOLD ? "text_on_accent" : "text_primary");
    // While the photo is still fading in, the icon or the letters must remain visible beneath it.
    // At full opacity they are left out.
    const Icon icon = _photo && _photo_opacity >= 1 ? Icon() : IconCatalog::expect_glyph(_icon_key());
    if (icon)
        icon.draw(canvas, Rect{{}, Vec2(side)}.grown(-0.22f * side), ink);
    else if (!_photo || _photo_opacity < 1)
        _draw_letters(canvas, ink);
    if (_photo)
        _draw_photo(canvas);
    // Without a photo, icon or name, the letters come from the seat itself, so the sign would add
    // nothing.
    if (_seat_id >= 0 && (_photo || icon || !_identity.empty()))
        _draw_sign(canvas);
    if (_status != NONE) {
        // Indexed by the status, so the order must match the enum. The first entry only fills the
        // place of NONE.
        static constexpr std::string_view STATUS_VARIATION[] = {
            "", "StatusDotOnline", "StatusDotOffline", "StatusDotInGame", "StatusDotAway"};
        // At size 40 the dot measures 12 and starts at 29, so it sticks out by 1 at the right and
        // the bottom.
        const float dot = std::max(8.f, 0.25f * side) + 2;
        canvas.box(
            *game_theme()->find<StyleBox>(STATUS_VARIATION[_status], "panel"), {Vec2(side - dot + 1), Vec2(dot)});
    }
}

void Avatar::_draw_letters(Canvas& canvas, Color ink) const
{
    const float side = float(_size);
    const TextLayout letters(initials(), {.font = {.bold = true}, .size = std::round(side * 0.42f)});
    // White letters need a darker outline on the brighter seat colours.
    const bool has_edge = _seat_id >= 0 && ink.luminance() > LIGHT_THRESHOLD;
    canvas.layout(letters, (Vec2(side) - letters.size()) * 0.5f, ink, has_edge ? std::max(2.f, 0.07f * side) : 0,
        PlayerPalette::shared().dark(_seat_id).darkened(0.2f));
}

/// The seat's colour remains visible as a ring around the photo.
void Avatar::_draw_photo(Canvas& canvas) const
{
    constexpr float CAMP_RING_RATIO = 0.06f, CAMP_RING_MIN = 2;
    const float side = float(_size);
    // Size 96 gives a ring of 6; size 24 would give 1 and is raised to 2. Without a seat the photo
    // fills the disc.
    const float ring = _seat_id < 0 ? 0 : std::max(CAMP_RING_MIN, std::round(CAMP_RING_RATIO * side));
    draw_photo_disc(canvas, Rect{{}, Vec2(side)}.grown(-ring), _photo, _status == OFFLINE ? 0.7 : 0, _photo_opacity);
}

void Avatar::_draw_sign(Canvas& canvas) const
{
    const float side = std::max(10.f, 0.36f * float(_size));
    // In the lower left corner, 2 beyond the edges and opposite the status dot. At size 40 the
    // side is 14.4.
    const Rect place{{-2, float(_size) - side + 2}, Vec2(side)};
    canvas.disc(place.center(), side / 2, Tokens::color("surface_0"));
    SeatSign::draw(canvas, _seat_id, place.grown(-0.2f * side), PlayerPalette::shared().light(_seat_id));
}
