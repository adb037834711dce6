/*
 * Plays through the life of clubs from outside: four test clients send calls, and the tests
 * compare the replies, often just the error text, where an empty one means success. Each test
 * builds a fresh town in which Zoe already owns an open club. Matches bring that club weekly
 * points, the points open chests and decide its place on the leaderboard, and a code ties a new
 * member to the player who invited him. The tests move the clock themselves to cross days, weeks
 * and deadlines. Later checks in a test build on what its earlier calls left behind.
 */
#include "server/accounts/public_words.h"
#include "server/clubs/recruits.h"
#include "tests/server/club_town.h"

namespace {

/// Zoe founds a club, Max and Tom want to join it, and Eve plays against all of them.
struct Lions : ClubTown {
    // Zoe and Max get accounts while Tom and Eve stay guests, which several tests rely on. Zoe's
    // account has to exist before the club, because guests can't found one and club would then
    // hold no usable id.
    Lions()
    {
        for (Client* player : {&zoe, &max})
            player->open_accounts();
        club = text_in(found(zoe, "LION", "Les Lions de Lomé", "open"), "group_id");
    }
    static Json found(Client& player, const char* tag, const char* name, const char* mode)
    {
        return player.call("rpc_club_create", {{"tag", tag}, {"name", name}, {"mode", mode}});
    }
    // Returns the error. An empty one means that the player has joined or, if the club asks for
    // approval, that the request was stored.
    std::string join(Client& player, const std::string& ref = "", const std::string& device = "")
    {
        return why(player.call("rpc_club_join", {{"group_id", club}, {"ref", ref}, {"device", device}}));
    }
    /// Does something to another member. Returns the error.
    std::string act(Client& player, const char* call, const Client& other, const Json& more = Json::object())
    {
        Json with{{"group_id", club}, {"user_id", other.user_id}};
        with.update(more);
        return why(player.call(call, with));
    }
    std::string set_role(Client& player, const Client& other, const char* role)
    {
        return act(player, "rpc_club_set_role", other, {{"role", role}});
    }
    static Json mine(Client& player) { return player.call("rpc_club_mine")["club"]; }
    /// Plays against players of other clubs, on days on which the matches still count.
    void play_counted(const Client& player, int times, bool has_won = true)
    {
        // Five matches count on one day, so a new day begins before the 6th, the 11th and so on.
        // The counter starts from zero in every call and ignores matches that were already played
        // today.
        for (int i = 0; i < times; i++) {
            if (i > 0 && i % 5 == 0)
                wait(1);
            // The first player listed wins. A win brings the club 15 points and a defeat 10, so
            // five wins make 75 points and six make 90.
            if (has_won)
                play({player.user_id, eve.user_id});
            else
                play({eve.user_id, player.user_id});
        }
    }
    // Only the id of the week is sent, so a test can keep the week of an earlier reply and claim
    // its chest after that week has ended.
    std::string claim(Client& player, const Json& week, const char* tier)
    {
        return why(player.call("rpc_club_claim_chest", {{"week", week["week"]}, {"tier", tier}}));
    }

    Client zoe{*this, "the device of Zoe"}, max{*this, "the device of Max"}, tom{*this, "the device of Tom"},
        eve{*this, "the device of Eve"};
    std::string club;
};

}

TEST(Clubs, AreFoundAndJoinedByTheirRules)
{
    Lions c;
    EXPECT_EQ(c.why(c.found(c.tom, "TIGR", "Les Tigres", "open")), "account_required") << "guests can't found a club";
    EXPECT_EQ(c.why(c.found(c.zoe, "TIGR", "Les Tigres", "open")), "already_in_club");
    // Max has an account and no club, so these refusals come from the tag or the name itself.
    const std::tuple<const char*, const char*, const char*> refused[] = {
        {"LION", "Les Lions", "tag_taken"},
        {"L123", "Les Lions", "invalid_tag"},
        {"lion", "Les Lions", "invalid_tag"},
        {"TIGR", " T ", "invalid_name"},
        {"TIGR", "Les Tigres !", "invalid_name"},
        {"TIGR", "Les Modérateurs Staff", "forbidden_text"},
        {"PUTE", "Les Tigres", "forbidden_text"},
    };
    for (const auto& [tag, name, reason] : refused)
        EXPECT_EQ(c.why(c.found(c.max, tag, name, "open")), reason) << tag << " " << name;
    EXPECT_EQ(c.why(c.max.call("rpc_club_create", {{"tag", "TIGR"}, {"name", "Tigres"}, {"emblem", {{"shape", 9}}}})),
        "invalid_emblem");

    // The search ignores the leading space and the capital letter of the name.
    EXPECT_EQ(c.max.call("rpc_club_search", {{"q", " lomé"}, {"only_joinable", true}})["clubs"][0]["tag"], "LION");
    EXPECT_EQ(c.max.call("rpc_club_search", {{"q", "lion"}})["clubs"].size(), 1u)
        << "a club that matches by its tag and its name is listed once";
    const Json shown = c.max.call("rpc_club_get", {{"tag", "LION"}});
    EXPECT_FALSE(shown["member"]);
    EXPECT_FALSE(shown["club"].contains("members")) << "visitors don't see the members";
    EXPECT_EQ(shown["club"]["level"], 1);
    EXPECT_EQ(c.why(c.max.call("rpc_club_get", {{"tag", "OURS"}})), "club_not_found");

    EXPECT_EQ(c.join(c.max), "");
    EXPECT_EQ(c.join(c.max), "already_member");
    EXPECT_EQ(text_in(dictionary_in(dictionary_in(c.zoe.event, "body"), "content"), "actionType"), "OPEN_CLUB");
    EXPECT_EQ(c.why(c.zoe.call("rpc_club_leave")), "owner_must_transfer");

    c.zoe.call("rpc_club_update", {{"group_id", c.club}, {"mode", "request"}});
    // An empty error doesn't mean membership here: the club now asks for approval, so Tom has a
    // pending request.
    EXPECT_EQ(c.join(c.tom), "");
    EXPECT_EQ(c.tom.call("rpc_club_mine")["pending"]["tag"], "LION");
    EXPECT_EQ(c.join(c.tom), "already_requested");
    // With an account, Tom gets past the check for guests, and his pending request is what stops
    // him from founding a club.
    c.tom.open_accounts();
    EXPECT_EQ(c.why(c.found(c.tom, "TIGR", "Les Tigres", "open")), "already_requesting");
    // Max is a plain member: he learns how many requests are waiting, but not whose they are, and
    // he can't answer them.
    EXPECT_EQ(c.mine(c.max)["requests"], Json::array());
    EXPECT_EQ(c.mine(c.max)["pending_requests"], 1);
    EXPECT_EQ(c.act(c.max, "rpc_club_respond_request", c.tom, {{"accept", true}}), "forbidden");
    EXPECT_EQ(c.act(c.zoe, "rpc_club_respond_request", c.tom, {{"accept", true}}), "");
    EXPECT_EQ(c.act(c.zoe, "rpc_club_respond_request", c.tom, {{"accept", true}}), "request_not_found")
        << "the player is already a member";
    // Zoe, Max and Tom. The second acceptance hasn't added Tom again.
    EXPECT_EQ(c.mine(c.tom)["member_count"], 3);

    c.zoe.call("rpc_club_update", {{"group_id", c.club}, {"mode", "closed"}});
    EXPECT_EQ(c.join(c.eve), "club_closed");
    EXPECT_EQ(c.eve.call("rpc_club_search", {{"only_joinable", true}})["clubs"], Json::array());
}

TEST(Clubs, HaveAMaximumSize)
{
    Lions c;
    auto& clubs = c.back_end.part<Clubs>();
    std::vector<std::unique_ptr<Client>> others;
    // Zoe is a member too, so MAX_MEMBERS - 1 clients join. ASSERT_EQ has to end the test at the
    // first refusal, because the count would stop rising and the loop would never finish.
    while (clubs.member_count(c.club) < ClubRules::MAX_MEMBERS) {
        others.push_back(std::make_unique<Client>(c, fmt::format("the device number {}", others.size())));
        ASSERT_EQ(c.join(*others.back()), "");
    }
    EXPECT_EQ(c.join(c.max), "club_full");
    // Fills the places for lieutenants, starting with others[0]. The last check needs a player who
    // wasn't promoted here, so others[3] fits as long as MAX_LIEUTENANTS is at most 3.
    for (int i = 0; i < ClubRules::MAX_LIEUTENANTS; i++)
        EXPECT_EQ(c.set_role(c.zoe, *others[std::size_t(i)], "ADMIN"), "");
    EXPECT_EQ(c.set_role(c.zoe, *others[0], "ADMIN"), "") << "the player is already a lieutenant";
    EXPECT_EQ(c.set_role(c.zoe, *others[3], "ADMIN"), "too_many_lieutenants");
}

TEST(Clubs, CanBeJoinedOnceOpenDespiteManyPendingRequests)
{
    Lions c;
    // Each request comes from a new account, because a player can't ask the same club twice.
    for (std::size_t i = 0; i < Clubs::MOST_REQUESTS; i++)
        c.back_end.part<Clubs>().ask(
            {c.back_end.part<Accounts>().create({"device", std::to_string(i)}), c.club, "", ""});
    // The order matters: the refused request leaves Max outside, so he can try again once the club
    // is open. The other way round, he would already be a member at the second attempt.
    for (const auto& [mode, refusal] : {std::pair("request", "too_many_requests"), {"open", ""}}) {
        c.zoe.call("rpc_club_update", {{"group_id", c.club}, {"mode", mode}});
        EXPECT_EQ(c.join(c.max), refusal);
    }
}

TEST(Clubs, OwnersAndAdminsManageMembers)
{
    Lions c;
    c.join(c.max);
    c.join(c.tom);
    EXPECT_EQ(c.set_role(c.max, c.tom, "ADMIN"), "forbidden");
    EXPECT_EQ(c.set_role(c.zoe, c.max, "ADMIN"), "");
    EXPECT_EQ(c.why(c.max.call("rpc_club_update", {{"group_id", c.club}, {"motto", "Rugir ensemble"}})), "");
    // The refused motto must not replace the first one, which is checked again after the transfer.
    EXPECT_EQ(c.why(c.max.call("rpc_club_update", {{"group_id", c.club}, {"motto", "Allez sur exemple.com"}})),
        "forbidden_text");
    EXPECT_EQ(c.why(c.max.call("rpc_club_update", {{"group_id", c.club}, {"name", "Les Chats"}})), "forbidden");
    EXPECT_EQ(c.act(c.max, "rpc_club_kick", c.zoe), "forbidden");
    EXPECT_EQ(c.act(c.max, "rpc_club_kick", c.eve), "member_not_found");

    // Tom is still a guest, and the ownership can't be handed to one.
    EXPECT_EQ(c.act(c.zoe, "rpc_club_transfer", c.tom), "target_account_required");
    EXPECT_EQ(c.act(c.zoe, "rpc_club_transfer", c.max), "");
    EXPECT_EQ(c.mine(c.zoe)["role"], "MEMBER");
    EXPECT_EQ(c.mine(c.max)["role"], "OWNER");
    EXPECT_EQ(c.mine(c.max)["motto"], "Rugir ensemble");
    EXPECT_EQ(c.act(c.max, "rpc_club_kick", c.zoe), "");
    EXPECT_EQ(c.mine(c.zoe), nullptr);

    c.max.call("delete_account");
    // Tom is a guest, to whom a transfer was refused above. He inherits the club all the same when
    // its owner's account disappears, as nobody else is left.
    EXPECT_EQ(c.mine(c.tom)["role"], "OWNER") << "the last member becomes the owner";
    // An owner may leave once he is alone, which ends the club and frees its tag.
    EXPECT_EQ(c.why(c.tom.call("rpc_club_leave")), "");
    EXPECT_EQ(c.why(c.zoe.call("rpc_club_get", {{"group_id", c.club}})), "club_not_found");
    EXPECT_EQ(c.why(c.found(c.zoe, "LION", "Les Lions", "open")), "") << "the tag is available again";
}

TEST(Clubs, MembersShareAConversation)
{
    Lions c;
    c.join(c.max);
    // The reference marks repeats of one message, for example when a client sends it again after a
    // lost reply.
    const Json message{{"group_id", c.club}, {"text", "On joue ?"}, {"reference", "1"}};
    const Json written = c.zoe.call("rpc_club_send_message", message);
    EXPECT_EQ(c.zoe.call("rpc_club_send_message", message), written) << "a repeated call returns the same message";
    EXPECT_EQ(c.why(c.eve.call("rpc_club_send_message", message)), "not_a_member");
    const Json page{{"channel_id", written["channel_id"]}};
    // One message and not two: the repeated call hasn't stored another.
    EXPECT_EQ(c.max.call("list_channel_messages", page)["messages"].size(), 1u);
    EXPECT_EQ(c.why(c.zoe.call("rpc_club_send_message", {{"group_id", c.club}, {"text", " "}})), "invalid_message");
}

TEST(Clubs, AreShownInMatches)
{
    Lions c;
    const std::string match = text_in(c.eve.call("rpc_find_or_create_quick_match", {{"size", 2}}), "matchId");
    c.eve.join(match);
    c.zoe.join(match);
    // The exact comparison also shows that Eve, who has no club, gets no entry.
    EXPECT_EQ(c.eve.heard(MatchOp::LOBBY_STATE)["clubs"], Json({{c.zoe.user_id, {{"tag", "LION"}}}}));
    c.back_end.step(11);
    const Json clubs = c.eve.heard(MatchOp::MATCH_START)["clubs"];
    ASSERT_EQ(clubs.size(), 1u);
    EXPECT_EQ(clubs.begin().value(), Json({{"tag", "LION"}, {"emblem", ClubEmblem().to_json()}}));
}

// ---------------------------------------------------------------------------------------------------------------------

TEST(ClubWeeks, CountOnlyRewardedMatchesAgainstOtherPlayers)
{
    Lions c;
    c.join(c.max);
    // Both players are Lions, so this match brings no points, and neither does the private one
    // after it. Both still take up two of Zoe's five matches of this day.
    c.play({c.zoe.user_id, c.max.user_id});
    c.play({c.zoe.user_id, c.eve.user_id}, "private");
    EXPECT_EQ(c.mine(c.zoe)["progress"]["total"], 0);
    c.play({c.zoe.user_id, c.eve.user_id, c.max.user_id}); // the second and third match of that day with rewards
    // Eve is from outside, so the match counts for both members: 15 points for Zoe's win and 10
    // for Max.
    EXPECT_EQ(c.mine(c.zoe)["progress"]["total"], 25);
    // Two of these three count. Zoe's first five matches of the day are the one against Max, the
    // private one, the one with three players and two from here. The last three of those five
    // bring points.
    c.play_counted(c.zoe, 3);
    EXPECT_EQ(c.mine(c.zoe)["progress"]["week"]["my_counted"], 3) << "five matches count each day";
    EXPECT_EQ(c.mine(c.zoe)["rank_week"], 1);

    c.play({c.eve.user_id, c.max.user_id}, "ranked");
    // Max has a rating of 984 after this defeat and Zoe has none. The division drops the fraction:
    // 984 / 5 = 196.
    EXPECT_EQ(c.mine(c.zoe)["prestige"], 984 / 5)
        << "prestige is averaged over five players, but the club has only one with a rating";
}

TEST(ClubWeeks, GiveEachChestOnceToMembersWhoHavePlayed)
{
    Lions c;
    c.join(c.max);
    c.play_counted(c.zoe, 5);
    // The points in this copy go out of date, but its week id stays valid for the claims below.
    Json week = c.mine(c.zoe)["progress"]["week"];
    EXPECT_EQ(week["pool"], 75);
    EXPECT_EQ(c.claim(c.zoe, week, "bronze"), "goal_not_reached");
    // Lifts the club from 75 to 90 points, enough for bronze. Max himself has played too little to
    // claim it.
    c.play_counted(c.max, 1);
    EXPECT_EQ(c.claim(c.max, week, "bronze"), "not_active");
    // Read after the matches, so that their coins don't mix with the reward of the chest.
    const Worth before = c.purse(c.zoe);
    EXPECT_EQ(c.claim(c.zoe, week, "bronze"), "");
    EXPECT_EQ(c.claim(c.zoe, week, "bronze"), "already_claimed");
    EXPECT_EQ(c.claim(c.zoe, week, "chief"), "goal_not_reached");
    EXPECT_EQ(c.purse(c.zoe).coins, before.coins + 15);
    EXPECT_EQ(c.purse(c.zoe).gems, before.gems + 5);

    c.wait(1);
    // Ten wins over two days bring 150 points and make Max active. With 240 points, the club can
    // open the chief's chest, which was still closed at 90.
    c.play_counted(c.max, 10);
    c.wait(1);
    EXPECT_EQ(c.mine(c.zoe)["progress"]["week"]["chief"]["reward"]["coins"], 10) << "two members are active";
    EXPECT_EQ(c.claim(c.max, week, "chief"), "forbidden");
    EXPECT_EQ(c.claim(c.zoe, week, "chief"), "");
    // The chest is given once for a week of the club and not once for each owner, or members could
    // pass the ownership around and collect it again.
    c.act(c.zoe, "rpc_club_transfer", c.max);
    EXPECT_EQ(c.claim(c.max, week, "chief"), "already_claimed") << "the chief of that time has claimed it";
}

TEST(ClubWeeks, GoalsThatWereReachedDoNotRise)
{
    Lions c;
    c.play_counted(c.zoe, 6);
    std::vector<std::unique_ptr<Client>> others;
    for (int i = 0; i < 9; i++)
        c.join(*others.emplace_back(std::make_unique<Client>(c, fmt::format("the device number {}", i))));
    const Json week = c.mine(c.zoe)["progress"]["week"];
    // This chest wasn't reached before the others joined, so its goal follows the size of the
    // club: 160 * 3 / 2 = 240 for ten members.
    EXPECT_EQ(week["chests"][1]["goal"], 160 * 3 / 2);
    EXPECT_EQ(week["chests"][0]["goal"], 90) << "a goal that was reached doesn't rise any more";
    EXPECT_TRUE(week["chests"][0]["claimable"]);
}

/// The time zones of the player and of the server don't matter.
TEST(ClubWeeks, StartOnMondayInUtc)
{
    // Offsets in minutes, from 11 hours behind UTC to 14 hours ahead of it. A week counted in
    // local time would end at the wrong moment in the first and the last round.
    for (const int zone : {-11 * 60, 0, 14 * 60}) {
        Lions c;
        c.back_end.clock.set_zone_minutes(zone);
        const std::int64_t next = c.MONDAY + 7 * c.DAY_MS;
        c.play_counted(c.zoe, 6);
        // Kept for the claims below, as it still names the week that was played after the next one
        // has begun.
        const Json progress = c.mine(c.zoe)["progress"];
        EXPECT_EQ(progress["week_ends_at_ms"], next);
        c.go_to(next - 1);
        EXPECT_EQ(c.mine(c.zoe)["progress"]["week"]["pool"], 90);
        // One millisecond later, the new week is empty. The 90 points belong to the previous week
        // and stay in the total.
        c.go_to(next);
        EXPECT_EQ(c.mine(c.zoe)["progress"]["week"]["pool"], 0);
        EXPECT_EQ(c.mine(c.zoe)["progress"]["prev_week"]["pool"], 90);
        EXPECT_EQ(c.mine(c.zoe)["progress"]["total"], 90);
        c.go_to(next + 7 * c.DAY_MS - 1);
        EXPECT_EQ(c.claim(c.zoe, progress["week"], "bronze"), "") << "this is the last possible moment";
        c.go_to(next + 7 * c.DAY_MS);
        EXPECT_EQ(c.claim(c.zoe, progress["week"], "silver"), "chest_expired");
    }
}

TEST(ClubWeeks, SurviveAClockThatIsTemporarilyAhead)
{
    Lions c;
    c.play_counted(c.zoe, 6);
    const Json week = c.mine(c.zoe)["progress"]["week"];
    c.wait(7);
    // The second week has 15 points when the clock runs ahead.
    c.play_counted(c.zoe, 1);
    c.wait(365);
    // Plays in four weeks that lie more than a year ahead. They must not push the two real weeks
    // out of the club's records.
    for (int i = 0; i < 4; i++) {
        c.play_counted(c.zoe, 1);
        c.wait(7);
    }
    // Takes back the 365 days and the four weeks of the loop. The second week continues with 15 +
    // 15 = 30 points, and the first is the previous week again, so its bronze chest can still be
    // claimed.
    c.wait(-365 - 4 * 7);
    c.play_counted(c.zoe, 1);
    EXPECT_EQ(c.mine(c.zoe)["progress"]["week"]["pool"], 30);
    EXPECT_EQ(c.claim(c.zoe, week, "bronze"), "");
}

TEST(ClubWeeks, RankClubsByTheirPoints)
{
    Lions c;
    c.found(c.max, "TIGR", "Les Tigres", "open");
    // Zoe loses and brings 10 points, while Max wins and brings 15 to his own club.
    c.play_counted(c.zoe, 1, false);
    c.play_counted(c.max, 1);
    const Json board = c.zoe.call("rpc_club_leaderboard", {{"board", "week"}, {"limit", 1}});
    EXPECT_EQ(board["entries"][0]["tag"], "TIGR");
    // The limit of one entry leaves the Lions off the list, but the caller's club comes separately
    // with its true rank.
    EXPECT_EQ(board["mine"]["rank"], 2);
    EXPECT_EQ(board["mine"]["score"], 10);
    EXPECT_EQ(c.eve.call("rpc_club_leaderboard", {{"board", "prestige"}})["entries"], Json::array());
}

// ---------------------------------------------------------------------------------------------------------------------

TEST(Recruits, RewardBothPlayersOnceTheRecruitHasPlayed)
{
    Lions c;
    const std::string code = text_in(c.zoe.call("rpc_club_recruits", {{"device", "the device of Zoe"}}), "code");
    EXPECT_EQ(c.why(c.zoe.call("rpc_club_resolve_code", {{"code", code}})), "own_code");
    EXPECT_EQ(c.why(c.max.call("rpc_club_resolve_code", {{"code", "22222"}})), "code_not_found");
    EXPECT_EQ(c.max.call("rpc_club_resolve_code", {{"code", code}})["group_id"], c.club);
    c.join(c.max, code, "the device of Max");
    // Tom gives the device of Zoe, as a second account of hers would. He may join, but is rejected
    // as a recruit although he plays on the same two counted days as Max.
    c.join(c.tom, code, "the device of Zoe");

    const auto grants = [](Client& player) { return player.call("rpc_economy_state")["grants"]; };
    std::vector<std::unique_ptr<Client>> opponents;
    for (int i = 0; i < 5; i++)
        opponents.push_back(std::make_unique<Client>(c, fmt::format("the device number {}", i)));
    const auto play_with_each = [&](Client& player) {
        for (const auto& opponent : opponents)
            c.play({player.user_id, opponent->user_id});
    };
    play_with_each(c.max); // the first day doesn't count
    // One counted day isn't enough: the grants are still empty when the second round begins.
    for (int day = 0; day < 2; day++) {
        c.wait(1);
        EXPECT_EQ(grants(c.max), Json::array());
        play_with_each(c.max);
        play_with_each(c.tom);
    }
    const Json answer = c.zoe.call("rpc_club_recruits");
    EXPECT_EQ(answer["validated"], 1);
    EXPECT_EQ(answer["week_paid"], 1);
    // Keyed by status, so two recruits with the same status would leave a single entry. The
    // comparison thus proves that one was rejected and the other validated.
    std::map<std::string, std::string> states;
    for (const Json& recruit : answer["recruits"])
        states[text_in(recruit, "status")] = text_in(recruit, "reason");
    EXPECT_EQ(states, (std::map<std::string, std::string>{{"rejected", "shared_device"}, {"validated", ""}}));
    EXPECT_EQ(grants(c.zoe)[0]["reward"]["coins"], 225) << "the recruit has won four times";
    EXPECT_EQ(grants(c.max)[0]["reward"]["gems"], 5);
    EXPECT_EQ(grants(c.tom), Json::array());
    EXPECT_EQ(c.mine(c.max)["my_recruit"]["status"], "validated");

    // A player only counts as a new recruit once.
    c.max.call("rpc_club_leave");
    c.found(c.eve, "TIGR", "Les Tigres", "open");
    const auto devices = [&] { return c.back_end.database.first<int>("SELECT COUNT(*) FROM recruit_devices"); };
    const auto devices_before = devices();
    c.join(c.max, code, "a made-up device");
    EXPECT_EQ(c.zoe.call("rpc_club_recruits")["recruits"].size(), 2u);
    EXPECT_EQ(devices(), devices_before);
}

TEST(Recruits, CountOnlyInTimeAndForTheFirstClub)
{
    Lions c;
    const std::string code = text_in(c.zoe.call("rpc_club_recruits"), "code");
    c.found(c.max, "TIGR", "Les Tigres", "open");
    // Max was alone in his club, so its owner may leave. Having belonged to a club before, he is
    // listed as a transfer and not followed as a recruit.
    c.max.call("rpc_club_leave");
    c.join(c.max, code, "the device of Max");
    EXPECT_EQ(c.zoe.call("rpc_club_recruits")["recruits"][0]["kind"], "transfer");
    EXPECT_EQ(c.mine(c.max)["my_recruit"], nullptr);
    c.join(c.tom, code, "the device of Tom");
    EXPECT_EQ(c.mine(c.tom)["my_recruit"]["status"], "pending");
    // Tom doesn't play, so his recruitment runs out after 30 days. Seven days later, the result is
    // no longer shown to him.
    c.wait(30);
    EXPECT_EQ(c.mine(c.tom)["my_recruit"]["status"], "expired");
    c.wait(7);
    EXPECT_EQ(c.mine(c.tom)["my_recruit"], nullptr) << "the result is only shown for a while";
    EXPECT_EQ(c.zoe.call("rpc_club_recruits")["validated"], 0);
}
