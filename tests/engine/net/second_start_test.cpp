/*
 * Checks that a second start can pass its words to the game that is already running at a place in
 * the user folder. hand_over() tells whether somebody took them, and the words come out of the
 * `received` signal while the tree is stepped.
 */
#include "engine/files/folder.h"
#include "engine/net/second_start.h"
#include "engine/scene/mailbox.h"
#include "engine/scene/tree.h"
#include <gtest/gtest.h>
#include <thread>

TEST(SecondStart, PassesItsArgumentsToTheRunningGame)
{
    const FreshUserFolder folder;
    const auto place = user_folder().path_of("running");
    EXPECT_FALSE(SecondStart::hand_over(place, "nobody is here"));
    user_folder().write("running", ""); // left behind by a crash

    Tree tree;
    tree.start_service<Mailbox>();
    auto& first = tree.start_service<SecondStart>(place);
    std::vector<std::string> received;
    first.received.connect([&](const std::string& words) { received.push_back(words); });
    {
        Tree other;
        other.start_service<Mailbox>();
        other.start_service<SecondStart>(place); // without a link, a second game can run
        EXPECT_TRUE(SecondStart::hand_over(place, "a link"));
    }
    EXPECT_TRUE(SecondStart::hand_over(place, std::string(10'000, 'x')));
    for (int i = 0; i < 1000 && received.size() < 2; i++) {
        tree.step(0.01);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    ASSERT_EQ(received.size(), 2u);
    // The order of arrival is left open, so the texts are sorted: "a link" comes before the row of
    // x.
    EXPECT_EQ(std::min(received[0], received[1]), "a link");
    // Of the 10'000 letters, 4096 arrive.
    EXPECT_EQ(std::max(received[0], received[1]).size(), 4096u);
}
