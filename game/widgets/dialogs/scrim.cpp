/*
 * Fills its whole area with the scrim colour and, when shown, takes the keyboard's focus from
 * controls outside its parent.
 */
#include "game/widgets/dialogs/scrim.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/interface.h"
#include "game/theme/tokens.h"

Scrim::Scrim()
{
    set_name("Scrim");
    place(anchors::FULL);
    shown_changed.connect(this, [this] {
        const Control* focused = is_shown() ? interface().focused() : nullptr;
        // Focus inside the parent, such as in the dialog's own field, stays.
        if (focused && !parent()->is_ancestor_of(*focused))
            interface().focus(nullptr);
    });
}

void Scrim::draw(Canvas& canvas)
{
    canvas.rect({{}, size()}, Tokens::color("scrim"));
}
