/*
 * Runs the shared animation helpers and effects and checks the state they leave behind: scale,
 * offset, opacity, text and signals. The fixture is itself the sound service, so whatever a helper
 * plays ends up in `heard`. Most tests look at a widget once in the middle of its animation and
 * again after the end, because a helper that did nothing would pass the second check alone. With
 * reduced motion the end state must be there without that wait.
 */
#include "engine/ui/containers.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/widgets/effects/celebration_fx.h"
#include "game/interface/widgets/effects/screen_flash.h"
#include "game/interface/widgets/effects/shockwave_ring.h"
#include "game/interface/widgets/effects/sun_rays.h"
#include "game/interface/widgets/motion/auto_tween.h"
#include "game/interface/widgets/motion/bump_on_change.h"
#include "game/interface/widgets/motion/container_cascade.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/interface/widgets/motion/sounds.h"
#include "tests/interface/widgets/stage.h"

namespace {

struct Helpers : Stage, Sounds {
    Helpers()
    {
        // Provided before the scene opens, so widgets built in it find this service.
        tree.provide_service<Sounds>(*this);
        open("a");
        screen = tree.current_scene();
    }
    // Keeps the name of the sound and ignores the number. The text is copied, as a string_view may
    // not outlive the call.
    void play_sfx(std::string_view slot, double) override { heard.emplace_back(slot); }

    Node* screen;
    std::vector<std::string> heard;
};

}

TEST_F(Helpers, InterruptedAnimationsRestoreTheWidget)
{
    auto& widget = screen->add<Control>();
    // A resting scale other than 1 shows whether the helpers return to the widget's own size or
    // simply to 1.
    widget.set_scale(1.5f);
    // Each round interrupts the one before in mid-movement. Taking the current pose as the resting
    // one would make the widget drift a little further every time.
    for (int i = 0; i < 3; i++) {
        MotionPresets::pop(widget);
        MotionPresets::impact_shake(widget, 20);
        step(2);
    }
    EXPECT_GT(widget.scale().x, 1.5f);
    tree.run_for(1);
    EXPECT_EQ(widget.scale(), Vec2(1.5f));
    EXPECT_EQ(widget.rotation(), 0);
    EXPECT_EQ(widget.visual_offset(), Vec2(0));

    for (int i = 0; i < 3; i++) {
        Motion::error_shake(widget);
        step(2);
    }
    EXPECT_NE(widget.visual_offset().x, 0);
    tree.run_for(0.3);
    EXPECT_EQ(widget.visual_offset(), Vec2(0));
    // One sound for each error shake; the pops and impact shakes above made none.
    EXPECT_EQ(heard, std::vector<std::string>(3, "sfx_ui_error_pool"));
}

TEST_F(Helpers, ACascadeOfAnyLengthEndsInTime)
{
    // Three items and ten must both still be running after 0.2 and be done by 0.4, so a longer
    // list can't simply wait longer for its last item.
    for (int count : {3, 10}) {
        auto& column = screen->add<Column>();
        for (int i = 0; i < count; i++)
            column.add<Control>();
        // The cascade is a child of the column it animates. It must not count itself, so `landed`
        // has to equal the number of controls added before it.
        auto& cascade = column.add<ContainerCascade>();
        int landed = 0, finished = 0;
        cascade.item_landed.connect([&] { landed++; });
        cascade.finished.connect([&] { finished++; });
        step();
        const auto& last = static_cast<Control&>(column.child(count - 1));
        EXPECT_EQ(last.opacity(), 0);
        tree.run_for(0.2);
        EXPECT_EQ(finished, 0);
        tree.run_for(0.2);
        EXPECT_EQ(landed, count);
        EXPECT_EQ(finished, 1);
        EXPECT_EQ(last.opacity(), 1);
        EXPECT_EQ(last.visual_offset(), Vec2(0));
    }
}

TEST_F(Helpers, ALabelCountsToItsNewNumber)
{
    auto& label = screen->add<Label>("+12");
    auto& bump = label.add<BumpOnChange>();
    bump.count_up = true;
    bump.tick_sfx = "tick";
    bump.tick_every = 10;
    // Before the first frame a new text is taken as the starting value and shown without counting.
    label.set_text("+20"); // set while the screen is being built
    EXPECT_EQ(label.text(), "+20");
    step(4);

    label.set_text("+40");
    // Setting the text starts the count, so the label steps back to the old number and climbs from
    // there.
    EXPECT_EQ(label.text(), "+20");
    tree.run_for(0.2);
    const int halfway = std::stoi(label.text());
    EXPECT_GT(halfway, 20);
    EXPECT_LT(halfway, 40);
    tree.run_for(0.4);
    EXPECT_EQ(label.text(), "+40");
    // With a tick every 10, going from 20 to 40 plays two.
    EXPECT_EQ(heard.size(), 2u);

    label.set_text("+2,040");
    tree.run_for(0.3);
    EXPECT_NE(label.text(), "+2,040");
    // While counting, thousands are separated by a no-break space, which takes two bytes in UTF-8,
    // hence substr(2, 2) after the sign and one digit. The final text returns exactly as it was
    // given, with its comma.
    EXPECT_EQ(label.text().substr(2, 2), "\u00a0");
    tree.run_for(0.3);
    EXPECT_EQ(label.text(), "+2,040");

    label.set_text("x50"); // "+" can't count up to "x"
    EXPECT_EQ(label.text(), "x50");

    label.set_text("x90");
    tree.run_for(0.2);
    const std::string passing = label.text();
    // The label already shows this text, but it must still count as a new target. Otherwise the
    // count would run on to "x90".
    label.set_text(passing);
    tree.run_for(0.6);
    EXPECT_EQ(label.text(), passing) << "the number that was just passed is the target now";
}

TEST_F(Helpers, AWidgetFadesOutBeforeItIsHidden)
{
    auto& widget = screen->add<Control>();
    auto& entrance = widget.add<AutoTween>();
    int hidden = 0;
    entrance.hide_finished.connect([&] { hidden++; });
    entrance.hide_animated();
    step(2);
    EXPECT_TRUE(widget.is_visible());
    // Stopping half way cancels the hiding as well: the widget stays visible and no signal is
    // sent.
    entrance.stop();
    tree.run_for(0.3);
    EXPECT_TRUE(widget.is_visible());
    EXPECT_EQ(hidden, 0);

    entrance.hide_animated();
    tree.run_for(0.3);
    EXPECT_FALSE(widget.is_visible());
    // The fade ends at 0, but the opacity is put back once the widget is hidden, so that showing
    // it again does not leave it transparent.
    EXPECT_EQ(widget.opacity(), 1);
    EXPECT_EQ(hidden, 1);
}

TEST_F(Helpers, ReducedMotionFinishesAnimationsImmediately)
{
    // Set before the widgets are added, so their entrances must be skipped as well.
    settings->reduce_motion_enabled = true;
    auto& column = screen->add<Column>();
    auto& label = column.add<Label>("12");
    auto& entrance = label.add<AutoTween>();
    label.add<BumpOnChange>().count_up = true;
    column.add<ContainerCascade>();
    auto& layer = column.add<CelebrationFx>();
    auto& flash = column.add<ScreenFlash>();
    auto& ring = column.add<ShockwaveRing>();
    auto& rays = column.add<SunRays>();
    step(3);
    EXPECT_EQ(label.opacity(), 1);

    label.set_text("40");
    EXPECT_EQ(label.text(), "40");
    // Goes through the entrances by number, so it relies on FADE being the first and STAMP the
    // last in the enum.
    for (int kind = MotionPresets::FADE; kind <= MotionPresets::STAMP; kind++)
        EXPECT_FALSE(MotionPresets::play_enter(label, MotionPresets::Enter(kind)).is_running());
    EXPECT_FALSE(MotionPresets::pop(label).is_running() || MotionPresets::pulse(label).is_running());
    EXPECT_FALSE(MotionPresets::impact_shake(label, 9).is_running() || Motion::error_shake(label).is_running());
    // The error shake does not move, but its sound is still played.
    EXPECT_EQ(heard.size(), 1u);
    EXPECT_EQ(layer.confetti({}, 20, 0, 90) + layer.shower(0, 9, 0, 20, 1) + layer.glints({}, 20, Vec2(9)), 0);
    EXPECT_FALSE(flash.flash({}).is_running() || ring.play({}, 1, 9) || rays.play({}));
    double counted = 0;
    MotionPresets::count(label, [&](double value) { counted = value; }, 0, 7);
    entrance.hide_animated();
    EXPECT_FALSE(label.is_visible());
    step();
    // The callback must have received the end value 7 by now, not just the starting 0.
    EXPECT_EQ(counted, 7);
    EXPECT_EQ(label.scale(), Vec2(1));
}

TEST_F(Helpers, RaysAppearGradually)
{
    auto& rays = screen->add<SunRays>();
    rays.play({});
    EXPECT_EQ(rays.opacity(), 0) << "at full brightness in the first frame";
    // The rays must not stay at 0 either: within this time they reach full opacity.
    tree.run_for(1);
    EXPECT_EQ(rays.opacity(), 1);
}

TEST_F(Helpers, ConfettiFillsItsLayerAndDisappears)
{
    auto& layer = screen->add<CelebrationFx>();
    // Asking for 400 pieces yields as many as the layer can hold. It is then full, so the five
    // glints that follow find no room.
    EXPECT_EQ(layer.confetti({}, 400, -90, 60), CelebrationFx::CAPACITY);
    EXPECT_EQ(layer.glints({}, 5, Vec2(10)), 0);
    tree.run_for(3);
    EXPECT_FALSE(layer.is_active());
    // The pieces have expired after 3 seconds, and their places can be used again.
    EXPECT_EQ(layer.confetti({}, 5, -90, 60), 5);
    // Hiding the layer drops its live pieces at once, and while hidden it accepts no new ones.
    layer.hide();
    EXPECT_EQ(layer.live_count(), 0);
    EXPECT_EQ(layer.confetti({}, 5, -90, 60), 0);
}

TEST_F(Helpers, ReducedMotionStopsEverythingThatMoves)
{
    EXPECT_EQ(Motion::dur(0.5), 0.5);
    // A negative duration becomes 0.
    EXPECT_EQ(Motion::dur(-1), 0);
    settings->camera_shake_enabled = false;
    EXPECT_FALSE(Motion::shake_allowed());
    settings->camera_shake_enabled = true;
    // Shaking is allowed again by its own setting, so here it is reduced motion alone that forbids
    // it, together with loops and durations.
    settings->reduce_motion_enabled = true;
    EXPECT_EQ(Motion::dur(0.5), 0);
    EXPECT_FALSE(Motion::loops() || Motion::shake_allowed());
}
