/*
 * Draws one item slot and animates it to fit its state. `show_item`, `set_out` and `set_rescue`
 * record a change and call `_dress`, which updates the child controls, asks for a redraw and lets
 * `_shine` start or stop the glow and the sweeping band. `resize` derives the layout of icon and
 * name from the card's size, and the drawing methods work from the same size. A press is only
 * passed on through `pressed_down`; what follows from it is decided by the listener.
 */
#include "game/table/arsenal/hud/item_card.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/draw/canvas.h"
#include "game/interface/theme/ink.h"
#include "game/interface/widgets/kit/drawn.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/arsenal_rules/item_catalog.h"
#include <glm/gtc/constants.hpp>

static constexpr Color RIM{1, 1, 1, 0.95f}, GREY{0.42f, 0.45f, 0.55f};
static constexpr Color RESCUE_GOLD = ink::GOLD;
static constexpr float LIFT = 9;

ItemCard::ItemCard()
    : _glow(add<Drawn>([this](Canvas& canvas) { _draw_glow(canvas); })),
      _sheen(add<Control>()),
      _glyph(add_part<ItemGlyph>(*this, "Glyph")),
      _pill(add<PanelBox>()),
      _name(_pill.add<Label>("", "Caption"))
{
    set_minimum_size({64, 78});
    set_tooltip("vide");
    _glow.set_draw_order(-1);
    _glow.place(anchors::FULL);
    // The band starts and ends its sweep outside the card, so it has to be cut off at these
    // bounds.
    _sheen.set_clip(true);
    _sheen.place(anchors::FULL, {4, 4, -4, -4});
    // A band of light that sweeps over the card.
    auto& band = _sheen.add<Drawn>([this](Canvas& canvas) {
        // The 8 makes up for the inset of 4 at the top and bottom. On a card 100 wide the band
        // spans 16 to 34 at the top and 0 to 18 at the bottom, which makes it slant.
        const float w = size().x, h = size().y - 8;
        const Vec2 corners[]{{0.16f * w, 0}, {0.34f * w, 0}, {0.18f * w, h}, {0, h}};
        canvas.polygon(corners, ink::WHITE.with_alpha(0.38f));
    });
    // `_shine` finds the band by this name, so both must change together.
    band.set_name("Band");
    band.hide();
    band.place(anchors::FULL);
    StyleBox pill = StyleBox::flat(ink::DARK, 9);
    pill.margin = Sides::both(1, 0);
    _pill.override_theme("panel", pill);
    _name.set_cut(true);
    _name.set_text_align(HorizontalAlign::CENTER);
    _name.override_theme("text", ink::WHITE);
    for (Control* part : std::initializer_list<Control*>{&_sheen, &band, &_pill, &_name})
        part->set_pointer_mode(PointerMode::IGNORE);
    _dress();
}

void ItemCard::show_item(int seat, int slot, ItemId item, State state)
{
    // Stored before the early return, so that a card showing the same item for another seat or
    // slot still knows where it belongs.
    _seat = seat;
    _slot = slot;
    // No item means EMPTY, whatever state the caller passes.
    state = item == ItemId::NONE ? EMPTY : state;
    if (_item == item && _state == state)
        return;
    _item = item;
    _state = state;
    const ItemDefinition* definition = ItemCatalog::shared().get_def(item);
    _glyph.set_item(item);
    _name.set_text(definition ? definition->display_name : "vide");
    set_tooltip(definition ? definition->display_name : "vide");
    set_pointer_shape(definition ? PointerShape::HAND : PointerShape::ARROW);
    _dress();
}

void ItemCard::set_out(bool out)
{
    if (std::exchange(_is_out, out) != out)
        _dress();
}

void ItemCard::set_lifted(bool lifted)
{
    _is_lifted = lifted;
    set_visual_offset({0, lifted ? -LIFT : 0});
    // The shadow in `draw` lies lower under a lifted card, so moving the card alone isn't enough.
    queue_redraw();
}

void ItemCard::set_rescue(bool rescue)
{
    if (std::exchange(_is_rescue, rescue) == rescue)
        return;
    _is_shining = false; // starts the glow again, at its new pace
    _dress();
}

void ItemCard::_dress()
{
    _glyph.set_dimmed(_state == EMPTY || _state == LOCKED || _state == WAIT);
    _pill.set_visible(_state != EMPTY);
    set_opacity(_is_out ? 0.35f : 1);
    _glow.queue_redraw();
    queue_redraw();
    _shine();
}

/// Animates the glow for a while only, so that the phone stays cool while the game waits for its player.
void ItemCard::_shine()
{
    // A calm glow lasts 5 × 2 × 1.12 = 11.2 seconds and an urgent one 7.5; the sweeps take 3 ×
    // (2.7 + 1.1) = 11.4.
    constexpr int PULSES = 5, SWEEPS = 3;
    constexpr double CALM = 1.12, URGENT = 0.75; // seconds for half a pulse
    constexpr double PAUSE = 2.7, SWEEP = 1.1;
    const bool shines = _state == READY && !_is_out;
    _glow.set_visible(shines);
    // `_dress` calls this after every change, so animations that already run must not start over.
    if (std::exchange(_is_shining, shines) == shines)
        return;
    _glowing.kill();
    _sweeping.kill();
    Control& band = *_sheen.find<Control>("Band");
    band.hide();
    // A stopped pulse can leave the glow faint. When looping motion is off, it stays lit at full
    // strength instead.
    _glow.set_opacity(1);
    if (!shines || !Motion::loops())
        return;
    const double half = _is_rescue ? URGENT : CALM;
    _glowing = tween(_glow)
                   .opacity(0.45f)
                   .over(half)
                   .curve(SINE_IN_OUT)
                   .then()
                   .opacity(1)
                   .over(half)
                   .curve(SINE_IN_OUT)
                   .loops(PULSES);
    // On a card 100 wide the band travels from -60 to 110, from beyond the left edge to beyond the
    // right one. It is hidden at the end of each sweep, so nothing shows during the pause.
    const auto sweep = [this, &band](double k) {
        band.set_visible(k < 1);
        band.set_visual_offset({size().x * (-0.6f + 1.7f * float(k)), 0});
    };
    _sweeping = tween(static_cast<Node*>(this)).pause(PAUSE).value(0, 1, sweep).over(SWEEP).loops(SWEEPS);
}

void ItemCard::pop()
{
    _popping.kill();
    // A stopped animation may have left the card small, so full size is restored even when motion
    // is reduced.
    if (Motion::reduced())
        return set_scale(1);
    set_scale(0.55f);
    _popping = tween(*this).scale(1).over(0.45).curve(BACK_OUT);
}

void ItemCard::shake()
{
    _shaking.kill();
    // An interrupted shake leaves the icon off its place; this brings it back before a new one
    // starts.
    _glyph.set_visual_offset({});
    if (Motion::reduced())
        return;
    auto shaking = tween(_glyph);
    // Five moves of 0.05 seconds take a quarter of a second, and the last one ends at 0, where the
    // icon belongs.
    for (const float place : {-5.f, 5.f, -4.f, 3.f, 0.f})
        shaking.offset_x(place).over(0.05).then();
    _shaking = shaking;
}

bool ItemCard::press_begins(const InputEvent& event)
{
    // An empty slot refuses the press and emits nothing.
    if (_state == EMPTY)
        return false;
    pressed_down.emit(*this, event);
    return true;
}

// Drawing -------------------------------------------------------------------------------------------------------------

void ItemCard::resize()
{
    const float w = size().x, h = size().y;
    // The tighter side limits the icon: a card of 69 by 72 allows 49.7 by width but 41.8 by
    // height, so the icon is 41.8 wide.
    const float sign = std::min(0.72f * w, 0.58f * h);
    _glyph.set_minimum_size({});
    _glyph.set_position({(w - sign) / 2, 0.07f * h});
    _glyph.set_size(Vec2(sign));
    const float pill = std::max(16.f, 0.23f * h);
    _name.override_theme("text_size", std::floor(std::clamp(0.155f * h, 11.f, 14.f)));
    _pill.set_position({4, h - pill - 5});
    _pill.set_size({w - 8, pill});
}

float ItemCard::_radius() const
{
    // A card 69 wide gets a radius of 17. The minimum of 10 keeps the smaller radii that `draw`
    // derives from it positive.
    return std::floor(std::clamp(0.25f * size().x, 10.f, 18.f));
}

ItemCard::Colors ItemCard::_colors() const
{
    const ItemDefinition* item = ItemCatalog::shared().get_def(_item);
    const Color accent = item ? item->accent : Color{0.3f, 0.4f, 0.8f};
    // A waiting card keeps more of its colour than a locked one or one that is out; 0 leaves the
    // accent ungreyed.
    const float greyed = _state == LOCKED || _is_out ? 0.82f : _state == WAIT ? 0.65f : 0;
    return {accent.lightened(0.3f).mixed(GREY.lightened(0.2f), greyed),
        accent.darkened(0.22f).mixed(GREY.darkened(0.15f), greyed)};
}

void ItemCard::_draw_glow(Canvas& canvas) const
{
    // The box itself is transparent, so only its shadow shows, as the glow.
    StyleBox glow = StyleBox::flat({0, 0, 0, 0}, _radius());
    glow.shadow_color = _is_rescue ? RESCUE_GOLD : _colors().light.with_alpha(0.7f);
    glow.shadow_size = _is_rescue ? 24 : 12;
    canvas.box(glow, {{}, size()});
}

void ItemCard::_draw_empty(Canvas& canvas) const
{
    const float radius = _radius();
    canvas.rounded({{}, size()}, radius, ink::DARK.with_alpha(0.22f));
    std::vector<Vec2> edge;
    // `reach` leads from the middle of the card to the centre of each corner's arc. The 1 is half
    // the line's width and keeps the dashes inside the card.
    const Vec2 middle = size() * 0.5f, reach = middle - 1.f - radius;
    // Each corner is a quarter circle of 7 points, 15 degrees apart with both ends included. It
    // starts at the lower right, as y points down, and the straight sides come from joining one
    // arc to the next.
    for (int corner = 0; corner < 4; corner++)
        for (int i = 0; i < 7; i++) {
            const float angle = glm::half_pi<float>() * (float(corner) + float(i) / 6);
            const Vec2 direction(std::cos(angle), std::sin(angle));
            const Vec2 side(corner == 0 || corner == 3 ? 1 : -1, corner < 2 ? 1 : -1);
            edge.push_back(middle + side * reach + direction * radius);
        }
    canvas.dashed_polyline(edge, 2, 5, 4, ink::WHITE.with_alpha(0.65f), true);
}

void ItemCard::draw(Canvas& canvas)
{
    if (_state == EMPTY)
        return _draw_empty(canvas);
    const auto [light, deep] = _colors();
    const Rect card{{}, size()};
    const float radius = _radius(), w = size().x, h = size().y;
    // The layers are painted from back to front, each covering the middle of the one before:
    // shadow, gold ring, dark outline, base with its rim, then face and gloss. The gold reaches 6
    // beyond the card and the outline 2, so a ring 4 wide remains visible.
    canvas.rounded({{-2, _is_lifted ? 8 : 5}, size() + Vec2(4, 2)}, radius + 2, ink::DARK.with_alpha(0.45f));
    if (shows_rescue())
        canvas.rounded(card.grown(6), radius + 6, RESCUE_GOLD);
    canvas.rounded(card.grown(2), radius + 2, ink::DARK);
    StyleBox base = StyleBox::flat(deep, radius);
    base.border = Sides::all(3);
    base.border_color = RIM;
    canvas.box(base, card);
    StyleBox face = StyleBox::flat(light);
    // The face lies 3 inside the card, within the rim, so its upper corners need a radius smaller
    // by 3 to run parallel to it.
    face.radii = {radius - 3, radius - 3, std::floor(0.9f * radius), std::floor(0.9f * radius)};
    canvas.box(face, {Vec2(3), {w - 6, 0.58f * h}});
    StyleBox gloss = StyleBox::flat(ink::WHITE.with_alpha(0.28f));
    gloss.radii = {radius - 4, radius - 4, std::floor(0.8f * radius), std::floor(0.8f * radius)};
    canvas.box(gloss, {{5, 4}, {w - 10, 0.26f * h}});
}

static void _draw_star(Canvas& canvas, Vec2 center, float radius, Color color)
{
    std::vector<Vec2> points;
    // Eight points, 45 degrees apart and starting at the top, alternate between the full radius
    // and 0.42 of it, which gives four spikes; a radius of 15 has its notches at 6.3.
    for (int i = 0; i < 8; i++) {
        const float angle = float(i) * glm::quarter_pi<float>();
        points.push_back(center + Vec2(std::sin(angle), -std::cos(angle)) * (i % 2 == 0 ? radius : 0.42f * radius));
    }
    canvas.polygon(points, color);
}

void ItemCard::draw_over(Canvas& canvas)
{
    if (shows_rescue()) {
        const Vec2 place(size().x - 6, 6);
        // The larger dark star comes first and leaves an edge around the gold one.
        _draw_star(canvas, place, 15, ink::DARK);
        _draw_star(canvas, place, 11, RESCUE_GOLD);
        canvas.disc(place, 2.6f, ink::WHITE);
    }
    if ((_state == LOCKED || _state == WAIT) && !_is_out)
        _draw_badge(canvas);
}

/// Draws a padlock, or a die if the dice must be rolled first.
void ItemCard::_draw_badge(Canvas& canvas) const
{
    const Vec2 place(size().x - 10, 10);
    canvas.disc(place, 10.5f, ink::WHITE);
    canvas.disc(place, 9, ink::DARK);
    if (_state == LOCKED) {
        canvas.rounded({place + Vec2(-4.5f, -1), {9, 6.5f}}, 1, ink::WHITE);
        // With y pointing down, the angles from pi to two pi form the upper half of the circle:
        // the shackle above the lock's body.
        canvas.arc(place - Vec2(0, 1.5f), 3.2f, glm::pi<float>(), glm::two_pi<float>(), 1.8f, ink::WHITE);
        return;
    }
    canvas.rounded({place - 5.f, Vec2(10)}, 2.5f, ink::WHITE);
    // The number is added to both x and y, so the three pips lie on a diagonal.
    for (const float pip : {-2.4f, 0.f, 2.4f})
        canvas.disc(place + pip, 1.1f, ink::DARK);
}
