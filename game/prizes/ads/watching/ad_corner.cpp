/*
 * Draws the button that closes an advertisement, with its countdown. The owner keeps the time and
 * passes it to `show_time_left`, which shows either the ring or the cross and hands the ring whole
 * seconds and a progress. The ring only stores these and asks to be redrawn.
 */
#include "game/prizes/ads/watching/ad_corner.h"
#include "engine/ui/draw/canvas.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/motion_presets.h"
#include <numbers>

void add_dark_ground(Button& button)
{
    constexpr float ROUND = 999;
    for (const auto& [state, opacity] : {std::pair("normal", 0.5f), {"hover", 0.6f}, {"pressed", 0.75f}})
        button.override_theme(state, StyleBox::flat({0, 0, 0, opacity}, ROUND));
}

AdCorner::AdCorner()
    : Button("", "IconButton"),
      _ring(add_part<HouseAdCountdownRing>(*this, "Ring")),
      _cross(add_part<GlyphBox>(*this, "Cross", "close", 24.f))
{
    set_minimum_size(Vec2(SIDE));
    set_tooltip("Fermer");
    add_dark_ground(*this);
    _ring.hide();
}

void AdCorner::show_time_left(double seconds_left, double total_seconds)
{
    const bool is_counting = seconds_left > 0;
    // Tested before the ring is hidden, so the animation plays once, when the countdown ends, and
    // not on later calls with no time left.
    if (!is_counting && _ring.is_visible())
        MotionPresets::pop(*this);
    _ring.set_visible(is_counting);
    _cross.set_visible(!is_counting);
    // Rounded up, so that 0 never appears during the countdown: 4.2 of 10 seconds left shows 5,
    // with a progress of 0.58. The division is skipped when no time is left, so a total of 0 does
    // no harm then.
    if (is_counting)
        _ring.set_state(int(std::ceil(seconds_left)), float(1 - seconds_left / total_seconds));
}

void HouseAdCountdownRing::set_state(int seconds_left, float progress)
{
    _seconds_left = seconds_left;
    _progress = std::clamp(progress, 0.0f, 1.0f);
    queue_redraw();
}

void HouseAdCountdownRing::draw(Canvas& canvas)
{
    constexpr float RING_WIDTH = 3, FULL_TURN = 2 * std::numbers::pi_v<float>;
    constexpr Color TRACK{1, 1, 1, 0.35f}, FILL{1, 1, 1};
    const Vec2 middle = size() * 0.5f;
    const float radius = std::min(middle.x, middle.y) - RING_WIDTH;
    canvas.ring(middle, radius, RING_WIDTH, TRACK);
    // Both angles are moved back by a quarter turn, so that the arc starts at the top: a progress
    // of 0.5 runs from -90 to 90 degrees.
    if (_progress > 0)
        canvas.arc(middle, radius, -FULL_TURN / 4, (_progress - 0.25f) * FULL_TURN, RING_WIDTH, FILL);
    // Digits of equal width keep the number from jumping sideways as it changes.
    const TextLayout number(
        std::to_string(_seconds_left), {.font = {.bold = true, .tabular_digits = true}, .size = 15});
    canvas.layout(number, middle - number.size() * 0.5f, FILL);
}
