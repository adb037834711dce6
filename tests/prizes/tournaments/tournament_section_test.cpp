/*
 * Tests the tournament section as a player sees it, from its buttons and texts to the calls it
 * sends and the picture it shares. A test describes the community part of one event, `show` puts
 * it both in the back end's reply and in the event manager, and the section is then built from the
 * event's id. Later changes to the replies reach the page only when it asks again, so tests run
 * the tree for some seconds in between. Reply delays make the states between request and answer
 * visible.
 */
#include "engine/gpu/device.h"
#include "engine/images/codec.h"
#include "game/prizes/tournaments/tournament_page.h"
#include "game/prizes/tournaments/tournament_section.h"
#include "tests/prizes/tournaments/tournament_page.h"

namespace {

/// Shows the section on a page of its own.
struct TournamentOnItsPage : TournamentPage {
    TournamentSection& show(Json community, std::int64_t ends_in = 3600)
    {
        const std::int64_t now = tree.clock().unix_seconds();
        const Json cup{{"id", "cup"}, {"display_name", "Coupe"}, {"starts_at", now - 60}, {"ends_at", now + ends_in},
            {"match_party_size", 2}, {"community", std::move(community)}};
        // The same event goes into the reply and into the manager. The manager needs it before the
        // section is built, as the section gets just an id, and the reply keeps a later refresh
        // from undoing it.
        back_end.replies["rpc_events_list"] = {{"ok", true}, {"events", {cup}}};
        events->apply_remote_list(Json::array({cup}));
        auto page = std::make_unique<TournamentSection>("cup");
        page->place(anchors::FULL);
        // The reference is taken before the page is moved into the tree. Don't use it after
        // another `show`, which replaces the scene.
        auto& shown = *page;
        tree.change_scene(std::move(page));
        step(5);
        return shown;
    }
    // Lists the visible buttons in tree order, with " - " after the text of a disabled one.
    // Comparing the whole string also proves that no other button is shown.
    std::string buttons() const
    {
        std::string all;
        for (const Button* button : tree.current_scene()->all<Button>())
            if (button->is_shown())
                all += button->text() + (button->is_disabled() ? " - | " : " | ");
        return all;
    }
};

}

TEST_F(TournamentOnItsPage, OffersTheActionsOfEachRole)
{
    show({{"invite_code", "ABC234"}, {"visibility", "PUBLIC"}, {"member_count", 12}, {"max_players", 32}});
    EXPECT_TRUE(sees("12 / 32 inscrits · ouvert à tous"));
    EXPECT_EQ(buttons(), "Inviter avec une image | Inviter (copier le lien) | Signaler ce tournoi | ");
    show({{"is_member", true}});
    EXPECT_TRUE(sees("Organisé par un joueur"));
    EXPECT_EQ(buttons(), "Signaler ce tournoi | Quitter le tournoi | ");
    show({{"is_organizer", true}});
    EXPECT_EQ(buttons(), "Annuler le tournoi | ");
    // An end of -1 puts the end one second in the past. Inviting and leaving then disappear,
    // although the player is a member and there is a code.
    show({{"is_member", true}, {"invite_code", "ABC234"}, {"podium", {{{"rank", 1}, {"user_id", "me"}}}}}, -1);
    EXPECT_TRUE(sees("Bravo ! Ton titre t'attend dans Récompenses."));
    EXPECT_EQ(buttons(), "Signaler ce tournoi | ");
    // A blank reason counts as none: the organiser's line must follow directly after the notice.
    show({{"delisted", true}, {"delist_reason", " "}});
    EXPECT_TRUE(sees("Ce tournoi a été retiré par Tamo Ludo.\nOrganisé"));
}

TEST_F(TournamentOnItsPage, IsUpdatedWhenOtherPlayersJoin)
{
    show({{"member_count", 1}, {"max_players", 32}});
    // Only the reply changes here, not the manager, so the new count can appear only if the page
    // fetches the list itself.
    back_end.replies["rpc_events_list"]["events"][0]["community"]["member_count"] = 2;
    tree.run_for(25);
    EXPECT_TRUE(sees("2 / 32 inscrits"));
    // Both kinds of finished tournament are tried, without and with a podium, since a missing
    // podium must not keep the page asking for ever.
    for (const Json& finished : {Json::object(), Json{{"podium", {{{"rank", 1}}}}}}) {
        show(finished, -1);
        const std::size_t count = back_end.calls.size();
        tree.run_for(60);
        EXPECT_EQ(back_end.calls.size(), count) << "nobody can join any more, so the page stops asking";
    }
}

TEST_F(TournamentOnItsPage, MembersCanCheckIn)
{
    const auto phase = [&](bool checked_in) {
        back_end.replies["rpc_community_bracket"] = {
            {"ok", true}, {"bracket", {{"format", "SWISS"}, {"phase", "CHECKIN"}, {"checked_in", checked_in}}}};
    };
    const std::int64_t now = tree.clock().unix_seconds();
    // No bracket reply has been prepared yet, so the page stays at its loading text and has to try
    // again by itself within the next 35 seconds.
    show({{"format", "SWISS"}, {"is_member", true}});
    EXPECT_TRUE(sees("Suisse · chargement du tableau…")) << "the reply was lost";
    phase(false);
    tree.run_for(35);
    EXPECT_TRUE(part("CheckInButton"));
    // The opening time counts from the `now` read at the start of the test, so it passes during
    // the 65 seconds below.
    back_end.replies["rpc_community_bracket"] = {
        {"ok", true}, {"bracket", {{"format", "SWISS"}, {"phase", "SCHEDULED"}, {"checkin_opens_at", now + 60}}}};
    show({{"format", "SWISS"}, {"is_member", true}});
    EXPECT_FALSE(part("CheckInButton")) << "it is too early to check in";
    phase(false);
    tree.run_for(65);
    EXPECT_TRUE(part("CheckInButton")) << "the button appears while the page is open";
    back_end.replies["rpc_community_bracket"]["bracket"].update(
        {{"phase", "SCHEDULED"}, {"checkin_opens_at", now + 7200}});
    show({{"format", "SWISS"}, {"is_member", true}});
    // Two hours pass on the clock but just 65 seconds are run, so the page must compare with the
    // clock rather than count down the time it has been open.
    tree.clock().set_unix_milliseconds((now + 7200) * 1000); // the phone was asleep
    phase(false);
    tree.run_for(65);
    EXPECT_TRUE(part("CheckInButton")) << "before the check-in ends";
    show({{"format", "SWISS"}});
    EXPECT_FALSE(part("CheckInButton")) << "visitors can't check in";
    // A plain fetch carries no `checkin` key. The same call with `checkin` set to true is what
    // registers the player.
    EXPECT_EQ(sent("rpc_community_bracket"), (Json{{"event_id", "cup"}}));
    // `show` runs just a few steps, so half a second of delay keeps the loading text on screen.
    back_end.delay = 0.5;
    show({{"format", "SWISS"}, {"is_member", true}});
    EXPECT_TRUE(sees("Suisse · chargement du tableau…"));
    tree.run_for(1);
    // The delay is removed before the press, so that the answer arrives within the steps that
    // `press` runs.
    back_end.delay = 0;
    phase(true);
    press("CheckInButton");
    const auto* event = service<EventManager>().get_event("cup");
    EXPECT_NE(tournament_page::invitation_to(*event).find("check-in"), std::string::npos)
        << "friends must come earlier";
    EXPECT_EQ(sent("rpc_community_bracket")["checkin"], true);
    EXPECT_FALSE(part("CheckInButton"));
    EXPECT_EQ(notices, "C'est noté !: Tu joues ce tournoi. Reviens à l'heure du premier tour.\n");
}

TEST_F(TournamentOnItsPage, MembersCanCheckInDuringARefresh)
{
    back_end.replies["rpc_community_bracket"] = {{"ok", true},
        {"bracket",
            {{"format", "SWISS"}, {"phase", "CHECKIN"}, {"starts_at", tree.clock().unix_seconds() + 10},
                {"checked_in", false}}}};
    show({{"format", "SWISS"}, {"is_member", true}});
    // The delay is set after the first load. The start time, ten seconds ahead, triggers a new
    // fetch whose reply is still on its way at the press. The press must not be dropped because of
    // it, and three seconds leave time for both replies.
    back_end.delay = 1;
    tree.run_for(11.5); // the bracket is being fetched again
    press("CheckInButton");
    tree.run_for(3);
    EXPECT_EQ(sent("rpc_community_bracket")["checkin"], true);
    EXPECT_EQ(notices, "C'est noté !: Tu joues ce tournoi. Reviens à l'heure du premier tour.\n");
}

TEST_F(TournamentOnItsPage, CancellingNeedsASecondPress)
{
    show({{"is_organizer", true}});
    // The first press changes the caption and sends nothing, which the null result of `sent`
    // proves. The success reply is prepared just before the second press.
    press("CancelButton");
    EXPECT_EQ(buttons(), "Confirmer l'annulation ? | ");
    EXPECT_TRUE(sent("rpc_community_tournament_cancel").is_null());
    back_end.replies["rpc_community_tournament_cancel"] = {{"ok", true}};
    press("CancelButton");
    EXPECT_EQ(sent("rpc_community_tournament_cancel"), (Json{{"event_id", "cup"}}));
    EXPECT_EQ(notices, "Tournoi annulé: Le classement reste visible quelques jours.\n");
}

TEST_F(TournamentOnItsPage, AsksBeforeTheFeeIsLost)
{
    show({{"is_member", true}, {"stake", {{"entry_fee", 50}}}});
    // The position is read once, so that both taps land on the same spot like a hasty double tap.
    // They must get no further than the question; a separate press then confirms.
    const Vec2 place = button("LeaveButton").center();
    tap(place);
    tap(place);
    EXPECT_EQ(buttons(), "Signaler ce tournoi | Partir sans remboursement ? | ");
    EXPECT_TRUE(sent("rpc_community_tournament_leave").is_null());
    press("LeaveButton");
    EXPECT_EQ(sent("rpc_community_tournament_leave"), (Json{{"event_id", "cup"}}));
}

TEST_F(TournamentOnItsPage, MembersCanLeaveEvenIfTheFirstReplyIsLost)
{
    show({{"visibility", "PUBLIC"}, {"is_member", true}});
    // After a lost reply, a repeated request to leave gets `not_found` although the first one
    // worked. The error alone can't tell the two cases apart, so the event list decides: the error
    // is shown while it still names the player a member, and otherwise the departure counts as
    // done.
    back_end.replies["rpc_community_tournament_leave"] = {{"ok", false}, {"error", "not_found"}};
    press("LeaveButton");
    press("LeaveButton");
    EXPECT_EQ(notices, "Impossible: Aucun tournoi ne correspond à ce code.\n")
        << "the player is still in the tournament";
    notices.clear();
    Json without_player = back_end.replies["rpc_events_list"];
    without_player["events"][0]["community"]["is_member"] = false;
    back_end.replies["rpc_events_list"] = without_player;
    press("LeaveButton");
    press("LeaveButton");
    EXPECT_EQ(notices, "");
    EXPECT_FALSE(part("LeaveButton"));
}

TEST_F(TournamentOnItsPage, ShowsThePodiumAtTheEnd)
{
    // The tournament ends after 5 seconds and 8 are run. The podium exists only in the changed
    // reply, so the page must fetch the list again after the end.
    show({{"is_member", true}}, 5);
    Json over = back_end.replies["rpc_events_list"];
    over["events"][0]["community"]["podium"] = {{{"rank", 1}, {"item_id", "id_title_tournament_champion"}}};
    back_end.replies["rpc_events_list"] = over;
    tree.run_for(8);
    EXPECT_TRUE(sees("1. Champion de tournoi")) << seen();
}

TEST_F(TournamentOnItsPage, KnowsWhetherThePlayerHasAMatchInThisRound)
{
    const std::int64_t now = tree.clock().unix_seconds();
    // Builds a fresh page for a running elimination bracket with the given details, and returns
    // its reason for not playing. An empty reason means that the player has a match to play.
    const auto why_not = [&](Json bracket) {
        bracket.update({{"format", "ELIMINATION"}, {"phase", "RUNNING"}, {"in_bracket", true}});
        back_end.replies["rpc_community_bracket"] = {{"ok", true}, {"bracket", std::move(bracket)}};
        return show({{"format", "ELIMINATION"}, {"is_member", true}}).why_no_match();
    };
    const Json match{{"opponent_id", "max"}, {"opponent_name", "Max"}, {"ends_at", now + 60}};
    Json won = match;
    won["outcome"] = "WIN";
    EXPECT_EQ(why_not({{"my_match", match}}), "");
    // Only the beginning is compared, as the rest contains a time that depends on the clock.
    EXPECT_TRUE(why_not({{"my_match", won}}).starts_with("Partie de ce tour terminée."));
    EXPECT_EQ(why_not({{"eliminated", true}}), "Tu es éliminé. Merci d'avoir joué !");
}

TEST_F(TournamentOnItsPage, SendsOneRequestAtATime)
{
    TournamentSection& section = show({{"is_member", true}, {"stake", {{"entry_fee", 50}}}});
    EXPECT_EQ(section.join_button_text(), "M'inscrire (50 pièces)");
    press("ReportTournamentButton");
    back_end.replies["rpc_community_tournament_report"] = {{"ok", false}, {"error", "already_reported"}};
    // The delay outlasts the steps of `press`, so the section can be observed while it is busy.
    // The listener is connected after the reasons have been opened; the two changes it counts
    // therefore belong to the request, from sending it to its answer.
    back_end.delay = 0.5;
    int changes = 0;
    section.changed.connect([&] { changes++; });
    press("ReasonButton");
    EXPECT_TRUE(section.is_busy());
    EXPECT_TRUE(button("LeaveButton").is_disabled());
    tree.run_for(1);
    EXPECT_EQ(sent("rpc_community_tournament_report")["reason"], "INAPPROPRIATE_NAME");
    EXPECT_EQ(notices, "Signalement: Tu as déjà signalé ce tournoi. Merci, on regarde.\n");
    EXPECT_FALSE(part("ReasonButton"));
    EXPECT_EQ(changes, 2);
}

// ---------------------------------------------------------------------------------------------------------------------
// The share card

TEST_F(TournamentOnItsPage, InvitesWithAPicture)
{
    // Drawing the card needs a graphics context, which some machines lack; the test is then
    // skipped instead of failing.
    if (!gpu::start_off_screen())
        GTEST_SKIP() << "there is no OpenGL, not even in software";
    TournamentShareCard::output_dir_override = user_folder().path_of("cards");
    show({{"invite_code", "ABC234"}, {"invite_link", "tamoludo://tournoi/ABC234"},
        {"partner_sponsor", {{"name", "Rose"}}}});
    press("ShareCardButton");
    step(5);
    const auto file = TournamentShareCard::output_dir_override / "tournoi_ABC234.png";
    const Image card = decode_image(user_folder().read("cards/tournoi_ABC234.png").value_or(""));
    EXPECT_EQ(card.width, 1080);
    EXPECT_EQ(card.height, 1920);
    EXPECT_TRUE(part("ShareCardPreview"));
    EXPECT_EQ(device.clipboard_text,
        "Rejoins mon tournoi « Coupe » sur Tamo Ludo !\ntamoludo://tournoi/ABC234\nCode : ABC234");
    EXPECT_EQ(notices, "Image enregistrée: Le lien est copié. Image : " + file.string() + "\n");
    // The override is static, so it is cleared before the direct calls below and for the tests
    // that follow.
    TournamentShareCard::output_dir_override.clear();

    EXPECT_EQ(TournamentShareCard::save(card, "ABC234", "/dev/null"), "") << "it must not be saved anywhere else";
    EXPECT_EQ(TournamentShareCard::save(Image(), "ABC234"), "");
}

TEST(TournamentShareCard, ShowsAllKnownDetails)
{
    Tree tree;
    tree.clock().set_zone_minutes(60);
    // With the zone one hour ahead, the start is 17:00 UTC and shown as 18h00. The end is 19:46:40
    // UTC, shown as 20h46 with the seconds dropped.
    EventDefinition event{.display_name = " Coupe ", .starts_at = 1'796'490'000, .ends_at = 1'796'500'000};
    EXPECT_FALSE(TournamentShareCard::data_from_event(event));
    // Five characters are no valid code, and without a valid code there is no card.
    event.community = {{"invite_code", "ABC23"}};
    EXPECT_FALSE(TournamentShareCard::data_from_event(event));
    event.community = {{"invite_code", "ABC234"}, {"partner_sponsor", {{"name", " Rose "}}}};
    // The partner comes first, then the event's sponsors. The second Rose is dropped as a
    // duplicate of the trimmed partner name, and the blank one is left out.
    event.sponsors = {{.sponsor_name = "Boulangerie"}, {.sponsor_name = "Rose"}, {.sponsor_name = " "}};
    const auto data = TournamentShareCard::data_from_event(event);
    ASSERT_TRUE(data);
    EXPECT_EQ(data->name, "Coupe");
    EXPECT_EQ(data->dates, "Du sam. 5 déc. à 18h00\nau sam. 5 déc. à 20h46");
    EXPECT_EQ(TournamentShareCard::sponsors_line(*data), "Sponsors : Rose · Boulangerie");
    // A start of zero, or an end that isn't after the start, gives no dates.
    EXPECT_EQ(TournamentShareCard::dates_text(0, 5), "");
    EXPECT_EQ(TournamentShareCard::dates_text(5, 5), "");
    EXPECT_EQ(TournamentShareCard::name_font_size("Coupe"), 96);
    EXPECT_EQ(TournamentShareCard::name_font_size(std::string(100, 'm')), 60);
}
