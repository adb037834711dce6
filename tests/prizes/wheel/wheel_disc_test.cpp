/*
 * These tests check the calculations behind the wheel's picture, without a screen or a server.
 * Probabilities become slice widths in degrees, and these widths serve to convert between a slice
 * and an angle. Another test reads a wheel from damaged JSON. The last two step the animator frame
 * by frame, from start() through full speed to a stop, either on a chosen angle or wherever it
 * coasts to.
 */
#include "game/prizes/wheel/fortune_wheel_definition.h"
#include "game/prizes/wheel/wheel_spin_animator.h"
#include <gtest/gtest.h>

namespace {

using Wheel = FortuneWheelDefinition;

void expect_near(const std::vector<float>& found, const std::vector<float>& expected)
{
    ASSERT_EQ(found.size(), expected.size());
    for (std::size_t i = 0; i < found.size(); i++)
        EXPECT_NEAR(found[i], expected[i], 0.01) << i;
}

}

TEST(WheelDisc, TheWidthOfSlicesFollowsTheirProbability)
{
    const auto sweeps = [](const std::vector<double>& probabilities) {
        return Wheel::compute_sweeps(probabilities, Wheel::MIN_SWEEP_DEG);
    };
    // A share of 0.01 would be 3.6 degrees and is raised to the minimum of 14. Three such slices
    // take 42, which leaves 318 for the first.
    expect_near(sweeps({0.97, 0.01, 0.01, 0.01}), {318, 14, 14, 14});
    // A negative probability counts as zero, and even a slice of zero gets the minimum.
    expect_near(sweeps({0.5, 0.5, 0, -0.2}), {166, 166, 14, 14});
    // Raising one slice can push another below the minimum. 0.04 is 14.4 degrees at first, but
    // once the last slice takes 14, it gets 346 * 0.04 / 0.99 = 13.98 and is raised too. The other
    // three share the remaining 332.
    expect_near(sweeps({0.6, 0.3, 0.05, 0.04, 0.01}), {209.68f, 104.84f, 17.47f, 14, 14});
    expect_near(sweeps({0, 0, 0, 0}), {90, 90, 90, 90});
    expect_near(sweeps({}), {});
    // 26 slices of 14 degrees would need 364, more than a full turn, so all become equal.
    EXPECT_NEAR(sweeps(std::vector(26, 1.0)).front(), 360 / 26.0, 0.01);
}

TEST(WheelDisc, ConvertsBetweenSlicesAndAngles)
{
    const std::vector<float> sweeps{90, 180, 90};
    // The slices start at 0, 90 and 270, and a border belongs to the slice that starts there.
    // Angles wrap around: -10 is 350, and 720 is 0.
    for (const auto& [angle, index] : {std::pair(90.0, 1), {89.9, 0}, {-10.0, 2}, {720.0, 0}, {359.99, 2}})
        EXPECT_EQ(Wheel::index_at_angle(sweeps, angle), index) << angle;
    EXPECT_EQ(Wheel::index_at_angle({}, 0), -1);
    EXPECT_EQ(Wheel::landing_angle(sweeps, 1, 0.5), 180);
    // The position within a slice is limited to 1, so 1.7 gives its end, 90 + 180. An index
    // without a slice gives 0.
    EXPECT_EQ(Wheel::landing_angle(sweeps, 1, 1.7), 270);
    EXPECT_EQ(Wheel::landing_angle(sweeps, 3, 0.5), 0);
}

TEST(WheelDisc, ReadsInvalidData)
{
    const auto wheel = Wheel::from_dict({{"rotationLength", -3}, {"jackpot", Json::object()},
        {"pity", {{"targetRarity", "legendary"}}}, {"spins", {1, 2}},
        {"sources", {{"free", {{"enabled", false}, {"perDay", 1}}}, {"pass", {{"enabled", true}, {"perDay", 2}}}}},
        {"segments",
            {{{"id", "a"}, {"reward", {{"type", "gems"}, {"quantity", 5}}}}, 3, {{"id", "b"}, {"reward", nullptr}}}}});
    EXPECT_EQ(wheel.rotation_length, 1);
    EXPECT_EQ(wheel.jackpot_label, "JACKPOT");
    EXPECT_EQ(wheel.pity_target, Rarity::LEGENDARY);
    EXPECT_EQ(wheel.next_free_at_ms(), -1);
    EXPECT_EQ(wheel.free_per_day(), 0);
    EXPECT_EQ(wheel.pass_per_day(), 2);
    // The bare 3 is dropped, while the segment with a null reward stays, without a reward.
    ASSERT_EQ(wheel.segments.size(), 2u);
    EXPECT_EQ(wheel.segments[0].reward, (WheelReward{WheelReward::GEMS, "", 5}));
    EXPECT_FALSE(wheel.segments[1].reward);
    EXPECT_EQ(Wheel::from_dict(Json::object()).pity_target, Rarity::EPIC);
}

TEST(WheelSpin, StopsSmoothlyAtItsTarget)
{
    for (const double target : {0.0, 100.0, 359.0})
        for (const auto& [least, power] : {std::pair(3.0, 2.6), {5.4, 3.6}}) {
            WheelSpinAnimator wheel;
            wheel.start(50);
            while (!wheel.can_land())
                wheel.advance(1.0 / 60);
            const double seconds = wheel.land_on(target, least, power);
            EXPECT_GE(seconds, least);
            // Reaching the target can take up to one more turn. Slowing down from 720 degrees a
            // second with power 2.6, that turn costs at most 360 * 3.6 / 720 = 1.8 seconds.
            EXPECT_LT(seconds, least + 360 * (power + 1) / 720);
            double angle = wheel.advance(0), speed = 720;
            // The limit of 1000 frames makes a wheel that never stops fail below instead of
            // hanging the test.
            for (int frames = 0; wheel.is_running() && frames < 1000; frames++) {
                const double next = wheel.advance(1.0 / 60), now = (next - angle) * 60;
                EXPECT_LE(now, speed + 1e-6) << "the wheel must never speed up";
                EXPECT_NEAR(now, speed, 40);
                speed = now;
                angle = next;
            }
            EXPECT_TRUE(wheel.is_done());
            // The remainder ignores full turns, so an angle of 820 matches the target 100.
            EXPECT_NEAR(std::remainder(angle - target, 360), 0, 1e-6);
            EXPECT_EQ(wheel.velocity(), 0);
        }
}

TEST(WheelSpin, CanLandOnceAtFullSpeed)
{
    WheelSpinAnimator wheel;
    wheel.start(0);
    wheel.advance(0.79);
    EXPECT_FALSE(wheel.can_land());
    EXPECT_NEAR(wheel.advance(0.011), 414, 1);
    EXPECT_TRUE(wheel.can_land());
    const double from = wheel.advance(0);
    wheel.stop_freely();
    for (int frames = 0; frames < 90; frames++)
        wheel.advance(1.0 / 60);
    EXPECT_TRUE(wheel.is_done());
    // Coasting covers 336 degrees within 1.5 seconds, and another second after the end adds
    // nothing.
    EXPECT_NEAR(wheel.advance(1) - from, 336, 1e-6);
}
