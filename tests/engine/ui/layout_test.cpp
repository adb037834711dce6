/*
 * Checks the sizes and positions that containers and texts get, with numbers worked out from an
 * interface of 800 by 600. A test builds a small tree, calls frame() to run the layout and
 * compares places, then changes something and calls frame() again. Some values are read before the
 * frame on purpose, as they have to be known at once. Handlers that resize or rebuild controls
 * along the way are covered too.
 */
#include "engine/base/translation.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/rich_text.h"
#include "engine/ui/widgets/scroll_view.h"
#include "engine/ui/widgets/text_field.h"
#include "tests/engine/ui/screen.h"

static const char* const STORY = "Quatre pions quittent la maison, font le tour du plateau et rentrent au sanctuaire.";

TEST_F(Screen, HeightFollowsWidthUpToTheRoot)
{
    auto& panel = tree.root().add<PanelBox>();
    auto& column = panel.add<Column>(10);
    auto& story = column.add<Label>(STORY);
    story.set_wrap(true);
    auto& below = column.add<Label>("Suite");
    // A height of 0 leaves the matter to the minimum size, so the panel becomes as high as its
    // wrapped text needs.
    panel.set_size({500, 0});
    frame();
    const float wide = panel.size().y;
    EXPECT_EQ(below.position().y, story.size().y + 10);

    panel.set_size({220, 0});
    frame();
    EXPECT_GT(story.layout().line_count(), 3);
    EXPECT_GT(panel.size().y, wide + 2 * story.layout().line_height());
    EXPECT_EQ(below.position().y, story.size().y + 10);

    story.hide();
    EXPECT_LT(panel.minimum_size().y, wide) << "hiding a child takes effect immediately";
    story.show();
    story.queue_free();
    frame();
    EXPECT_EQ(below.position().y, 0);
}

TEST_F(Screen, RichTextWrapsLikeALabel)
{
    auto& rich = tree.root().add<RichText>();
    auto& label = tree.root().add<Label>();
    label.set_wrap(true);
    const std::string japanese = "こんにちは世界こんにちは世界こんにちは世界こんにちは世界こんにちは世界";
    for (const std::string& text : {std::string(STORY), japanese, "https://" + std::string(300, 'a')}) {
        label.set_text(text);
        rich.clear();
        for (std::size_t at = 0; at < text.size(); at += 9) // three Japanese characters
            rich.append({text.substr(at, 9), Color{1, 0, 0, 1}});
        EXPECT_EQ(rich.text(), text);
        EXPECT_EQ(rich.natural_width(), label.natural_width());
        // A width of 0 means no wrapping here, so height_for(0) is the height of the text on one
        // line.
        EXPECT_GT(rich.height_for(200), rich.height_for(0) * 2);
        EXPECT_EQ(rich.height_for(200), label.height_for(200)) << text;
    }
}

TEST_F(Screen, RichTextTranslatesEachRun)
{
    auto& rich = tree.root().add<RichText>();
    rich.set_text("Rouge");
    rich.append({.text = "capture", .is_bold = true});
    rich.append("Bleu");
    frame();
    const float french = rich.size().x;
    // Each run is looked up by itself, not as part of the joined text. The other two have no entry
    // and stay as they are.
    set_locale("en", "msgid \"capture\"\nmsgstr \"has captured\"\n");
    frame();
    EXPECT_EQ(rich.shown_text(), "Rougehas capturedBleu");
    EXPECT_GT(rich.size().x, french);
    // The locale is not part of the fixture, so it is set back for the tests that follow.
    set_locale("fr");
}

TEST_F(Screen, TextsCanBeMeasuredBeforeTheirLayout)
{
    Label label(STORY);
    label.set_wrap(true);
    EXPECT_EQ(label.layout().line_count(), 1);
    TextArea area;
    area.set_text(STORY);
    EXPECT_EQ(area.line_count(), 1);
}

TEST_F(Screen, NeighboursShareTheFreeSpace)
{
    auto& row = tree.root().add<Row>(10);
    row.set_size({400, 50});
    auto& fixed = row.add<Control>();
    fixed.set_minimum_size({60, 20});
    auto& one = row.add<Control>();
    one.set_horizontal(Align::FILL, 1);
    auto& two = row.add<Control>();
    two.set_horizontal(Align::FILL, 2);
    frame();
    EXPECT_EQ(fixed.rect(), (Rect{{0, 0}, {60, 50}}));
    // The free space is 400 - 60 - 2 * 10 = 320. Shared 1 to 2, it gives this control 106.7,
    // starting at 60 + 10 = 70.
    EXPECT_EQ(one.rect(), (Rect{{70, 0}, {(400 - 80) / 3.0f, 50}}));
    one.set_minimum_size({200, 0});
    frame();
    EXPECT_EQ(one.size().x, 200) << "a child gets more than its share if it needs more";
    // The 200 leave 120 of the 320 for this control, which starts at 60 + 10 + 200 + 10 = 280.
    EXPECT_EQ(two.rect(), (Rect{{280, 0}, {120, 50}}));

    row.set_direction(Box::COLUMN);
    row.set_size({400, 300});
    frame();
    EXPECT_EQ(fixed.rect(), (Rect{{0, 0}, {400, 20}}));
    EXPECT_EQ(one.position().y, 30);
}

namespace {

/// A control whose minimum height follows its width, like a board.
struct Square : Control {
    // Runs during the layout and asks for another pass, hence the two resizes in the test: one for
    // the width, one for the height. It settles because the new height leaves the width, and so
    // the minimum, unchanged.
    void resize() override { set_minimum_size({0, size().x}); }
};

}

TEST_F(Screen, SettlesWithinTheFrameWhenHandlersChangeSizes)
{
    auto& column = tree.root().add<Column>(0);
    column.place(anchors::TOP_WIDE);
    auto& square = column.add<Square>();
    auto& below = column.add<Control>();
    int resizes = 0, minimum_changes = 0;
    square.resized.connect([&] { resizes++; });
    column.minimum_size_changed.connect([&] { minimum_changes++; });
    frame();
    EXPECT_EQ(square.size(), Vec2(800));
    EXPECT_EQ(below.position().y, 800);
    EXPECT_EQ(resizes, 2);
    EXPECT_GE(minimum_changes, 1);
    interface.set_size({300, 600});
    frame();
    EXPECT_EQ(below.position().y, 300);
    frame();
    EXPECT_EQ(tree.idle_time(), 3600) << "a still screen needs no frames";
}

namespace {

/// Its button frees and rebuilds the page that contains the button.
struct Page : Column {
    int built = 0;
    void ready() override { build(); }
    void build()
    {
        // The button whose handler is running is among these children, and the handler still uses
        // it after build(), so they must not be deleted on the spot.
        free_children();
        built++;
        for (int i = 0; i < 3; i++) {
            auto& button = add<Button>("Page " + std::to_string(built));
            button.pressed.connect(this, [this, &button] {
                build();
                button.set_text("je vis encore");
                button.set_disabled(true);
            });
        }
    }
};

}

TEST_F(Screen, APageCanBeRebuiltByItsOwnButton)
{
    auto& page = tree.root().add<Page>();
    frame();
    const Vec2 at = static_cast<Control&>(page.child(1)).position() + 20.0f;
    for (int i = 0; i < 3; i++)
        EXPECT_TRUE(tap(at));
    EXPECT_EQ(page.built, 4);
    EXPECT_EQ(page.child_count(), 3);
    frame();
    EXPECT_EQ(static_cast<Button&>(page.child(1)).text(), "Page 4");
    EXPECT_EQ(static_cast<Control&>(page.child(1)).position() + 20.0f, at);
}

TEST_F(Screen, AnchoredControlsKeepTheirDistancesAndGrowAway)
{
    auto& corner = tree.root().add<Control>();
    // The distances count from the bottom right corner: x runs from 800 - 110 to 800 - 10 and y
    // from 600 - 60 to 600 - 10.
    corner.place(anchors::BOTTOM_RIGHT, {-110, -60, -10, -10});
    EXPECT_EQ(corner.rect(), (Rect{{690, 540}, {100, 50}})) << "the place is known before any layout";
    // Growing at the start keeps the right edge at 790, so a width of 200 moves the left edge to
    // 590. The minimum height of 20 has no effect, as the control is already 50 high.
    corner.set_grow(Grow::START, Grow::START);
    corner.set_minimum_size({200, 20});
    frame();
    EXPECT_EQ(corner.rect(), (Rect{{590, 540}, {200, 50}}));
    // A new position keeps the anchor, so the control still follows the right edge when the
    // interface gets 100 wider.
    corner.set_position({0, 0});
    interface.set_size({900, 600});
    frame();
    EXPECT_EQ(corner.position(), Vec2(100, 0));
}

TEST_F(Screen, FlowAndGridWrapTheirChildren)
{
    auto& flow = tree.root().add<Flow>(Vec2(10, 5));
    auto& grid = tree.root().add<Grid>(2, Vec2(10, 5));
    for (int i = 0; i < 4; i++) {
        flow.add<Control>().set_minimum_size({90, 20});
        grid.add<Control>().set_minimum_size({float(50 + 10 * i), 20});
    }
    // Three children need 3 * 90 + 2 * 10 = 290 and just fit, so the fourth starts a second line
    // at 20 + 5 = 25.
    flow.set_size({290, 0});
    frame();
    EXPECT_EQ(flow.size().y, 45);
    EXPECT_EQ(static_cast<Control&>(flow.child(3)).position(), Vec2(0, 25));
    // A column is as wide as its widest child: 70 out of 50 and 70, and 80 out of 60 and 80.
    EXPECT_EQ(grid.size(), Vec2(70 + 10 + 80, 45));
    EXPECT_EQ(static_cast<Control&>(grid.child(3)).position(), Vec2(80, 25));
}
