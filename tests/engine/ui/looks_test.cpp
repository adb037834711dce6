#include "engine/gpu/device.h"
#include "engine/gpu/texture.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/world_picture.h"
#include "engine/world/environment.h"
#include "tests/engine/ui/screen.h"

namespace {

struct Seen : Screen {
    void SetUp() override
    {
        if (!gpu::start_off_screen())
            GTEST_SKIP() << "no OpenGL here, not even by software";
    }
    ColorFill& fill(Node& parent, Color color, const Rect& place)
    {
        auto& made = parent.add<ColorFill>(color);
        made.set_position(place.position);
        made.set_size(place.size);
        return made;
    }
    std::string colors(std::initializer_list<Vec2> places)
    {
        frame();
        const Image picture = interface.take_picture();
        std::string found;
        for (const Vec2 place : places) {
            const std::uint8_t* pixel = picture.at(int(place.x), int(place.y));
            const auto* strongest = std::max_element(pixel, pixel + 3);
            found += *strongest > 100 ? "rgb"[strongest - pixel] : '.';
        }
        return found;
    }
};

}

TEST_F(Seen, OrderClipsAndLooksHoldForChildren)
{
    constexpr Color RED{1, 0, 0, 1}, GREEN{0, 1, 0, 1}, BLUE{0, 0, 1, 1};
    auto& above = tree.root().add<Layer>(2);
    fill(above, BLUE, {{0, 0}, {20, 20}});
    auto& parent = fill(tree.root(), RED, {{0, 0}, {100, 100}});
    auto& child = fill(parent, GREEN, {{80, 40}, {60, 20}});
    EXPECT_EQ(colors({{10, 10}, {50, 50}, {90, 50}, {120, 50}}), "brgg");
    parent.set_clip(true);
    child.set_draw_order(-1);
    EXPECT_EQ(colors({{90, 50}, {120, 50}}), "rg") << "what lies behind the parent is not clipped by it";
    child.set_draw_order(0);
    EXPECT_EQ(colors({{90, 50}, {120, 50}}), "g.");
    parent.set_visual_offset({200, 0});
    EXPECT_EQ(colors({{50, 50}, {250, 50}, {290, 50}}), ".rg");
    parent.set_rotation(3.14159265f);
    EXPECT_EQ(colors({{210, 50}, {290, 50}}), "gr");
    parent.set_opacity(0);
    EXPECT_EQ(colors({{210, 50}, {290, 50}}), "..");
}

TEST_F(Seen, TheWorldLiesBehindAllAndInPictures)
{
    auto& window = tree.start_service<WorldView>();
    window.add<Camera>();
    window.add<Environment>().set_settings({.has_sky = false, .background = {0, 1, 0, 1}});
    auto& picture = tree.root().add<WorldPicture>();
    picture.set_position({100, 0});
    picture.set_size({50, 50});
    auto& own = picture.make_world();
    own.add<Camera>();
    own.add<Environment>().set_settings({.has_sky = false, .background = {0, 0, 1, 1}});
    fill(tree.root(), {1, 0, 0, 1}, {{0, 0}, {20, 20}});
    EXPECT_EQ(colors({{10, 10}, {50, 10}, {120, 10}, {160, 10}}), "rgbg");

    // A larger window of the same shape: as many units, more pixels.
    interface.set_size(interface.size(), 2);
    interface.take_picture();
    EXPECT_EQ(own.texture()->size(), Vec2(100));
}
