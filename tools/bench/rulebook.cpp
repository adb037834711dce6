/*
 * Measures how long the rule book takes to open and how fast one of its pages scrolls. Both
 * measurements build a BenchBook, which starts the settings and the help in an off-screen tree,
 * and both return NAN where nothing can be drawn.
 */
#include "engine/ui/widgets/scroll_view.h"
#include "game/interface/settings/settings_manager.h"
#include "game/interface/theme/game_theme.h"
#include "game/table/rulebook/rulebook_overlay.h"
#include "game/table/rulebook/rulebook_page.h"
#include "tools/bench/bench.h"
#include "tools/bench/off_screen.h"
#include <cmath>

namespace {

struct BenchBook : OffScreen {
    SettingsManager& settings = tree.start_service<SettingsManager>();
    RulebookHelp& help = tree.start_service<RulebookHelp>();

    BenchBook() { interface.set_theme(game_theme()); }
};

}

MEASURE(rulebook_open_ms, "the rule book, from a press on help to its first picture, drawn by software")
{
    BenchBook bench;
    if (!bench.can_draw)
        return NAN;
    bench.settings.reduce_motion_enabled = true; // shows everything at once instead of fading in
    return nanoseconds_of([&] {
        bench.help.open("sortie_porte");
        bench.frame();
        // Closes the book within the timed run, so that the next run opens it again.
        bench.help.current()->parent()->queue_free();
        bench.tree.step(0);
    }) / 1e6;
}

MEASURE(rulebook_fps, "frames a second while the rule book's page of situations scrolls, drawn by software")
{
    BenchBook bench;
    if (!bench.can_draw)
        return NAN;
    bench.help.open("et_si");
    // Lets a second of frames pass first, so that opening the book is not counted as scrolling.
    for (int i = 0; i < 60; i++)
        bench.frame();
    auto& page = *bench.help.current()->page().above<ScrollView>();
    float step = 12;
    return 1e9 / nanoseconds_of([&] {
        // Turns round before a step would leave the page. With a largest offset of 100 and the
        // page at 96, 108 is too far, so the page goes to 84.
        if (page.offset().y + step < 0 || page.offset().y + step > page.largest_offset().y)
            step = -step;
        page.set_offset(page.offset() + Vec2(0, step));
        bench.frame();
    });
}
