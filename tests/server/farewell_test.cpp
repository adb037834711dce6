/*
 * Checks what is left of a player after delete_account. The fixture makes two players deal with
 * each other in many ways, and the first test then looks for the deleted one in the database and
 * in the answers that the other one gets. The second test follows the deletion of long
 * conversations across a restart of the server. The last one reads the schema itself, to find
 * tables whose rows would outlive their player.
 */
#include "engine/files/folder.h"
#include "server/economy/economy.h"
#include "server/events/event_scores.h"
#include "server/faces/pictures.h"
#include "server/tournaments/tournaments.h"
#include "tests/server/client.h"

namespace {

/// A player who has left traces in every table, and others who have dealt with that player.
struct Farewell : Direct {
    // The order matters: later steps use ids, events and codes that earlier ones have produced,
    // and the display name is set before it is expected in messages, notifications and match
    // results.
    Farewell()
    {
        zoe.befriend(max);
        zoe.call("update_account", {{"display_name", "Zoé Dupont"}, {"location", "FR"}});
        zoe.call("rpc_dm_send_message", {{"user_id", max.user_id}, {"text", "Zoé Dupont, c'est moi"}});
        max.call("rpc_dm_send_message", {{"user_id", zoe.user_id}, {"text", "Bonjour Zoé Dupont"}});
        // Takes the id from the event that Max's message has just caused, so this must directly
        // follow that message.
        zoe.call("rpc_chat_mark_read", {{"message_id", text_in(dictionary_in(zoe.event, "body"), "id")}});
        // Ends the friendship and asks for it again. Max doesn't answer, so this request comes
        // from one side only.
        zoe.call("delete_friends", {{"ids", {max.user_id}}});
        zoe.call("add_friends", {{"ids", {max.user_id}}});
        zoe.call("rpc_set_privacy_settings", {{"spectators", "NOBODY"}});
        zoe.call("rpc_report_player", {{"user_id", max.user_id}, {"reason", "SPAM"}});
        max.call("rpc_report_player", {{"user_id", zoe.user_id}, {"reason", "SPAM"}, {"details", "Zoé Dupont"}});
        zoe.call("rpc_notifications_mark_all_read");
        zoe.call("reactions_deck_set", {{"deck", {"a", "b", "c", "d", "e", "f", "g", "h"}}});
        zoe.call("rpc_looks_wear", {{"place", "die"}, {"item", "die_classic"}});
        const std::string group =
            text_in(zoe.call("rpc_create_group", {{"name", "Les Dés"}, {"user_ids", {max.user_id}}}), "group_id");
        max.call("rpc_respond_group_invitation", {{"group_id", group}, {"accept", true}});
        // Zoe doesn't answer this invitation. Together with the group above, there is one that she
        // has founded and one to which she is only invited.
        max.call("rpc_create_group", {{"name", "Les Pions"}, {"user_ids", {zoe.user_id}}});
        const Json club{{"tag", "LION"}, {"name", "Les Lions"}, {"mode", "open"}};
        const std::string id = text_in(zoe.call("rpc_club_create", club), "group_id");
        const Json code = zoe.call("rpc_club_recruits", {{"device", "the device of Zoe"}})["code"];
        max.call("rpc_club_join", {{"group_id", id}, {"ref", code}, {"device", "the device of Max"}});
        zoe.call("rpc_club_send_message", {{"group_id", id}, {"text", "Zoé Dupont, c'est moi"}});
        call("sign_in_device", {{"device", "the device of Zoe"}, {"zone", 60}});
        zoe.call("rpc_economy_claim_mission", {{"mission_id", "computer_10"}});
        back_end.part<Economy>().pay(zoe.user_id, {.gems = 500, .xp = 60}, "test", "");
        zoe.call("rpc_economy_unlock_premium");
        zoe.call("rpc_economy_claim_pass", {{"all", true}});
        zoe.call("rpc_fortune_wheel_spin", {{"wheel_id", "daily_wheel"}, {"request_id", "one"}});
        zoe.call("rpc_fortune_wheel_ad_begin", {{"wheel_id", "daily_wheel"}});
        // Goes around the request, which accepts only readable WebP pictures, so a plain text can
        // serve as the picture here.
        back_end.part<Pictures>().set(zoe.user_id, "her face", "her face");
        back_end.part<EventScores>().count(
            {.id = "fair", .people = 1}, {.players = {{.user_id = zoe.user_id, .turns = 20}}}, zoe.user_id);
        meet_in_tournament();
        win();
        zoe.call("search_match", {{"count", 2}});
        max.call("search_match", {{"count", 2}});
        back_end.step(1);
        // The step before lets the search bring both players together, and the latest event of Max
        // then names their match.
        win_at(text_in(dictionary_in(max.event, "body"), "match_id"));
        // Nobody leaves this room or answers the invitation, so both are still open when a test
        // deletes the account.
        const std::string room = text_in(zoe.call("rpc_create_private_match", {{"size", 2}}), "matchId");
        zoe.join(room);
        zoe.call("rpc_create_game_invitation", {{"receiver_id", max.user_id}, {"match_id", room}});
    }
    // Founds a tournament that starts at once and has both players paired in it. Only Max has to
    // join, as Zoe is the organizer, but both must check in before the next step of the back end.
    // The expected party of 2 shows that the pairing has worked.
    void meet_in_tournament()
    {
        back_end.step(1);
        auto& tournaments = back_end.part<Tournaments>();
        const std::int64_t now = back_end.clock.unix_seconds();
        const auto cup = *tournaments.found(
            {.organizer_id = zoe.user_id, .name = "Coupe", .format = "SWISS", .starts_at = now, .ends_at = now}, "");
        tournaments.join(cup, max.user_id, "");
        for (Client* player : {&zoe, &max})
            tournaments.check_in(cup, player->user_id);
        back_end.step(1);
        EXPECT_EQ(tournaments.party_for(cup.id, max.user_id).size(), 2u);
    }
    void win() { win_at(text_in(max.call("rpc_find_or_create_quick_match", {{"size", 2}}), "matchId")); }
    // Max leaves after 11 seconds, so Zoe wins without either of them playing to the end. The last
    // step lets the back end deal with the result before the next action.
    void win_at(const std::string& match)
    {
        max.join(match);
        zoe.join(match);
        back_end.step(11);
        max.call("leave_match", {{"match_id", match}});
        back_end.step(1);
    }
    /// Returns all columns of the database that contain one of these texts.
    std::set<std::string> places_of(const std::vector<std::string>& texts)
    {
        std::set<std::string> places;
        // The list of tables and columns comes from SQLite itself, so a new table is searched
        // without a change here. Names of tables and columns can't be bound as parameters and are
        // put into the query, while the text is bound.
        for (const auto& [table, column] : back_end.database.all<std::string, std::string>(
                 "SELECT t.name, c.name FROM sqlite_master t, pragma_table_info(t.name) c WHERE t.type = 'table'"))
            for (const std::string& text : texts)
                if (back_end.database.first<int>(
                        fmt::format("SELECT 1 FROM {} WHERE instr({}, $1) > 0", table, column), text))
                    places.insert(table + "." + column);
        return places;
    }

    // The base class is complete before these are made, and both exist before the body of the
    // constructor uses them.
    Client zoe{*this, "the device of Zoe"};
    Client max{*this, "the device of Max"};
};

}

TEST(Farewell, DeletesEverythingAboutThePlayer)
{
    Farewell f;
    const KnownPlayer zoe = *f.back_end.part<Accounts>().find(f.zoe.user_id);
    // Copied before the deletion, as the account can't be asked afterwards. The search
    // distinguishes upper and lower case and accents, so the simplified form of the name needs an
    // entry of its own.
    const std::vector<std::string> traces{zoe.id, zoe.username, zoe.display_name, "zoe dupont"};
    const auto heard_by_others = [&] {
        std::string all;
        for (const char* call :
            {"list_notifications", "list_friends", "rpc_live_stats", "rpc_get_pending_game_invitations",
                "rpc_match_history", "list_leaderboard", "rpc_dm_list_conversations", "rpc_club_mine"})
            all += f.max.call(call).dump();
        return all + f.max.call("rpc_search_players", {{"query", "zoe"}}).dump();
    };
    // Each of these must be visible before the deletion. Otherwise their absence afterwards would
    // prove nothing.
    for (const char* trace : {"t'a envoyé", "t'invite à jouer", "\"senderName\":\"Zoé Dupont\"", "agoS",
             "\"opponentNames\":[\"Zoé Dupont\"]", "\"username\":\"Zoé Dupont\"", "Bonjour Zoé Dupont",
             "\"recruiter_name\":\"Zoé Dupont\""})
        EXPECT_NE(heard_by_others().find(trace), std::string::npos) << trace;
    EXPECT_GE(f.places_of(traces).size(), 15u);

    f.zoe.call("delete_account");
    EXPECT_EQ(f.places_of(traces), std::set<std::string>());
    // A report with Max's id remains, but the search above has shown that it no longer contains
    // Zoe's id or names.
    EXPECT_EQ(f.back_end.database.first<std::string>("SELECT user_id FROM reports"), f.max.user_id);
    for (const std::string& trace : traces)
        EXPECT_EQ(heard_by_others().find(trace), std::string::npos) << trace;
}

TEST(Farewell, DeletesLongConversationsInSteps)
{
    const FreshUserFolder folder;
    // Each server made here uses the same folder, so the second one finds the database of the
    // first.
    const auto make = [] { return std::make_unique<Direct>(ServerSettings{.folder = user_folder().path_of("")}); };
    auto direct = make();
    const auto count = [&] { return *direct->back_end.database.first<int>("SELECT COUNT(*) FROM messages"); };
    {
        Client zoe(*direct, "the device of Zoe"), max(*direct, "the device of Max"), tom(*direct, "the device of Tom");
        zoe.befriend(max);
        zoe.befriend(tom);
        const auto talk = [&](Client& other) {
            const std::string channel = text_in(zoe.call("rpc_dm_open", {{"user_id", other.user_id}}), "channel_id");
            // Writes 2000 messages with one statement, numbered from 1 to 2000, instead of sending
            // them one by one.
            direct->back_end.database.run(
                "INSERT INTO messages (channel_id, number, sender_id, reference, text, created_at_ms) "
                "WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < 2000) "
                "SELECT $1, n, $2, n, 'Encore un six', 0 FROM numbers",
                channel, other.user_id);
            return channel;
        };
        const std::string with_max = talk(max), with_tom = talk(tom);
        max.call("delete_account");
        // Of the 4000 messages, fewer than 1000 may disappear during the request. The conversation
        // is closed to Zoe nevertheless, as the 404 below shows, while the one with Tom can still
        // be read.
        EXPECT_GT(count(), 3000) << "deleting everything at once would block other players";
        zoe.call("list_channel_messages", {{"channel_id", with_max}});
        EXPECT_EQ(int32_in(zoe.answer, "status"), 404);
        EXPECT_EQ(list_in(zoe.call("list_channel_messages", {{"channel_id", with_tom}}), "messages").size(), 30u);
    }
    // The old server must be gone before the new one opens the same folder. A mere assignment
    // would make the new one first. The clients refer to the old server, so their block ends
    // before this.
    direct.reset();
    direct = make();
    direct->back_end.step(60);
    // Exactly the conversation with Tom is left, so the new server has finished the deletion that
    // the old one began.
    EXPECT_EQ(count(), 2000);
}

TEST(Farewell, DeletesTheRowsOfEveryTable)
{
    Direct direct;
    // The first half finds tables with a user_id that isn't a foreign key. The second finds
    // references to users without a rule for deletion, which SQLite lists as NO ACTION. A new
    // table is therefore checked if it names its column user_id or refers to users.
    const auto forgotten = direct.back_end.database.all<std::string>(
        "SELECT t.name FROM sqlite_master t, pragma_table_info(t.name) c WHERE t.type = 'table' AND c.name = 'user_id' "
        "AND NOT EXISTS (SELECT 1 FROM pragma_foreign_key_list(t.name) WHERE \"from\" = c.name) "
        "UNION SELECT t.name FROM sqlite_master t, pragma_foreign_key_list(t.name) k "
        "WHERE k.\"table\" = 'users' AND k.on_delete = 'NO ACTION'");
    EXPECT_EQ(forgotten, std::vector<std::string>()) << "these tables need REFERENCES users (id) ON DELETE CASCADE";
}
