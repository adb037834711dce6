#include "game/table/rulebook/views/bring_into_sight.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/interface/widgets/motion/motion.h"

void bring_into_sight(Control& control)
{
    constexpr float MARGIN = 8;
    auto* page = control.above<ScrollView>();
    if (!page)
        return;
    const float from = page->offset().y;
    const float top = page->place_in_content(control).y - MARGIN;
    // The text may have just changed, so the present height can be wrong.
    const float bottom = top + control.height_for(control.size().x) + 2 * MARGIN;
    // If the control is higher than the page, show its top.
    const float to = std::min(top, std::max(from, bottom - page->page().y));
    if (to != from)
        tween(page)
            .value(from, to, [page](double offset) { page->set_offset({0, offset}); })
            .over(Motion::dur(0.25))
            .curve(CUBIC_OUT);
}
