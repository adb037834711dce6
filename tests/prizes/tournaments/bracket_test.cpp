/*
 * Follows one elimination tournament from its founding to the podium, with three separate games
 * that share a back end. Zoe founds it, Max and Tom join with the code, but Tom doesn't check in
 * and watches the other two play. Each player has a tree of their own, and service calls go to the
 * current one, so the helpers switch trees before they do anything. The test moves the clock
 * through check-in, start and match, and compares what the pages say at each stage.
 */
#include "engine/ui/interface.h"
#include "engine/ui/widgets/label.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/connections/invitations/invite_link.h"
#include "game/interface/theme/game_theme.h"
#include "game/prizes/events/event_manager.h"
#include "game/prizes/tournaments/community_tournaments.h"
#include "game/prizes/tournaments/tournament_link.h"
#include "game/prizes/tournaments/tournament_section.h"
#include "server/tournaments/organizers.h"
#include "tests/connections/online/match_table.h"

namespace {

/// The players of a tournament, each with their own game, and the back end that they share.
struct TournamentTable : MatchTable {
    TournamentTable() : MatchTable(3, 7)
    {
        for (const auto& player : players) {
            // The tree must be current before its services are started, as they look each other up
            // through it.
            Tree& tree = player->tree;
            tree.make_current();
            tree.provide_service<BackendTransport>(*player->manager);
            tree.start_service<Interface>().set_theme(game_theme());
            tree.start_service<EconomyManager>();
            tree.start_service<EventManager>();
            // Each player needs a different telephone, because accounts on the same one aren't all
            // counted. The function refers to the entry in players, which must therefore stay in
            // place.
            tree.start_service<CommunityTournaments>().device_id_provider = [&player] {
                return "the telephone of " + player->manager->get_user_id();
            };
        }
        // Organisers must have had an account for a while.
        const std::string organizer = zoe.manager->get_user_id();
        back_end().database.run("UPDATE users SET created_at = 0 WHERE id = $1", organizer);
        // Gives the organiser 20 played games in addition to the old account.
        back_end().database.run("INSERT INTO played_results (user_id, mode, result, place, times) "
                                "VALUES ($1, 'quick', 'LOSS', 2, 20)",
            organizer);
        back_end().part<Organizers>().answer(organizer, true, "");
    }
    // The host is shared by all tests in the process, so it must not stay set after this one.
    ~TournamentTable() { InviteLink::web_host.clear(); }

    // Also leaves the player's tree current, which later calls in the same test may depend on.
    CommunityTournaments& of(TablePlayer& player)
    {
        player.tree.make_current();
        return service<CommunityTournaments>();
    }
    // Loads the list again first, so the answer reflects what the back end shows this player now.
    // It is null if the player can't see the event.
    const EventDefinition* event(TablePlayer& player, const std::string& id)
    {
        player.tree.make_current();
        done(player, service<EventManager>().refresh_remote_async());
        return service<EventManager>().get_event(id);
    }
    /// Opens the event's page, and returns all visible texts.
    std::string reads(TablePlayer& player, const std::string& id)
    {
        // Called for its effects: it makes the tree current and loads the newest state before the
        // page is built.
        event(player, id);
        player.tree.change_scene(std::make_unique<TournamentSection>(id));
        step(0.05, 5);
        std::string all;
        // One label per line, in the order of the page, so a test can also check that two texts
        // follow each other.
        for (const Label* label : player.tree.current_scene()->all<Label>())
            all += label->text() + "\n";
        return all;
    }
    // Twelve steps of 5 seconds make a minute. Afterwards each player gets online again, in case
    // the long wait has ended a session.
    void wait(int minutes)
    {
        step(5, minutes * 12);
        for (const auto& player : players) {
            player->tree.make_current();
            EXPECT_TRUE(done(*player, player->manager->ensure_online_ready_async()));
        }
    }
    void go_to_match(TablePlayer& player, const std::string& id)
    {
        player.tree.make_current();
        EXPECT_TRUE(done(player, player.manager->find_quick_match_async(2, id)))
            << player.manager->take_join_error_message("?");
    }

    TablePlayer &zoe = *players[0], &max = *players[1], &tom = *players[2];
};

}

TEST(Bracket, CanBePlayedToTheEndByPlayersWhoJoinWithACode)
{
    TournamentTable t;
    InviteLink::web_host = "ludo.example";
    // The first answer is lost although the back end has done the work. The reference "once" marks
    // the repeated call as the same wish, and the list below must then hold one tournament, not
    // two.
    t.zoe.network.lost_answers = 1; // the game then repeats the call
    const auto founded = t.done(t.zoe,
        t.of(t.zoe).create_async({.display_name = "Coupe du quartier",
            .description = "",
            .starts_in_s = 3600,
            .duration_s = 3600,
            .max_players = 8,
            .theme_color = "#2bd9c6",
            .format = "ELIMINATION",
            .round_minutes = 20,
            .reference = "once"}));
    ASSERT_TRUE(founded.ok) << founded.error;
    const std::string id = founded.event_id;
    EXPECT_EQ(t.done(t.zoe, t.of(t.zoe).fetch_mine_async()).organized.size(), 1u);
    const auto card = TournamentShareCard::data_from_event(*t.event(t.zoe, id));
    ASSERT_TRUE(card);

    EXPECT_EQ(CommunityTournaments::normalize_code(text_in(t.event(t.zoe, id)->community, "invite_link")),
        founded.invite_code)
        << "the code can also be pasted from a link";
    // Max sees nothing yet. He joins with the bare code, while Tom uses the one read from the
    // shared card's link.
    EXPECT_FALSE(t.event(t.max, id)) << "only invited players can see it";
    EXPECT_TRUE(t.done(t.max, t.of(t.max).join_async(founded.invite_code)).ok);
    const std::string read_off = TournamentLink::extract_code(card->link);
    EXPECT_EQ(t.done(t.tom, t.of(t.tom).resolve_code_async(read_off)).display_name, "Coupe du quartier");
    EXPECT_TRUE(t.done(t.tom, t.of(t.tom).join_async(read_off)).ok);
    // Three are entered after two have joined, because the organiser takes part too.
    EXPECT_NE(t.reads(t.tom, id).find("3 / 8 inscrits · sur invitation\nÉlimination · tours de 20 min\nCheck-in"),
        std::string::npos);

    // Fifty of the sixty minutes pass, which leaves ten to check in. The true below reports a
    // player as present, and Tom is left out on purpose.
    t.wait(50);
    for (TablePlayer* player : {&t.zoe, &t.max})
        EXPECT_TRUE(t.done(*player, t.of(*player).fetch_bracket_async(id, true)).ok);
    EXPECT_NE(t.reads(t.tom, id).find("2 joueur(s) présent(s)"), std::string::npos);
    // One minute after the start, two present players need a single round, hence 1 / 1.
    t.wait(11);
    EXPECT_NE(t.reads(t.tom, id).find("Tour 1 / 1"), std::string::npos);
    const auto bracket = t.done(t.zoe, t.of(t.zoe).fetch_bracket_async(id)).bracket;
    ASSERT_TRUE(bracket && bracket->my_match);
    EXPECT_EQ(bracket->my_match->opponent_id, t.max.manager->get_user_id());

    t.go_to_match(t.zoe, id);
    t.go_to_match(t.max, id);
    EXPECT_EQ(t.zoe.manager->match_id, t.max.manager->match_id);
    // Both games must act before time moves on. The limit of 20,000 steps, or 4000 seconds, ends
    // the test even if the match gets stuck.
    for (int i = 0; i < 20'000 && !(t.zoe.is_done() && t.max.is_done()); i++) {
        t.zoe.act();
        t.max.act();
        t.step(0.2);
    }
    ASSERT_FALSE(t.zoe.ranking.empty()) << t.zoe.interruptions;
    // The ranking holds seats, best first, so it is compared with Zoe's own seat.
    const bool has_zoe_won = t.zoe.ranking[0] == t.zoe.manager->local_seat;
    // Gives the back end two seconds to record the result before the pages are read.
    t.step(0.2, 10);

    EXPECT_NE(t.reads(t.tom, id).find("Podium\n1. Champion de tournoi\n2. Finaliste de tournoi"), std::string::npos)
        << t.reads(t.tom, id);
    TablePlayer &winner = has_zoe_won ? t.zoe : t.max, &second = has_zoe_won ? t.max : t.zoe;
    EXPECT_NE(t.reads(winner, id).find("1. Champion de tournoi\nBravo !"), std::string::npos);
    EXPECT_NE(t.reads(second, id).find("2. Finaliste de tournoi\nBravo !"), std::string::npos);
    // Zoe's tournament is in her list of organised ones, so it isn't repeated among the joined
    // ones. For Max it is a joined one.
    EXPECT_EQ(t.done(winner, t.of(winner).fetch_mine_async()).joined.size(), has_zoe_won ? 0u : 1u);
}
