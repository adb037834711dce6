/*
 * Wanders at random through the screens and checks that nothing is left behind. Nodes and living
 * tasks are counted at the main menu after a first walk and again after a much longer one, and the
 * counts must be equal. The stack must also be empty and the menu fully opaque at the end.
 */
#include "engine/base/random.h"
#include "game/interface/settings_screen/settings_menu.h"
#include "game/table/pause/load_game_screen.h"
#include "tests/home/menus/desk.h"
#include "tools/gallery/workshop/scenario/scenario_setup.h"

TEST_F(Desk, RandomNavigationLeaksNothing)
{
    scenes::add<LoadGameScreen>(LoadGameScreen::SCENE);
    scenes::add<ScenarioSetup>(ScenarioSetup::SCENE);
    static constexpr std::string_view SCREENS[] = {MainMenu::SCENE, ModeSelectLocal::SCENE, ModeSelectVsComputer::SCENE,
        LoadGameScreen::SCENE, SettingsMenu::SCENE, ScenarioSetup::SCENE, "scenes/ui/social/social_hub_screen",
        "scenes/ui/shop/shop_screen"};
    static constexpr Vec2 WINDOWS[] = {{390, 844}, {844, 390}, {768, 1024}, {1280, 720}, {320, 568}};
    struct Count {
        std::size_t nodes;
        int tasks;
        bool operator==(const Count&) const = default;
    };
    // Counts are comparable only in the same state, so window and scene are fixed first, and 60
    // frames let the old screens go.
    const auto at_home = [this] {
        hold({390, 844});
        nav->reset(std::string(MainMenu::SCENE));
        step(60);
        return Count{tree.root().all<Node>().size(), TaskFrame::living()};
    };
    // The fixed seed repeats the same walk in each run, so a failure can be reproduced.
    Random random(5);
    const auto wander = [&](int steps) {
        for (int i = 0; i < steps; i++) {
            // Values 3 to 5 push a screen, so half of the steps make the stack deeper.
            switch (random.below(6)) {
            case 0:
                nav->back_requested();
                break;
            case 1:
                hold(WINDOWS[random.below(std::size(WINDOWS))]);
                break;
            case 2:
                nav->reset(std::string(SCREENS[random.below(std::size(SCREENS))]));
                break;
            default:
                nav->push(std::string(SCREENS[random.below(std::size(SCREENS))]));
            }
            // Running 0 to 3 frames often lets the next step interrupt a transition.
            step(int(random.below(4)));
            if (auto* popup = nav->topmost_popup())
                popup->dismiss();
        }
    };
    wander(100); // afterwards, all caches are filled
    const Count before = at_home();
    wander(1000);
    const Count after = at_home();
    EXPECT_EQ(after.nodes, before.nodes);
    EXPECT_EQ(after.tasks, before.tasks);
    EXPECT_EQ(nav->depth(), 0);
    EXPECT_EQ(static_cast<Control*>(tree.current_scene())->opacity(), 1);
}
