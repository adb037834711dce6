/*
 * Builds up to three columns from the ranking, and puts a copy of the winner's pawn on the first
 * riser. build() replaces the places of an earlier result and lists the new ones in the cascade by
 * node path, so the names given to the nodes matter. set_low() and set_room() adapt the columns to
 * the screen. The pawn's size depends on the width of the whole row and is worked out again when
 * that changes.
 */
#include "game/table/victory/victory_podium.h"
#include "engine/scene/tree.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/particles2d.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/interface/widgets/kit/lamp.h"
#include "game/interface/widgets/kit/part.h"
#include "game/ludo/match/game_setup.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/board/pawns/pawn_controller.h"
#include "game/table/nameplate/player_tag_renderer.h"
#include "game/table/victory/victory_pawn.h"

namespace {

/// Soft light behind the winner.
class Aura : public Control {
public:
    explicit Aura(Color color) : _color(color)
    {
        set_floating(true);
        place(anchors::FULL);
        set_draw_order(-1);
        set_pointer_mode(PointerMode::IGNORE);
    }

private:
    void draw(Canvas& canvas) override
    {
        // The picture's corner is its centre minus the radius. At 2.4 columns, or 230.4, the light
        // reaches far beyond the place itself.
        const Vec2 radius{2.4f * VictoryPodium::COLUMN_WIDTH, size().y * 0.7f};
        canvas.picture(Particles2D::soft_disc(), {size() * Vec2(0.5f, 0.6f) - radius, 2.f * radius}, _color);
    }

    Color _color;
};

/// One of the first three places: medal, player, and a riser of the right height.
class PodiumPlace : public Column {
public:
    PodiumPlace(int seat, int place);
    void set_low(bool low);
    void set_width(float width);

private:
    void _paint_riser(int seat);

    const int _place;
    Box& _signs;

public:
    GlyphBox& crown;

private:
    GlyphBox& _medal;
    PlayerTagRenderer& _plate;
    Label& _you;
    PanelBox& _riser;
};

}

static constexpr float NAME_FONT_SIZE = 11;
// For the first, second and third place
static constexpr float RISER_HEIGHT[] = {76, 52, 32}, LOW_RISER_HEIGHT[] = {52, 38, 26};
// Indexed by place - 1 like the heights above, so a place must be from 1 to 3.
static constexpr float RISER_NUMERAL_SIZE[] = {34, 24, 18};

PodiumPlace::PodiumPlace(int seat, int place)
    : Column(4),
      _place(place),
      _signs(add<Box>(COLUMN, 4.f)),
      crown(_signs.add<GlyphBox>("emoji_crown", 32)),
      _medal(_signs.add<GlyphBox>("", 32)),
      _plate(add<PlayerTagRenderer>()),
      _you(add<Label>("Toi", "Caption")),
      _riser(add<PanelBox>())
{
    set_name(fmt::format("Place{}", place));
    // Aligned at their lower ends, the places stand on one line although their risers differ in
    // height.
    set_vertical(Align::END);
    for (Control* part : std::initializer_list<Control*>{&_signs, &_plate, &_you, &_riser})
        part->set_horizontal(Align::CENTER);
    // Each place has a crown, so that the reference is valid everywhere; it is merely hidden on
    // the second and third.
    crown.set_visible(place == 1);
    _medal.set_icon(IconCatalog::medal(place));
    _plate.set_stacked(true);
    _plate.name_label().set_variation("Caption");
    _plate.name_label().override_theme("text_size", NAME_FONT_SIZE);
    _plate.show_seat(seat);
    _you.set_opacity(0.7f);
    _you.set_visible(service<GameSetup>().is_local_player(seat));
    _paint_riser(seat);
    set_low(false);
    set_width(VictoryPodium::COLUMN_WIDTH);
}

void PodiumPlace::_paint_riser(int seat)
{
    const auto& palette = PlayerPalette::shared();
    const bool is_first = _place == 1;
    const Color main = palette.main(seat);
    // The first place keeps the pure colour of the seat. The others are mixed with dark grey, and
    // their upper edge with a lighter one, so that they stand back.
    StyleBox box = StyleBox::flat(is_first ? main : main.mixed({0.15f, 0.17f, 0.21f}, 0.5f));
    box.radii = {10, 10, 2, 2};
    box.border = {0, is_first ? 4.f : 3.f, 0, 0};
    box.border_color = is_first ? palette.light(seat) : main.mixed({0.6f, 0.64f, 0.7f}, 0.45f);
    _riser.override_theme("panel", box);

    auto& numeral = _riser.add<Label>(std::to_string(_place), "Numeric");
    numeral.set_text_align(HorizontalAlign::CENTER);
    numeral.override_theme("text_size", RISER_NUMERAL_SIZE[_place - 1]);
    numeral.override_theme("text", Color{1, 1, 1, is_first ? 0.92f : 0.7f});
    numeral.override_theme("outline_size", 6.f);
    numeral.override_theme("outline", Color{0, 0, 0, 0.3f});
}

void PodiumPlace::set_low(bool low)
{
    _signs.set_direction(low ? ROW : COLUMN);
    crown.set_side(low ? 24 : 32);
    _medal.set_side(low ? 24 : 32);
    _plate.set_avatar_size_override(_place == 1 && !low ? Avatar::S60 : Avatar::S40);
    // Replaces the height and reads the width back; set_width() does the reverse. Either can thus
    // be called alone without undoing the other.
    _riser.set_minimum_size({_riser.own_minimum_size().x, (low ? LOW_RISER_HEIGHT : RISER_HEIGHT)[_place - 1]});
}

void PodiumPlace::set_width(float width)
{
    constexpr float AIR = 8; // between the risers
    set_minimum_size({width, 0});
    _plate.set_max_width(width);
    _riser.set_minimum_size({width - AIR, _riser.own_minimum_size().y});
}

// ---------------------------------------------------------------------------------------------------------------------

VictoryPodium::VictoryPodium() : Row(8)
{
    set_name("Podium");
    set_packing(Align::CENTER);
    cascade.trigger = ContainerCascade::MANUAL;
    cascade.celebration = true;
    cascade.effect = MotionPresets::SLIDE_UP;
    cascade.distance = 60;
    cascade.stagger = 0.22;
    cascade.item_seconds = 0.34;
}

void VictoryPodium::build(const VictoryResult& result, const PawnController* pawns)
{
    for (PodiumPlace* place : all<PodiumPlace>())
        place->queue_free();
    // pawn() and crown() have to be null unless this result sets them again: an empty ranking has
    // neither, and a DEFEAT has no pawn.
    _pawn = nullptr;
    _crown = nullptr;
    cascade.items.clear();
    const int shown = std::min(result.ranking.size(), 3);
    // Three places stand in the order 2, 1, 3 from left to right. With fewer, the winner is first,
    // and numbers beyond `shown` are skipped: a ranking of one seat adds just place 1.
    for (const int place : shown == 3 ? std::array{2, 1, 3} : std::array{1, 2, 3}) {
        if (place > shown)
            continue;
        auto& stand = add<PodiumPlace>(result.ranking[place - 1], place);
        // The podium's own set_low() returns early if nothing changes, so new places must take
        // over the current state here.
        stand.set_low(_is_low);
        if (place == 1) {
            _crown = stand.crown;
            if (result.is_win())
                stand.move_child(stand.add<Aura>(Lamp::WARM), 0);
        }
    }
    // Runs from the last place to the first, for example Place3, Place2, Place1, so that the
    // winner comes as the finale. The pawn, if there is one, is appended after that and becomes
    // the finale instead.
    for (int place = shown; place > 0; place--)
        cascade.items.push_back(fmt::format("Place{}", place));
    // At PODIUM, the pawn is still the winner's and not that of the celebrated player.
    if (shown > 0 && pawns && result.level != VictoryIntensity::DEFEAT)
        _add_victory_pawn(result.winner(), *pawns);
    cascade.use_finale_effect = result.level != VictoryIntensity::DEFEAT;
    // Depends on _pawn, so it has to follow _add_victory_pawn().
    cascade.finale_distance = _pawn ? 300 : 160;
}

void VictoryPodium::_add_victory_pawn(int seat, const PawnController& pawns)
{
    const Node3D* source = nullptr;
    // Takes the first figure that has a mesh; the others are passed over.
    for (const PawnFigure* figure : pawns.get_pawn_bodies_for_seat(seat))
        if (!source)
            source = pawns.get_pawn_mesh_root(figure->pawn_id);
    if (!source)
        return;
    auto& place = *winners_place();
    auto& spot = add_part<Center>(place, "PawnSpot");
    // The spot was added last, and this index puts it directly before the riser, so that the pawn
    // stands on it. With signs, plate, label, riser and spot that is index 3, or 4 if the aura is
    // there too.
    place.move_child(spot, place.child_count() - 2);
    spot.set_horizontal(Align::CENTER);
    spot.set_pointer_mode(PointerMode::IGNORE);
    _pawn = add_part<VictoryPawn>(spot, "VictoryPawn");
    _pawn->set_floating(true);
    _pawn->show_clone(source, seat);
    cascade.items.push_back("Place1/PawnSpot/VictoryPawn");
    _fit_victory_pawn();
}

void VictoryPodium::set_room(float width)
{
    // Counts three places even if fewer are shown. With a width of 280 and a gap of 8, each gets
    // (280 - 16) / 3 = 88.
    for (PodiumPlace* place : all<PodiumPlace>())
        place->set_width(std::min(COLUMN_WIDTH, (width - 2 * gap()) / 3));
}

void VictoryPodium::set_low(bool low)
{
    // Stores the new value and compares the old one with it, so that repeated calls from the
    // screen's fitting cost no new layout.
    if (std::exchange(_is_low, low) == low)
        return;
    for (PodiumPlace* place : all<PodiumPlace>())
        place->set_low(low);
    _fit_victory_pawn();
}

/// Makes the pawn as wide as the other places allow.
void VictoryPodium::_fit_victory_pawn()
{
    constexpr Vec2 PAWN_MAX_SIZE{120, 150};
    constexpr float LEAST_WIDTH = 96, LOW_WIDTH = 84;
    if (!_pawn)
        return;
    // What two neighbours of full width leave free. A row 310 wide with a gap of 8 gives 310 - 208
    // = 102, and the height follows as 128.
    const float width =
        _is_low ? LOW_WIDTH : std::clamp(size().x - 2 * (COLUMN_WIDTH + gap()), LEAST_WIDTH, PAWN_MAX_SIZE.x);
    const Vec2 room{width, std::round(width * PAWN_MAX_SIZE.y / PAWN_MAX_SIZE.x)};
    // The picture sticks out of its spot on each side while the layout reserves just `room`. For
    // 102 by 128, that is 51 and 64, which makes a picture of 204 by 256.
    const Vec2 beyond = room * (VictoryPawn::ROOM - 1) * 0.5f;
    static_cast<Control*>(_pawn->parent())->set_minimum_size(room);
    _pawn->place(anchors::FULL, {-beyond.x, -beyond.y, beyond.x, beyond.y});
}
