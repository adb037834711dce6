/*
 * Checks how the mode, the seat types and the online settings decide together who plays a seat and
 * whether moves may be confirmed. Each test changes one GameSetup step by step, because the same
 * seats give other answers in another mode.
 */
#include "game/ludo/match/game_setup.h"
#include <gtest/gtest.h>

TEST(Setup, KnowsWhoPlaysASeat)
{
    GameSetup setup;
    setup.player_types = {GameSetup::HUMAN, GameSetup::AI, GameSetup::AI, GameSetup::AI};
    EXPECT_FALSE(setup.is_ai(1)) << "a local match is only played by people";
    EXPECT_TRUE(setup.is_same_device_multiplayer());
    setup.mode = GameSetup::VS_COMPUTER;
    EXPECT_TRUE(setup.is_ai(1) && setup.is_local_player(0));
    // Even the person's own seat doesn't count for the profile in a match against the computer.
    EXPECT_FALSE(setup.is_same_device_multiplayer() || setup.is_local_player(1) || setup.counts_for_local_profile(0));

    setup.mode = GameSetup::ONLINE;
    setup.local_seat = 1;
    EXPECT_TRUE(setup.is_local_player(1) && setup.is_remote(0) && setup.counts_for_local_profile(1));
    EXPECT_FALSE(setup.is_ai(1) || setup.is_remote(1) || setup.is_same_device_multiplayer());
    setup.local_seat = -1; // spectator
    // A spectator's local seat is -1 itself, so a mere comparison would take seat -1 for their
    // own.
    for (const int nobody : {-1, 4})
        EXPECT_FALSE(setup.is_local_seat(nobody) || setup.is_remote(nobody) || setup.counts_for_local_profile(nobody));
}

TEST(Setup, OnlineMovesAreConfirmedOnlyInPrivateMatchesIfTheServerAllowsIt)
{
    GameSetup setup;
    EXPECT_TRUE(setup.allows_move_validation());
    setup.mode = GameSetup::ONLINE;
    setup.online_match_type = OnlineMatchType::PRIVATE;
    // A private match isn't enough: the server must allow it as well.
    EXPECT_FALSE(setup.allows_move_validation());
    setup.online_server_defers_moves = true;
    EXPECT_TRUE(setup.allows_move_validation());
    setup.online_match_type = OnlineMatchType::RANKED;
    EXPECT_FALSE(setup.allows_move_validation());
}
