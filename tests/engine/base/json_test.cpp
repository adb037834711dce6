#include "engine/base/json.h"
#include <gtest/gtest.h>

TEST(Json, ReadsSmallNumbersWithoutCuttingLargeOnes)
{
    const Json payload{{"seat", 2.0}, {"id", 4294967296}, {"ranking", {3, "2", 1.9, 4294967296, -1}}};
    EXPECT_EQ(int32_in(payload, "seat"), 2);
    EXPECT_EQ(int32_in(payload, "id", -1), -1);
    EXPECT_EQ(int32_in(payload, "absent", 7), 7);
    EXPECT_EQ(ints_in(payload, "ranking"), (std::vector{3, 1, -1}));
}
