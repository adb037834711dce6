/*
 * Measures two reads at the back end: the list of a player's groups, and the details of one group.
 * Before that, twenty accounts join each of ten groups, where 200 messages are written. The first
 * account then asks for both, with the token of its session.
 */
#include "server/groups/groups.h"
#include "server/accounts/accounts.h"
#include "server/host/host.h"
#include "tools/bench/bench.h"

MEASURE(groups_ms, "reading the player's ten groups of 20 with their news, then the members of one, at the back end")
{
    constexpr int GROUPS = 10, MEMBERS = 20, MESSAGES = 200;
    BackEnd back_end;
    open_modules(back_end);
    auto& accounts = back_end.part<Accounts>();
    auto& groups = back_end.part<Groups>();
    std::vector<std::string> ids;
    std::string token, group;
    back_end.calls.together([&] {
        for (int i = 0; i < MEMBERS; i++)
            ids.push_back(accounts.create({"email", std::to_string(i)}));
        token = text_in(accounts.open_session(ids[0]), "token");
        for (int i = 0; i < GROUPS; i++) {
            group = groups.create(ids[1], "Les Dés", "🎲");
            for (const std::string& id : ids)
                groups.join(group, id);
            for (int message = 0; message < MESSAGES; message++) {
                back_end.clock.advance(1); // otherwise, the members would reach the message limit
                // The writers take turns from account 1 to 19: message 18 comes from account 19,
                // and message 19 from account 1 again. Account 0, which does the reading, writes
                // nothing, so all the messages come from others.
                back_end.part<Messages>().write(group, ids[std::size_t(1 + message % (MEMBERS - 1))], "On joue ?",
                    fmt::format("{} {}", group, message));
            }
        }
        return Reply();
    });
    const auto ask = [&](const char* call, const Json& with) {
        back_end.calls.take({call, with.dump(), token, "", ""}, [](int, const std::string&) { });
    };
    return nanoseconds_of([&] {
        back_end.clock.advance(1); // otherwise, the call limit would be reached
        ask("rpc_list_my_groups", Json::object());
        // `group` still holds the last group that was created.
        ask("rpc_get_group_details", {{"group_id", group}});
    }) / 1e6;
}
