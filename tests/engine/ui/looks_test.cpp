/*
 * Checks the drawn pixels of nested controls. The first test sets one property after another and
 * reads colours at chosen points, with each step building on the state left by the previous one.
 * The second makes random changes to a growing tree and compares the picture with the one after a
 * full redraw. Both also ask which control lies under a point, as touches must follow what is
 * drawn.
 */
#include "engine/base/random.h"
#include "tests/engine/ui/seen.h"

TEST_F(Seen, OrderClippingAndVisualPropertiesApplyToChildren)
{
    constexpr Color RED{1, 0, 0, 1}, GREEN{0, 1, 0, 1}, BLUE{0, 0, 1, 1};
    auto& above = tree.root().add<Layer>(2);
    fill(above, BLUE, {{0, 0}, {20, 20}});
    auto& parent = fill(tree.root(), RED, {{0, 0}, {100, 100}});
    auto& child = fill(parent, GREEN, {{80, 40}, {60, 20}});
    // The child covers x from 80 to 140 and y from 40 to 60, so it sticks out of its parent by 40.
    // The layer's blue lies over the parent's red at (10, 10).
    EXPECT_EQ(colors({{10, 10}, {50, 50}, {90, 50}, {120, 50}}), "brgg");
    parent.set_clip(true);
    child.set_draw_order(-1);
    EXPECT_EQ(colors({{90, 50}, {120, 50}}), "rg") << "a child behind its parent is not clipped";
    child.set_draw_order(0);
    EXPECT_EQ(colors({{90, 50}, {120, 50}}), "g.");
    // The third side moves the clipping edge from x = 100 to 130, so the child is seen at 120 but
    // not at 135.
    parent.set_clip(true, {0, 0, 30, 0});
    EXPECT_EQ(colors({{120, 50}, {135, 50}}), "g.");
    parent.set_clip(true);
    parent.set_visual_offset({200, 0});
    EXPECT_EQ(colors({{50, 50}, {250, 50}, {290, 50}}), ".rg");
    parent.set_rotation(3.14159265f);
    // Half a turn around the parent's centre brings the child's visible part from the right end to
    // the left one, x from 200 to 220.
    EXPECT_EQ(colors({{210, 50}, {290, 50}}), "gr");
    parent.set_opacity(0);
    EXPECT_EQ(colors({{210, 50}, {290, 50}}), "..");

    // The child is moved into the picture, although its parent is far outside.
    parent.set_opacity(1);
    parent.set_rotation(0);
    parent.set_visual_offset({-900, 0});
    child.set_visual_offset({900, 0});
    EXPECT_EQ(colors({{90, 50}}), ".") << "the parent clips it";
    child.set_draw_order(-1);
    EXPECT_EQ(colors({{90, 50}}), "g");
    child.set_draw_order(0);
    parent.set_clip(false);
    EXPECT_EQ(colors({{90, 50}}), "g");
    // The control is found where it is drawn, not where its layout puts it.
    EXPECT_EQ(interface.control_at({90, 50}), &child);
}

TEST_F(Seen, IncrementalDrawingEqualsAFullRedraw)
{
    Random random(3);
    auto& root = tree.root().add<Control>();
    root.place(anchors::FULL);
    interface.set_size({200, 150});
    for (int i = 0; i < 400; i++) {
        auto all = root.all<Control>();
        all.push_back(&root);
        // Any control can be picked, so changes hit parents and their descendants alike. The root
        // is added by hand and is neither hidden nor freed below, which would end the drawing.
        Control& control = *all[random.below(std::uint32_t(all.size()))];
        const Vec2 some(random.between(-90, 90), random.between(-90, 90));
        switch (random.below(9)) {
        case 0:
            control.set_visual_offset(some);
            break;
        case 1:
            control.set_rotation(some.x);
            break;
        case 2:
            control.set_clip(random.below(2), Sides::all(float(random.below(20))));
            break;
        case 3:
            control.set_visible(&control == &root || random.below(3));
            break;
        case 4:
            control.set_draw_order(random.between(-1, 1));
            break;
        case 5:
            if (&control != &root)
                control.queue_free();
            break;
        default:
            fill(control, {float(random.below(2)), float(random.below(2)), 1, 1}, {some, {20, 30}});
        }
        // Comparing only every fourth step lets several changes pile up between two frames.
        if (i % 4)
            continue;
        frame();
        const Vec2 point(random.between(0, 200), random.between(0, 150));
        const Image picture = interface.take_picture();
        const Control* touched = interface.control_at(point);
        // Setting the theme makes the interface draw everything again, without changing the look.
        // The first picture and the touched control must be taken before.
        interface.set_theme(nullptr);
        ASSERT_EQ(picture.pixels, interface.take_picture().pixels) << "step " << i;
        ASSERT_EQ(touched, interface.control_at(point)) << "step " << i;
    }
}
