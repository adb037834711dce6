/*
 * Plays events as a player sees them, from the list and the countdown to matches, scores and
 * rewards, and checks how descriptions of events are parsed. The fixture sets the clocks of the
 * game and the back end to the same Saturday before it starts the services, so that the weekend
 * cup is running. Tests then change the state through win, the clocks or apply_remote_list, and
 * read the result from the labels with shows. A detail screen learns its event from
 * pending_event_id, which has to be set before go.
 */
#include "engine/base/log.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/belongings/economy/open.h"
#include "game/belongings/looks/open.h"
#include "game/connections/online/matches/match_entry.h"
#include "game/connections/online/session/network_manager.h"
#include "game/home/menus/online/mode_select_online.h"
#include "game/interface/display/notices.h"
#include "game/prizes/events/event_card.h"
#include "game/prizes/events/event_catalog.h"
#include "game/prizes/events/event_detail_screen.h"
#include "game/prizes/events/event_reward_row.h"
#include "game/prizes/events/events_screen.h"
#include "game/prizes/events/open.h"
#include "game/prizes/events/remote_event_parser.h"
#include "game/prizes/season/open.h"
#include "server/events/event_scores.h"
#include "tests/connections/online/detour.h"
#include "tests/home/menus/desk.h"

namespace {

// Keeps only the latest notice, so a test has to check it before the next one arrives.
struct FairNotices : Notices {
    void notify_local(const std::string& title, const std::string& body, const std::string&) override
    {
        last = title + ": " + body;
    }
    std::string last;
};

/// A player on the Saturday of a weekend cup.
struct EventScreensTest : Desk {
    EventScreensTest()
    {
        // Both clocks must agree, or the game and the back end would differ on which events are
        // running. The time is 15:00 UTC on that day.
        for (Clock* clock : {&tree.clock(), &network->back_end().clock})
            clock->set_unix_milliseconds((SATURDAY + 15 * 3600) * 1000);
        open_economy(tree);
        open_looks(tree);
        open_season(tree);
        // An empty scene takes the place of the lobby, so that starting a match has somewhere to
        // go.
        scenes::add(MatchEntry::LOBBY_SCENE, [] { return std::make_unique<Control>(); });
        open_events(tree);
        tree.provide_service<Notices>(heard);
        service<NetworkManager>().ensure_online_ready_async();
        step(30);
        hold({390, 844});
    }
    // Records a victory directly in the scores of the back end, without a match. Each call adds
    // one win, worth 3 points in these tests: the score is 3 after the first and 6 after the
    // second.
    void win()
    {
        const std::string player = service<NetworkManager>().get_user_id();
        const std::int64_t now = network->back_end().clock.unix_milliseconds();
        network->back_end().part<EventScores>().count({.id = CUP, .ends_at = now, .people = 1},
            {.began_at_ms = now, .players = {{.user_id = player, .place = 1, .turns = 20}}}, player);
        // The game did not take part in the change above, so it has to ask for the new state.
        service<EconomyManager>().refresh_async();
        step(30);
    }
    // Joins the visible labels of the scene, one on each line. A search for "En cours\n1j 2h"
    // therefore also checks that the two labels follow each other.
    std::string seen() const
    {
        std::string all;
        for (const Label* label : tree.current_scene()->all<Label>())
            if (label->is_shown())
                all += label->shown_text() + "\n";
        return all;
    }
    bool shows(std::string_view text) const { return seen().find(text) != std::string::npos; }

    static constexpr std::int64_t SATURDAY = 1'799'452'800; // 9 January 2027
    // The id carries the Friday before SATURDAY. The next cup, used further below, is dated a week
    // later.
    static constexpr char CUP[] = "weekend_cup_20270108";
    FairNotices heard;
};

}

TEST_F(EventScreensTest, RewardsCanBeClaimedOnTheEventsPage)
{
    win();
    go(EventsScreen::SCENE);
    const auto cards = tree.current_scene()->all<EventCard>();
    ASSERT_EQ(cards.size(), 2u) << "the cup and a festival";
    EXPECT_EQ(cards[0]->event_id(), CUP);
    EXPECT_TRUE(shows("En cours\n1j 2h")) << seen();
    // One second more than an hour, so that the countdown is sure to go from 2 hours to 1 without
    // reloading the page.
    tree.run_for(3601);
    EXPECT_TRUE(shows("En cours\n1j 1h")) << seen();
    cards[0]->press();
    step(60);
    EXPECT_TRUE(shows("Votre score : 3 pts · 1 partie(s) comptée(s) · 1 victoire(s)")) << seen();
    EXPECT_TRUE(shows("Au moins 2 joueurs humains à la table")) << seen();
    EXPECT_TRUE(shows("1. ")) << seen();
    // On a low, wide screen the pictures must still begin below the top bar, with 1 unit allowed
    // for rounding.
    hold({568, 320});
    const float bar = tree.current_scene()->all<TopBar>().front()->height();
    EXPECT_GE(tree.current_scene()->all<EventCarousel>().front()->interface_rect().position.y, bar - 1);
    hold({390, 844});
    // Collected after the last rotation, because the rows are pressed and read through these
    // pointers.
    const auto rows = tree.current_scene()->all<EventRewardRow>();
    ASSERT_EQ(rows.size(), 3u);
    rows[0]->press();
    step(60);
    EXPECT_EQ(heard.last, "Récompense réclamée: +15 pièces");
    // The 15 coins of the reward on top of 100.
    EXPECT_EQ(service<EconomyManager>().get_coins(), 115);
    EXPECT_TRUE(shows("Réclamée"));
    EXPECT_EQ(rows[1]->pointer_mode(), PointerMode::IGNORE) << "three more points are needed";
    win();
    EXPECT_TRUE(shows("— 6 pts · 2 victoire(s)")) << "the leaderboard shows the new score, too\n" << seen();
}

TEST_F(EventScreensTest, AMatchForAnEventShowsItsArena)
{
    EventDetailScreen::pending_event_id = CUP;
    go(EventDetailScreen::SCENE);
    // Starting from the event's own button must pass the event on to the match: its id, its arena
    // and its party size are checked below.
    tree.current_scene()->find<Button>("ActionButton")->press();
    step(180);
    EXPECT_EQ(service<NetworkManager>().match_event_id, CUP);
    EXPECT_TRUE(service<ArenaSkinManager>().get_overlay_for_event(CUP));
    EXPECT_EQ(service<MatchEvents>().match_party_size(CUP), 2);
    EXPECT_FALSE(service<EventManager>().start_event_match("weekend_cup_20270115")) << "that cup takes place next week";
}

TEST_F(EventScreensTest, ShowsEachRewardOnce)
{
    // Starts and ends far from the date of the test, so the event is running.
    Json fair{{"id", "fair"}, {"display_name", "Foire"}, {"starts_at", 1}, {"ends_at", 9'000'000'000}};
    // Both rewards have the same tier_id and differ only in the points they need, so the id alone
    // makes them duplicates.
    for (const int points : {3, 6})
        fair["rewards"].push_back({{"tier_id", "a"}, {"points_required", points}, {"kind", "COINS"}, {"amount", 5}});
    const LogCapture quiet([](LogLevel, const std::string&) { }); // silences the message about the duplicate id
    service<EventManager>().apply_remote_list(Json::array({fair}));
    EventDetailScreen::pending_event_id = "fair";
    go(EventDetailScreen::SCENE);
    // The second round repeats the update, which must replace the rows and not add to them.
    for (int times = 0; times < 2; times++) {
        service<EventManager>().events_updated.emit();
        step(1);
        EXPECT_EQ(tree.current_scene()->all<EventRewardRow>().size(), 1u)
            << "a reward that is listed twice is shown once";
    }
}

TEST_F(EventScreensTest, AnEventStartsWhileItsScreenIsOpen)
{
    static constexpr char NEXT_CUP[] = "weekend_cup_20270115";
    const std::int64_t starts_at = service<EventManager>().get_event(NEXT_CUP)->starts_at;
    // Moves both clocks to one minute before the start. The 65 seconds below then cross it.
    for (Clock* clock : {&tree.clock(), &network->back_end().clock})
        clock->set_unix_milliseconds((starts_at - 60) * 1000);
    EventDetailScreen::pending_event_id = NEXT_CUP;
    go(EventDetailScreen::SCENE);
    // The same button is read before and after the start, so the screen must update it in place.
    const auto& action = *tree.current_scene()->find<Button>("ActionButton");
    EXPECT_EQ(action.text(), "Bientôt disponible");
    tree.run_for(65);
    EXPECT_EQ(action.text(), "JOUER");
    EXPECT_FALSE(action.is_disabled());
}

TEST_F(EventScreensTest, EventsAreCachedForOfflineUse)
{
    auto& events = service<EventManager>();
    // Fetched once while online, so that there is something to fall back on after the cut.
    events.fetch_leaderboard_async(CUP);
    step(30);
    network->set_cut(true);
    const auto board = events.fetch_leaderboard_async(CUP);
    // Unlike the leaderboard, which is answered from the saved copy and marked as stale, a claim
    // needs the back end and has to fail.
    const auto claim = events.claim_event_reward_async(CUP, "3");
    step(60 * 60);
    ASSERT_TRUE(board.is_done());
    EXPECT_TRUE(board.result().ok);
    EXPECT_TRUE(board.result().stale);
    ASSERT_TRUE(claim.is_done());
    EXPECT_FALSE(claim.result().ok);
    // A second manager that starts during the cut can know the cup only from what was saved. An
    // unknown id counts as ended.
    auto& anew = tree.root().add<EventManager>();
    EXPECT_EQ(anew.get_status(CUP), EventDefinition::ACTIVE) << "the last known state is used";
    EXPECT_EQ(anew.get_status("nothing"), EventDefinition::ENDED);
    EXPECT_EQ(anew.get_ineligibility_reasons("nothing"), std::vector<std::string>{"Événement inconnu."});
}

TEST_F(EventScreensTest, EventsAreFetchedForTheNextPlayer)
{
    auto& manager = service<NetworkManager>();
    manager.signup_email_async("zoe@example.com", "12345678");
    step(30);
    tree.provide_service<Network>(tree.start_service<Detour>(*network, "rpc_events_list"));
    // The refresh is still under way when the player logs out, as no time passes between the two
    // calls. It must not keep the list from being loaded for the player who comes next.
    service<EventManager>().refresh_remote_async();
    manager.logout_async();
    step(10);
    manager.ensure_online_ready_async();
    tree.run_for(5);
    EXPECT_EQ(service<EventManager>().get_status(CUP), EventDefinition::ACTIVE);
}

TEST(EventParser, SkipsInvalidEntries)
{
    // Lays the given values over a valid event, so each check below changes only what it is about.
    const auto read = [](Json more) {
        Json event{{"id", "a"}, {"starts_at", 1000}, {"ends_at", 2000}};
        event.update(more);
        return RemoteEventParser::to_definition(event);
    };
    EXPECT_FALSE(read({{"starts_at", 0}}));
    EXPECT_FALSE(RemoteEventParser::to_definition("a"));
    // The first entry has no dates and is skipped. The other two share an id, and the earlier one
    // is kept, so the result starts at 1.
    EXPECT_EQ(RemoteEventParser::to_definitions({{{"id", "b"}}, {{"id", "b"}, {"starts_at", 1}, {"ends_at", 2}},
                                                    {{"id", "b"}, {"starts_at", 3}, {"ends_at", 4}}})
                  .at(0)
                  .starts_at,
        1);
    EXPECT_EQ(read(Json::object())->event_type, EventDefinition::CHALLENGE);
    EXPECT_EQ(read({{"event_type", "PARTY"}})->event_type, EventDefinition::TOURNAMENT);
    // A party size above the limit is lowered to 4 instead of making the event invalid.
    EXPECT_EQ(read({{"match_party_size", 7}})->match_party_size, 4);
    EXPECT_EQ(read({{"theme_color", "red"}})->theme_color, EventDefinition().theme_color);
    // The sign, the case of the letters, an opaque alpha and the short form make no difference.
    for (const char* orange : {"#FF9966", "ff9966ff", "F96"})
        EXPECT_EQ(read({{"theme_color", orange}})->theme_color, Color::hex("#FF9966")) << orange;
    EventRewardDefinition die{.kind = EventRewardDefinition::COSMETIC, .item_id = "die_banquise", .label = "Banquise"};
    EXPECT_EQ(die.resolved_label(), "Dés · Banquise") << "the label also says what kind of item it is";
    // This label already names the kind of item, so nothing is put in front of it.
    die.label = "Les dés de Noël";
    EXPECT_EQ(die.resolved_label(), die.label);

    // Mixes valid and unusable values: the reward of the unknown kind GEMS is dropped, a negative
    // amount becomes 0, and the unknown tier GOLD falls back to PARTNER. An organizer counts as a
    // member even without is_member.
    const auto event = read({{"rewards", {{{"kind", "GEMS"}}, {{"kind", "XP"}, {"amount", -5}}}},
        {"sponsors", {{{"tier", "GOLD"}}}}, {"community", {{"visibility", "public"}, {"is_organizer", true}}},
        {"rank_rewards",
            {{{"rank_from", 2}, {"rank_to", 4}, {"label", "Qualifiés"}, {"reward", {{"gems", 20}}}},
                {{"rank_from", 1}, {"reward", {{"gems", 50}}}}}}});
    ASSERT_EQ(event->rewards.size(), 1u);
    EXPECT_EQ(event->rewards[0].amount, 0);
    EXPECT_EQ(event->sponsors[0].tier, EventSponsorDefinition::PARTNER);
    EXPECT_TRUE(event->is_community_member());
    EXPECT_TRUE(event->is_community_private());
    EXPECT_EQ(RemoteEventParser::describe_rank_reward(event->rank_rewards[0]), "2e-4e : Qualifiés (20 gemmes)");
    // Without rank_to the reward is for a single rank, and without a label only the reward is
    // named.
    EXPECT_EQ(RemoteEventParser::describe_rank_reward(event->rank_rewards[1]), "1er : 50 gemmes");
    // Both limits belong to the event: it is active at exactly 1000 and at exactly 2000.
    for (const auto& [now, status] : {std::pair(999, EventDefinition::UPCOMING), {1000, EventDefinition::ACTIVE},
             {2000, EventDefinition::ACTIVE}, {2001, EventDefinition::ENDED}})
        EXPECT_EQ(EventCatalog::compute_status(*event, now), status) << now;
    // Only the two largest units are shown and the rest is cut off, not rounded. 90'061 seconds
    // are 1 day, 1 hour, 1 minute and 1 second, which gives "1j 1h".
    for (const auto& [seconds, text] :
        {std::pair(0, "0min 0s"), {3600, "1h 0min"}, {86'399, "23h 59min"}, {90'061, "1j 1h"}})
        EXPECT_EQ(EventCatalog::format_countdown(seconds), text);
}

TEST_F(EventScreensTest, RefreshesAtTheStartOnlyForTournamentsOfThePlayer)
{
    int requests = 0;
    Object ear;
    // Adds 1 for each request for the list of events and 0 for others.
    network->requested.connect(
        &ear, [&](const HttpRequest& request) { requests += request.address.ends_with("rpc_events_list"); });
    // The count is not reset between the rounds, so the round without membership has to come
    // first: it must leave 0, and the round of the member then brings exactly 1.
    for (const bool is_member : {false, true}) {
        const std::int64_t now = tree.clock().unix_seconds();
        // The cup starts in 5 seconds, so its start falls within the 10 seconds that pass below.
        const Json cup{{"id", "cup"}, {"display_name", "Coupe du quartier"}, {"starts_at", now + 5},
            {"ends_at", now + 3600}, {"community", {{"is_member", is_member}}}};
        service<EventManager>().apply_remote_list(Json::array({cup}));
        tree.run_for(10);
        EXPECT_EQ(requests, is_member);
    }
}
