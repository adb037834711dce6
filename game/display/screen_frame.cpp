#include "game/display/screen_frame.h"
#include "engine/ui/containers.h"

void ScreenFrame::apply(Margin* content, Bar* bar, float bottom)
{
    if (!content)
        return;
    const auto fit = [=] {
        content->set_margins(
            {SCREEN_MARGIN, bar ? bar->height() + GAP_UNDER_BAR : SCREEN_MARGIN, SCREEN_MARGIN, bottom});
    };
    fit();
    if (bar) {
        bar->height_changed.disconnect(content);
        bar->height_changed.connect(content, fit);
    }
}
