/*
 * Shows one place of a room as a button: a pawn on its coloured ground, with the player's name and
 * role below. The show functions switch between the kinds; they go through _set_player(), which
 * passes the id, seat and name on to the parts, and then call resize() to fit the texts. Seat -1
 * stands for a place without a player throughout. A press is turned into one of two signals
 * according to the kind, and the tag itself changes nothing in the room.
 */
#include "game/community/lobby/lobby_seat_tag.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/picture.h"
#include "game/connections/online/player_identity.h"
#include "game/interface/widgets/kit/avatar.h"
#include "game/interface/widgets/kit/country_flag.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/interface/widgets/kit/part.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/board/pawns/seat_pawn_view.h"
#include "game/table/hud/seats/away_badge.h"
#include "game/table/hud/seats/voice_controls.h"
#include "game/table/nameplate/plate_look.h"

static constexpr char CROWN[] = "emoji_crown";
static constexpr float MARGIN = 4; ///< at the sides

/// Draws the yard in which a pawn stands, as on the board. If the place is free, only draws the yard's edge.
class SeatGround : public Control {
public:
    void set_seat(int seat)
    {
        if (std::exchange(_seat, seat) != seat)
            queue_redraw();
    }

protected:
    void draw(Canvas& canvas) override
    {
        constexpr float ROUNDING = 14, THREAD = 4;
        constexpr Color IVORY{0.953f, 0.925f, 0.851f}, BRASS{0.914f, 0.698f, 0.235f};
        // The thread runs 4 inside the edge, so its corner radius is 14 - 4 = 10, which keeps both
        // curves parallel.
        const Rect all{{}, size()}, thread{Vec2(THREAD), size() - 2 * THREAD};
        if (_seat < 0) {
            canvas.rounded_outline(all, ROUNDING, 1.5f, Color().with_alpha(0.35f));
        } else {
            const auto& palette = PlayerPalette::shared();
            StyleBox felt = StyleBox::flat(palette.main(_seat), ROUNDING);
            felt.has_gradient = true;
            felt.fill_below = palette.main(_seat).mixed(palette.dark(_seat), 0.55f);
            canvas.box(felt, all);
            canvas.rounded_outline(thread, ROUNDING - THREAD, 1.5f, palette.light(_seat).with_alpha(0.75f));
        }
        // The circle is limited by the height or the width, whichever is tighter. At 100 x 80, the
        // radius is min(40, 42) = 40. The transform then flattens it to 34.4 vertically and puts
        // its centre at (50, 40.8).
        const float radius = std::min(size().y * 0.5f, size().x * 0.42f);
        canvas.push({{1, 0}, {0, 0.86f}, {size().x / 2, size().y * 0.51f}});
        if (_seat < 0) {
            canvas.ring({}, radius, 2, Color().with_alpha(0.35f));
        } else {
            canvas.disc({}, radius, IVORY);
            canvas.ring({}, radius, 3, BRASS);
            // The pawn's shadow, drawn inside the flattened space of the disc, so both scales
            // apply: with the radius of 40 from above, it is 20 wide to each side but only 20 *
            // 0.4 * 0.86 = 6.9 high. Both transforms have to be popped again.
            canvas.push({{1, 0}, {0, 0.4f}, {radius * 0.12f, radius * 0.78f}});
            canvas.disc({}, radius * 0.5f, Color(0.1f, 0.09f, 0.22f, 0.28f));
            canvas.pop();
        }
        canvas.pop();
    }

private:
    int _seat = -1;
};

namespace {

/// Limits its child to the size that a pawn can use.
class PawnPlace : public Container {
protected:
    void arrange() override
    {
        // Keeps the height within the width and the width within 2.2 times the height, centred at
        // the bottom. A place of 200 x 60 gives 132 x 60 at (34, 0); one of 80 x 120 gives 80 x 80
        // at (0, 40).
        const float height = std::min(size().y, size().x), width = std::min(size().x, height * 2.2f);
        for (Control* part : parts())
            put(*part, {(size() - Vec2(width, height)) * Vec2(0.5f, 1), {width, height}});
    }
};

}

// Adds the area in which the ground, the pawn and the glyphs lie on top of each other. It fills
// the height that the texts leave in the column.
static Control& _add_stage(Node& column)
{
    auto& place = column.add<PawnPlace>();
    place.set_vertical(Align::FILL, 1);
    return add_part<Control>(place, "Stage");
}

// The order of the members matters: the ground comes first, because the other parts find the stage
// and, through _texts(), the column from it. It also comes before the pawn among the stage's
// children. The parts in the row are likewise found through the flag's parent.
LobbySeatTag::LobbySeatTag()
    : _ground(_add_stage(add<Margin>(Sides::both(MARGIN, 6)).add<Column>(3)).add<SeatGround>()),
      _pawn(_ground.parent()->add<SeatPawnView>()),
      _placeholder(_ground.parent()->add<GlyphBox>("", 28, "text_primary")),
      _corner(_ground.parent()->add<GlyphBox>("", 26)),
      _avatar(_ground.parent()->add<Avatar>(Avatar::S24)),
      _accent(_texts().add<ColorFill>()),
      _flag(_texts().add<Row>(5).add<CountryFlag>()),
      _badge(_flag.parent()->add<Picture>()),
      _name(_flag.parent()->add<Label>("", "BodyM")),
      _role(_texts().add<Label>("", "Caption")),
      _voice(VoiceControls::add_badge(*this)),
      _away(add<AwayBadge>())
{
    set_mark("no_juice");
    for (const auto& [state, light] : {std::pair("normal", 0.f), {"hover", 0.06f}, {"pressed", 0.14f}})
        override_theme(state, StyleBox::flat(Color().with_alpha(light), 14));
    _ground.place(anchors::FULL);
    _pawn.place(anchors::FULL);
    _placeholder.place(anchors::CENTER, {-14, -14, 14, 14});
    _corner.place(anchors::TOP_RIGHT, {-26, 0, 0, 26});
    _avatar.place(anchors::BOTTOM_LEFT, {0, -24, 24, 0});
    // Keep clear of the neighbour's badge.
    _away.place(anchors::TOP_LEFT, {4, 2, 4 + AwayBadge::DIAMETER, 2 + AwayBadge::DIAMETER});
    _accent.set_minimum_size({0, 3});
    _flag.set_flag_height(11);
    _flag.set_vertical(Align::CENTER);
    _badge.set_minimum_size(Vec2(20));
    _badge.set_vertical(Align::CENTER);
    auto& names = static_cast<Row&>(*_flag.parent());
    names.set_horizontal(Align::CENTER);
    _name.set_translated(false);
    _name.set_cut(true);
    _role.set_cut(true);
    _role.override_theme("text", Color());
    _role.set_text_align(HorizontalAlign::CENTER);
    pressed.connect(this, &LobbySeatTag::_press);
    // Needs the parts above, so it comes last. A new tag is a free place that can't be pressed.
    show_empty(false);
}

Node& LobbySeatTag::_texts() const
{
    // Climbs from the ground to the stage, to the PawnPlace and to the column. A change to the
    // nesting in _add_stage() has to be made here and in set_pawn_height() too.
    return *_ground.parent()->parent()->parent();
}

void LobbySeatTag::set_pawn_height(float height)
{
    static_cast<Control*>(_ground.parent()->parent())->set_minimum_size({0, height});
}

// ---------------------------------------------------------------------------------------------------------------------

void LobbySeatTag::show_occupied(const Occupant& occupant)
{
    _kind = OCCUPIED;
    // A seat of -1 would draw a free place, so an occupant without a valid seat is shown with seat
    // 0.
    const int seat = std::clamp(occupant.seat, 0, BoardConfig::PLAYER_COUNT - 1);
    _set_player(occupant.user_id, seat, occupant.name);
    _pawn.show_pawn(seat, occupant.skin_id, occupant.is_new);
    _placeholder.hide();
    _corner.set_visible(occupant.is_host || occupant.has_actions);
    // The crown wins over the sign for actions, so a host who can be pressed still shows the
    // crown.
    _corner.set_glyph(occupant.is_host ? CROWN : "more");
    const PlateLook look(occupant.plate);
    _badge.set_texture(look.badge);
    // The host's role comes before a title from the plate, and "Joueur" is used without either.
    // The local player who is the host gets "Hôte · toi"; while someone is away, the text about
    // reconnecting replaces all of this.
    const std::string role = tr(occupant.is_host ? "Hôte" : look.title.empty() ? "Joueur" : look.title);
    _role.set_text(occupant.is_away ? tr("Se reconnecte…") : occupant.is_me ? role + " · " + tr("toi") : role);
    // Has to follow the badge, the name and the role, because it measures the new texts and checks
    // whether there is a badge.
    resize();
    _away.set_visible(occupant.is_away);
    _set_pressable(occupant.has_actions);
    set_opacity(1);
}

void LobbySeatTag::show_empty(bool can_invite)
{
    // The placeholder comes with an hourglass and can't be pressed, so the glyph and the pressable
    // state for a free place are set after this call.
    _show_placeholder(EMPTY, tr("Place libre"), can_invite ? EMPTY_INVITE_TEXT : EMPTY_WAITING_TEXT);
    _placeholder.set_glyph(can_invite ? "add" : "hourglass");
    _set_pressable(can_invite);
}

void LobbySeatTag::_show_placeholder(Kind kind, const std::string& name, const char* role)
{
    _kind = kind;
    _set_player("", -1, name);
    _pawn.clear();
    _away.hide();
    _badge.set_texture(nullptr);
    _role.set_text(role);
    resize();
    _placeholder.show();
    _placeholder.set_glyph(kind == DECLINED ? "cancel" : "hourglass");
    _corner.hide();
    _set_pressable(false);
    set_opacity(0.6f);
}

/// If there is no id and no seat, only shows a name.
void LobbySeatTag::_set_player(const std::string& user_id, int seat, const std::string& name)
{
    _user_id = user_id;
    _ground.set_seat(seat);
    // Without a seat, the accent keeps its place in the column but is fully transparent.
    _accent.set_color(PlayerPalette::shared().main(seat).with_alpha(seat < 0 ? 0 : 1));
    _avatar.set_visible(seat >= 0);
    _avatar.set_seat_id(seat);
    _full_name = name;
    _name_alone = service<PlayerIdentity>().resolve(user_id, name); // without the tag of the club
    _avatar.set_identity(_name_alone);
    _avatar.set_user_id(user_id);
    _flag.set_user_id(user_id);
    // There may be no badge for voices, in which case the pointer is null.
    if (_voice)
        _voice->show_seat(seat);
}

// A tag without an action takes neither the pointer nor the keyboard focus.
void LobbySeatTag::_set_pressable(bool pressable)
{
    set_pointer_mode(pressable ? PointerMode::STOP : PointerMode::IGNORE);
    set_focus_mode(pressable ? FocusMode::KEYBOARD : FocusMode::NONE);
}

// Pending and declined places emit nothing. The id is copied because a listener may fill this tag
// with another player while the signal is delivered.
void LobbySeatTag::_press()
{
    if (_kind == OCCUPIED)
        tapped.emit(std::string(_user_id));
    else if (_kind == EMPTY)
        invite_tapped.emit();
}

/// If there is little room, the name is more important than the badge and the club's tag.
void LobbySeatTag::resize()
{
    constexpr float LEAST = 150, THREE_ABREAST = 120;
    const bool is_slim = size().x < THREE_ABREAST;
    // At a width of 110, the badge is hidden, the name gets size 15 and has 110 - 2 * 4 = 102 to
    // fit into.
    _badge.set_visible(_badge.texture() && size().x >= LEAST);
    _name.override_theme("text_size", is_slim ? 15.f : 17.f);
    // Tries the full name again each time, so that the club's tag comes back when the place gets
    // wider. The text size is set before, since the width is measured with it.
    _name.set_text(_full_name);
    if (_name.natural_width() > size().x - 2 * MARGIN)
        _name.set_text(_name_alone);
    // Tries the normal size, then 11. If the role doesn't fit at 11 either, it stays at that size
    // and is cut.
    for (const float text_size : {is_slim ? 12.f : 13.f, 11.f}) {
        _role.override_theme("text_size", text_size);
        if (_role.natural_width() <= size().x - 2 * MARGIN)
            break;
    }
}

std::string LobbySeatTag::name_text() const
{
    return _name.text();
}

std::string LobbySeatTag::role_text() const
{
    return _role.text();
}

bool LobbySeatTag::shows_crown() const
{
    // The glyph stays a crown when a placeholder hides the corner, so the visibility has to be
    // checked as well.
    return _corner.is_visible() && _corner.glyph() == CROWN;
}
