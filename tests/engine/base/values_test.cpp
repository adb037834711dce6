#include "engine/base/geometry.h"
#include "engine/base/json.h"
#include "engine/base/random.h"
#include <glm/geometric.hpp>
#include <gtest/gtest.h>

TEST(Json, ReadsWhatComesFromOutsideWithoutTrust)
{
    const Json message =
        *parse_json(R"({"a": 2.9, "b": -2.9, "big": 1e300, "wide": 9007199254740993, "text": "x", "none": null})");
    EXPECT_EQ(int_in(message, "a"), 2);
    EXPECT_EQ(int_in(message, "b"), -2);
    EXPECT_EQ(int_in(message, "big", 7), 7);
    EXPECT_EQ(int_in(message, "wide"), 9007199254740993);
    EXPECT_EQ(int_in(message, "text", 7), 7);
    EXPECT_EQ(text_in(message, "none", "-"), "-");
    EXPECT_TRUE(list_in(message, "text").empty());
    EXPECT_EQ(int_in(Json(3), "a", 7), 7);
    EXPECT_TRUE(same_value({{"x", 2}, {"y", {1, 2.0}}}, {{"y", {1, 2}}, {"x", 2.0}}));
    EXPECT_FALSE(parse_json("{\"a\": }"));
    EXPECT_FALSE(parse_json(std::string(1'000'000, '['))) << "lists without end";
}

TEST(Random, GivesTheSameSequenceForTheSameSeed)
{
    Random random(42);
    std::uint32_t signature = 0;
    for (int i = 0; i < 1000; i++)
        signature = signature * 31 + random.next();
    EXPECT_EQ(signature, 1325692842u) << "stored matches and tests lean on this sequence";
    int counts[6] = {};
    for (int i = 0; i < 6000; i++)
        counts[random.between(1, 6) - 1]++;
    for (const int count : counts)
        EXPECT_NEAR(count, 1000, 120);
}

TEST(Random, MakesSmoothNoise)
{
    double least = 0, most = 0;
    for (double t = 0; t < 200; t += 0.05) {
        const double here = noise(t, 100, 3);
        EXPECT_LT(std::abs(noise(t + 0.001, 100, 3) - here), 0.01);
        least = std::min(least, here);
        most = std::max(most, here);
    }
    EXPECT_LT(least, -0.4);
    EXPECT_GT(most, 0.4);
    EXPECT_GE(least, -1);
    EXPECT_LE(most, 1);
}

TEST(Geometry, TransformsThereAndBack)
{
    const Transform2D outer = Transform2D::make({10, 20}, 0.7f, {2, 3});
    const Transform2D inner = Transform2D::make({-4, 1}, -1.2f, {0.5f, 1});
    const Vec2 point(3, 5);
    const Vec2 there = outer * inner * point;
    EXPECT_LT(glm::length(there - outer * (inner * point)), 1e-4f);
    EXPECT_LT(glm::length((outer * inner).inverse() * there - point), 1e-4f);
    EXPECT_EQ(Color::hex("#ff000080").r, 1);
    EXPECT_FALSE(Color::parse("#ff00zz"));
    EXPECT_FALSE(Color::parse("ff0000"));
}
