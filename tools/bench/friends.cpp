/*
 * Measures what it costs the back end when a player with many friends connects, follows them and
 * disconnects. The friends are prepared before the clock runs: each has an account, a friendship
 * in both directions, an open line and the player among those followed.
 */
#include "server/friends/friends.h"
#include "server/accounts/accounts.h"
#include "server/base/deaf_wire.h"
#include "server/host/host.h"
#include "tools/bench/bench.h"

MEASURE(friends_arrival_us, "a player with 100 online friends connects, follows them and leaves; all of them are told")
{
    constexpr int FRIENDS = 100;
    BackEnd back_end;
    open_modules(back_end);
    auto& accounts = back_end.part<Accounts>();
    auto& friends = back_end.part<Friends>();
    const auto open_line = [&](const std::string& id) -> Line& {
        return back_end.lines.open({id, ""}, std::make_shared<DeafWire>());
    };
    const auto follow = [&](Line& line, const Json& ids) {
        // The request is turned into text here, so the measured time includes that step.
        back_end.calls.take_frame(line, Json{{"id", 1}, {"call", "follow_users"}, {"with", {{"ids", ids}}}}.dump());
    };
    const std::string player = accounts.create({"device", "player"});
    Json ids = Json::array();
    for (int i = 0; i < FRIENDS; i++) {
        const std::string id = accounts.create({"device", std::to_string(i)});
        friends.add(player, id);
        friends.add(id, player);
        follow(open_line(id), {player});
        ids.push_back(id);
    }
    return nanoseconds_of([&] {
        back_end.clock.advance(1); // otherwise, the call limit would be reached
        Line& line = open_line(player);
        follow(line, ids);
        // Leaves things as they were before the round. Otherwise, each repetition would add one
        // more open line for the player.
        back_end.lines.close(line);
    }) / 1000;
}
