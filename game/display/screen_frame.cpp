#include "game/display/screen_frame.h"
#include "engine/ui/containers.h"

void ScreenFrame::apply(Margin* content, const Bar* bar, float bottom)
{
    if (content)
        content->set_margins(
            {SCREEN_MARGIN, bar ? bar->height() + GAP_UNDER_BAR : SCREEN_MARGIN, SCREEN_MARGIN, bottom});
}
