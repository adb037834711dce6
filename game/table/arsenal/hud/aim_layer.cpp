/*
 * Shows an item while the player drags it: a token at the pointer, a dotted arc from where it was
 * taken, and a frame around the dice. `take` starts the drag, `carry` and `frame_dice` update it,
 * and `stop` or `fly_home` ends it. `_is_held` guards this order: without it, `carry` and `draw`
 * do nothing.
 */
#include "game/table/arsenal/hud/aim_layer.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/draw/canvas.h"
#include "game/interface/theme/ink.h"
#include "game/interface/widgets/kit/drawn.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/arsenal_rules/item_catalog.h"

static constexpr float TOKEN = 56, GLYPH = 36;

AimLayer::AimLayer()
    : _token(add<Drawn>([this](Canvas& canvas) { _draw_disc(canvas); })),
      _glyph(_token.add<ItemGlyph>(ItemId::NONE, GLYPH))
{
    place(anchors::FULL);
    // The layer covers the full area and must not catch the pointer itself.
    set_pointer_mode(PointerMode::IGNORE);
    _token.set_size(Vec2(TOKEN));
    _glyph.set_position(Vec2((TOKEN - GLYPH) / 2));
    _glyph.set_size(Vec2(GLYPH));
    _token.hide();
}

static Color _accent_of(ItemId item)
{
    const ItemDefinition* definition = ItemCatalog::shared().get_def(item);
    return definition ? definition->accent : ink::WHITE;
}

void AimLayer::take(ItemId item, std::optional<Rect> from)
{
    // A token still flying home would otherwise hide the new one on arrival. Scale and opacity are
    // restored below because that flight changes them.
    _flying.kill();
    _item = item;
    _from = from;
    _glyph.set_item(item);
    _token.set_scale(1);
    _token.set_opacity(1);
    _token.queue_redraw();
    // The token appears only with the first `carry`, which knows its place.
    _is_held = true;
}

void AimLayer::carry(Vec2 place, Vec2 end, bool is_on_target)
{
    if (!_is_held)
        return;
    _token.set_position(place - TOKEN / 2);
    // On a target, the arc and the frame remain as feedback.
    _token.set_visible(!is_on_target);
    _end = end;
    queue_redraw();
}

void AimLayer::frame_dice(const Rect& tray, bool is_over)
{
    _dice = tray;
    _is_over_dice = is_over;
    _token.set_scale(is_over ? 0.85f : 1);
    queue_redraw();
}

void AimLayer::stop()
{
    // A second call has no effect, so ending a drag twice does no harm.
    if (!std::exchange(_is_held, false))
        return;
    _dice = {};
    _token.hide();
    queue_redraw();
}

void AimLayer::fly_home()
{
    constexpr double LENGTH = 0.22;
    // Read before `stop`, which clears `_is_held` and hides the token. A token hidden over a
    // target doesn't fly.
    const bool has_home = _is_held && _from && _token.is_visible() && !Motion::reduced();
    const Vec2 home = _from ? _from->center() : Vec2(0);
    stop();
    if (!has_home)
        return;
    _token.show();
    auto flying = tween(_token);
    // Position, scale and opacity run side by side for the same time, and then the token is
    // hidden.
    flying.position(home - TOKEN / 2).over(LENGTH).curve(BACK_OUT);
    flying.scale(0.5f).opacity(0).over(LENGTH);
    _flying = flying.call([this] { _token.hide(); });
}

void AimLayer::_draw_disc(Canvas& canvas) const
{
    const Vec2 middle(TOKEN / 2);
    const Color accent = _accent_of(_item);
    canvas.disc(middle + Vec2(0, 5), 26, ink::DARK.with_alpha(0.35f));
    canvas.disc(middle, 27, ink::DARK);
    canvas.disc(middle, 25, ink::WHITE);
    canvas.disc(middle, 22.5f, accent.darkened(0.1f));
    canvas.disc(middle - Vec2(5, 6), 11, accent.lightened(0.35f).with_alpha(0.8f));
}

void AimLayer::draw(Canvas& canvas)
{
    constexpr int DOTS = 26;
    if (!_is_held)
        return;
    // An empty rectangle, as `stop` leaves it, means no frame.
    if (!_dice.is_empty()) {
        StyleBox frame = StyleBox::flat({0, 0, 0, 0}, 22);
        const Color accent = _accent_of(_item);
        frame.border = Sides::all(_is_over_dice ? 4 : 3);
        frame.border_color = _is_over_dice ? ink::WHITE : accent;
        canvas.box(frame, _dice.grown(5));
        canvas.rounded_outline(_dice.grown(9), 26, 4, accent.with_alpha(_is_over_dice ? 0.85f : 0.5f));
    }
    if (!_from)
        return;
    const Vec2 from = _from->center() - Vec2(0, 0.45f * _from->size.y);
    // y grows downwards, so this bends the arc to 60 above the higher end.
    const Vec2 bend((from.x + _end.x) / 2, std::min(from.y, _end.y) - 60);
    for (int i = 0; i < DOTS - 2; i++) {
        // Ends at 23 / 25 = 0.92, so the dots stop short of the goal.
        const float t = float(i) / (DOTS - 1);
        // A quadratic Bézier curve by repeated interpolation.
        const Vec2 dot = glm::mix(glm::mix(from, bend, t), glm::mix(bend, _end, t), t);
        canvas.disc(dot + Vec2(0, 1.5f), 3, ink::DARK.with_alpha(0.6f));
        canvas.disc(dot, 2.6f, ink::WHITE);
    }
}
