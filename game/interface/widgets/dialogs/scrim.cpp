/*
 * Fills its area with a color, and on appearing notes the time and clears any focus held outside
 * its parent. Focus inside the parent stays. `has_just_appeared` compares the noted time with the
 * clock: 499 ms is still too early, 500 ms is not.
 */
#include "game/interface/widgets/dialogs/scrim.h"
#include "engine/scene/tree.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/interface.h"
#include "game/interface/theme/tokens.h"

Scrim::Scrim()
{
    set_name("Scrim");
    place(anchors::FULL);
    shown_changed.connect(this, [this] {
        if (is_shown())
            _appeared_at_ms = tree().clock().milliseconds();
        const Control* focused = is_shown() ? interface().focused() : nullptr;
        if (focused && !parent()->is_ancestor_of(*focused))
            interface().focus(nullptr);
    });
}

bool Scrim::has_just_appeared() const
{
    constexpr int SECOND_TAP_MS = 500;
    return tree().clock().milliseconds() - _appeared_at_ms < SECOND_TAP_MS;
}

void Scrim::draw(Canvas& canvas)
{
    canvas.rect({{}, size()}, Tokens::color("scrim"));
}
