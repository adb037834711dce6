/*
 * Fills the lines of the result and fits the title and its ribbon into a width. fill() comes
 * before fit(), because fit() measures the text set there and reads has_banner, which fill()
 * stores. The cascade moves the two small lines, while the title has a tween of its own; both wait
 * to be started.
 */
#include "game/table/victory/victory_header.h"
#include "game/ludo/rules/player_palette.h"

VictoryHeader::VictoryHeader() : Column(4)
{
    for (Label* line : {&_mode_duration, &title, &_subtitle})
        line->set_text_align(HorizontalAlign::CENTER);
    _subtitle.set_wrap(true);
    for (Control* effect : std::initializer_list<Control*>{&rays, &wave})
        effect->place(anchors::CENTER);
    banner.place(anchors::FULL);
    title.place(anchors::FULL);
    title.override_theme("outline_size", 6.f);
    title_tween.trigger = AutoTween::MANUAL;
    cascade.trigger = ContainerCascade::MANUAL;
    cascade.celebration = true;
    cascade.effect = MotionPresets::FADE;
    cascade.items = {"ModeDuration", "Subtitle"};
}

void VictoryHeader::fill(const VictoryResult& result, int seconds)
{
    _mode_duration.set_text(result.mode_line(seconds));
    title.set_text(result.title());
    set_optional_text(_subtitle, result.subtitle());

    const auto& palette = PlayerPalette::shared();
    if (result.is_win()) {
        title.override_theme("outline", palette.dark(result.winner()));
        banner.set_colors(palette.main(result.winner()), palette.dark(result.winner()));
    } else {
        title.override_theme("outline", Color::hex("#070C2A"));
        banner.set_colors({0.42f, 0.47f, 0.55f}, {0.16f, 0.19f, 0.24f});
    }
    has_banner = result.has_banner();
}

void VictoryHeader::fit(float width)
{
    constexpr float BANNER_TITLE_INSET = 18; // between the title and each end of the ribbon
    constexpr float TAILS = 44; // width of the tails beyond them
    constexpr float AIR = 16; // above and below the letters
    // Drops the size left by an earlier call, so that the title is measured at the theme's size
    // and can grow again.
    title.clear_override<float>("text_size");
    // With a ribbon, a width of 300 leaves 300 - 36 - 44 = 220. A title 275 wide is then set at
    // 0.8 of its size, rounded down.
    const float room = width - (has_banner ? 2 * BANNER_TITLE_INSET + TAILS : 0), natural = title.natural_width();
    if (room > 0 && natural > room)
        title.override_theme("text_size", std::floor(title.theme_number("text_size") * room / natural));
    _title_stage.set_minimum_size({0, title.minimum_size().y + AIR});
    // The inner max keeps the upper bound from falling below 160, as std::clamp requires.
    banner.set_band_width(
        std::clamp(title.natural_width() + 2 * BANNER_TITLE_INSET + 12, 160.f, std::max(width - TAILS, 160.f)));
}
