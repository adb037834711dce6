/*
 * Adds one scene, which shows the home menu with the modal for accepting the terms already open.
 */
#include "engine/scene/scenes.h"
#include "game/menus/home/main_menu.h"
#include "game/menus/terms/terms_acceptance_modal.h"
#include "tools/gallery/menus/open.h"

void open_gallery_menus(Tree&)
{
    scenes::add("scenes/test/terms", [] {
        auto screen = std::make_unique<MainMenu>();
        screen->add<TermsAcceptanceModal>().open();
        return screen;
    });
}
