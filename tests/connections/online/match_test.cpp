/*
 * Plays whole matches between headless players and a back end, and compares what the players see
 * with the state of the back end's referee. Most tests follow one pattern: set up a table from a
 * seed, let the players act and the messages travel until the match is over, then compare
 * rankings. Some tests first play a match undisturbed to count its messages, and then replay it
 * with a disturbance at chosen messages; this relies on the seeds to make the matches alike. The
 * last test only reads the state of a lobby.
 */
#include "game/connections/online/matches/lobby_state.h"
#include "game/connections/online/matches/match_entry.h"
#include "game/interface/display/notices.h"
#include "server/friends/friends.h"
#include "tests/connections/online/interruption.h"
#include "tests/connections/online/match_table.h"

/// Returns the number of matches to play. LUDO_MATCHES=10000 sets another one.
static int _matches_to_play(int usual)
{
    // Text that isn't a number gives 0. Then no match is played, and the checks that something has
    // happened fail.
    const char* wanted = std::getenv("LUDO_MATCHES");
    return wanted ? std::atoi(wanted) : usual;
}

/// Checks that all players see the state that the back end has decided.
static void _expect_agreement(MatchTable& table, const Referee& game)
{
    // A failed ASSERT only leaves this function, so callers have to look at HasFatalFailure() and
    // stop by themselves.
    for (const auto& player : table.players) {
        if (player->turns->is_validation_active())
            continue; // this player's moves have not been sent yet
        ASSERT_EQ(player->match->board.all_pawns, game.pawns());
        // Once the match is over, only the pawns are compared, as there is no current turn to
        // agree on.
        if (game.phase() == Referee::Phase::MATCH_OVER)
            continue;
        ASSERT_EQ(player->turns->active_player(), game.turn().seat);
        ASSERT_EQ(player->turns->dice_pool(), game.turn().pool);
        ASSERT_EQ(player->turns->locked_pawn_ids(), game.turn().locked_pawn_ids);
        // Only a match with items has a session. The back end's snapshot is made for the seat of
        // this player, and goes through a fresh session so that both sides of the comparison are
        // written by the same code.
        if (const auto* session = dynamic_cast<const TurnPlay&>(*table.served()->play()).session()) {
            ArsenalSession copy;
            copy.restore(session->snapshot(player->manager->local_seat));
            ASSERT_EQ(player->turns->arsenal()->snapshot(), copy.snapshot());
        }
    }
}

TEST(Matches, LookTheSameToAllPlayersAfterEveryMessage)
{
    int rejections = 0;
    for (int number = 0; number < _matches_to_play(8); number++) {
        SCOPED_TRACE(number);
        // Two, three and four people take turns, and odd numbers play with items: match 5 has four
        // people and an arsenal.
        MatchTable table(2 + number % 3, std::uint64_t(number));
        table.begin(number % 2 ? "arsenal" : "");
        ASSERT_TRUE(table.served() && table.served()->has_begun());
        const Referee& referee = table.referee();
        // The limit turns a match that never ends into a failure below instead of an endless test.
        for (int i = 0; i < 20'000 && referee.phase() != Referee::Phase::MATCH_OVER; i++) {
            for (const auto& player : table.players)
                player->act();
            // Messages must have arrived everywhere before the comparison, or a player would
            // merely look late.
            table.settle();
            _expect_agreement(table, referee);
            if (HasFatalFailure())
                return;
        }
        table.step(0.05, 5);
        // The order of finish holds only the winner, also with three or four people.
        const Seats& ranking = referee.ranking().finish_order;
        EXPECT_EQ(ranking.size(), 1);
        for (const auto& player : table.players) {
            EXPECT_EQ(player->ranking, ranking);
            rejections += player->rejections;
        }
    }
    // Counted over all matches: proves that `act` did try forbidden things and that the back end
    // refused some.
    EXPECT_GT(rejections, 0);
}

TEST(Matches, ContinueWhilePlayersThrowTomatoes)
{
    MatchTable table(2, 5);
    table.begin();
    // Has its final size before the handlers are connected, since each of them keeps a reference
    // to one element.
    std::vector<std::string> logs(2);
    for (std::size_t i = 0; i < 2; i++)
        table.players[i]->events->net_reaction_played.connect(
            [&flights = logs[i]](int seat, const std::string& id, const std::string&, int target) {
                flights += fmt::format("{} {}>{} ", id, seat, target);
            });
    const Referee& referee = table.referee();
    for (int i = 0; i < 20'000 && referee.phase() != Referee::Phase::MATCH_OVER; i++) {
        for (const auto& player : table.players) {
            player->act();
            // Two players sit on the seats 0 and 2, so 2 minus the own seat is the opponent: 2 - 0
            // = 2 and 2 - 2 = 0.
            player->manager->send_reaction(
                "throw_tomato", 2 - player->manager->local_seat); // far more often than allowed
        }
        table.step(0.1);
    }
    table.step(0.05, 5);
    EXPECT_EQ(table.players[0]->ranking, referee.ranking().finish_order);
    EXPECT_EQ(table.players[1]->ranking, referee.ranking().finish_order);
    // Both directions must occur, so that the comparison of the logs below can't succeed with two
    // empty ones.
    for (const char* flight : {"throw_tomato 0>2", "throw_tomato 2>0"})
        EXPECT_NE(logs[0].find(flight), std::string::npos) << flight;
    // The throws are numerous, but both players have to see the same ones in the same order,
    // including their own.
    EXPECT_EQ(logs[0], logs[1]);
}

TEST(Matches, CanBeWatchedFromAnyMomentOn)
{
    // Joins after 0, 11, 22 and so on up to 99 rounds, with a new table each time.
    for (int moment = 0; moment < 100; moment += 11) {
        SCOPED_TRACE(moment);
        MatchTable table(3, std::uint64_t(moment));
        TablePlayer &player = *table.players[0], &other = *table.players[1], &viewer = *table.players[2];
        // Only two of the three people search, for a match of two. The third one stays free to
        // watch.
        for (TablePlayer* one : {&player, &other}) {
            one->tree.make_current();
            EXPECT_TRUE(table.done(*one, one->manager->find_quick_match_async(2)));
        }
        table.match_id = player.manager->match_id;
        const std::string player_id = player.manager->get_user_id(), viewer_id = viewer.manager->get_user_id();
        auto& friends = table.back_end().part<Friends>();
        // The friendship is entered in both directions before the viewer asks to watch.
        friends.add(player_id, viewer_id);
        friends.add(viewer_id, player_id);
        table.step(0.1, 50);
        ASSERT_TRUE(player.match && other.match);
        const auto play_on = [&] {
            player.act();
            other.act();
            table.settle();
        };
        for (int i = 0; i < moment; i++)
            play_on();
        const Referee& referee = table.referee();
        // Makes sure that there is still something to watch after the opening rounds.
        ASSERT_NE(referee.phase(), Referee::Phase::MATCH_OVER);
        viewer.tree.make_current();
        // The result of this first request is dropped. The second one has to succeed all the same,
        // and leave the viewer with a single consistent board.
        SpectateEntry::watch_async(table.match_id, player_id); // the viewer is impatient, and asks again
        const auto watched = table.done(viewer, SpectateEntry::watch_async(table.match_id, player_id));
        ASSERT_TRUE(watched.ok) << watched.error;
        ASSERT_TRUE(viewer.match);
        for (int i = 0; i < 20'000 && referee.phase() != Referee::Phase::MATCH_OVER; i++) {
            // Includes the viewer, who never acts and must still follow each round.
            _expect_agreement(table, referee);
            if (HasFatalFailure())
                return;
            play_on();
        }
        table.step(0.05, 5);
        EXPECT_EQ(viewer.ranking, player.ranking);
    }
}

/// The last player's phone ends the game. The player restarts it, and continues from the same seat.
TEST(Matches, ContinueAfterTheGameIsRestarted)
{
    for (int moment = 0; moment < 120; moment += 9) {
        SCOPED_TRACE(moment);
        // Odd moments have three people. Only multiples of 4 play without items, so moment 9 is a
        // match of three with an arsenal, and moment 36 one of two without.
        MatchTable table(2 + moment % 2, std::uint64_t(moment));
        table.begin(moment % 4 ? "arsenal" : "");
        const Referee& referee = table.referee();
        // Goes through the table's players anew in each round, so it also moves whoever has taken
        // a seat after the restart.
        const auto play_on = [&] {
            for (const auto& player : table.players)
                player->act();
            table.settle();
        };
        for (int i = 0; i < moment; i++)
            play_on();
        ASSERT_NE(referee.phase(), Referee::Phase::MATCH_OVER);

        // Everybody else stays connected. The result is kept until the end of the pass, while the
        // match continues with the new player.
        const auto former = table.start_anew(7);
        table.settle();
        for (int i = 0; i < 20'000 && referee.phase() != Referee::Phase::MATCH_OVER; i++) {
            _expect_agreement(table, referee);
            if (HasFatalFailure())
                return;
            play_on();
        }
        table.step(0.05, 5);
        for (const auto& player : table.players)
            EXPECT_EQ(player->ranking, referee.ranking().finish_order);
    }
}

TEST(Matches, ASeatIsKeptIfTheSystemEndsTheGame)
{
    // Both passes take down the board and then the manager in the same way. The only difference is
    // whether the device has announced its end before.
    for (const bool is_ended_by_system : {true, false}) {
        MatchTable table(2, 1);
        table.begin();
        TablePlayer& player = *table.players.back();
        const std::string user_id = player.manager->get_user_id();
        player.tree.make_current();
        if (is_ended_by_system)
            player.device.quit();
        player.match->queue_free();
        // Lets the removal of the board take effect before the manager goes.
        player.tree.step(0);
        player.manager->queue_free();
        player.tree.step(0.05);
        // The seat is kept after an end by the system, and given up if the game is taken down
        // without one.
        EXPECT_EQ(table.served()->has_player(user_id), is_ended_by_system);
    }
}

namespace {

/// What can happen to a player's connection.
enum class Fate { CUT, CLOSED, DELAYED };

/// Plays a match, and disturbs the connection of the player who receives the message number `moment`. Returns the
/// number of messages.
int play_disturbed(int people, Fate fate, int moment)
{
    // With `moment` -1 no message matches, and the match runs undisturbed. That is how the caller
    // learns the number of messages.
    MatchTable table(people, std::uint64_t(people));
    TablePlayer* victim = nullptr;
    int messages = 0;
    const auto disturb = [&](TablePlayer& player) {
        // The order of the conditions matters: messages are only counted once the match has begun,
        // so those of the lobby don't shift the numbers.
        if (!table.served() || !table.served()->has_begun() || messages++ != moment)
            return;
        victim = &player;
        if (fate == Fate::CLOSED)
            player.network.end_sockets();
        else if (fate == Fate::DELAYED)
            player.network.delay = 0.5 + moment % 10 * 0.5;
        else
            player.network.set_cut(true);
    };
    for (const auto& player : table.players) {
        // Varies the time to open the board between 0 and 2.1 seconds, so that messages also
        // arrive while it is still closed: moment 7 gives 3 * 0.7 = 2.1. The -1 gives a negative
        // time, which means no wait.
        player->loading = moment % 4 * 0.7;
        // The player is captured by value, as the loop variable is gone when the message arrives.
        player->network.arriving.connect([&, who = player.get()] { disturb(*who); });
    }
    table.begin(people == 3 ? "arsenal" : "");
    for (int i = 0; i < 20'000 && !std::ranges::all_of(table.players, &TablePlayer::is_done); i++) {
        for (const auto& player : table.players)
            player->act();
        table.step(0.1);
    }
    Seats ranking;
    for (const auto& player : table.players) {
        SCOPED_TRACE(player.get() == victim ? "who was disturbed" : "somebody else");
        EXPECT_TRUE(player->is_done()) << "the match never ends for this player";
        // Only the disturbed player may end with a message instead of a ranking; for the others
        // the match has to run to its end.
        EXPECT_TRUE(player.get() == victim || player->interruptions.empty()) << player->interruptions;
        // The first ranking found is the measure for the rest. A player who was thrown out has
        // none and is passed over.
        if (ranking.empty())
            ranking = player->ranking;
        EXPECT_TRUE(player->ranking.empty() || player->ranking == ranking);
        // The match may already be gone from the back end, and an interrupted player may have an
        // old board. Neither is compared.
        if (player->interruptions.empty() && table.served())
            EXPECT_EQ(player->match->board.all_pawns, table.referee().pawns());
    }
    return messages;
}

class DisturbedMatches : public testing::TestWithParam<std::tuple<Fate, int>> { };

}

TEST_P(DisturbedMatches, EndWithTheSameResultForAllPlayers)
{
    const auto [fate, people] = GetParam();
    // The first run only counts. No more matches are played than there are messages, so no moment
    // is tried twice.
    const int messages = play_disturbed(people, fate, -1), count = std::min(messages, _matches_to_play(4));
    ASSERT_GT(count, 0);
    for (int number = 0; number < count; number++) {
        // Spreads the moments evenly: with 200 messages and 4 matches they are 0, 50, 100 and 150.
        // The product is computed in 64 bits because it can exceed an int when many matches are
        // wanted.
        const int moment = int(std::int64_t(messages) * number / count);
        SCOPED_TRACE(fmt::format("message {} of {}", moment, messages));
        play_disturbed(people, fate, moment);
    }
}

INSTANTIATE_TEST_SUITE_P(AtAnyMessage, DisturbedMatches,
    testing::Combine(testing::Values(Fate::CUT, Fate::CLOSED, Fate::DELAYED), testing::Values(2, 3, 4)));

namespace {

enum class PlayedKind { QUICK, WHOLE_TURNS, ARSENAL };

/// Plays a match in which a player is offline for a while. Returns the number of messages.
int play_interrupted(PlayedKind kind, int people, int moment)
{
    // The table depends on the number of people alone, not on the moment, so the runs with
    // different moments start out alike.
    MatchTable table(people, std::uint64_t(people));
    Interruption interruption(moment);
    // The condition leaves out what arrives before the match has begun. Watching has to be set up
    // before the players meet.
    for (const auto& player : table.players)
        interruption.watch(player->network, [&] { return table.served() && table.served()->has_begun(); });
    kind == PlayedKind::QUICK ? table.begin_quick() : table.begin(kind == PlayedKind::ARSENAL ? "arsenal" : "");
    for (int i = 0; i < 20'000 && !std::ranges::all_of(table.players, &TablePlayer::is_done); i++) {
        for (const auto& player : table.players)
            player->act();
        table.step(0.1);
    }
    const TablePlayer& first = *table.players[0];
    // Stricter than the disturbed matches: here nobody may be thrown out, and the time offline
    // must leave no trace in anyone's ranking, course or board.
    EXPECT_EQ(first.ranking, table.referee().ranking().finish_order);
    for (const auto& player : table.players) {
        EXPECT_EQ(player->interruptions, "");
        EXPECT_EQ(player->ranking, first.ranking);
        EXPECT_EQ(player->course, first.course) << "something was lost or received twice";
        EXPECT_EQ(player->match->board.all_pawns, table.referee().pawns());
    }
    return interruption.messages();
}

class InterruptedMatches : public testing::TestWithParam<std::tuple<PlayedKind, int>> { };

}

/// LUDO_MATCHES=100000 plays one match for each message.
TEST_P(InterruptedMatches, ContinueUnchanged)
{
    const auto [kind, people] = GetParam();
    const int messages = play_interrupted(kind, people, -1), count = std::min(messages, _matches_to_play(4));
    ASSERT_GT(count, 0);
    // Stops at the first moment that fails, unlike the disturbed matches, which try the remaining
    // ones as well.
    for (int number = 0; number < count && !HasFailure(); number++) {
        const int moment = int(std::int64_t(messages) * number / count);
        SCOPED_TRACE(fmt::format("message {} of {}", moment, messages));
        play_interrupted(kind, people, moment);
    }
}

INSTANTIATE_TEST_SUITE_P(AtAnyMessage, InterruptedMatches,
    testing::Combine(
        testing::Values(PlayedKind::QUICK, PlayedKind::WHOLE_TURNS, PlayedKind::ARSENAL), testing::Values(2, 3, 4)));

namespace {

// Keeps the title of the latest local notice, so that a test can check what the player was told.
struct HeardNotices final : Notices {
    void notify_local(const std::string& title, const std::string&, const std::string&) override { last = title; }
    std::string last;
};

}

TEST(Matches, ContinueWithoutAnInactivePlayer)
{
    HeardNotices notices;
    MatchTable table(3);
    // Provided before the match begins, to be in place when the ejection is announced.
    table.players[2]->tree.provide_service<Notices>(notices);
    table.begin();
    int strikes = 0;
    // Heard by another player, and only counted during the turns of seat 2. The count may stay the
    // same from one event to the next, but must not fall.
    table.players[0]->events->turn_penalty_changed.connect([&](int count) {
        if (table.players[0]->turns->active_player() != 2)
            return;
        EXPECT_GE(count, strikes) << "forced moves are played automatically, but don't count as presence";
        strikes = count;
    });
    // The third player never acts, and the others play on until that player is ejected.
    for (int i = 0; i < 20'000 && table.players[2]->interruptions.empty(); i++) {
        table.players[0]->act();
        table.players[1]->act();
        table.step(0.1);
    }
    // The last strike ejects the player, so the highest count heard is one below the limit.
    EXPECT_EQ(strikes, TurnPlay::MOST_STRIKES - 1);
    EXPECT_EQ(table.players[2]->interruptions, "ejected\n");
    table.settle();
    // The match goes on with the two others, and both sides agree on whose turn it is.
    EXPECT_EQ(table.referee().ranking().remaining_players, (Seats{0, 1}));
    EXPECT_EQ(table.players[0]->turns->active_player(), table.referee().turn().seat);
    table.step(1, 3);
    EXPECT_EQ(table.players[2]->manager->match_id, "") << "the player is back on the home screen";
    EXPECT_EQ(notices.last, "Éjecté pour inactivité répétée.") << "the player is told why";
}

TEST(Matches, LeavingIsImmediateAndFinal)
{
    MatchTable table(2);
    table.begin();
    TablePlayer& player = *table.players[1];
    NetworkManager& manager = *player.manager;
    const std::string left = manager.match_id;
    // Not awaited: the match is given up on the device at once, while the message to the back end
    // is still on its way.
    manager.leave_match_async();
    EXPECT_EQ(manager.match_id, "");
    EXPECT_TRUE(table.done(player, manager.find_quick_match_async(2)))
        << "even before the back end has confirmed leaving";
    // The new match must have an id, and not that of the one just left.
    EXPECT_FALSE(manager.match_id.empty() || manager.match_id == left);
    EXPECT_TRUE(manager.private_match_code.empty());
    table.settle();
    EXPECT_EQ(table.players[0]->ranking.size(), 1) << "the remaining player has won";

    // A player who leaves while still joining is not in the match afterwards.
    const auto joining = manager.find_quick_match_async(3);
    // Leaves before the search had a chance to finish, so the search has to report failure rather
    // than seat the player later.
    manager.leave_match_async();
    EXPECT_FALSE(table.done(player, joining));
    table.step(0.05, 5);
    EXPECT_EQ(manager.match_id, "");
    // Asks for a waiting match of three as somebody else would. It must be empty, or the player
    // who left would still hold a seat.
    EXPECT_FALSE(player.network.back_end().part<Matches>().find_quick("somebody", {.size = 3}).match->has_people());

    // The match that was left had already begun, so it can't be entered again.
    const auto refused = table.done(player, manager.join_match_by_id_async(left));
    EXPECT_EQ(refused.error, "join_failed");
    // The argument is what the player reads if no reason is stored. Taking the reason clears it,
    // so the second call returns the argument.
    EXPECT_EQ(manager.take_join_error_message("Dommage"), "Cette partie a déjà commencé.");
    EXPECT_EQ(manager.take_join_error_message("Dommage"), "Dommage") << "the reason is only returned once";
}

TEST(Lobby, ReadsItsStateAndPredictsSeats)
{
    // An empty payload gives a usable lobby: four seats, automatic start and no countdown.
    const LobbyState none = LobbyState::from_payload(Json::object());
    EXPECT_TRUE(none.empty && none.auto_start && none.target_size == 4 && !none.has_countdown());
    const LobbyState lobby =
        LobbyState::from_payload(Json::parse(R"({"seats":{"10":"c","2":"b","0":"a","3":null,"4":""},
        "targetSize":6,"countdownSec":0,"autoStart":null,"hostUserId":"b","clubs":{"a":{"tag":"OK"},"b":"no"}})"));
    // Seats are ordered as numbers: 0, 2, 10 gives a, b, c, while an order as text would put 10
    // before 2. Null and empty names don't occupy a seat.
    EXPECT_EQ(lobby.occupants, (std::vector<std::string>{"a", "b", "c"}));
    // A countdown of 0 is still a countdown, unlike a missing one, and a null for the automatic
    // start falls back to true.
    EXPECT_TRUE(lobby.target_size == 4 && lobby.has_countdown() && lobby.auto_start && lobby.is_host("b"));
    // The prediction closes the gaps: c sits on 10 in the lobby, but is third in the order and
    // gets 2. Strangers get -1.
    EXPECT_EQ(lobby.projected_seat("c"), 2);
    EXPECT_EQ(lobby.projected_seat("d"), -1);
    // The entry of b is text instead of an object and adds nothing, so only the tag of a remains.
    EXPECT_EQ(lobby.club_tag_of("a") + lobby.club_tag_of("b"), "OK");
}
