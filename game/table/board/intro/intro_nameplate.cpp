/*
 * Builds a plate at the bottom of the interface that starts hidden and transparent, and fades in
 * and out on request. Both fades share one tween, so the latest request wins.
 */
#include "game/table/board/intro/intro_nameplate.h"
#include "engine/ui/control_tween.h"
#include "game/ludo/rules/player_palette.h"

static constexpr float BOTTOM_DP = 96;

IntroNameplate::IntroNameplate()
{
    place(anchors::BOTTOM, {0, -BOTTOM_DP, 0, -BOTTOM_DP});
    set_grow(Grow::BOTH, Grow::START);
    set_pointer_mode(PointerMode::IGNORE);
    hide();
    set_opacity(0);
    auto box = StyleBox::flat({0.06f, 0.07f, 0.1f, 0.9f}, 10);
    box.margin = Sides::all(14);
    override_theme("panel", box);

    _tag_renderer.name_label().override_theme("text_size", 30.f);
    _tag_renderer.set_vertical(Align::CENTER);
    _you.override_theme("text_size", 20.f);
    _you.override_theme("text", Color().with_alpha(0.7f));
}

void IntroNameplate::show_for(const PlayerTagData& player, bool is_you, double fade)
{
    _tag_renderer.set_tag(player);
    _tag_renderer.name_label().override_theme("text", PlayerPalette::shared().light(player.seat));
    _you.set_visible(is_you);
    show();
    // A fade-out that is still running would hide the plate at its end, so it is stopped first.
    _fading.kill();
    _fading = tween(this).opacity(1).over(fade);
}

void IntroNameplate::fade_out(double fade)
{
    _fading.kill();
    // Hiding waits for the end of the fade, as an earlier `hide` would cut it off.
    _fading = tween(this).opacity(0).over(fade).call([this] { hide(); });
}
