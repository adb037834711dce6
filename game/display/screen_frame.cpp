/*
 * Sets the margins around a screen's content and, if there is a bar, keeps them in step with its
 * height and covers the content as it scrolls beneath.
 */
#include "game/display/screen_frame.h"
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
    // Drops the handlers of an earlier call first, so that repeated layouts don't pile them up.
    bar->height_changed.disconnect(content);
    bar->height_changed.connect(content, fit);
    auto* view = content->above<ScrollView>();
    // The cover grows with the first 16 units of scrolling: an offset of 8 gives 0.5.
    const auto cover = [=] { bar->cover_content(view ? std::clamp(view->offset().y / GAP_UNDER_BAR, 0.f, 1.f) : 0); };
    cover();
    if (!view)
        return;
    view->scrolled.disconnect(content);
    view->scrolled.connect(content, cover);
}
