#include "game/widgets/dialogs/scrim.h"
#include "engine/ui/draw/canvas.h"

Scrim::Scrim()
{
    set_name("Scrim");
    place(anchors::FULL);
}

void Scrim::draw(Canvas& canvas)
{
    const Color* scrim = find_theme<Color>("scrim", "Tokens");
    canvas.rect({{}, size()}, scrim ? *scrim : Color{0, 0, 0, 0.6f});
}
