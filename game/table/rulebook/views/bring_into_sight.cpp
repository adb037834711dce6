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
    // Its text may have changed a moment ago.
    const float bottom = top + control.height_for(control.size().x) + 2 * MARGIN;
    // What is higher than the page shows its beginning.
    const float to = std::min(top, std::max(from, bottom - page->page().y));
    if (to != from)
        tween(page)
            .value(from, to, [page](double offset) { page->set_offset({0, offset}); })
            .over(Motion::dur(0.25))
            .curve(CUBIC_OUT);
}
