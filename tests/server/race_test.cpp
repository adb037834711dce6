/*
 * Plays online races against a back end whose clock the tests move by hand. RaceRoom creates a
 * private match of the variant "runner", lets two clients join and starts it with computer
 * players. The tests then send wishes, step the clock and read what the clients have heard. They
 * cover the countdown before the first cycle and two ways in which a race ends.
 */
#include "server/runner/race_play.h"
#include "tests/server/client.h"

namespace {

/// A race of two people, with computer players on the other seats.
struct RaceRoom : Direct {
    explicit RaceRoom(int size, const Json& scenario = Json::object()) : Direct({.is_development = true})
    {
        // Each race gets the next seed, 0, 1, 2 and so on, so the dice are the same in each run of
        // the test. This must be set before the match is created, or the race could already have
        // its random numbers.
        back_end.part<RunnerPlays>().chance = [seed = 0]() mutable { return Random(std::uint64_t(seed++)); };
        const Json room = host.call("rpc_create_private_match",
            {{"size", size}, {"freestyle", "runner"}, {"bots", true}, {"scenario", scenario}});
        host.join(text_in(room, "matchId"));
        guest.join(text_in(room, "matchId"));
        EXPECT_EQ(text_in(guest.heard(MatchOp::LOBBY_STATE), "freestyle"), "runner") << "the lobby shows the variant";
        host.wish(MatchOp::INTENT_START_NOW);
    }
    /// Returns the last announced time until the next cycle, in milliseconds, or -1.
    int wait() { return int_in(dictionary_in(guest.heard(MatchOp::RUNNER_STATE), "state"), "nextInMs", -1); }

    Client host{*this, "the device of the host"};
    Client guest{*this, "the device of the guest"};
};

}

TEST(OnlineRace, StartsSoonAfterTheLastPlayerIsReady)
{
    RaceRoom room(3);
    EXPECT_EQ(room.wait(), RacePlay::LONGEST_WAIT_MS);
    room.back_end.step(2);
    room.host.wish(MatchOp::INTENT_BOARD_OPEN);
    // The host's second message must not count for the guest, who is still missing.
    room.host.wish(MatchOp::INTENT_BOARD_OPEN);
    EXPECT_EQ(room.wait(), -1) << "the guest's board is not open yet";
    room.guest.wish(MatchOp::INTENT_BOARD_OPEN);
    EXPECT_EQ(room.wait(), RacePlay::COUNTDOWN_MS);
    room.back_end.step(1);
    // A repeated message must not restart the countdown: the cycle has to begin within 1 + 3.1
    // seconds of the first one, though just 3.1 seconds after this one.
    room.guest.wish(MatchOp::INTENT_BOARD_OPEN);
    room.back_end.step(3.1);
    EXPECT_EQ(int_in(room.guest.heard(MatchOp::RUNNER_CYCLE), "cycle"), 1);
}

TEST(OnlineRace, EndsWhenOnlyComputerPlayersAreLeft)
{
    Json pawns = Json::array();
    for (int id = 0; id < 8; id++)
        pawns.push_back({{"id", id}, {"state", int(PawnState::FINI)}, {"progress", 56}});
    // Pawns 0 and 4 each need a three to finish, as 53 + 3 = 56. The assignment replaces the whole
    // objects, so their ids are set again below.
    pawns[0] = pawns[4] = {{"state", int(PawnState::HOME_LANE)}, {"progress", 53}};
    pawns[0]["id"] = 0, pawns[4]["id"] = 4;
    RaceRoom room(4, {{"pawns", pawns}});
    Json end;
    // Waits at most 600 * 0.5 = 300 seconds of the back end's time for both players to roll a
    // three.
    for (int i = 0; i < 600 && end.is_null(); i++) {
        room.back_end.step(0.5);
        const Json cycle = room.host.heard(MatchOp::RUNNER_CYCLE);
        const std::vector<int> dice = ints_in(cycle, "dice");
        const auto three = std::ranges::find(dice, 3);
        if (three == dice.end())
            continue;
        // "die" is the position in the list, not the number rolled: with the dice 5 and 3 it is 1.
        Json move{{"cycle", cycle["cycle"]}, {"die", three - dice.begin()}, {"pawn", 0}};
        room.host.wish(MatchOp::INTENT_RUNNER_MOVE, move);
        EXPECT_TRUE(room.host.heard(MatchOp::GAME_OVER).is_null()) << "the guest is still racing";
        move["pawn"] = 4;
        room.guest.wish(MatchOp::INTENT_RUNNER_MOVE, move);
        end = room.host.heard(MatchOp::GAME_OVER);
    }
    const std::vector<int> ranking = ints_in(end, "ranking");
    // Also fails if the loop ran out of rounds, as the ranking is then empty.
    ASSERT_EQ(ranking.size(), 4u);
    EXPECT_EQ(ranking[0], 0);
    EXPECT_EQ(ranking[1], 1);
}

TEST(OnlineRace, EndsEvenIfAllPlayersAreAway)
{
    RaceRoom room(2);
    for (int i = 0; i < 600 && room.host.heard(MatchOp::GAME_OVER).is_null(); i++)
        room.back_end.step(0.5);
    const Json left = room.guest.heard(MatchOp::PLAYER_LEFT);
    EXPECT_EQ(text_in(left, "reason"), "timeout_ejected");
    // The ranking holds one seat, that of the player who was not removed: if seat 0 left, it is 2,
    // and if seat 2 left, it is 0.
    EXPECT_EQ(ints_in(room.guest.heard(MatchOp::GAME_OVER), "ranking"), std::vector{2 - int32_in(left, "seat")})
        << "the seats of two players are opposite each other";
}
