#include <cstdlib>
#include <gtest/gtest.h>

/// Runs a short round of ludo-books, which kills the back end while players pay, then checks all balances.
TEST(Books, BalanceDespiteKillsAndRepeatedRequests)
{
    EXPECT_EQ(std::system("\"" LUDO_BOOKS "\" 20000 7 > /dev/null"), 0);
}
