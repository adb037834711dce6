/*
 * Draws a soft glow around the parent control and, while a looping tween runs, lets the glow
 * breathe and a ring spread from it. Activation, a change of visibility and the reduced-motion
 * setting lead to the same function, which sets the visibility and restarts the loop from phase 0.
 * The tween only stores the phase and asks for a redraw; drawing derives sizes and opacities from
 * it.
 */
#include "game/interface/widgets/effects/claim_halo.h"
#include "engine/scene/tree.h"
#include "engine/ui/draw/canvas.h"
#include "game/interface/settings/settings_manager.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/motion/motion.h"
#include <numbers>

ClaimHalo::ClaimHalo()
{
    set_floating(true);
    place(anchors::FULL);
    set_pointer_mode(PointerMode::IGNORE);
    set_draw_order(-1); // behind what it surrounds
    hide();
    shown_changed.connect(this, &ClaimHalo::_apply);
}

void ClaimHalo::enter()
{
    if (auto* settings = find_service<SettingsManager>())
        settings->reduce_motion_changed.connect(this, &ClaimHalo::_apply);
    _apply();
}

void ClaimHalo::set_active(bool active)
{
    // Setting the same value again changes nothing, so a running pulse isn't thrown back to its
    // start.
    if (std::exchange(_is_active, active) != active)
        _apply();
}

void ClaimHalo::_apply()
{
    set_visible(_is_active);
    // The former loop has to end before a new one starts, or both would write the phase.
    _loop.kill();
    _phase = 0;
    queue_redraw();
    if (is_shown() && Motion::loops())
        _loop = tween(this)
                    .value(0, 1,
                        [this](double phase) {
                            _phase = float(phase);
                            queue_redraw();
                        })
                    .over(PERIOD)
                    .loops(max_pulses)
                    .call([this] { queue_redraw(); });
}

float ClaimHalo::_radius() const
{
    constexpr float FALLBACK_RADIUS = 12;
    const auto* host = dynamic_cast<const Control*>(parent());
    const StyleBox* box = host ? host->find_theme<StyleBox>("normal") : nullptr;
    // Only the first corner counts, limited to half the shorter side: a radius of 30 on a box of
    // 200 x 40 becomes 20.
    return box && box->radii[0] > 0 ? std::min(box->radii[0], std::min(size().x, size().y) / 2) : FALLBACK_RADIUS;
}

void ClaimHalo::draw(Canvas& canvas)
{
    // The smallest and largest values of a pulse, and those of a glow that stands still
    constexpr float GLOW_MIN = 6, GLOW_MAX = 16, GLOW_STATIC = 10;
    constexpr float GLOW_ALPHA_MIN = 0.35f, GLOW_ALPHA_MAX = 0.8f, GLOW_ALPHA_STATIC = 0.6f;
    constexpr float RING_SHARE = 0.6f, RING_TRAVEL = 14, RING_WIDTH = 3, RING_ALPHA = 0.9f;
    const Color accent = Tokens::color("accent_primary");
    // 1 at the phases 0 and 1, 0 at 0.5, so the glow doesn't jump when the loop starts over.
    const float breath = 0.5f + 0.5f * std::cos(float(2 * std::numbers::pi) * _phase);
    StyleBox glow = StyleBox::flat({0, 0, 0, 0}, _radius());
    glow.shadow_size = is_looping() ? std::round(std::lerp(GLOW_MIN, GLOW_MAX, breath)) : GLOW_STATIC;
    glow.shadow_color =
        accent.with_alpha(is_looping() ? std::lerp(GLOW_ALPHA_MIN, GLOW_ALPHA_MAX, breath) : GLOW_ALPHA_STATIC);
    canvas.box(glow, {{}, size()});
    if (!is_looping() || _phase >= RING_SHARE)
        return;
    const float k = _phase / RING_SHARE;
    // Fast at first, then slower: k = 0.5 has already covered 10.5 of the 14 units, at half the
    // initial opacity.
    const float travel = RING_TRAVEL * (1 - (1 - k) * (1 - k));
    canvas.rounded_outline(Rect{{}, size()}.grown(travel), _radius() + std::round(travel), RING_WIDTH,
        accent.with_alpha(RING_ALPHA * (1 - k)));
}
