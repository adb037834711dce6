/*
 * Lays out the toolkit gallery at several interface widths and checks that nothing sticks out
 * sideways, then checks that a tree gets its layout once the Interface service is started.
 */
#include "engine/ui/widgets/scroll_view.h"
#include "tests/engine/ui/screen.h"
#include "tools/gallery/workshop/toolkit/open.h"

TEST_F(Screen, TheGalleryFitsEveryWidth)
{
    add_toolkit_gallery();
    tree.change_scene("scenes/test/gallery");
    for (const float width : {1280.0f, 390.0f, 820.0f, 360.0f}) {
        interface.set_size({width, 700});
        frame();
        auto* page = tree.root().all<ScrollView>()[0];
        EXPECT_GT(page->largest_offset().y, 0);
        for (const Control* control : page->all<Control>()) {
            // Controls in a nested scroll view may lie past the edge, so a control counts only if
            // the page is its nearest scroll view and it belongs to this interface.
            const auto* strip = control->above<ScrollView>();
            const Rect rect = control->interface_rect();
            if (strip == page && &control->interface() == &interface)
                EXPECT_TRUE(rect.position.x >= 0 && rect.end().x <= width)
                    << width << ": " << rect.position.x << " to " << rect.end().x << " in " << typeid(*control).name();
        }
    }
}

TEST(Interface, CanStartLateAndStopEarly)
{
    Tree tree;
    auto& button = tree.root().add<Row>().add<Button>("Jouer");
    tree.step(0);
    EXPECT_EQ(button.size(), Vec2(0));
    tree.start_service<Interface>();
    tree.step(0);
    EXPECT_GT(button.size().x, 40);
}
