/*
 * Sets a screen's margins and repeats this whenever the bar's height changes. The scroll position
 * fades in the bar's background.
 */
#include "game/interface/display/screen_frame.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/scroll_view.h"

void ScreenFrame::apply(Margin* content, Bar* bar, float bottom)
{
    if (!content)
        return;
    const auto fit = [=] {
        content->set_margins(
            {SCREEN_MARGIN, bar ? bar->height() + GAP_UNDER_BAR : SCREEN_MARGIN, SCREEN_MARGIN, bottom});
    };
    fit();
    if (!bar)
        return;
    // Screens may call `apply` again; disconnecting first keeps one handler per content.
    bar->height_changed.disconnect(content);
    bar->height_changed.connect(content, fit);
    if (auto* view = content->above<ScrollView>())
        cover(*view, *bar);
    else
        bar->cover_content(0);
}

void ScreenFrame::cover(ScrollView& view, Bar& bar)
{
    // Scrolled by 8 of 16 units, the bar is half covered.
    const auto show = [&] { bar.cover_content(std::clamp(view.offset().y / GAP_UNDER_BAR, 0.f, 1.f)); };
    show();
    view.scrolled.disconnect(&view);
    view.scrolled.connect(&view, show);
}
