#include "tests/engine/ui/seen.h"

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
