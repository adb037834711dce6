#include "game/app/scenes.h"
#include "engine/scene/scenes.h"
#include "game/board/scenes.h"
#include "game/widgets/nav/loading_screen.h"
#include "game/widgets/nav/nav_stack.h"
#include "game/widgets/preview/theme_preview.h"
#include "tools/gallery/gallery.h"

void add_scenes()
{
    scenes::add<LoadingScreen>(std::string(NavStack::LOADING_SCENE));
    scenes::add<ThemePreview>(std::string(ThemePreview::SCENE));
    add_board_scenes();
    add_gallery();
    add_drawing_gallery();
    add_dialog_gallery();
    add_icon_gallery();
    add_effect_gallery();
    add_match_gallery();
    add_hand_gallery();
    add_moment_gallery();
    add_sample_screen();
    add_setup_sample();
}
