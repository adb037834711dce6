/*
 * Checks how the calls of BackendTransport turn raw answers into typed results, using a back end
 * that replays answers and records what it was sent. Its coroutines finish without suspending, so
 * a test can read result() directly after a call. A test sets the answers first, makes the call
 * and then compares the result or the recorded parameters. Answers are used up until one is left,
 * and that one is repeated, so several calls can share a single scripted answer.
 */
#include "engine/base/log.h"
#include "engine/scene/tree.h"
#include "game/connections/online/calls/backend_transport.h"
#include <gtest/gtest.h>

namespace {

/// A back end whose answers are set by the test.
struct Scripted : BackendTransport {
    bool is_authenticated() const override { return has_session; }
    bool is_guest() const override { return false; }
    std::string get_user_id() const override { return "me"; }
    bool is_socket_connected() const override { return has_session; }
    Task<bool> ensure_authenticated_async() override { co_return has_session; }
    Task<bool> ensure_online_ready_async() override { co_return has_session; }
    // Records the call before answering, so requests can be checked even when the answer is an
    // error. With two answers, the first call gets the first one and later calls get the second.
    // The list must not be empty, since front() needs an element.
    Task<BackendAnswer> call_async(std::string name, Json with) override
    {
        calls.emplace_back(name, with);
        if (answers.size() > 1) {
            // Copied out, because erasing the first element would leave a reference pointing to a
            // different answer.
            const BackendAnswer next = answers.front();
            answers.erase(answers.begin());
            co_return next;
        }
        co_return answers.front();
    }
    Task<BackendAnswer> socket_call_async(std::string name, Json with) override { return call_async(name, with); }

    bool has_session = true;
    std::vector<BackendAnswer> answers;
    std::vector<std::pair<std::string, Json>> calls;
};

struct Transport : testing::Test {
    // Declared before the back end, which is started in this tree while the members are
    // initialised in order.
    Tree tree;
    Scripted& back_end = tree.start_service<Scripted>();
    // Discards log lines while a test runs; most cases here provoke failures on purpose.
    LogCapture quiet{[](LogLevel, const std::string&) { }};
};

}

static BackendAnswer _reply(Json body)
{
    return {200, "", std::move(body)};
}

TEST_F(Transport, TranslatesErrorsForEachFamilyOfCalls)
{
    // One failure has up to four names, depending on the family of the call. A refusal by the
    // server is different: its own error text passes through every family unchanged.
    struct Case {
        const char* name;
        bool has_session;
        BackendAnswer answer;
        const char *generic, *economy, *wheel, *picture;
    };
    for (const Case& c :
        {Case{"no session", false, {}, "not_authenticated", "offline", "NOT_AUTHENTICATED", "not_authenticated"},
            {"no answer", true, {0, "time is up", nullptr}, "rpc_failed", "network_error", "NETWORK_ERROR", "network"},
            {"an error", true, {500, "", Json::object()}, "rpc_failed", "network_error", "NETWORK_ERROR", "network"},
            {"null", true, _reply(nullptr), "rpc_failed", "server_error", "SERVER_ERROR", "network"},
            {"a list", true, _reply(Json::array()), "rpc_failed", "server_error", "SERVER_ERROR", "network"},
            {"a refusal", true, _reply({{"ok", false}, {"error", "rate_limited"}}), "rate_limited", "rate_limited",
                "rate_limited", "rate_limited"}}) {
        SCOPED_TRACE(c.name);
        back_end.has_session = c.has_session;
        // A single answer is repeated, so the four families and the group list below see the same
        // failure.
        back_end.answers = {c.answer};
        back_end.calls.clear();
        EXPECT_EQ(back_end.json_rpc_async("rpc_x").result().error, c.generic);
        EXPECT_EQ(text_in(back_end.economy_rpc_async("rpc_x").result(), "error"), c.economy);
        EXPECT_EQ(text_in(back_end.fortune_wheel_rpc_async("rpc_x").result(), "error"), c.wheel);
        EXPECT_EQ(back_end.remove_profile_picture_async().result().error, c.picture);
        EXPECT_EQ(back_end.calls.empty(), !c.has_session) << "nothing is sent without a session";
        const auto groups = back_end.list_my_groups_async().result();
        EXPECT_FALSE(groups.ok);
        EXPECT_TRUE(groups.groups.empty());
    }
    // A list in the reply is used, whatever else the reply contains.
    back_end.answers = {_reply({{"results", {{{"id", "zoe"}}}}, {"error", "truncated"}})};
    // The reply has no "ok" field and even names an error, but the list decides: the search
    // succeeds and the error text is kept beside it. The record holds just an id, so accepting
    // friend requests is the default.
    const auto found = back_end.search_players_async("z").result();
    EXPECT_TRUE(found.ok);
    EXPECT_EQ(found.error, "truncated");
    EXPECT_TRUE(found.results.at(0).accepts_friend_requests);
    // The opposite case: "ok" is true but there is no list. The empty error text is replaced by a
    // usable code.
    back_end.answers = {_reply({{"ok", true}, {"error", ""}})};
    EXPECT_EQ(back_end.search_players_async("z").result().error, "rpc_failed")
        << "a reply without a list counts as failed";
    back_end.answers = {_reply({{"ok", true}})};
    EXPECT_EQ(back_end.search_players_async("z").result().error, "rpc_failed");
}

TEST_F(Transport, ReadsRecordsWithTheirDefaults)
{
    // The 7 isn't an object and is skipped, which leaves two groups of three entries. The first
    // lacks a count and gets -1, which keeps "unknown" apart from zero; the second has 2.0, which
    // is read as 2.
    back_end.answers = {_reply({{"groups", {{{"groupId", "g"}}, 7, {{"groupId", "h"}, {"unreadCount", 2.0}}}}})};
    const auto groups = back_end.list_my_groups_async().result().groups;
    ASSERT_EQ(groups.size(), 2u);
    EXPECT_EQ(groups[0].unread_count, -1);
    EXPECT_EQ(groups[0].role, "MEMBER");
    EXPECT_EQ(groups[1].unread_count, 2);

    const auto player = [](int seat, int placement) { return Json{{"seat", seat}, {"placement", placement}}; };
    // Placement 0 stands for no place and is sorted last. Seats 2 and 3 come first with placements
    // 1 and 2; seats 1 and 0 share placement 0 and are then ordered by seat, although they arrive
    // the other way round.
    back_end.answers = {_reply({{"match", {{"players", {player(3, 2), player(1, 0), player(2, 1), player(0, 0)}}}}})};
    std::vector<int> seats;
    const MatchDetails match = *back_end.fetch_match_details_async("m").result().match;
    for (const MatchPlayer& shown : match.players)
        seats.push_back(shown.seat);
    EXPECT_EQ(seats, (std::vector{2, 3, 0, 1}));

    // The fraction .75 is dropped, so the time is a whole second in milliseconds, and a missing
    // time becomes 0. Content that is a list instead of an object is read as empty.
    back_end.answers = {_reply({{"notifications",
        {{{"id", "a"}, {"create_time", "2026-01-31T12:00:00.75Z"}, {"content", {1, 2}}}, {{"id", "b"}}}}})};
    const auto notifications = back_end.list_notifications_async().result().notifications;
    EXPECT_EQ(notifications.at(0).create_time_ms, 1769860800000);
    EXPECT_TRUE(notifications.at(0).content.empty());
    EXPECT_EQ(notifications.at(1).create_time_ms, 0);
    // No cursor was given, so the parameter is left out instead of being sent empty.
    EXPECT_FALSE(back_end.calls.back().second.contains("cursor"));

    back_end.answers = {_reply({{"friends",
        {{{"state", 3}, {"user", {{"id", "zoe"}, {"location", "fr"}, {"avatar_url", "http://elsewhere"}}}}}}})};
    // Copied out of the temporary result, which is gone at the end of this statement.
    const FriendRecord zoe = back_end.list_friends_async().result().friends.at(0);
    EXPECT_EQ(zoe.country, "FR");
    // The address given in the record isn't accepted and becomes empty, while the rest of the
    // record is still used.
    EXPECT_EQ(zoe.avatar_url, "");
    EXPECT_EQ(zoe.state, FriendRecord::BLOCKED);
}

TEST_F(Transport, ReadsUsersInBatchesAndKeepsPartialResults)
{
    std::vector<std::string> ids(120);
    for (std::size_t i = 0; i < ids.size(); i++)
        ids[i] = std::to_string(i);
    // The 120 ids are split into groups of 50, 50 and 20. The second request fails, so the third
    // isn't sent, and the country from the first group is returned together with the error.
    back_end.answers = {_reply({{"users", {{{"id", "0"}, {"location", "BE"}}}}}), {503, "busy", nullptr}};
    const auto countries = back_end.fetch_user_countries_async(ids).result();
    EXPECT_EQ(back_end.calls.size(), 2u);
    EXPECT_EQ(back_end.calls[0].second["ids"].size(), 50u);
    EXPECT_EQ(countries.error, "network");
    EXPECT_EQ(countries.countries.at("0"), "BE");
    // With each request succeeding, the last one carries the remaining 20 ids.
    back_end.answers = {_reply({{"users", Json::array()}})};
    back_end.calls.clear();
    back_end.fetch_user_countries_async(ids);
    EXPECT_EQ(back_end.calls.back().second["ids"].size(), 20u);
}

TEST_F(Transport, LeavesOutUnchangedAndInvalidParameters)
{
    back_end.answers = {_reply(Json::object())};
    // The argument is evaluated before the body runs, so the call has already been recorded as the
    // last one. Its value isn't needed.
    const auto sent = [&](auto&&) { return back_end.calls.back().second; };
    // An empty name means "unchanged" and isn't sent; the server would otherwise receive an empty
    // name.
    EXPECT_EQ(sent(back_end.update_group_async("g", "", "new")), (Json{{"group_id", "g"}, {"description", "new"}}));
    EXPECT_EQ(sent(back_end.fortune_wheel_spin_async("w", "r", true)),
        (Json{{"wheel_id", "w"}, {"request_id", "r"}, {"has_premium_pass", true}}));
    back_end.calls.clear();
    // An empty list of ids and an unknown country are both settled without a request.
    back_end.delete_notifications_async({});
    back_end.set_account_country_async("Atlantis");
    EXPECT_TRUE(back_end.calls.empty());
    // Spaces are removed and letters raised before the check, so " be " is valid. The accepted
    // code is also kept for get_account_country.
    back_end.set_account_country_async(" be ");
    EXPECT_EQ(back_end.calls.back().second, (Json{{"location", "BE"}}));
    EXPECT_EQ(back_end.get_account_country(), "BE");
}
