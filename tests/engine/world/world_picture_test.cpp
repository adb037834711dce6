/*
 * Gives each layer a colour of its own, green for the window's world, blue for the world inside a
 * picture and red for the interface, and reads pixels to see which layer is in front.
 */
#include "engine/world/environment.h"
#include "engine/world/world_picture.h"
#include "tests/engine/ui/seen.h"

TEST_F(Seen, TheWorldIsDrawnBehindTheInterfaceAndInScreenshots)
{
    auto& window = tree.start_service<WorldView>();
    show_behind_all(window);
    window.add<Camera>();
    window.add<Environment>().set_settings({.has_sky = false, .background = {0, 1, 0, 1}});
    auto& picture = tree.root().add<WorldPicture>();
    picture.set_position({100, 0});
    picture.set_size({50, 50});
    auto& own = picture.make_world();
    own.add<Camera>();
    own.add<Environment>().set_settings({.has_sky = false, .background = {0, 0, 1, 1}});
    fill(tree.root(), {1, 0, 0, 1}, {{0, 0}, {20, 20}});
    // The picture spans 100 to 150, so 120 is inside it and 160 shows the window's world again.
    EXPECT_EQ(colors({{10, 10}, {50, 10}, {120, 10}, {160, 10}}), "rgbg");

    // A larger window with the same shape shows as many units with more pixels.
    interface.set_size(interface.size(), 2);
    EXPECT_EQ(window.size(), interface.size());
    interface.take_picture();
    // 50 units with 2 pixels each.
    EXPECT_EQ(own.texture()->size(), Vec2(100));
}
