#include <cstdlib>
#include <gtest/gtest.h>

/// A small share of what the program can do.
TEST(Books, AreRightWhateverHappens)
{
    EXPECT_EQ(std::system("\"" LUDO_BOOKS "\" 20000 7 > /dev/null"), 0);
}
