/*
 * Builds a full-screen placeholder: a background behind a centred column with a dice glyph, the
 * caller's title and a button that leads back.
 */
#include "game/home/menus/home/coming_soon_screen.h"
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/button_juice.h"

ComingSoonScreen::ComingSoonScreen(std::string title_text)
{
    place(anchors::FULL);
    add_part<Panel>(*this, "Background", "Surface0").place(anchors::FULL);
    auto& middle = add<Center>();
    middle.place(anchors::FULL);
    auto& column = middle.add<Column>(20);
    column.add<GlyphBox>("emoji_dice", 72).set_horizontal(Align::CENTER);
    add_part<Label>(column, "TitleLabel", std::move(title_text), "TitleM").set_text_align(HorizontalAlign::CENTER);
    auto& back = add_part<Button>(column, "BackButton", "Retour", "CtaSecondary");
    back.set_horizontal(Align::CENTER);
    // The screen doesn't remove itself. The press is handed to the NavStack service, which is
    // looked up at that moment and not while the screen is being built.
    back.pressed.connect(this, [] { service<NavStack>().back_requested(); });
    ButtonJuice::attach(*this);
}
