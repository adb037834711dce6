/*
 * Checks the helpers that read JSON without trusting its types or ranges: a value that can't be
 * used gives the caller's fallback or is left out of a list. The last test compares the dictionary
 * with a plain list of keys to show that insertion order survives growth, removal and copying.
 */
#include "engine/base/json.h"
#include "engine/base/random.h"
#include <gtest/gtest.h>

TEST(Json, ChecksUntrustedInput)
{
    // Fractions are cut towards zero, so -2.9 gives -2. The value 9007199254740993 is 2^53 + 1,
    // which a double can't hold, so it comes back intact only if it never passes through one.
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
    // Neither the order of keys nor the difference between 2 and 2.0 matters to same_value.
    EXPECT_TRUE(same_value({{"x", 2}, {"y", {1, 2.0}}}, {{"y", {1, 2}}, {"x", 2.0}}));
    EXPECT_FALSE(parse_json("{\"a\": }"));
    EXPECT_FALSE(parse_json(std::string(1'000'000, '['))) << "too deeply nested";
}

TEST(Json, RefusesNumbersThatDoNotFitInsteadOfTruncatingThem)
{
    // 4294967296 is 2^32 and would become 0 if cut to 32 bits. In the list it is dropped like the
    // text "2", whereas 1.9 is kept as 1.
    const Json payload{{"seat", 2.0}, {"id", 4294967296}, {"ranking", {3, "2", 1.9, 4294967296, -1}}};
    EXPECT_EQ(int32_in(payload, "seat"), 2);
    EXPECT_EQ(int32_in(payload, "id", -1), -1);
    EXPECT_EQ(int32_in(payload, "absent", 7), 7);
    EXPECT_EQ(ints_in(payload, "ranking"), (std::vector{3, 1, -1}));
}

TEST(Json, KeepsTheOrderOfAnyNumberOfKeys)
{
    Json all = Json::object();
    std::vector<std::string> order;
    Random random(5);
    for (int round = 0; round < 3000; round++) {
        // The dictionary repeatedly grows to some hundred keys and shrinks to none.
        const std::string key = std::to_string(random.between(0, 400));
        const auto found = std::ranges::find(order, key);
        EXPECT_EQ(all.contains(key), found != order.end());
        // In each 1000 rounds, 500 set keys and 500 remove the oldest one. Setting an existing key
        // changes its value but not its place.
        if (round % 1000 < 500) {
            all[key] = round;
            if (found == order.end())
                order.push_back(key);
        } else if (!order.empty()) {
            all.erase(order.front());
            order.erase(order.begin());
        }
        if (!order.empty())
            EXPECT_EQ(&all[order.back()], &all.back());
    }
    const Json copy = all;
    EXPECT_EQ(copy, all);
    std::vector<std::string> keys;
    for (const auto& [key, value] : copy.items())
        keys.push_back(key);
    EXPECT_EQ(keys, order);
}
