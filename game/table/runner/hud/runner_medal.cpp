/*
 * Styles a small pill and hangs it over the bottom right corner of its parent. The constructor
 * sets what stays the same; `set_place` sets colours and text and then the position, which depends
 * on the size the text gives.
 */
#include "game/table/runner/hud/runner_medal.h"
#include "engine/ui/control_tween.h"
#include "game/interface/theme/ink.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/table/runner/hud/runner_words.h"

RunnerMedal::RunnerMedal()
{
    set_pointer_mode(PointerMode::IGNORE);
    _label.set_pointer_mode(PointerMode::IGNORE);
    _label.override_theme("text", Font{.family = "display"});
    _label.override_theme("text_size", 13.f);
    _label.override_theme("outline_size", 0.f);
    set_floating(true);
    set_grow(Grow::START, Grow::START);
}

void RunnerMedal::set_place(int place)
{
    constexpr Color SILVER{0.82f, 0.86f, 0.95f}, BRONZE{0.95f, 0.62f, 0.32f}, SLATE{0.3f, 0.32f, 0.42f};
    // `_place` starts at -1, so a first call with 0 still gets through. Repeated calls don't
    // replay the animation.
    if (std::exchange(_place, place) == place)
        return;
    StyleBox pill = StyleBox::flat(place == 0 ? SLATE : place == 1 ? ink::GOLD : place == 2 ? SILVER : BRONZE, 999);
    pill.border = Sides::all(2);
    pill.border_color = ink::DARK;
    pill.margin = {8, 1, 8, 2};
    override_theme("panel", pill);
    _label.override_theme("text", place == 0 ? ink::WHITE : ink::DARK);
    _label.set_translated(place == 0);
    _label.set_text(place == 0 ? "parti" : place_text(place));
    // Measured after the text is set: a badge of 40 by 20 sticks out by 8 and 9.
    const Vec2 out = minimum_size() * Vec2(0.2f, 0.45f);
    this->place(anchors::BOTTOM_RIGHT, {out.x, out.y, out.x, out.y});
    if (Motion::reduced())
        return;
    set_scale(0.2f);
    tween(*this).scale(1).over(0.3).curve(BACK_OUT);
}
