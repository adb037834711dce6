#include <cstdlib>
#include <gtest/gtest.h>

/// Runs the program with few events.
TEST(Books, BalanceDespiteKillsAndRepeatedRequests)
{
    EXPECT_EQ(std::system("\"" LUDO_BOOKS "\" 20000 7 > /dev/null"), 0);
}
