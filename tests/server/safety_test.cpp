/*
 * Checks how players are protected from each other and how an operator's rulings take effect.
 * Neighbours gives three clients accounts and lets them meet in Zoe's private match, where they
 * chat through match messages. Reports go in by remote call and come out as text for the operator;
 * rulings go the other way through carry_out and show up as refusals, notifications or replaced
 * names. Several tests move the clock by days to see reports and sanctions expire. The last one
 * follows a block through chat, history, leaderboards and the search for a match.
 */
#include "server/clubs/clubs.h"
#include "server/faces/pictures.h"
#include "server/groups/groups.h"
#include "server/matches/match_extra.h"
#include "server/safety/operator_commands.h"
#include "tests/server/client.h"

namespace {

// Zoe and Max get display names, which appear in the reports; Ben keeps the one he was given. The
// match that meet() returns is also part of the channel's name in a report on a message.
struct Neighbours : Direct {
    Neighbours()
    {
        for (Client* one : {&zoe, &max, &ben})
            one->open_accounts();
        zoe.call("update_account", {{"display_name", "Zoé"}});
        max.call("update_account", {{"display_name", "Max"}});
    }
    /// Lets all guests join Zoe's room.
    std::string meet(std::initializer_list<Client*> guests)
    {
        const std::string match = text_in(zoe.call("rpc_create_private_match", {{"size", 4}}), "matchId");
        EXPECT_EQ(zoe.join(match), "");
        for (Client* guest : guests)
            EXPECT_EQ(guest->join(match), "");
        return match;
    }
    static void say(Client& client, const char* text)
    {
        client.wish(MatchOp::INTENT_CHAT, {{"kind", "text"}, {"text", text}});
    }
    // Returns the newest message and drops the older ones: Zoe can hear the second message without
    // having read the first. Empty if nothing has arrived since the last call.
    static std::string hears(Client& client) { return text_in(client.heard(MatchOp::CHAT_MESSAGE), "text"); }
    // This is the username, which reports show in brackets after the display name and which a
    // ruling accepts as well as a user id.
    std::string name_of(const Client& client) { return back_end.part<Accounts>().find(client.user_id)->username; }
    // For rulings which must find their target. Those on unknown names call carry_out directly, as
    // it returns false for them.
    void decide(Ruling ruling) { EXPECT_TRUE(carry_out(back_end, ruling)); }

    Client zoe{*this, "the device of Zoe"}, max{*this, "the device of Max"}, ben{*this, "the device of Ben"};
};

}

TEST(Safety, ReportsContainTheOriginalMessage)
{
    Neighbours n;
    const std::string match = n.meet({&n.max});
    n.say(n.max, "Espèce de dé !");
    const std::string message = text_in(n.zoe.heard(MatchOp::CHAT_MESSAGE), "messageId");
    // The text sent along is deliberately not what Max wrote, to show which of the two ends up in
    // the report.
    const auto report = [&](const std::string& message_id, const char* text) {
        return text_in(n.zoe.call("rpc_report_message",
                           {{"user_id", n.max.user_id}, {"reason", "HARASSMENT"}, {"details", "Il\nrecommence"},
                               {"channel_id", "match:" + match}, {"message_id", message_id}, {"message_text", text}}),
            "error");
    };
    // The back end knows this message and keeps its own copy of the text, so "Bien pire" is
    // dropped. For the unknown id 99 it has nothing to compare, so it accepts the text but marks
    // it as not verified. An empty id is refused.
    EXPECT_EQ(report(message, "Bien pire"), "");
    EXPECT_EQ(report("99", "Bien pire"), "");
    EXPECT_EQ(report("", "Bien pire"), "invalid_payload");
    const std::string text = reports_as_text(n.back_end, 1);
    const std::string who =
        fmt::format("Max ({}), reported by Zoé ({}): HARASSMENT\n", n.name_of(n.max), n.name_of(n.zoe));
    // The second line of the comment must be indented like the first, so that it can't be mistaken
    // for the beginning of another report.
    for (const std::string& part : {who + "    text: Espèce de dé !\n    comment: Il\n    recommence\n",
             who + "    text (not verified): Bien pire\n"})
        EXPECT_NE(text.find(part), text.npos) << text;
    n.zoe.call("rpc_report_player", {{"user_id", n.max.user_id}, {"reason", "INAPPROPRIATE_NAME"}});
    n.max.call("update_account", {{"display_name", "Un ange"}});
    EXPECT_NE(reports_as_text(n.back_end, 1).find("text: Max\n"), text.npos)
        << "the report keeps the name of that time";
    // The argument 1 asks for the reports of one day, and two days have passed.
    n.back_end.step(2 * 24 * 3600);
    EXPECT_EQ(reports_as_text(n.back_end, 1), "No reports.\n");
}

TEST(Safety, SanctionsEndAfterTheirTime)
{
    Neighbours n;
    n.meet({&n.max});
    // Lets Max write and returns why he may not, or an empty text if the message went through. He
    // must be in a match for this.
    const auto refusal = [&] {
        n.say(n.max, "Coucou");
        return text_in(n.max.heard(MatchOp::REJECT), "reason");
    };
    // Tries three ways into a match and joins their answers: empty if all of them work, and
    // "suspended" three times if all are refused. On success Ben really is in Zoe's match
    // afterwards, so he has to leave it before the test goes on.
    const auto why_no_match = [&] {
        return text_in(n.ben.call("rpc_find_or_create_quick_match"), "error")
            + text_in(n.ben.call("search_match"), "message") + n.ben.join(n.zoe.match_id);
    };
    EXPECT_FALSE(carry_out(n.back_end, {Ruling::SILENCE, "nobody"}));
    n.decide({Ruling::SILENCE, n.name_of(n.max), 3, "Insultes"});
    EXPECT_EQ(refusal(), "chat_muted");
    const Json& notification = dictionary_in(n.max.event, "body");
    EXPECT_TRUE(text_in(notification, "subject").starts_with("Tu ne peux plus écrire aux autres jusqu'au "))
        << notification;
    EXPECT_EQ(text_in(dictionary_in(notification, "content"), "body"), "Insultes");
    const auto rename = [&](const char* name) {
        return text_in(n.max.call("update_account", {{"display_name", name}}), "message");
    };
    EXPECT_EQ(rename("Pire"), "muted");
    EXPECT_EQ(rename("Max"), "") << "the name stays the same";
    // Max is now both muted for three days and suspended for one; the suspension is the reason he
    // is given.
    n.decide({Ruling::SUSPEND, n.max.user_id, 1});
    EXPECT_EQ(refusal(), "chat_suspended");
    // Two days outlast the suspension but not the mute, which has one day left. Max then needs a
    // match again to try to write.
    n.back_end.step(2 * 24 * 3600);
    n.meet({&n.max});
    EXPECT_EQ(refusal(), "chat_muted") << "the mute still applies";
    n.decide({Ruling::LIFT, n.max.user_id});
    EXPECT_EQ(refusal(), "");

    n.decide({Ruling::SILENCE, n.ben.user_id});
    EXPECT_EQ(why_no_match(), "") << "muted players can still play";
    n.ben.call("leave_match", {{"match_id", n.ben.match_id}});
    n.zoe.befriend(n.ben);
    // The invitation is made before Ben is suspended, so it is the acceptance that gets refused.
    // Otherwise an old invitation would be a way around the suspension.
    const Json invitation =
        n.zoe.call("rpc_create_game_invitation", {{"receiver_id", n.ben.user_id}, {"match_id", n.zoe.match_id}});
    n.decide({Ruling::SUSPEND, n.ben.user_id});
    EXPECT_EQ(why_no_match(), "suspendedsuspendedsuspended");
    const Json accepted =
        n.ben.call("rpc_accept_game_invitation", {{"invitation_id", text_in(invitation, "invitation_id")}});
    EXPECT_EQ(text_in(accepted, "error"), "suspended");
}

TEST(Safety, ReportedNamesCanBeReset)
{
    Neighbours n;
    const std::string club =
        n.back_end.part<Clubs>().create({.tag = "GRED", .name = "Les Gredins", .owner_id = n.max.user_id});
    const std::string group = n.back_end.part<Groups>().create(n.max.user_id, "Vilain mot", "star");
    n.zoe.call("rpc_report_player", {{"user_id", n.max.user_id}, {"reason", "INAPPROPRIATE_NAME"}});
    const std::string reports = reports_as_text(n.back_end, 1);
    // The report lists the club and the group of the reported player with the tag and the id that
    // a ruling needs to rename them.
    for (const std::string& named : {std::string("club GRED: Les Gredins"), "group " + group + ": Vilain mot"})
        EXPECT_NE(reports.find(named), reports.npos) << reports;

    const auto subject = [&] { return text_in(dictionary_in(n.max.event, "body"), "subject"); };
    // Gives Max a picture, so that the empty avatar_url below proves its removal.
    n.back_end.part<Pictures>().set(n.max.user_id, "x", "x");
    n.decide({Ruling::PLAIN, n.name_of(n.max), 7, "Insulte"});
    EXPECT_EQ(subject(), "Ton nom et ta photo ont été retirés");
    EXPECT_EQ(text_in(dictionary_in(dictionary_in(n.max.event, "body"), "content"), "body"), "Insulte");
    const auto max = n.back_end.part<Accounts>().find(n.max.user_id);
    EXPECT_TRUE(max->display_name.starts_with("Joueur ")) << max->display_name;
    EXPECT_EQ(max->avatar_url, "");
    // The tag is found in lower case too. The new name is made from it: GRED becomes "Club GRED".
    n.decide({Ruling::PLAIN, "gred"});
    EXPECT_EQ(subject(), "Le nom de ton club a été retiré");
    EXPECT_EQ(n.back_end.part<Clubs>().find(club)->name, "Club GRED");
    n.decide({Ruling::PLAIN, group});
    EXPECT_EQ(subject(), "Le nom de ton groupe a été retiré");
    EXPECT_EQ(n.back_end.part<Groups>().find(group)->name, "Groupe");
    EXPECT_FALSE(carry_out(n.back_end, {Ruling::PLAIN, "nobody"}));
}

/// Gives each player a place in the ranking.
static void _rank(Neighbours& n, const std::vector<std::string>& ids)
{
    // Reports a finished match without playing one. The order of the ids is the result: size() is
    // read before the player is added, so the first gets seat 0 and place 1, the second seat 1 and
    // place 2.
    MatchFacts match{.id = "a match", .mode = "ranked", .began_at_ms = 1, .ended_at_ms = 2};
    for (const std::string& id : ids)
        match.players.push_back(
            {.user_id = id, .seat = int(match.players.size()), .place = 1 + int(match.players.size())});
    n.back_end.calls.together([&] {
        for (MatchExtra* extra : n.back_end.all<MatchExtra>())
            extra->ended(match);
        return Reply();
    });
}

TEST(Safety, BlockedPlayersCannotReadEachOther)
{
    Neighbours n;
    n.meet({&n.max, &n.ben});
    n.say(n.max, "Bonjour");
    // The block comes after "Bonjour" was delivered, so Ben can still read that message, but none
    // that Max sends from now on.
    n.ben.call("block_friends", {{"ids", {n.max.user_id}}});
    EXPECT_EQ(n.hears(n.ben), "Bonjour");
    n.say(n.max, "Tu m'entends ?");
    EXPECT_EQ(n.hears(n.ben), "");
    EXPECT_EQ(n.hears(n.zoe), "Tu m'entends ?");
    n.say(n.ben, "Non");
    EXPECT_EQ(n.hears(n.max), "Tu m'entends ?") << "the blocked player doesn't get the message either";
    n.ben.call("leave_match", {{"match_id", n.ben.match_id}});
    EXPECT_EQ(n.ben.join(n.ben.match_id), "");
    // Three messages were sent. Max's two are left out when Ben comes back, which leaves "Non".
    EXPECT_EQ(list_in(n.ben.heard(MatchOp::CHAT_HISTORY), "messages").size(), 1u) << "only the player's own message";

    // Leaderboards of friends leave out blocked players.
    _rank(n, {n.max.user_id, n.ben.user_id, n.zoe.user_id});
    const Json ids{{"owner_ids", {n.max.user_id, n.ben.user_id, n.zoe.user_id}}};
    EXPECT_EQ(list_in(n.ben.call("list_leaderboard", ids), "records").size(), 2u);
    EXPECT_EQ(list_in(n.zoe.call("list_leaderboard", ids), "records").size(), 3u);

    // Both search at the same time, and each gets another match.
    for (Client* one : {&n.max, &n.ben}) {
        one->call("leave_match", {{"match_id", one->match_id}});
        EXPECT_NE(text_in(one->call("search_match", {{"count", 2}}), "ticket"), "");
    }
    n.back_end.step(60);
    const auto match_of = [](Client& client) { return text_in(dictionary_in(client.event, "body"), "match_id"); };
    // Without these two checks, the last one would also pass if one of them had found no match.
    EXPECT_NE(match_of(n.max), "");
    EXPECT_NE(match_of(n.ben), "");
    EXPECT_NE(match_of(n.max), match_of(n.ben));
}
