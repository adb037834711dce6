/*
 * Draws the player's place in large letters, with the number of racers and a row of pips for the
 * pawns at home. The place has its own layer, so it can be scaled without the rest. Both layers
 * take the letter size from `_letters` and the arrangement from `_is_wide`, so they fit together
 * only while they share these.
 */
#include "game/table/runner/hud/runner_standing.h"
#include "engine/base/translation.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/draw/canvas.h"
#include "game/interface/theme/ink.h"
#include "game/interface/widgets/kit/drawn.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/rules/board_config.h"
#include "game/table/runner/hud/runner_words.h"

static const Font DISPLAY{.family = "display"};
static constexpr float LEAST_LETTERS = 6;

RunnerStanding::RunnerStanding() : _place(add<Drawn>([this](Canvas& canvas) { _draw_place(canvas); }))
{
    set_name("Place");
    set_pointer_mode(PointerMode::IGNORE);
    _place.place(anchors::FULL);
}

void RunnerStanding::set_figures(const Figures& figures)
{
    const Figures former = std::exchange(_figures, figures);
    if (former == figures)
        return;
    queue_redraw();
    _place.queue_redraw();
    // The first place shown appears without a bump. After that, a change in any of the figures
    // causes one.
    if (former.place == 0 || Motion::reduced())
        return;
    _place.set_scale(1.25f);
    _place_bump = tween(_place).scale(1).over(0.33);
}

float RunnerStanding::_letters() const
{
    // A wide panel of 100 by 50 gives min(36, 42) = 36, a high one of 60 by 80 gives min(33.6,
    // 25.2), rounded down to 25.
    return std::floor(std::min(size().y * (_is_wide() ? 0.72f : 0.42f), size().x * 0.42f));
}

/// A wide panel has the place on the left, a high one above the rest.
void RunnerStanding::_draw_place(Canvas& canvas) const
{
    const float letters = _letters();
    if (_figures.place <= 0 || letters < LEAST_LETTERS)
        return;
    const TextLayout text(place_text(_figures.place), {.font = DISPLAY, .size = letters});
    const Vec2 corner = _is_wide() ? Vec2(4, (size().y - text.size().y) / 2)
                                   : Vec2((size().x - text.size().x) / 2, 0.3f * size().y - text.size().y / 2);
    canvas.layout(text, corner, _figures.has_arrived ? ink::GOLD : ink::WHITE, std::max(4.f, letters / 6), ink::DARK);
}

void RunnerStanding::draw(Canvas& canvas)
{
    const float letters = _letters();
    if (_figures.place <= 0 || letters < LEAST_LETTERS)
        return;
    constexpr int PAWNS = BoardConfig::PAWNS_PER_PLAYER;
    const float radius = std::clamp(size().x * (_is_wide() ? 0.05f : 0.075f), 4.f, 9.f), step = 2 * radius + 3;
    // The gap after the last pip is taken off: four pips of radius 5 have a step of 13 and take up
    // 49.
    const float pips = step * PAWNS - 3;
    const TextLayout count(
        tr("sur %d", _figures.racers), {.font = DISPLAY, .size = std::clamp(0.38f * letters, 11.f, 16.f)});
    // The place starts at 4 in a wide panel, which leaves another 4 before the count.
    const float place_end = 8 + text_size(place_text(_figures.place), DISPLAY, letters).x;

    // Centre of the first pip. The last pip ends 2 before the edge, just enough for its outline.
    Vec2 first(size().x - pips + radius - 2, size().y / 2);
    Vec2 corner(place_end, (size().y - count.size().y) / 2);
    if (!_is_wide()) {
        corner = {(size().x - count.size().x) / 2, 0.6f * size().y - count.size().y / 2};
        first = {(size().x - pips) / 2 + radius, 0.84f * size().y};
    }
    // In a wide panel the count is left out if it would run into the pips.
    if (!_is_wide() || corner.x + count.size().x < first.x - radius - 4)
        canvas.layout(count, corner, ink::WHITE.with_alpha(0.85f), 3, ink::DARK);
    for (int i = 0; i < PAWNS; i++) {
        const Vec2 pip = first + Vec2(step * float(i), 0);
        canvas.disc(pip, radius + 2, ink::DARK);
        canvas.disc(pip, radius, i < _figures.finished ? ink::GOLD : ink::WHITE.with_alpha(0.22f));
    }
}
