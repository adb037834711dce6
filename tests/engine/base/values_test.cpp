/*
 * Checks random numbers, noise, 2D transforms, colours and time parsing against fixed
 * expectations. The tests share no state, and their seeds and inputs are constants, so a failure
 * can be repeated.
 */
#include "engine/base/geometry.h"
#include "engine/base/iso_text.h"
#include "engine/base/random.h"
#include <glm/geometric.hpp>
#include <gtest/gtest.h>

TEST(Random, TheSameSeedGivesTheSameSequence)
{
    Random random(42);
    std::uint32_t signature = 0;
    // Multiplying by 31 before each addition makes the result depend on the order of the numbers
    // as well as on their values. Unsigned overflow just wraps.
    for (int i = 0; i < 1000; i++)
        signature = signature * 31 + random.next();
    EXPECT_EQ(signature, 1325692842u) << "stored matches and tests depend on this sequence";
    int counts[6] = {};
    for (int i = 0; i < 6000; i++)
        counts[random.between(1, 6) - 1]++;
    for (const int count : counts)
        EXPECT_NEAR(count, 1000, 120);
}

TEST(Random, NoiseIsSmooth)
{
    double least = 0, most = 0;
    for (double t = 0; t < 200; t += 0.05) {
        const double value = noise(t, 100, 3);
        EXPECT_LT(std::abs(noise(t + 0.001, 100, 3) - value), 0.01);
        least = std::min(least, value);
        most = std::max(most, value);
    }
    EXPECT_LT(least, -0.4);
    EXPECT_GT(most, 0.4);
    EXPECT_GE(least, -1);
    EXPECT_LE(most, 1);
}

TEST(Geometry, TransformsCanBeInverted)
{
    const Transform2D outer = Transform2D::make({10, 20}, 0.7f, {2, 3});
    const Transform2D inner = Transform2D::make({-4, 1}, -1.2f, {0.5f, 1});
    const Vec2 point(3, 5);
    const Vec2 result = outer * inner * point;
    // A product applies its right side first: the point goes through `inner`, then `outer`. The
    // inverse of the whole product has to undo both.
    EXPECT_LT(glm::length(result - outer * (inner * point)), 1e-4f);
    EXPECT_LT(glm::length((outer * inner).inverse() * result - point), 1e-4f);
    EXPECT_EQ(Color::hex("#ff000080").r, 1);
    EXPECT_FALSE(Color::parse("#ff00zz"));
    EXPECT_FALSE(Color::parse("ff0000"));
}

TEST(IsoText, ReadsTimesAsUtcAndRefusesDatesThatDoNotExist)
{
    // 0 stands for a refused text. An offset is accepted but not applied: 18:00:05+02:00 gives the
    // same 1835460005 as 18:00:05.25Z, whose fraction is dropped.
    const std::pair<const char*, std::int64_t> cases[] = {{"2028-02-29", 1835395200}, {"2028-02-29 18:00", 1835460000},
        {"2028-02-29T18:00:05.25Z", 1835460005}, {"2028-02-29T18:00:05+02:00", 1835460005}, {"2027-02-29", 0},
        {"2027-02-30T12:00:00Z", 0}, {"2027-04-31 18:00", 0}, {"2027-13-01", 0}, {"1969-12-31", 0}, {"soon", 0},
        {"", 0}};
    for (const auto& [text, seconds] : cases)
        EXPECT_EQ(written_time(text), seconds) << text;
}
