/*
 * Adds two scenes built on the home menu: one with made-up live news, and one with the terms
 * already open. LivelyHome is both the menu and the HomeOnline service: it offers itself when it
 * enters the tree, and follow_live() answers at once through live_changed with a fixed report.
 */
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/menus/home/main_menu.h"
#include "game/menus/terms/terms_acceptance_modal.h"
#include "tools/gallery/menus/open.h"

namespace {

/// Others who play, all made up.
class LivelyHome : public MainMenu, public HomeOnline {
public:
    void begin() override { }
    bool guard(std::string_view) override { return true; }
    std::string online_text(int count) const override { return fmt::format("{} en ligne", count); }
    void follow_live(Node&) override { live_changed.emit({.online = 1248, .wins = {"Naïm a gagné · il y a 2 min"}}); }

private:
    void enter() override { tree().provide_service<HomeOnline>(*this); }
};

}

void open_gallery_menus(Tree&)
{
    scenes::add<LivelyHome>("scenes/test/home_live");
    scenes::add("scenes/test/terms", [] {
        auto screen = std::make_unique<MainMenu>();
        screen->add<TermsAcceptanceModal>().open();
        return screen;
    });
}
