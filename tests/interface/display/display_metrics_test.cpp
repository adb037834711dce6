/*
 * Checks how window size, density and safe area become a scale, size classes and insets, and how
 * widgets follow them. The first tests call the calculations directly, without a tree or with a
 * plugin that the test plays itself. The others use a screen with a bar, content and an exempt
 * column; turn() gives the device new measures and runs a frame, after which the offsets are
 * compared. The offsets must always derive from the ones placed at first, not from the previous
 * result.
 */
#include "engine/platform/native_plugins.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/text_field.h"
#include "game/interface/display/responsive.h"
#include "game/interface/display/screen_frame.h"
#include "tests/interface/widgets/stage.h"

using Metrics = DisplayMetrics;

TEST(Display, TheScaleDependsOnDensityAndWindow)
{
    const Vec2 phone{1080, 2400};
    // 420 dpi are 420 / 160 = 2.625 pixels per unit, hence 1080 / 2.625 ≈ 411 and 2400 / 2.625 ≈
    // 914 units below. The factor is larger than 2.625 because it applies on top of the stretch
    // from the base size, here about 0.84.
    EXPECT_NEAR(Metrics::compute_scale_factor(phone, 420, Metrics::BASE_SIZE), 3.111, 0.001);
    const Vec2 units = Metrics::compute_viewport_size(phone, 420, Metrics::BASE_SIZE);
    EXPECT_NEAR(units.x, 411, 0.5);
    EXPECT_NEAR(units.y, 914, 0.5);
    // Density is capped: 1000 dpi scale no further than 640.
    EXPECT_EQ(Metrics::compute_scale_factor(phone, 1000, Metrics::BASE_SIZE),
        Metrics::compute_scale_factor(phone, 640, Metrics::BASE_SIZE));
    // A window without width gives a neutral 1; a scale of 0 would be useless as a divisor.
    EXPECT_EQ(Metrics::stretch_scale({0, 100}, Metrics::BASE_SIZE), 1);

    EXPECT_EQ(Metrics::classify_width(599.9f), Metrics::COMPACT);
    // The limit itself belongs to the upper class.
    EXPECT_EQ(Metrics::classify_width(600), Metrics::MEDIUM);
    EXPECT_EQ(Metrics::classify_height(900), Metrics::EXPANDED);
    // The rectangle is a position and a size. It ends at 0 + 90 = 90 and 10 + 170 = 180, which
    // leaves 10 on the right and 20 at the bottom.
    EXPECT_EQ(Metrics::safe_area_insets_px({100, 200}, {{0, 10}, {90, 170}}), (Sides{0, 10, 10, 20}));
    // An empty rectangle means that nothing is known, not that the whole window is unsafe.
    EXPECT_EQ(Metrics::safe_area_insets_px({100, 200}, {}), Sides());
}

TEST(Display, WithoutTheServiceWidgetsAssumeASmallPhone)
{
    EXPECT_EQ(Responsive::width_class(), Metrics::COMPACT);
    EXPECT_FALSE(Responsive::is_landscape());
    int calls = 0;
    Object owner;
    Responsive::bind(&owner, [&] { calls++; });
    // bind() calls back once right away, so a widget needs no separate first layout.
    EXPECT_EQ(calls, 1);
}

namespace {

// Plays both the plugin registry and the one plugin in it, so find() can return the object itself.
struct Edges : NativePlugins, NativePlugin {
    NativePlugin* find(std::string_view name) override { return name == "ScreenEdges" ? this : nullptr; }
    // Names are appended, so a second call would turn "watch" into "watchwatch" and fail the test.
    void call(std::string method, std::vector<Json>) override { methods += method; }
    std::string methods;
};

}

TEST(Display, SafeAreasComeFromThePlugin)
{
    Tree tree;
    Edges edges;
    // Must be provided before the metrics start, since they look for the plugin while starting.
    tree.provide_service<NativePlugins>(edges);
    const auto& metrics = tree.start_service<Metrics>();
    EXPECT_EQ(edges.methods, "watch");
    EXPECT_EQ(metrics.safe_insets, Sides());
    // Left, top, right, bottom; whole and fractional numbers are both accepted.
    edges.answered.emit("edges", {0, 96, 0.0, 48});
    EXPECT_EQ(metrics.safe_insets, (Sides{0, 96, 0, 48}));
    edges.answered.emit("edges", {"96"});
    EXPECT_EQ(metrics.safe_insets, (Sides{0, 96, 0, 48})) << "invalid replies change nothing";
}

namespace {

// A scene with one control for each way of treating the safe area: a bar that grows, a row moved
// inside it, content that is inset, and an edge left alone.
struct Screen : Stage {
    Screen()
    {
        open("a");
        root = static_cast<Control*>(tree.current_scene());
        bar = &root->add<Panel>();
        bar->place(anchors::TOP_WIDE, {0, 0, 0, 56});
        bar_row = &bar->add<Margin>(Sides::both(16, 4));
        bar_row->place(anchors::FULL);
        content = &root->add<Column>();
        content->place(anchors::FULL, {10, 20, -10, 0});
        edge = &root->add<Column>();
        edge->place(anchors::FULL);
        // Members of this group keep their offsets, so they may reach under a notch.
        edge->join_group(Metrics::IGNORE_GROUP);
    }
    void turn(Vec2 size, Rect safe)
    {
        device.script().is_phone = true;
        // At 160 dpi one pixel is one unit, so the numbers in the tests can be compared without
        // conversion.
        device.script().dots_per_inch = 160;
        device.script().window_size = device.script().screen_size = size;
        device.script().safe_area = safe;
        device.announce();
        step();
    }
    Control *root, *bar, *content, *edge;
    Margin* bar_row;
};

}

TEST_F(Screen, RepeatedSafeAreaChangesDoNotAddUp)
{
    // The same change comes three times; adding to the current offsets would give a bar of 56 + 3
    // × 30 instead of 86.
    for (int i = 0; i < 3; i++)
        turn({400, 800}, {{0, 30}, {400, 750}});
    EXPECT_EQ(metrics->safe_insets, (Sides{0, 30, 0, 20}));
    EXPECT_EQ(bar->offsets(), (Sides{0, 0, 0, 86}));
    EXPECT_EQ(bar_row->offsets(), (Sides{0, 30, 0, 0}));
    EXPECT_EQ(bar_row->margins().left, 8) << "the bar is narrower on a narrow screen";
    // 20 + 30 at the top, and 0 − 20 at the bottom, as the safe area ends at 30 + 750 = 780 of
    // 800.
    EXPECT_EQ(content->offsets(), (Sides{10, 50, -10, -20}));
    EXPECT_EQ(edge->offsets(), Sides());

    turn({800, 400}, {{30, 0}, {770, 400}});
    // The notch is now on the left: the bar loses its extra 30 and the content gets 10 + 30 = 40,
    // with no trace of the portrait insets.
    EXPECT_EQ(bar->offsets(), (Sides{0, 0, 0, 56}));
    EXPECT_EQ(bar_row->offsets(), (Sides{30, 0, 0, 0}));
    EXPECT_EQ(bar_row->margins().left, 16);
    EXPECT_EQ(content->offsets(), (Sides{40, 20, -10, 0}));
}

TEST_F(Screen, AnnouncesOnlyChangesOfTheSizeClass)
{
    int changes = 0;
    metrics->layout_changed.connect([&] { changes++; });
    turn({400, 800}, {{0, 0}, {400, 800}});
    // Still the same classes, so the new size is taken over without a signal.
    turn({420, 820}, {{0, 0}, {420, 820}});
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(metrics->viewport_size, Vec2(420, 820));
    EXPECT_EQ(service<Interface>().size(), Vec2(420, 820));
    metrics->set_factor_override(metrics->scale_factor * 2);
    EXPECT_EQ(metrics->viewport_size, Vec2(210, 410));
    // A negative override returns to the computed factor.
    metrics->set_factor_override(-1);
    EXPECT_EQ(metrics->viewport_size, Vec2(420, 820));
}

TEST_F(Screen, WidgetsFollowTheRotationOfATablet)
{
    turn({1200, 900}, {{0, 0}, {1200, 900}});
    bool is_landscape = false;
    Responsive::bind(root, [&] { is_landscape = Responsive::is_landscape(); });
    EXPECT_TRUE(is_landscape);
    turn({900, 1200}, {{0, 0}, {900, 1200}});
    EXPECT_FALSE(is_landscape);
}

TEST_F(Screen, WidgetsFollowACameraToTheOtherSide)
{
    float left = 0;
    turn({800, 400}, {{30, 0}, {770, 400}});
    Responsive::bind(root, [&] { left = Responsive::safe_insets().left; });
    EXPECT_EQ(left, 30);
    // The window keeps its size and class here. Only the insets change sides, and that alone must
    // call the widget back.
    turn({800, 400}, {{0, 0}, {770, 400}});
    EXPECT_EQ(left, 0);
}

TEST_F(Screen, ContentStartsBelowItsBar)
{
    struct TallBar : Bar {
        float height() const override { return 56; }
        void cover_content(float) override { }
    } tall;
    Margin margin;
    ScreenFrame::apply(&margin, &tall);
    // The top margin is the usual 16 plus the 56 of the bar; without a bar, below, just 16 remain.
    EXPECT_EQ(margin.margins(), (Sides{16, 72, 16, 16}));
    ScreenFrame::apply(&margin, nullptr, ScreenFrame::NAV_CLEARANCE);
    EXPECT_EQ(margin.margins(), (Sides{16, 16, 16, 88}));
}

TEST_F(Screen, AFieldMovesAboveTheKeyboard)
{
    device.script().has_screen_keyboard = true;
    auto& avoider = tree.start_service<KeyboardAvoider>();
    turn({400, 800}, {{0, 0}, {400, 800}});
    std::vector<float> lifts;
    avoider.lift_changed.connect([&](float lift) { lifts.push_back(lift); });
    auto& low = root->add<Column>();
    low.place(anchors::BOTTOM_WIDE, {0, -60, 0, 0});
    auto& field = low.add<TextField>();
    field.set_minimum_size({0, 60});
    auto& high = root->add<TextField>();
    high.place(anchors::TOP_WIDE, {0, 100, 0, 160});
    step();

    field.grab_focus();
    device.show_keyboard(300);
    step(2);
    // The field ended at 800 and has to end 16 above the keyboard, at 484, which makes a lift of
    // 316.
    EXPECT_FLOAT_EQ(field.interface_rect().end().y, 800 - 300 - 16);
    EXPECT_TRUE(avoider.is_keyboard_open());
    // This field ends at 160, well above the keyboard, so the lift is taken back though the
    // keyboard stays open.
    high.grab_focus();
    step();
    EXPECT_FLOAT_EQ(field.interface_rect().end().y, 800);
    field.grab_focus();
    device.show_keyboard(0);
    step();
    EXPECT_FLOAT_EQ(field.interface_rect().end().y, 800);
    // The second 316 comes from focusing the low field again, before the keyboard closes. Frames
    // without a change add no entry.
    EXPECT_EQ(lifts, (std::vector<float>{316, 0, 316, 0}));
}
