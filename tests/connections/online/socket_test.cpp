/*
 * Runs the online manager against a simulated network whose clock moves when a test steps the
 * tree, so minutes of waiting pass without real delays. A test first makes the manager ready,
 * attaches counters to its signals and then disturbs the network by ending, breaking, silencing or
 * cutting sockets. The order matters, because counters attached later would miss the events they
 * are meant to count. The expectations separate a short interruption, which the line survives,
 * from a lost connection, a deliberate close and a missing answer.
 */
#include "engine/platform/scripted_device.h"
#include "tests/connections/online/online_game.h"

TEST(Socket, ReconnectsWithIncreasingDelays)
{
    OnlineGame game;
    game.done(game.manager->ensure_online_ready_async());
    int losses = 0, returns = 0;
    game.events.net_connection_lost.connect([&] { losses++; });
    game.manager->socket_connected.connect([&] { returns++; });
    game.manager->match_id = "a match";

    std::vector<int> waits;
    // Taken before the sockets are ended, so the first entry measures the time from the loss to
    // the first try. Afterwards the exchange moves this mark to the present try, and an entry is
    // the gap between two neighbouring tries.
    std::int64_t last = game.tree.clock().milliseconds();
    game.network.requested.connect([&] {
        const std::int64_t now = game.tree.clock().milliseconds();
        waits.push_back(int(std::round(double(now - std::exchange(last, now)) / 1000)));
    });
    // Seven refusals and the accepted eighth try produce the eight waits expected below: the delay
    // doubles from 2 to 32 seconds and then stays at 60, where doubling would give 64.
    game.network.refused_sockets = 7;
    game.network.end_sockets();
    EXPECT_EQ(losses, 1);
    EXPECT_EQ(game.manager->match_id, "") << "the match doesn't continue on a new socket";
    // The limit of 20 requests ends the loop if tries go on without a successful return; the
    // comparison of waits then fails.
    while (returns == 0 && waits.size() < 20)
        game.tree.step(0.1);
    EXPECT_EQ(waits, (std::vector{2, 4, 8, 16, 32, 60, 60, 60}));
    EXPECT_EQ(losses, 1);

    // If the player has reconnected in another way, the game stops trying.
    game.network.end_sockets();
    // This reconnects before the first automatic try is due. The waits are cleared afterwards, so
    // a request made by the call itself isn't mistaken for a retry, and ten quiet seconds leave
    // ample room for a delay that starts at two.
    game.done(game.manager->ensure_online_ready_async());
    waits.clear();
    game.tree.run_for(10);
    EXPECT_TRUE(waits.empty());
    // Without a session, the game doesn't reconnect.
    game.done(game.manager->logout_async());
    EXPECT_EQ(game.network.back_end().lines.count(), 0);
    waits.clear();
    // Longer than the longest delay of 60 seconds, so even a retry at the slowest pace would show
    // up.
    game.tree.run_for(100);
    EXPECT_TRUE(waits.empty());
}

TEST(Socket, ReconnectsSoonerWhileTheGameIsVisible)
{
    // Declared before the game and therefore destroyed after it, so the device exists for as long
    // as the game can use it.
    ScriptedDevice device;
    OnlineGame game;
    game.tree.provide_service<Device>(device);
    game.start();
    game.done(game.manager->ensure_online_ready_async());
    int tries = 0;
    game.network.requested.connect([&] { tries++; });
    const auto tries_within = [&](double seconds) {
        tries = 0;
        game.tree.run_for(seconds);
        return tries;
    };
    // Far more refusals than the roughly 34 tries expected in the two periods, so no try succeeds
    // by accident before the refusals are lifted.
    game.network.refused_sockets = 1000;
    game.network.end_sockets();
    // About 24 tries a minute means a try every 2.5 seconds on average. Without focus, 10 tries in
    // 600 seconds match the long delay of 60 seconds.
    EXPECT_NEAR(tries_within(60), 24, 5);
    device.focus_lost.emit();
    EXPECT_NEAR(tries_within(600), 10, 1);
    game.network.refused_sockets = 0;
    device.focus_gained.emit();
    // Half a second is much shorter than the 60-second delay, so the connection must come from a
    // try caused by the regained focus.
    game.tree.run_for(0.5);
    EXPECT_TRUE(game.manager->is_socket_connected());
}

TEST(Socket, NoticesADeadConnection)
{
    OnlineGame game;
    game.done(game.manager->ensure_online_ready_async());
    int losses = 0;
    game.events.net_connection_lost.connect([&] { losses++; });
    // Unlike the tests that end sockets, this one cuts the network, and the loss has to be
    // inferred from silence. After 110 seconds the manager has reported it once and the back end
    // has dropped its line too.
    game.network.set_cut(true);
    for (int i = 0; i < 110; i++)
        game.tree.step(1);
    EXPECT_EQ(losses, 1);
    EXPECT_EQ(game.network.back_end().lines.count(), 0);
}

TEST(Socket, SurvivesALostConnection)
{
    OnlineGame game;
    game.done(game.manager->ensure_online_ready_async());
    int losses = 0;
    game.events.net_connection_lost.connect([&] { losses++; });
    // The reference is taken once and used through all the interruptions below. The away signal is
    // therefore expected from the same line object, which has to stay in place while sockets are
    // replaced.
    Line& line = *game.network.back_end().lines.of(game.manager->get_user_id()).at(0);
    std::vector<bool> away;
    line.away_changed.connect([&] { away.push_back(line.is_away()); });
    std::vector<bool> waiting;
    game.events.net_line_waiting.connect([&](bool is_waiting) { waiting.push_back(is_waiting); });
    // Checks one interruption: the line went away and came back once, and the game heard of a wait
    // only if is_reported is true. The exchanges empty both lists for the next call. A message
    // sent over the line must then arrive exactly once, neither lost nor doubled.
    const auto expect_return = [&](bool is_reported, double seconds) {
        game.tree.run_for(seconds);
        EXPECT_EQ(std::exchange(away, {}), (std::vector{true, false}));
        EXPECT_EQ(std::exchange(waiting, {}), is_reported ? std::vector({true, false}) : std::vector<bool>());
        int events = 0;
        Connection listening = game.manager->friends_changed.connect([&] { events++; });
        game.network.back_end().lines.tell(game.manager->get_user_id(), "friends_changed", Json::object());
        game.tree.run_for(0.1);
        EXPECT_EQ(events, 1);
        // The handler refers to the local counter, so it has to be disconnected before the lambda
        // returns; the next call would otherwise write to a variable that no longer exists.
        listening.disconnect();
    };
    // A broken socket is replaced within 0.1 seconds and without a reported wait. A silent one
    // takes longer to notice, which is why the next case allows 60 seconds and expects a report.
    game.network.break_sockets();
    expect_return(false, 0.1);
    game.network.silence_sockets();
    expect_return(true, 60);
    game.network.set_cut(true);
    // A cut of 80 seconds is still survived, while the 110 seconds in the test of a dead
    // connection are too long.
    game.tree.run_for(80);
    game.network.set_cut(false);
    expect_return(true, 5);
    EXPECT_EQ(losses, 0);

    // Closing the game ends the connection immediately.
    game.manager->disconnect_all();
    game.tree.run_for(0.1);
    EXPECT_EQ(game.network.back_end().lines.count(), 0);
    EXPECT_TRUE(away.empty());
}

TEST(Socket, CanBeClosedByAHandlerOfItsWaitingSignal)
{
    OnlineGame game;
    game.done(game.manager->ensure_online_ready_async());
    std::vector<bool> waiting;
    // The manager is closed from inside the emission that ends the wait, so its own code continues
    // after the handler with the socket already gone. A further report or a new connection would
    // show in the two expectations.
    game.events.net_line_waiting.connect([&](bool is_waiting) {
        waiting.push_back(is_waiting);
        if (!is_waiting)
            game.manager->disconnect_all();
    });
    game.network.set_cut(true);
    game.tree.run_for(110);
    EXPECT_EQ(waiting, (std::vector{true, false}));
    EXPECT_FALSE(game.manager->is_socket_connected());
}

namespace {

/// Makes protected functions accessible to tests.
struct OpenManager : NetworkManager {
    using NetworkManager::_await_with_timeout;
    using NetworkManager::socket_call_async;
    using NetworkManager::watch_line;
    Task<BackendAnswer> slow() { return call_async("read_account", Json::object()); }
};

}

TEST(Socket, TimesOutAfterEightSecondsAndAnnouncesLateReplies)
{
    OnlineGame game;
    auto& manager = game.tree.start_service<OpenManager>();
    game.done(manager.ensure_online_ready_async());
    // Only one answer is lost, so the second call shows that a timeout leaves the socket usable.
    game.network.lost_answers = 1;
    const std::int64_t start = game.tree.clock().milliseconds();
    const BackendAnswer lost = game.done(manager.socket_call_async("read_account", Json::object()));
    EXPECT_NEAR(double(game.tree.clock().milliseconds() - start), 8000, 100);
    EXPECT_EQ(lost.message, "Délai d'attente dépassé (8s) : aucune réponse du serveur.");
    EXPECT_TRUE(game.done(manager.socket_call_async("read_account", Json::object())).is_ok());

    // With this delay the answer needs more than 8 but at most 11 seconds: the wait ends with
    // status 0, and the callback for late answers runs during the 3 seconds that follow.
    game.network.delay = 5;
    bool has_come_late = false;
    EXPECT_EQ(
        game.done(manager._await_with_timeout(manager.slow(), 8, [&](const auto&) { has_come_late = true; })).status,
        0);
    EXPECT_FALSE(has_come_late);
    game.tree.run_for(3);
    EXPECT_TRUE(has_come_late);
    // Closing the socket ends all pending calls immediately.
    const auto waiting = manager.socket_call_async("read_account", Json::object());
    manager.disconnect_all();
    EXPECT_FALSE(game.done(waiting, 0.1).is_ok());
}

TEST(Socket, ReportsThreeSecondsOfSilenceDuringAMatch)
{
    OnlineGame game;
    auto& manager = game.tree.start_service<OpenManager>();
    game.done(manager.ensure_online_ready_async());
    manager.watch_line(true);
    std::vector<bool> waiting;
    game.events.net_line_waiting.connect([&](bool is_waiting) { waiting.push_back(is_waiting); });
    int losses = 0;
    // Counts a loss only if the wait has already been reported as over at that moment, so the
    // order of the two signals is checked as well.
    game.events.net_connection_lost.connect([&] { losses += waiting == std::vector{true, false}; });
    game.network.set_cut(true);
    // The limit of 3 seconds is enclosed from both sides: nothing is reported after 2.7 seconds,
    // and the wait is after 3.3.
    game.tree.run_for(2.7);
    EXPECT_TRUE(waiting.empty());
    game.tree.run_for(0.6);
    EXPECT_EQ(waiting, std::vector{true});
    game.network.set_cut(false);
    game.tree.run_for(0.3);
    EXPECT_EQ(std::exchange(waiting, {}), (std::vector{true, false}));
    game.network.set_cut(true);
    game.tree.run_for(60);
    EXPECT_EQ(losses, 1) << "the connection is given up, and the wait is over";
}

TEST(Socket, ClosingItOnPurposeLeavesTheMatchOnce)
{
    OnlineGame game;
    game.done(game.manager->ensure_online_ready_async());
    int left = 0;
    game.manager->match_left.connect([&] { left++; });
    game.manager->match_id = "a match";
    game.manager->disconnect_all();
    game.manager->disconnect_all();
    EXPECT_EQ(left, 1);
}

TEST(Socket, SigningOutIsNotAnnouncedAsALostConnection)
{
    OnlineGame game;
    int losses = 0;
    game.events.net_connection_lost.connect([&] { losses++; });
    game.done(game.manager->ensure_online_ready_async());
    game.done(game.manager->logout_async());
    game.done(game.manager->ensure_online_ready_async());
    // Neither an error status nor a 200 with an unreadable body counts as a deletion, so the
    // session and its socket must remain. With no scripted reply left, the last deletion succeeds,
    // and closing the socket isn't announced as a loss.
    for (const HttpReply& reply : {HttpReply{503}, HttpReply{200, "<html>soon</html>"}}) {
        game.network.answers.push_back(reply);
        EXPECT_FALSE(game.done(game.manager->delete_account_async()).ok) << reply.status;
        game.tree.run_for(3);
        EXPECT_TRUE(game.manager->is_socket_connected());
    }
    EXPECT_TRUE(game.done(game.manager->delete_account_async()).ok);
    game.tree.run_for(3);
    EXPECT_EQ(losses, 0);
}
