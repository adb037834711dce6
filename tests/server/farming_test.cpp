/*
 * Lets five accounts act at random for two weeks of simulated time, then adds up the ledger by
 * place. Single requests may well be refused; what counts is the balance at the end. The actions
 * share the accounts, one random generator and the id of the latest tournament, so what one action
 * founds is used by later ones. The second test sends crowds of new accounts into one organizer's
 * tournaments, with and without a fee, and then looks at that organizer's purse.
 */
#include "engine/base/random.h"
#include "game/shared/goods/event_plan.h"
#include "game/shared/goods/mission_definition.h"
#include "game/shared/goods/wheel_rules.h"
#include "server/tournaments/organizers.h"
#include "server/tournaments/tournaments.h"
#include "tests/server/club_town.h"

// Checks that one person can't earn coins or gems with several accounts. The accounts start matches together, one of
// them leaves immediately, and all try to claim every possible reward.

namespace {

/// Makes the player an experienced one, who can found any tournament and join any table.
void make_regular(ClubTown& town, Client& player)
{
    player.open_accounts();
    // Writes 20 lost quick matches directly into the table, so the experience comes without
    // playing any of them.
    town.back_end.database.run("INSERT INTO played_results (user_id, mode, result, place, times) "
                               "VALUES ($1, 'quick', 'LOSS', 2, 20)",
        player.user_id);
    town.back_end.part<Organizers>().answer(player.user_id, true, "");
}

struct Farm : ClubTown {
    Farm()
    {
        for (int i = 0; i < 5; i++) {
            accounts.push_back(std::make_unique<Client>(*this, "the device number " + std::to_string(i)));
            make_regular(*this, *accounts.back());
        }
        wait(8);
    }
    Client& any() { return *accounts[random.below(std::uint32_t(accounts.size()))]; }
    // Both arguments become part of the SQL text. Places therefore need their own quotes, as in
    // 'match', and the column can be the number 1 to count entries. Without any matching entry the
    // sum is 0.
    std::int64_t sum(const std::string& column, const std::string& places)
    {
        return back_end.database
            .first<std::int64_t>(
                fmt::format("SELECT COALESCE(SUM({}), 0) FROM ledger WHERE place IN ({})", column, places))
            .value_or(0);
    }

    // Asks for the events of the current second and picks one of them. At least one must be
    // running, or there is nothing to pick from.
    std::string event_now()
    {
        const std::int64_t now = back_end.clock.unix_seconds();
        const auto running = planned_events(now, now + 1);
        return running[random.below(std::uint32_t(running.size()))].id();
    }
    void play_a_moment(const Json& wish)
    {
        // Both picks are independent, so with five accounts about one call in five finds the same
        // one twice and does nothing.
        Client &stays = any(), &leaves = any();
        if (&stays == &leaves)
            return;
        for (Client* player : {&stays, &leaves})
            player->join(text_in(player->call("rpc_find_or_create_quick_match", wish), "matchId"));
        back_end.step(8);
        // The order decides who is left alone in the match: the first one gives up, and only then
        // the other leaves too. That one also tries to double the reward with an ad.
        leaves.call("leave_match", {{"match_id", leaves.match_id}});
        stays.call("leave_match", {{"match_id", stays.match_id}});
        back_end.step(1);
        const Json ad = stays.call("rpc_economy_ad_begin", {{"purpose", "MATCH_DOUBLE"}, {"match_id", stays.match_id}});
        stays.call("rpc_economy_ad_complete", {{"nonce", text_in(ad, "nonce")}});
    }
    void found_tournament()
    {
        static constexpr const char* FORMATS[] = {"ARENA", "ELIMINATION", "SWISS"};
        const Json founded = any().call("rpc_community_tournament_create",
            {{"display_name", "Coupe du quartier"}, {"visibility", "PRIVATE"}, {"starts_in_s", 900},
                {"duration_s", 3600}, {"match_party_size", 2}, {"max_players", 8}, {"entry_fee", 50},
                {"format", FORMATS[random.below(3)]}, {"round_minutes", 20}});
        // After a refusal the id of the previous tournament stays, and the other actions go on
        // using that one.
        if (!bool_in(founded, "ok"))
            return;
        tournament = text_in(founded, "event_id");
        // All five accounts try to enter and check in, including the organizer. Both requests get
        // the same fields, with the invitation code because the tournament is private.
        for (const auto& account : accounts)
            for (const char* wish : {"rpc_community_tournament_join", "rpc_community_bracket"})
                account->call(wish, {{"code", founded["invite_code"]}, {"event_id", tournament}, {"checkin", true}});
    }
    void take_part()
    {
        static constexpr const char* WISHES[] = {
            "rpc_community_tournament_join", "rpc_community_tournament_leave", "rpc_community_tournament_cancel"};
        // The account is picked at random, so tournaments are also cancelled by players who
        // haven't founded them. The id is empty until the first tournament is founded.
        any().call(WISHES[random.below(3)], {{"event_id", tournament}});
    }
    void grasp()
    {
        Client& player = any();
        for (const MissionDefinition& mission : MissionCatalog::shared().all())
            if (mission.kind != MissionDefinition::AI_MATCH_PLAYED) // these matches are only known to the game
                player.call("rpc_economy_claim_mission", {{"mission_id", mission.id}});
        // Both lists are read before the claims below. Every listed reward is claimed whether it
        // has been earned or not, so the refusal must come from the server.
        const Json list = player.call("rpc_events_list"), state = player.call("rpc_economy_state");
        for (const Json& event : list_in(list, "events"))
            for (const Json& reward : list_in(event, "rewards"))
                player.call("rpc_economy_claim_event", {{"event_id", event["id"]}, {"tier_id", reward["tier_id"]}});
        for (const Json& grant : list_in(state, "grants"))
            player.call("rpc_economy_claim_grant", {{"grant_id", grant["grantId"]}});
        player.call("rpc_economy_claim_pass", {{"all", true}});
        const std::string week = std::to_string(back_end.part<ClubWeeks>().this_week());
        for (const char* tier : {"bronze", "silver", "gold", "chief"})
            player.call("rpc_club_claim_chest", {{"week", week}, {"tier", tier}});
    }
    /// Spins the wheel. Each result is requested and claimed more than once, also by other players.
    void turn_wheel()
    {
        Client& player = any();
        for (int i = 0; i < 10; i++) {
            // There are only 1000 different ids, so a player can also repeat one from an earlier
            // day. The second request with the same id provides the transaction to claim.
            const Json wish{{"wheel_id", "daily_wheel"}, {"request_id", std::to_string(random.below(1000))}};
            player.call("rpc_fortune_wheel_spin", wish);
            const Json spun = player.call("rpc_fortune_wheel_spin", wish);
            const Json result{{"transaction_id", text_in(dictionary_in(spun, "transaction"), "transactionId")}};
            // Each result is claimed six times: twice in each request, by a random account and
            // then two times by the player.
            for (Client* claimer : {&any(), &player, &player})
                claimer->call("rpc_fortune_wheel_claim", {{"claims", {result, result}}});
        }
    }
    /// Joins a club with another player's code, or leaves it.
    void change_club()
    {
        Client& player = any();
        player.call("rpc_club_leave");
        player.call("rpc_club_create", {{"tag", "FARM"}, {"name", "Les fermiers"}, {"mode", "open"}});
        // Looks the club up by its tag, because it may be one that another account has founded
        // earlier.
        const Json found = player.call("rpc_club_get", {{"tag", "FARM"}});
        player.call("rpc_club_join",
            {{"group_id", text_in(dictionary_in(found, "club"), "group_id")},
                {"ref", text_in(any().call("rpc_club_recruits"), "code")}});
    }

    // Held by pointers, so the address of a client stays the same while the list grows.
    std::vector<std::unique_ptr<Client>> accounts;
    std::string tournament;
    // A fixed start value gives the same choices in every run, so a failure can be repeated.
    Random random{38};
};

}

TEST(Farming, EarnsNothingWithoutPlaying)
{
    constexpr int DAYS = 14;
    Farm farm;
    for (int day = 0; day < DAYS; day++) {
        // Each of the nine cases is equally likely, so a day has four or five of each on average.
        for (int i = 0; i < 40; i++)
            switch (farm.random.below(9)) {
            case 0:
                farm.play_a_moment({{"size", 2}});
                break;
            case 1:
                farm.play_a_moment({{"size", 2}, {"eventId", farm.event_now()}});
                break;
            case 2:
                farm.play_a_moment({{"size", 2}, {"table", "stake_25"}});
                break;
            case 3:
                farm.play_a_moment({{"size", 2}, {"eventId", farm.tournament}});
                break;
            case 4:
                farm.found_tournament();
                break;
            case 5:
                farm.take_part();
                break;
            case 6:
                farm.grasp();
                break;
            case 7:
                farm.turn_wheel();
                break;
            default:
                farm.change_club();
            }
        // 72 steps of 20 minutes make up the 24 hours of a day.
        for (int round = 0; round < 24 * 3; round++)
            farm.back_end.step(20 * 60);
    }
    // What the accounts pay counts as negative, so coins that only move between them add up to 0.
    // Anything above 0 would be a gain for the five together.
    for (const char* currency : {"coins", "gems"})
        for (const char* place :
            {"'match'", "'mission'", "'event'", "'club'", "'ad'", "'grant'", "'stakes'", "'tournaments'"})
            EXPECT_LE(farm.sum(currency, place), 0) << currency << " of " << place;
    // Must be truly below 0, which also proves that tournaments with a fee have taken place. If
    // all five pay 50, 250 coins go in and 225 come back.
    EXPECT_LT(farm.sum("coins", "'tournaments'"), 0) << "the game has kept its tenth";
    // The wheel may give something, so this counts its entries instead of adding amounts: at most
    // 5 accounts times 14 days times the free spins of a day.
    EXPECT_LE(farm.sum("1", "'wheel'"), int(farm.accounts.size()) * DAYS * WheelRules::shared().free_a_day);
}

/// Each new account has some coins. Many new accounts must not be able to transfer theirs to another one.
TEST(Farming, NewAccountsEarnNothingForAnotherOne)
{
    ClubTown town;
    Client organizer(town, "the device of the organizer");
    make_regular(town, organizer);
    town.wait(8);
    // With a fee, new accounts must be refused. Without one they may join, but must not bring the
    // organizer any profit.
    for (const int fee : {50, 0}) {
        const Json founded = organizer.call("rpc_community_tournament_create",
            {{"display_name", "Coupe du quartier"}, {"visibility", "PRIVATE"}, {"starts_in_s", 900},
                {"duration_s", 3600}, {"match_party_size", 2}, {"max_players", 256}, {"entry_fee", fee},
                {"format", "SWISS"}, {"round_minutes", 20}});
        ASSERT_EQ(town.why(founded), "");
        const Json check_in{{"event_id", text_in(founded, "event_id")}, {"checkin", true}},
            code{{"code", text_in(founded, "invite_code")}};
        organizer.call("rpc_community_bracket", check_in);
        for (int i = 0; i < 110; i++) {
            // Every account comes from an address and a device of its own, so the refusal can't be
            // due to either being shared. The 110 accounts also stay below the limit of 256
            // players.
            town.address = fmt::format("10.0.{}.{}", fee, i);
            const std::string token = town.sign_in(fmt::format("the device number {} of {}", i, fee));
            EXPECT_EQ(bool_in(town.call("rpc_community_tournament_join", code, token), "ok"), fee == 0);
            town.call("rpc_community_bracket", check_in, token);
        }
        // The start is 900 seconds after the founding, so this step goes past it.
        town.back_end.step(1000);
        // Each step is a minute longer than a round. All eight take 168 minutes, well beyond the
        // planned hour.
        for (int round = 0; round < 8; round++)
            town.back_end.step(21 * 60);
        const auto over = town.back_end.part<Tournaments>().find(text_in(founded, "event_id"));
        EXPECT_TRUE(over && over->is_over());
        EXPECT_LE(over->qualified, 1) << "no other player has ever played";
    }
    // Checked once after both tournaments, so a profit from either of them would show here.
    EXPECT_EQ(town.purse(organizer).coins, 100);
}
