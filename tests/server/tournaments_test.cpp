/*
 * Runs tournaments of players from their creation to prizes, refunds and rewards, mostly through
 * the calls of a client. CupTown supplies the players and remembers the tournament founded last,
 * and its helpers send that id or code with their requests. Time moves when a test steps the back
 * end, which lets check-in open, rounds begin and end, and payments fall due. Some tests reach
 * into the parts of the server or its database to set up cases that would take too long to play,
 * and two start a second server on the same folder to imitate a restart.
 */
#include "engine/base/base64.h"
#include "engine/base/log.h"
#include "engine/base/secrets.h"
#include "engine/base/text.h"
#include "engine/files/folder.h"
#include "engine/images/codec.h"
#include "server/configuration/configuration.h"
#include "server/friends/friends.h"
#include "server/safety/operator_commands.h"
#include "server/tournaments/operator_commands.h"
#include "server/tournaments/organizers.h"
#include "server/tournaments/pairing.h"
#include "server/tournaments/payouts.h"
#include "tests/server/club_town.h"

// These are seconds, the unit of step and of request fields such as "duration_s".
static constexpr int MINUTE = 60, HOUR = 60 * MINUTE;

namespace {

/// Zoe can found any tournament. The others have only been players for a while.
struct CupTown : ClubTown {
    CupTown()
    {
        // Accounts need some age and some matches before they may organize: a newcomer with
        // neither is refused as "not_eligible".
        wait(8);
        for (Client* player : all)
            add_matches(*player, 20);
        // This approval lifts the limits that Max still meets, such as those on public
        // tournaments, fees and formats.
        back_end.part<Organizers>().answer(zoe.user_id, true, "");
    }
    void add_matches(const Client& player, int count)
    {
        // One row stands for the given number of lost matches. Writing it directly leaves the
        // purses alone, so the players still have the 100 coins that later tests count on.
        back_end.database.run("INSERT INTO played_results (user_id, mode, result, place, times) "
                              "VALUES ($1, 'quick', 'LOSS', 2, $2)",
            player.user_id, count);
    }
    Json found(Client& organizer, const Json& more = Json::object())
    {
        // These values are accepted for an experienced player. A test replaces just the fields it
        // cares about, so a refusal can be traced to them.
        Json with{{"display_name", "Coupe du quartier"}, {"description", ""}, {"visibility", "PRIVATE"},
            {"starts_in_s", 0}, {"duration_s", 3 * HOUR}, {"match_party_size", 2}, {"max_players", 8},
            {"theme_color", "#2bd9c6"}, {"entry_fee", 0}, {"format", "ARENA"},
            {"device", "the device of the organizer"}};
        with.update(more);
        const Json answer = organizer.call("rpc_community_tournament_create", with);
        // Each call replaces both values. After founding a second tournament, the helpers below
        // act on that one and no longer on the first.
        id = text_in(answer, "event_id");
        code = text_in(answer, "invite_code");
        return answer;
    }
    std::string join(Client& player, const Json& more = Json::object())
    {
        // The code is enough to join. A test can blank it and send an event id instead.
        Json with{{"code", code}};
        with.update(more);
        return why(player.call("rpc_community_tournament_join", with));
    }
    /// Zoe founds a tournament with rounds of 20 minutes. All players have checked in, ten minutes before the first
    /// round.
    void gather(const char* format, const std::vector<Client*>& guests, const Json& more = Json::object())
    {
        Json with{{"format", format}, {"starts_in_s", HOUR}, {"round_minutes", 20}};
        with.update(more);
        found(zoe, with);
        for (Client* guest : guests)
            join(*guest);
        // Check-in is refused until shortly before the start, so the time has to pass first.
        // Afterwards ten minutes remain: a step of 11 minutes leads one minute into the first
        // round.
        back_end.step(50 * MINUTE);
        check_in(zoe);
        for (Client* guest : guests)
            check_in(*guest);
    }
    Json ask(Client& player, const char* call, const Json& more = Json::object())
    {
        Json with{{"event_id", id}};
        with.update(more);
        return player.call(call, with);
    }
    // Checking in uses the same call as reading the bracket, with one more field.
    std::string check_in(Client& player) { return why(ask(player, "rpc_community_bracket", {{"checkin", true}})); }
    Json bracket(Client& player) { return ask(player, "rpc_community_bracket")["bracket"]; }
    /// Returns the tournament's entry in the list of events, or null.
    Json event(Client& player)
    {
        // The reply is kept in a variable so that it outlives the loop over its events.
        const Json list = player.call("rpc_events_list");
        for (const Json& event : list_in(list, "events"))
            if (text_in(event, "id") == id)
                return event;
        return nullptr;
    }
    /// Returns the tournament's entry in one of the player's own lists.
    Json listed(Client& player, const char* list)
    {
        const Json mine = player.call("rpc_community_tournament_mine");
        // Takes the first entry, so this suits players with one tournament in that list.
        return list_in(mine, list).empty() ? Json() : list_in(mine, list)[0];
    }
    /// Returns the reason for the refusal, or "" if the player has joined the match.
    std::string go_to_match(Client& player)
    {
        // Two requests can fail here: the search for the match of this round, and joining it.
        const Json answer = player.call("rpc_find_or_create_quick_match", {{"size", 2}, {"eventId", id}});
        return bool_in(answer, "ok") ? player.join(text_in(answer, "matchId")) : text_in(answer, "error");
    }
    /// Lets both join their match, and the loser give up.
    void win(Client& winner, Client& loser)
    {
        // A player who is already in the lobby may be sent through here again and must be led back
        // to the same match, as the ids are compared below.
        EXPECT_EQ(go_to_match(winner), "");
        back_end.step(1);
        EXPECT_EQ(go_to_match(loser), "");
        EXPECT_EQ(winner.match_id, loser.match_id);
        // Four seconds let the match begin. The loser then gives up a running match, which is
        // another case than leaving the lobby.
        back_end.step(4);
        loser.call("leave_match", {{"match_id", loser.match_id}});
    }
    Client& client_of(const std::string& user_id)
    {
        // The id must belong to one of the five players. For any other, the search would end
        // behind the last element, which must not be dereferenced.
        return **std::ranges::find_if(all, [&](const Client* one) { return one->user_id == user_id; });
    }
    std::int64_t coins(const Client& player) const { return purse(player).coins; }

    Client zoe{*this, "the device of Zoe"}, max{*this, "the device of Max"}, tom{*this, "the device of Tom"},
        eve{*this, "the device of Eve"}, ben{*this, "the device of Ben"};
    // Declared after the clients, whose addresses it holds.
    const std::vector<Client*> all{&zoe, &max, &tom, &eve, &ben};
    std::string id, code;
};

}

TEST(Tournaments, CanBeCreatedByExperiencedPlayers)
{
    CupTown t;
    // This account is created after the others have aged, so it has existed for 0 days.
    Client newcomer(t, "the device of a newcomer");
    EXPECT_EQ(t.why(t.found(newcomer)), "not_eligible");
    const Json profile = newcomer.call("rpc_community_tournament_profile");
    EXPECT_EQ(profile["level"], "NONE");
    EXPECT_EQ(profile["eligibility"],
        (Json{{"not_sanctioned", true}, {"account_age_ok", false}, {"account_age_days", 0}, {"games_ok", false},
            {"games_played", 0}}));

    // The rows start from the accepted defaults and change one field each, so the expected reason
    // can't come from another rule. Zoe passes the checks on rights that stop Max, and so reaches
    // the later ones: a fee of 200 is allowed for her, but she has 100 coins.
    const std::tuple<Client&, Json, const char*> refused[] = {
        {t.max, {{"visibility", "PUBLIC"}}, "public_not_allowed"},
        {t.max, {{"entry_fee", 50}}, "fee_not_allowed"},
        {t.max, {{"format", "SWISS"}}, "format_not_allowed"},
        {t.max, {{"max_players", 33}}, "invalid_size"},
        {t.max, {{"display_name", " ab "}}, "invalid_name"},
        {t.max, {{"display_name", "Le tournoi officiel"}}, "forbidden_text"},
        {t.max, {{"description", "Viens sur\nwww.example.com"}}, "forbidden_text"},
        {t.max, {{"description", std::string(201, 'a')}}, "invalid_description"},
        {t.max, {{"duration_s", 60}}, "invalid_schedule"},
        {t.max, {{"match_party_size", 3}}, "invalid_size"},
        {t.zoe, {{"format", "POKER"}}, "invalid_format"},
        {t.zoe, {{"format", "SWISS"}}, "bracket_start_too_soon"},
        {t.zoe, {{"entry_fee", 70}}, "invalid_fee"},
        {t.zoe, {{"entry_fee", 200}}, "insufficient_funds"},
    };
    // The tuple holds references to the clients, so the calls change the real ones.
    for (const auto& [player, more, reason] : refused)
        EXPECT_EQ(t.why(t.found(player, more)), reason) << more;
    EXPECT_EQ(t.event(t.zoe), nullptr) << "a tournament whose fee can't be paid is not created";
    EXPECT_EQ(t.why(t.found(t.max)), "");
    // The first tournament of Max is still running, and he may not have a second one beside it.
    EXPECT_EQ(t.why(t.found(t.max)), "too_many_active");
    t.back_end.part<Organizers>().block(t.max.user_id, true);
    EXPECT_EQ(t.max.call("rpc_community_tournament_profile")["level"], "BLOCKED");
}

// Follows the fee of 50 through joining, leaving, coming back and the cancellation. Before the
// start a player who leaves gets it back; afterwards it stays in the pot until the organizer
// cancels.
TEST(Tournaments, FeesAreRefundedUntilTheStart)
{
    CupTown t;
    EXPECT_EQ(t.why(t.found(t.zoe, {{"entry_fee", 50}, {"starts_in_s", HOUR}, {"max_players", 3}})), "");
    EXPECT_EQ(t.coins(t.zoe), 50) << "the organiser pays the fee, too";
    EXPECT_EQ(t.event(t.max), nullptr) << "only players who know the code see it";
    // The code is sent in lower case, which must work as well.
    const Json preview = t.max.call("rpc_community_tournament_resolve_code", {{"code", lower(t.code)}})["tournament"];
    EXPECT_EQ(preview["event_id"], t.id);
    EXPECT_EQ(preview["status"], "UPCOMING");
    EXPECT_EQ(preview["community"]["is_member"], false);
    EXPECT_EQ(t.join(t.max), "");
    // Joining again succeeds without a second place or a second payment.
    EXPECT_EQ(t.join(t.max), "");
    EXPECT_TRUE(bool_in(t.max.answer["body"], "already"));
    EXPECT_EQ(t.coins(t.max), 50) << "the fee is only charged once";
    EXPECT_EQ(t.join(t.tom, {{"code", ""}, {"event_id", t.id}}), "not_found")
        << "joining a private tournament needs the code";
    EXPECT_EQ(t.join(t.tom), "");
    EXPECT_EQ(t.join(t.eve), "full");
    // Of the 150 coins, 135 are paid out: 68, 40 and 27, which is about 50, 30 and 20 percent, and
    // the rounded parts still add up to 135.
    EXPECT_EQ(t.event(t.max)["community"]["stake"]["prizes"], (Json{68, 40, 27}))
        << "the pot is 150, and the game keeps 15";

    EXPECT_EQ(t.why(t.ask(t.zoe, "rpc_community_tournament_leave")), "organizer_cannot_leave");
    EXPECT_TRUE(bool_in(t.ask(t.max, "rpc_community_tournament_leave"), "refunded"));
    // The place Max gave up is free again, although the tournament was full before.
    EXPECT_EQ(t.join(t.max), "");
    EXPECT_EQ(t.coins(t.max), 50) << "the fee is charged again";
    EXPECT_EQ(t.why(t.ask(t.max, "rpc_community_tournament_cancel")), "forbidden");
    // One second past the start is enough to end the right to a refund.
    t.back_end.step(HOUR + 1);
    EXPECT_FALSE(bool_in(t.ask(t.max, "rpc_community_tournament_leave"), "refunded")) << "the tournament has begun";
    const Json left =
        t.max.call("rpc_community_tournament_resolve_code", {{"code", t.code}})["tournament"]["community"];
    EXPECT_FALSE(bool_in(left, "is_member"));
    EXPECT_TRUE(bool_in(left["stake"], "has_paid")) << "coming back costs nothing";
    // The second request stands for a client that missed the first answer and asks again. It must
    // succeed too, and the balances below show that it refunds nothing twice.
    for (const char* answer : {"lost", "heard"})
        EXPECT_EQ(t.why(t.ask(t.zoe, "rpc_community_tournament_cancel")), "") << answer;
    for (Client* player : t.all)
        EXPECT_EQ(t.coins(*player), 100) << "including the player who left";
    EXPECT_EQ(t.event(t.tom)["community"]["stake"]["reason"], "cancelled");
    EXPECT_EQ(t.join(t.eve), "ended");
}

TEST(Tournaments, AnArenaIsWonByPoints)
{
    CupTown t;
    // Zoe and Eve name the same device, which matters for the counts at the end. Four players pay
    // 50 each, so the pot is 200.
    t.found(t.zoe, {{"visibility", "PUBLIC"}, {"entry_fee", 50}, {"device", "one telephone"}});
    for (Client* player : {&t.max, &t.tom, &t.eve})
        EXPECT_EQ(t.join(*player, {{"device", player == &t.eve ? "one telephone" : player->user_id}}), "");
    t.back_end.step(1);
    EXPECT_EQ(t.event(t.ben)["community"]["is_member"], false) << "public tournaments are visible to all players";
    EXPECT_EQ(t.go_to_match(t.ben), "event_not_member");
    // Reports a match to the extras directly, its beginning and then its end, instead of playing
    // it. The event id is what ties the result to the tournament.
    const auto play = [&](Client& winner, Client& loser) {
        MatchFacts match{.id = std::to_string(++t.match_number), .mode = "quick", .event_id = t.id};
        match.began_at_ms = t.back_end.clock.unix_milliseconds();
        match.players = {{.user_id = winner.user_id, .seat = 0, .place = 1, .turns = 20},
            {.user_id = loser.user_id, .seat = 2, .place = 2, .turns = 20}};
        for (MatchExtra* extra : t.back_end.all<MatchExtra>())
            extra->begins(match);
        for (MatchExtra* extra : t.back_end.all<MatchExtra>())
            extra->ended(match);
    };
    // Max and Tom win three times each, and then Max beats Tom. This puts Max alone in front with
    // four victories.
    for (int i = 0; i < 3; i++) {
        play(t.max, t.zoe);
        play(t.tom, t.eve);
    }
    play(t.max, t.tom);
    EXPECT_EQ(t.listed(t.max, "joined")["my_rank"], 1);
    EXPECT_EQ(t.ben.call("rpc_live_stats").dump().find(t.id), std::string::npos)
        << "tournaments of players must not appear in public figures";
    EXPECT_TRUE(bool_in(t.listed(t.zoe, "organized"), "qualified_live"));
    // Victories may earn coins of their own, so the prize is measured as a difference. The game
    // keeps 20 of the 200, and the winner gets half of the remaining 180.
    const std::int64_t before = t.coins(t.max);
    t.back_end.step(3 * HOUR);
    EXPECT_EQ(t.coins(t.max), before + 90) << "half of 200, minus the game's tenth";
    const Json cup = t.event(t.max);
    EXPECT_EQ(cup["community"]["podium"][0],
        (Json{{"rank", 1}, {"item_id", "id_title_tournament_champion"}, {"user_id", t.max.user_id}}));
    EXPECT_EQ(cup["community"]["stake"]["my_prize"], 90);
    EXPECT_EQ(t.max.call("rpc_economy_state")["grants"][0]["reward"]["itemId"], "id_title_tournament_champion");
    const Json organized = t.listed(t.zoe, "organized");
    // Four players took part, but two of them share a device. One is counted under "same_device",
    // and three remain as qualified.
    EXPECT_EQ(organized["qualified"], 3);
    EXPECT_EQ(organized["same_device"], 1);
}

// Plays a bracket of four to its end. Ben joins without checking in, one opponent is beaten and
// another doesn't appear, so each way out of the bracket is seen once.
TEST(Tournaments, ABracketPairsPlayersUntilOneIsLeft)
{
    CupTown t;
    t.found(t.zoe, {{"format", "ELIMINATION"}, {"starts_in_s", HOUR}, {"round_minutes", 20}});
    for (Client* player : {&t.max, &t.tom, &t.eve, &t.ben})
        t.join(*player);
    EXPECT_EQ(t.check_in(t.zoe), "checkin_not_open");
    EXPECT_EQ(t.bracket(t.zoe)["phase"], "SCHEDULED");
    EXPECT_EQ(t.go_to_match(t.zoe), "bracket_not_started");
    t.back_end.step(50 * MINUTE);
    for (Client* player : {&t.zoe, &t.max, &t.tom, &t.eve})
        EXPECT_EQ(t.check_in(*player), "");
    // One second past the start closes check-in. Ben missed it and is left out, so four players
    // remain and two rounds are enough.
    t.back_end.step(10 * MINUTE + 1);
    EXPECT_EQ(t.check_in(t.ben), "checkin_closed");
    EXPECT_EQ(t.go_to_match(t.ben), "bracket_not_checked_in");

    const Json first = t.bracket(t.zoe);
    EXPECT_EQ(first["phase"], "RUNNING");
    EXPECT_EQ(first["total_rounds"], 2);
    // The test doesn't know the pairs beforehand, so it reads Zoe's opponent from the bracket. The
    // two who remain in the list form the other pair.
    Client& opponent = t.client_of(text_in(first["my_match"], "opponent_id"));
    std::vector<Client*> others{&t.max, &t.tom, &t.eve};
    std::erase(others, &opponent);
    EXPECT_EQ(t.go_to_match(t.zoe), "");
    EXPECT_EQ(t.go_to_match(*others[0]), "") << "the second pair has another match";
    t.back_end.step(MINUTE);
    EXPECT_TRUE(t.zoe.heard(MatchOp::MATCH_START).is_null()) << "there are no computer players in tournaments";
    EXPECT_EQ(others[0]->join(t.zoe.match_id), "not_your_match");
    // Zoe has been waiting in this lobby since before, and win sends her there a second time.
    t.win(t.zoe, opponent);
    EXPECT_EQ(t.go_to_match(opponent), "bracket_eliminated");
    EXPECT_EQ(t.go_to_match(t.zoe), "bracket_wait_next");

    // The first of the other pair has waited since the round began. When its time is up, the
    // victory goes to the one who is there.
    t.back_end.step(20 * MINUTE); // the fourth player never joins
    EXPECT_EQ(dictionary_in(others[0]->event, "body")["subject"],
        "« Coupe du quartier » : ton adversaire n'est pas venu, ce tour est à toi");
    EXPECT_EQ(others[0]->heard(MatchOp::REJECT)["reason"], "lobby_event_over")
        << "the waiting player is told that the round is decided";
    const Json last = t.bracket(t.zoe);
    EXPECT_EQ(last["round"], 2);
    EXPECT_EQ(last["my_match"]["opponent_id"], others[0]->user_id);
    // The final is won by the player who advanced without playing, so the podium can't just follow
    // the first round.
    t.win(*others[0], t.zoe);
    t.back_end.step(1);
    EXPECT_EQ(t.bracket(t.zoe)["phase"], "FINISHED") << "the tournament ends before its planned time";
    EXPECT_EQ(t.event(t.ben)["community"]["podium"][0]["user_id"], others[0]->user_id);
    EXPECT_EQ(t.event(t.ben)["community"]["podium"][1]["user_id"], t.zoe.user_id);
}

// Compares the three places that rank players: the bracket, the leaderboard and the podium. After
// two rounds, four players share four victories with at most two each, so at least two of them are
// level and the order among equals is tested.
TEST(Tournaments, EqualPointsAreRankedTheSameWayEverywhere)
{
    CupTown t;
    t.gather("SWISS", {&t.max, &t.tom, &t.eve});
    t.back_end.step(10 * MINUTE + 1);
    const auto board = [&] { return t.ask(t.zoe, "rpc_event_leaderboard")["entries"]; };
    for (int round = 1; round <= 2; round++) {
        for (Client* player : {&t.eve, &t.tom, &t.max, &t.zoe})
            if (const Json match = t.bracket(*player)["my_match"]; text_in(match, "outcome").empty())
                t.win(*player, t.client_of(text_in(match, "opponent_id")));
        const Json standings = t.bracket(t.zoe)["standings"], entries = board();
        ASSERT_EQ(standings.size(), entries.size());
        for (std::size_t i = 0; i < entries.size(); i++)
            EXPECT_EQ(standings[i]["display_name"], entries[i]["displayName"]) << entries;
        // Lets the time of the round run out, which leads to the next round or, after the second,
        // to the end.
        t.back_end.step(20 * MINUTE);
    }
    const Json podium = t.event(t.zoe)["community"]["podium"], entries = board();
    ASSERT_EQ(podium.size(), 3u);
    // The podium has three places and the leaderboard four entries, so the loop stops at the
    // shorter one.
    for (std::size_t i = 0; i < entries.size() && i < podium.size(); i++)
        EXPECT_EQ(podium[i]["user_id"], entries[i]["userId"]) << entries;
}

TEST(Tournaments, LeavingTheLobbyLosesTheRound)
{
    CupTown t;
    t.gather("ELIMINATION", {&t.max});
    t.back_end.step(11 * MINUTE);
    // Max is the first to come but leaves before anybody else is there. When the round ends, Zoe's
    // presence counts and his earlier visit doesn't.
    EXPECT_EQ(t.go_to_match(t.max), "");
    t.max.call("leave_match", {{"match_id", t.max.match_id}});
    t.back_end.step(1);
    EXPECT_EQ(t.go_to_match(t.zoe), "");
    t.back_end.step(20 * MINUTE);
    EXPECT_EQ(t.event(t.zoe)["community"]["podium"][0]["user_id"], t.zoe.user_id);
}

// Max leaves the tournament itself, not a match. If Zoe is already waiting, the round is decided
// within a second; otherwise it stays open until she comes.
TEST(Tournaments, APlayerWhoLeftLosesTheRoundImmediately)
{
    for (const bool has_come_first : {false, true}) {
        CupTown t;
        t.gather("ELIMINATION", {&t.max});
        t.back_end.step(11 * MINUTE);
        if (has_come_first)
            EXPECT_EQ(t.go_to_match(t.zoe), "");
        t.ask(t.max, "rpc_community_tournament_leave");
        t.back_end.step(1);
        EXPECT_EQ(t.bracket(t.zoe)["phase"], has_come_first ? "FINISHED" : "RUNNING")
            << "the other player may still join";
        if (!has_come_first)
            EXPECT_EQ(t.go_to_match(t.zoe), "");
        // This is far less than the 20 minutes of a round, so the decision can't come from the
        // time running out.
        t.back_end.step(25);
        EXPECT_EQ(t.zoe.heard(MatchOp::REJECT)["reason"], "lobby_event_over");
        EXPECT_EQ(t.event(t.zoe)["community"]["podium"][0]["user_id"], t.zoe.user_id);
    }
}

// The counterpart of the test above: here the player who leaves the tournament has been in the
// lobby before. Without a match the round goes to Zoe as soon as she comes, but a match that has
// begun goes on.
TEST(Tournaments, NobodyWaitsForAPlayerWhoCameAndLeft)
{
    for (const bool is_playing : {false, true}) {
        CupTown t;
        t.gather("ELIMINATION", {&t.max});
        t.back_end.step(11 * MINUTE);
        EXPECT_EQ(t.go_to_match(t.max), "");
        if (is_playing)
            EXPECT_EQ(t.go_to_match(t.zoe), "");
        else
            t.max.call("leave_match", {{"match_id", t.max.match_id}});
        // If both have joined, the match begins during these four seconds.
        t.back_end.step(4);
        t.ask(t.max, "rpc_community_tournament_leave");
        if (!is_playing)
            EXPECT_EQ(t.go_to_match(t.zoe), "");
        t.back_end.step(1);
        EXPECT_EQ(t.bracket(t.zoe)["phase"], is_playing ? "RUNNING" : "FINISHED") << "a match is played to its end";
    }
}

TEST(Tournaments, NobodyWinsWithoutOpponents)
{
    CupTown t;
    // Zoe is the only one in the bracket. It ends when it would begin, with no podium and no
    // title.
    t.gather("ELIMINATION", {});
    t.back_end.step(11 * MINUTE);
    EXPECT_EQ(t.bracket(t.zoe)["phase"], "FINISHED");
    EXPECT_EQ(t.event(t.zoe)["community"]["podium"], Json::array());
    EXPECT_EQ(t.zoe.call("rpc_economy_state")["grants"], Json::array());
}

TEST(Tournaments, PlayersAreToldTheirPointsAfterARound)
{
    CupTown t;
    // Three players can't be paired evenly, so one of them gets a free round, which is worth 3
    // points.
    t.gather("SWISS", {&t.max, &t.tom});
    t.back_end.step(10 * MINUTE + 1);
    const std::vector<Client*> players{&t.zoe, &t.max, &t.tom};
    const auto alone = std::ranges::find_if(
        players, [&](Client* player) { return t.bracket(*player)["my_match"]["outcome"] == "BYE"; });
    // Must hold before the iterator is used below.
    ASSERT_NE(alone, players.end());
    // The points arrive as an event the server sends on its own, filed under the id of the
    // tournament.
    EXPECT_EQ((*alone)->event["body"]["content"]["economy"]["events"][t.id]["score"], 3);
}

TEST(Tournaments, ARoundWaitsForRunningMatches)
{
    CupTown t;
    t.gather("SWISS", {&t.max});
    // The round lasts from minute 10 to minute 30 after gathering. The two start at minute 29, so
    // their match is still running when the time is up at minute 31.
    t.back_end.step(29 * MINUTE);
    EXPECT_EQ(t.go_to_match(t.zoe), "");
    EXPECT_EQ(t.go_to_match(t.max), "");
    t.back_end.step(2 * MINUTE);
    EXPECT_EQ(t.bracket(t.zoe)["phase"], "RUNNING");
    t.max.call("leave_match", {{"match_id", t.max.match_id}});
    // The end of the last match ends the round without further delay, and with two players also
    // the tournament.
    t.back_end.step(1);
    EXPECT_EQ(t.bracket(t.zoe)["phase"], "FINISHED");
    EXPECT_EQ(t.bracket(t.zoe)["my_points"], 3);
}

// Three of four players leave after the first match. They get nothing back, and their fees still
// go to the winner.
TEST(Tournaments, EliminatedPlayersCanLeaveWithoutChangingThePot)
{
    CupTown t;
    t.gather("ELIMINATION", {&t.max, &t.tom, &t.eve}, {{"entry_fee", 50}});
    t.back_end.step(11 * MINUTE);
    Client& opponent = t.client_of(text_in(t.bracket(t.zoe)["my_match"], "opponent_id"));
    t.win(t.zoe, opponent);
    for (Client* player : {&t.max, &t.tom, &t.eve})
        EXPECT_FALSE(bool_in(t.ask(*player, "rpc_community_tournament_leave"), "refunded"));
    // The hour covers the rounds that remain, in which nobody is left to play against Zoe.
    t.back_end.step(HOUR);
    EXPECT_EQ(t.coins(t.zoe), 50 + 180) << "the whole pot of 200, minus the game's 20, as all other players have left";
    EXPECT_EQ(t.coins(opponent), 50);
    // Players who left during the tournament still count for the organizer.
    EXPECT_EQ(t.listed(t.zoe, "organized")["qualified"], 4);
}

// The player with the greater id tries several ways around the match: another lobby, blocking the
// opponent, and coming at the last moment. None of them may take the round from the one who came.
TEST(Tournaments, AvoidingTheMatchDoesNotWinTheRound)
{
    CupTown t;
    t.gather("ELIMINATION", {&t.max});
    t.back_end.step(10 * MINUTE);
    // The ids differ from run to run, so the two roles are assigned by comparing them.
    Client &first = std::min(t.zoe.user_id, t.max.user_id) == t.zoe.user_id ? t.zoe : t.max,
           &last = &first == &t.zoe ? t.max : t.zoe;
    EXPECT_EQ(t.go_to_match(first), "");
    // Asking for a table with a stake is refused for a tournament match, so nobody can be looking
    // for the opponent in the wrong place.
    EXPECT_EQ(
        t.why(last.call("rpc_find_or_create_quick_match", {{"size", 2}, {"eventId", t.id}, {"table", "stake_10"}})),
        "stake_unavailable")
        << "the player would wait in another lobby";
    t.back_end.part<Friends>().block(last.user_id, first.user_id);
    // The round began at the last step and lasts 20 minutes, so one second is left.
    t.back_end.step(20 * MINUTE - 1);
    EXPECT_EQ(t.go_to_match(last), "");
    EXPECT_EQ(last.match_id, first.match_id) << "blocking the opponent doesn't change the pair";
    // The time ran out a second ago, but both players are in the lobby. Three seconds later the
    // match has begun, and leaving it is a defeat.
    t.back_end.step(2);
    EXPECT_EQ(t.bracket(last)["phase"], "RUNNING") << "the match is about to begin";
    t.back_end.step(3);
    last.call("leave_match", {{"match_id", last.match_id}});
    t.back_end.step(1);
    EXPECT_EQ(t.event(t.zoe)["community"]["podium"][0]["user_id"], first.user_id);
}

// Counts how often pair_up asks whether two players should be kept apart. Here the last player is
// refused as an opponent by everybody, and neighbours such as 0 and 1 or 2 and 3 refuse each
// other.
TEST(Tournaments, PairingStaysFastIfAPlayerIsBlockedByAll)
{
    for (const int count : {30, 1000}) {
        int questions = 0;
        const auto opponents = pair_up(std::vector<int>(std::size_t(count), 0), [&](int one, int other) {
            questions++;
            return other == count - 1 || one / 2 == other / 2;
        });
        int exceptions = 0;
        // Somebody has to take the last player, so that pair is not counted. A pair of neighbours
        // among the rest could have been avoided and counts as an exception.
        for (int one = 0; one < count - 1; one++)
            exceptions += opponents[std::size_t(one)] != count - 1 && one / 2 == opponents[std::size_t(one)] / 2;
        EXPECT_EQ(exceptions, 0) << "among " << count;
        // 1000 players form 499,500 possible pairs, so asking about all of them would be far
        // beyond this limit.
        EXPECT_LT(questions, 30'000) << "each question may need a database query";
    }
}

TEST(Tournaments, ARoundWaitsWhileNobodyCanPlay)
{
    // Tournament matches need both features, so switching off either one must stop the round from
    // being decided, even long after its 20 minutes.
    for (const char* feature : {"quick_match", "events"}) {
        CupTown t;
        t.gather("ELIMINATION", {&t.max});
        t.back_end.step(11 * MINUTE);
        t.back_end.part<Configuration>().switch_off(feature, "");
        t.back_end.step(HOUR);
        EXPECT_EQ(t.back_end.part<Tournaments>().find(t.id)->state, Tournament::RUNNING)
            << "no player loses a match that could not be played";
    }
}

// Stops a server before check-in could take place and starts another one on the same data.
TEST(Tournaments, CheckInIsExtendedAfterADowntime)
{
    // Must outlive both servers, as they share this folder.
    const FreshUserFolder folder;
    const ServerSettings settings{.folder = user_folder().path_of("")};
    std::string id;
    std::int64_t now = 0;
    {
        // The inner block ends the first server before the second one opens the folder.
        Direct former(settings);
        now = former.back_end.clock.unix_seconds();
        const std::string organizer = former.back_end.part<Accounts>().create({"device", "Zoe"});
        id = former.back_end.part<Tournaments>()
                 .found({.organizer_id = organizer,
                            .format = Tournament::SWISS,
                            .starts_at = now + MINUTE,
                            .ends_at = now + HOUR},
                     "")
                 ->id;
    }
    Direct direct(settings);
    // The second server continues at the time the first one recorded, whatever the real clock
    // says.
    direct.back_end.clock.set_unix_milliseconds(now * 1000);
    const auto state = [&] { return direct.back_end.part<Tournaments>().find(id)->state; };
    // The planned start was after one minute. Three minutes later the tournament is still open,
    // because players must get a chance to check in after the pause. After six minutes it ends, as
    // nobody did.
    direct.back_end.step(4 * MINUTE);
    EXPECT_EQ(state(), Tournament::OPEN);
    direct.back_end.step(2 * MINUTE);
    EXPECT_EQ(state(), Tournament::OVER) << "no player has checked in";
}

TEST(Tournaments, SurviveAClockThatIsTemporarilyAhead)
{
    CupTown t;
    t.found(t.zoe, {{"duration_s", 3 * HOUR}});
    t.back_end.step(HOUR);
    // The clock jumps ahead, and Max founds a tournament while it is wrong. Neither the jump nor
    // anything planned during it may end Zoe's tournament early.
    t.wait(1);
    t.found(t.max);
    t.back_end.step(5 * MINUTE);
    t.wait(-1);
    t.back_end.step(HOUR);
    // By the steps alone, 2 hours and 5 minutes of the 3 hours have passed here, and 3 hours and 5
    // minutes at the last check.
    EXPECT_EQ(t.listed(t.zoe, "organized")["status"], "ACTIVE");
    t.back_end.step(HOUR);
    EXPECT_EQ(t.listed(t.zoe, "organized")["status"], "ENDED");
}

TEST(Tournaments, FeesAreRefundedEvenIfTheBackEndRestarts)
{
    const FreshUserFolder folder;
    const ServerSettings settings{.folder = user_folder().path_of("")};
    std::vector<std::string> players;
    const auto unpaid = [&](Direct& direct) {
        // An account starts with 100 coins, so any other balance means that a fee is still owed.
        return std::ranges::count_if(players,
            [&](const std::string& player) { return direct.back_end.part<Economy>().purse(player).coins != 100; });
    };
    {
        Direct former(settings);
        auto& tournaments = former.back_end.part<Tournaments>();
        for (int i = 0; i < 120; i++)
            players.push_back(former.back_end.part<Accounts>().create({"device", std::to_string(i)}));
        const std::int64_t starts_at = former.back_end.clock.unix_seconds() + HOUR;
        const auto cup = tournaments.found(
            {.organizer_id = players[0], .entry_fee = 50, .starts_at = starts_at, .ends_at = starts_at + HOUR}, "");
        for (std::size_t i = 1; i < players.size(); i++)
            tournaments.join(*cup, players[i], "");
        EXPECT_EQ(unpaid(former), 120);
        // The first 50 refunds are made at once, which leaves 70 of the 120 players. The others
        // have to be stored as open, or the next server could not complete them.
        tournaments.call_off(*tournaments.find(cup->id), Tournament::CANCELLED);
        EXPECT_EQ(unpaid(former), 70) << "refunds are split, so that other calls don't have to wait";
    }
    Direct direct(settings);
    // One step on the new server is enough to make the remaining refunds.
    direct.back_end.step(1);
    EXPECT_EQ(unpaid(direct), 0);
}

// There are more tournaments than the list shows. The next ones must be in it, and so must Zoe's,
// although it begins last of all.
TEST(Tournaments, TheNextOnesAreAlwaysListed)
{
    CupTown t;
    auto& tournaments = t.back_end.part<Tournaments>();
    const auto found = [&](const Client& organizer, int days) {
        const std::int64_t starts_at = t.back_end.clock.unix_seconds() + days * 24 * HOUR;
        return tournaments
            .found({.organizer_id = organizer.user_id,
                       .is_public = true,
                       .starts_at = starts_at,
                       .ends_at = starts_at + 7 * 24 * HOUR},
                "")
            ->id;
    };
    const std::string of_partner = found(t.zoe, 7), last = found(t.max, 6), next = found(t.max, 0);
    // Half of these began three days ago and run for seven, so they are still going on. The other
    // half begin in three days, which is before the one that is expected to drop out.
    for (int i = 0; i < 50; i++)
        found(t.max, i % 2 ? 3 : -3);
    std::set<std::string> ids;
    const Json list = t.ben.call("rpc_events_list");
    for (const Json& event : list_in(list, "events"))
        ids.insert(text_in(event, "id"));
    EXPECT_TRUE(ids.contains(of_partner));
    EXPECT_TRUE(ids.contains(next));
    EXPECT_FALSE(ids.contains(last));
}

// Pairs 2 to 12 players round after round and remembers who has met. The last round goes beyond
// the number in which everybody can meet everybody, so pair_up must also cope when repeats can't
// be avoided.
TEST(Tournaments, PairsAreRepeatedOnlyIfUnavoidable)
{
    for (int count = 2; count <= 12; count++) {
        std::set<std::pair<int, int>> met;
        std::vector<int> without(std::size_t(count), 0);
        const int most = count % 2 == 0 ? count - 1 : count; // then each player has met all others
        for (int round = 1; round <= most + 1; round++) {
            // Who has met and how often a player sat out are both passed in, so pair_up gets its
            // knowledge of earlier rounds from here.
            const auto opponents = pair_up(without, [&](int one, int other) { return met.contains({one, other}); });
            int repeated = 0, alone = 0;
            for (int one = 0; one < count; one++) {
                const int other = opponents[std::size_t(one)];
                // A negative number means that the player sits out this round.
                alone += other < 0;
                without[std::size_t(one)] += other < 0;
                if (other < 0)
                    continue;
                // The result has to be mutual: if 3 plays against 5, then 5 plays against 3.
                EXPECT_EQ(opponents[std::size_t(other)], one);
                // The loop reaches both players of a pair, so both orders are stored, and the
                // question above finds them either way round.
                repeated += !met.emplace(one, other).second;
            }
            EXPECT_EQ(alone, count % 2);
            // Freedom from repeats is demanded for the first half of the rounds, such as 3 rounds
            // with 5 players. Later ones may repeat a pair.
            if (round <= (count + 1) / 2)
                EXPECT_EQ(repeated, 0) << count << " players, round " << round;
        }
    }
}

TEST(Tournaments, CanBeWithdrawnByTheOperator)
{
    CupTown t;
    t.found(t.zoe, {{"visibility", "PUBLIC"}, {"entry_fee", 50}});
    t.join(t.max);
    EXPECT_EQ(t.why(t.ask(t.tom, "rpc_community_tournament_report", {{"reason", "SPAM"}})), "");
    EXPECT_EQ(t.why(t.ask(t.tom, "rpc_community_tournament_report", {{"reason", "SPAM"}})), "already_reported");
    // The operator finds the code and the name in the report, and the code is what the command
    // below takes.
    EXPECT_NE(reports_as_text(t.back_end, 1).find("SPAM\n    text: tournament " + t.code + ": Coupe du quartier"),
        std::string::npos);
    EXPECT_FALSE(decide_on_tournaments(t.back_end, "withdraw AAAAAA"));
    // The reason is written with two spaces and stored with one.
    EXPECT_TRUE(decide_on_tournaments(t.back_end, "withdraw " + t.code + " Publicité  cachée"));
    const Json community = t.event(t.max)["community"];
    EXPECT_TRUE(bool_in(community, "delisted"));
    EXPECT_EQ(community["delist_reason"], "Publicité cachée");
    EXPECT_EQ(t.coins(t.max), 100);
    // Ben never joined, so the tournament is gone from his list, while Max still sees it with the
    // reason.
    EXPECT_EQ(t.event(t.ben), nullptr);
}

TEST(Tournaments, WithdrawingOneAtItsEndPaysNobodyTwice)
{
    CupTown t;
    // Both are founded at the same moment and last equally long, so they are due together.
    for (const char* name : {"Une coupe", "Une autre coupe"}) {
        t.found(t.zoe, {{"display_name", name}, {"entry_fee", 50}, {"duration_s", HOUR}});
        t.back_end.part<Economy>().pay(t.zoe.user_id, {.coins = 50}, "test", name);
    }
    auto& tournaments = t.back_end.part<Tournaments>();
    // Whichever ends first withdraws the other while the server is still dealing with those that
    // are due. The second must then stay withdrawn and not be finished as well, which would pay
    // for it twice.
    tournaments.finished.connect([&](const Tournament& first) {
        for (const Tournament& other : tournaments.organized_by(t.zoe.user_id))
            if (other.id != first.id && !other.is_over())
                tournaments.call_off(other, Tournament::WITHDRAWN);
    });
    t.back_end.step(2 * HOUR);
    std::set<Tournament::State> states;
    for (const Tournament& tournament : tournaments.organized_by(t.zoe.user_id))
        states.insert(tournament.state);
    EXPECT_EQ(states, (std::set{Tournament::OVER, Tournament::WITHDRAWN}));
}

// Takes an application through its states: not allowed yet, pending, refused, repeated after a
// delay, and accepted.
TEST(Tournaments, PartnersAreChosen)
{
    CupTown t;
    const Json wish{{"link", "https://example.com/max"}, {"followers", 1200}, {"city", "Lomé"}, {"country", "Togo"}};
    const auto apply = [&](const Json& more = Json::object()) {
        Json with = wish;
        with.update(more);
        return t.why(t.max.call("rpc_community_partner_apply", with));
    };
    EXPECT_EQ(apply(), "forbidden");
    // Writes past tournaments with 16 qualified players each into the database, as playing them
    // would take long. They raise Max to the level that may apply.
    for (int i = 0; i < 3; i++) // after three successful tournaments
        t.back_end.database.run("INSERT INTO tournaments (id, code, organizer_id, name, description, theme_color, "
                                "format, is_public, party_size, max_players, entry_fee, round_minutes, starts_at, "
                                "ends_at, next_at, state, qualified) "
                                "VALUES ($1, $1, $2, 'Coupe', '', '', 'ARENA', 0, 2, 32, 0, 30, 1, 2, 0, 2, 16)",
            std::to_string(i), t.max.user_id);
    EXPECT_EQ(t.max.call("rpc_community_tournament_profile")["level"], "ORGANIZER");
    EXPECT_EQ(apply({{"link", "http://example.com"}}), "invalid_link");
    EXPECT_EQ(apply({{"followers", 0}}), "invalid_followers");
    EXPECT_EQ(apply({{"city", "L"}}), "invalid_place");
    EXPECT_EQ(apply(), "");
    EXPECT_EQ(apply(), "already_pending");
    // The command of the operator names the player by username, not by id.
    const std::string name = t.back_end.part<Accounts>().find(t.max.user_id)->username;
    EXPECT_NE(decide_on_tournaments(t.back_end, "list")->find("1200 followers, Lomé, Togo"), std::string::npos);
    EXPECT_TRUE(decide_on_tournaments(t.back_end, "partner " + name + " refuse Page vide"));
    EXPECT_EQ(t.max.call("rpc_community_tournament_mine")["partner_application"]["reason"], "Page vide");
    EXPECT_EQ(apply(), "retry_later");
    // A refusal blocks a new application for a while, and this wait is long enough to end that.
    t.wait(31);
    EXPECT_EQ(apply(), "");
    EXPECT_TRUE(decide_on_tournaments(t.back_end, "partner " + name + " accept"));
    EXPECT_EQ(apply(), "already_partner");
}

TEST(Tournaments, SponsorsAreShownOnceApproved)
{
    CupTown t;
    // Makes a valid picture of the given size in the form a client sends, so a refusal can depend
    // on the size alone.
    const auto banner = [](int width, int height) {
        Image white(width, height);
        std::ranges::fill(white.pixels, 255);
        return to_base64(encode_webp(white));
    };
    const auto propose = [&](Client& player, const std::string& picture, const char* name = "Chez Awa") {
        return t.why(t.ask(player, "rpc_community_sponsor_propose",
            {{"name", name}, {"link", "https://example.com"}, {"banner", picture}}));
    };
    // Max is refused first as the organizer of his own tournament, because he is no partner. Once
    // Zoe has founded hers, the helpers refer to that one, and he is refused because it isn't his.
    t.found(t.max);
    EXPECT_EQ(propose(t.max, banner(600, 200)), "partner_only");
    t.found(t.zoe, {{"visibility", "PUBLIC"}});
    EXPECT_EQ(propose(t.max, banner(600, 200)), "forbidden");
    EXPECT_EQ(propose(t.zoe, banner(600, 200), "A"), "invalid_sponsor_name");
    EXPECT_EQ(propose(t.zoe, "no picture"), "invalid_banner");
    EXPECT_EQ(propose(t.zoe, banner(200, 100)), "banner_too_small");
    // Wide enough, but almost six times as wide as high; the accepted banner is three times as
    // wide.
    EXPECT_EQ(propose(t.zoe, banner(600, 101)), "invalid_banner_size");
    EXPECT_EQ(propose(t.zoe, banner(600, 200)), "");
    const Json community = t.event(t.max)["community"];
    // The first condition matters: if the event were missing, the second would hold for the wrong
    // reason.
    EXPECT_TRUE(community.is_object() && !community.contains("partner_sponsor"));
    EXPECT_EQ(t.why(t.ask(t.max, "rpc_community_sponsor_banner")), "not_found");
    EXPECT_TRUE(decide_on_tournaments(t.back_end, "sponsor " + t.code + " accept"));
    t.back_end.step(5); // the list is cached until then
    const Json shown = t.event(t.max)["community"]["partner_sponsor"];
    EXPECT_EQ(shown["name"], "Chez Awa");
    // The list carries just a reference, and the picture itself is fetched by this call.
    const Json reply = t.ask(t.max, "rpc_community_sponsor_banner");
    EXPECT_EQ(reply["ref"], shown["banner_ref"]);
    EXPECT_EQ(reply["banner"], banner(600, 200));
}

TEST(Tournaments, PaymentAndDeviceDataStayPrivate)
{
    std::string log;
    // Begins before the server is created, so that messages from its start are searched as well.
    const LogCapture capture([&](LogLevel, const std::string& text) { log += text; });
    CupTown t;
    const auto set_account = [&](const char* phone, const char* name = "Zoé Dupont") {
        return t.why(t.zoe.call(
            "rpc_community_payment_details_set", {{"name", name}, {"phone", phone}, {"operator", "TMONEY"}}));
    };
    // Payment details are refused until the operator has set amounts for payouts in cash. The
    // misspelt commands below must not switch them on by accident.
    EXPECT_EQ(set_account("90 12 34 56"), "cash_disabled");
    EXPECT_FALSE(t.zoe.call("rpc_community_tournament_mine").contains("cash_payouts"));
    for (const char* misspelt : {"cash-tiers 1,000 5000", "cash-tiers 1000 5,000", "cash-tiers 1000"})
        EXPECT_FALSE(decide_on_tournaments(t.back_end, misspelt)) << misspelt;
    EXPECT_TRUE(decide_on_tournaments(t.back_end, "cash-tiers 1000 5000"));
    EXPECT_EQ(set_account("90 12 34"), "invalid_phone");
    EXPECT_EQ(set_account("90 12 34 56", "Zo"), "invalid_payment_name");
    // The country code and the hyphens are accepted, and the number is stored in a form that can
    // be shown masked.
    EXPECT_EQ(set_account("+228 90-12-34-56"), "");
    std::string replies = t.found(t.zoe, {{"visibility", "PUBLIC"}}).dump();
    t.join(t.max, {{"device", "the device of Max"}});
    for (Client* player : {&t.zoe, &t.max})
        for (const char* call : {"rpc_community_tournament_mine", "rpc_events_list", "rpc_community_tournament_profile",
                 "rpc_community_bracket", "rpc_event_leaderboard"})
            replies += t.ask(*player, call).dump();
    // The masked number must occur, which proves that the replies do contain the payment details
    // and that the search below looks in the right place.
    EXPECT_NE(replies.find("•• •• •• 56"), std::string::npos);
    // The fingerprints are searched for besides the plain texts, since they would also tell that
    // two players share a device.
    for (const std::string& secret : {std::string("90123456"), std::string("the device of"),
             secrets::fingerprint("the device of the organizer"), secrets::fingerprint("the device of Max")})
        EXPECT_EQ((replies + log).find(secret), std::string::npos) << secret;
    EXPECT_EQ(t.max.call("rpc_community_tournament_mine").dump().find("Dupont"), std::string::npos);
}

TEST(Tournaments, OrganizersAreRewardedTwoDaysLaterUnlessReported)
{
    CupTown t;
    t.found(t.zoe);
    // Announces an end with 500 qualified players by changing a copy. The stored tournament has
    // none, which is why no title is awarded.
    Tournament tournament = *t.back_end.part<Tournaments>().find(t.id);
    tournament.qualified = 500;
    tournament.ends_at = t.back_end.clock.unix_seconds();
    t.back_end.part<Tournaments>().finished.emit(tournament);
    // Holds back the payout for 500 players. The badge isn't affected and arrives after two days.
    EXPECT_TRUE(decide_on_tournaments(t.back_end, "payout " + t.code + " 500 hold"));
    t.back_end.step(59 * MINUTE);
    t.wait(3); // the clock runs ahead for a while
    t.back_end.step(2 * MINUTE);
    t.wait(-3);
    // Without the jump, 47 hours and 1 minute have passed, so nothing is due yet. The next step
    // makes it 50 hours and 1 minute. The days the clock was ahead must not shorten the delay.
    t.back_end.step(46 * HOUR);
    EXPECT_EQ(t.zoe.call("rpc_economy_state")["grants"].size(), 0u);
    t.back_end.step(3 * HOUR);
    const Json grants = t.zoe.call("rpc_economy_state")["grants"];
    ASSERT_EQ(grants.size(), 1u) << "there is no reward for a title, as the tournament had no players";
    EXPECT_EQ(t.listed(t.zoe, "organized")["podium"], Json::array());
    EXPECT_EQ(grants[0]["reward"]["itemId"], "id_badge_organizer");
    // Releasing the payout adds the second grant. A repeated command is refused, and the count
    // stays at two.
    EXPECT_TRUE(decide_on_tournaments(t.back_end, "payout " + t.code + " 500 pay"));
    EXPECT_FALSE(decide_on_tournaments(t.back_end, "payout " + t.code + " 500 pay")) << "once";
    EXPECT_EQ(t.zoe.call("rpc_economy_state")["grants"].size(), 2u);
}
