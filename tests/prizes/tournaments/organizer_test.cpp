/*
 * Operates the pages for joining, founding and managing tournaments as a player would, by pressing
 * buttons and filling in fields. The prepared back end supplies the replies and records what was
 * sent, so most tests compare visible texts with requests. Pages are opened through doors that
 * hold a value for the next page, such as a code or an event id, and these must be set before the
 * page opens. A few checks call the functions that make texts or read values directly.
 */
#include "engine/gpu/texture.h"
#include "engine/images/codec.h"
#include "game/prizes/tournaments/community_my_tournaments_screen.h"
#include "game/prizes/tournaments/community_tournament_create_screen.h"
#include "game/prizes/tournaments/community_tournament_join_screen.h"
#include "game/prizes/tournaments/organizer_forms.h"
#include "tests/prizes/tournaments/tournament_page.h"

namespace {

struct JoiningTournaments : TournamentPage {
    // Opens the join page as if from a link. The reply and the pending code must both be ready
    // beforehand, since the page looks the code up as it opens. The code is in small letters here
    // and is sent in capitals.
    void find(Json community, const char* status = "ACTIVE")
    {
        community["organizer_name"] = "Awa";
        back_end.replies["rpc_community_tournament_resolve_code"] = {{"ok", true},
            {"tournament",
                {{"event_id", "cup"}, {"display_name", "Coupe"}, {"theme_color", "#2bd9c6"}, {"status", status},
                    {"community", community}}}};
        TournamentJoinDoor::pending_code = "abc234";
        go<CommunityTournamentJoinScreen>(TournamentJoinDoor::SCENE);
    }
};

// Adds nothing, but gives the organisers' tests a group name of their own.
struct OrganisingTournaments : TournamentPage { };

}

TEST_F(JoiningTournaments, ALinkOpensItsTournament)
{
    find({{"member_count", 5}, {"max_players", 32}, {"stake", {{"entry_fee", 50}}}});
    EXPECT_EQ(TournamentJoinDoor::pending_code, "") << "the code is only used once";
    EXPECT_EQ(sent("rpc_community_tournament_resolve_code"), (Json{{"code", "ABC234"}}));
    EXPECT_EQ(button("JoinButton").text(), "M'INSCRIRE (50 PIÈCES)") << "the button must show the price";
    // After a refusal, the button must show its price again, so the player can retry once they
    // have enough coins.
    back_end.replies["rpc_community_tournament_join"] = {{"ok", false}, {"error", "insufficient_funds"}};
    press("JoinButton");
    EXPECT_TRUE(sees("Tu n'as pas assez de pièces"));
    EXPECT_EQ(button("JoinButton").text(), "M'INSCRIRE (50 PIÈCES)");

    part<TextField>("CodeEdit")->set_text("autre chose"); // doesn't change which tournament is joined
    back_end.replies["rpc_community_tournament_join"] = {{"ok", true}, {"event_id", "cup"}};
    press("JoinButton");
    // The request still has the code of the tournament on show, although the field now says
    // something else.
    EXPECT_EQ(sent("rpc_community_tournament_join"), (Json{{"code", "ABC234"}, {"device", "phone"}}));
    EXPECT_EQ(notices, "Inscription confirmée: Bonne chance dans le tournoi !\n");
    EXPECT_EQ(nav.simulated_scene, EventDetailDoor::SCENE);
    EXPECT_EQ(EventDetailDoor::pending_event_id, "cup");

    // This time the changed text is searched. It holds no code, so the old tournament must
    // disappear, or the player could join it by mistake.
    press("SearchButton");
    EXPECT_TRUE(sees("Ce code n'est pas valide"));
    EXPECT_FALSE(sees("Coupe"));

    // Players often paste the whole invitation, so the code is taken out of the text around it.
    part<TextField>("CodeEdit")->set_text("Rejoins mon tournoi ! tamoludo://tournoi/?c=XYZ789 Code : XYZ789");
    press("SearchButton");
    EXPECT_EQ(sent("rpc_community_tournament_resolve_code"), (Json{{"code", "XYZ789"}}));
}

TEST_F(JoiningTournaments, OffersOnlyPossibleActions)
{
    // The page has either an open or a join button, so the first is looked for and the second is
    // the fallback. A disabled button is marked with " -".
    const auto offer = [&](const Json& community, const char* status = "ACTIVE") {
        find(community, status);
        const Button* open = part<Button>("OpenButton");
        const Button& shown = open ? *open : button("JoinButton");
        return shown.text() + (shown.is_disabled() ? " -" : "");
    };
    EXPECT_EQ(offer({{"member_count", 32}, {"max_players", 32}}), "Complet -");
    // Being full or over stops new players, but members and organisers can still open the page.
    EXPECT_EQ(offer({{"member_count", 32}, {"max_players", 32}, {"is_member", true}}), "VOIR LE TOURNOI");
    EXPECT_EQ(offer({{"is_organizer", true}}, "ENDED"), "VOIR LE TOURNOI");
    EXPECT_EQ(offer({{"max_players", 0}}, "ENDED"), "Terminé -");
    // A maximum of 0 means no limit. Taken as a number, it would make a tournament with 3 members
    // full.
    EXPECT_EQ(offer({{"member_count", 3}, {"max_players", 0}}), "M'INSCRIRE");
}

// ---------------------------------------------------------------------------------------------------------------------

static Json _profile(const char* level)
{
    Json profile{{"ok", true}, {"level", level}, {"can_create", true}};
    // The string_view compares the letters. Two plain pointers would be compared by address. Other
    // levels get no formats, fees or limits, so the page has to manage without them.
    if (level == std::string_view("ORGANIZER"))
        profile.update({{"formats", {"ARENA", "ELIMINATION", "SWISS"}}, {"entry_fees", {50, 200}},
            {"limits", {{"max_players", 256}, {"public_allowed", true}}}});
    return profile;
}

TEST_F(OrganisingTournaments, ShowsOnlyFieldsOfTheChosenFormat)
{
    back_end.replies["rpc_community_tournament_profile"] = _profile("ORGANIZER");
    back_end.replies["rpc_community_tournament_create"] = {
        {"ok", true}, {"event_id", "cup"}, {"invite_code", "ABC234"}};
    go<CommunityTournamentCreateScreen>(TournamentCreateDoor::SCENE);
    auto& name = *part<TextField>("NameEdit");
    // Without its spaces the name has 2 characters, one too few.
    name.set_text("  ab ");
    press("CreateButton");
    EXPECT_TRUE(sees("Le nom doit faire entre 3 et 40 caractères."));
    EXPECT_TRUE(name.has_focus()) << "the page scrolls to the invalid field";
    name.set_text(" Coupe ");
    choose("FormatTabs", 1);
    // This choice shows up later. An elimination sends 2 players per match regardless, while the
    // arena further down sends the 4 chosen here.
    choose("PartyTabs", 1);
    // The profile lists 50 and 200, and the third tab gives 200, so the first one stands for no
    // fee.
    choose("FeeTabs", 2);
    choose("VisibilityTabs", 1);
    press("CreateButton");
    // The name is accepted now, but a public tournament can't start that soon. Nothing may be sent
    // until the start is changed too.
    EXPECT_TRUE(sees("commence au plus tôt dans 15 minutes"));
    EXPECT_TRUE(sent("rpc_community_tournament_create").is_null());
    choose("StartTabs", 1);
    press("CreateButton");
    Json wish = sent("rpc_community_tournament_create");
    // The reference is made by the page and can't be known here. It is put aside for the last
    // check and replaced by null, so that the other fields can be compared exactly.
    const Json reference = std::exchange(wish["reference"], nullptr);
    EXPECT_EQ(wish,
        (Json{{"display_name", "Coupe"}, {"description", ""}, {"visibility", "PUBLIC"}, {"starts_in_s", 3600},
            {"duration_s", 86400}, {"match_party_size", 2}, {"max_players", 32}, {"theme_color", "#ffc72b"},
            {"entry_fee", 200}, {"format", "ELIMINATION"}, {"reference", nullptr}, {"round_minutes", 30},
            {"device", "phone"}}));
    EXPECT_EQ(notices, "Tournoi créé: Invite tes amis avec le code ABC234.\n");
    EXPECT_EQ(EventDetailDoor::pending_event_id, "cup");
    // Back to the arena, which has no rounds. The length of a round chosen for the elimination
    // must not be sent along.
    choose("FormatTabs", 0);
    press("CreateButton");
    EXPECT_FALSE(sent("rpc_community_tournament_create").contains("round_minutes"));
    EXPECT_EQ(sent("rpc_community_tournament_create")["match_party_size"], 4);
    EXPECT_EQ(sent("rpc_community_tournament_create")["reference"], reference)
        << "a repeated call has the same reference, as the first reply may have been lost";
}

TEST_F(OrganisingTournaments, NewOrganisersCanOnlyInviteFriends)
{
    // The page opens without a session and has to recover by itself: the signal below makes it ask
    // for the profile again, without being reopened.
    back_end.has_session = false;
    go<CommunityTournamentCreateScreen>(TournamentCreateDoor::SCENE);
    EXPECT_TRUE(sees("Connecte-toi à Internet pour continuer."));
    back_end.has_session = true;
    back_end.replies["rpc_community_tournament_profile"] = _profile("FRIENDS");
    back_end.socket_connected.emit();
    step(5);
    EXPECT_TRUE(sees("Tournois entre amis"));
    // The profile for friends names no formats, fees or limits. Those fields are missing from the
    // page, and the request uses 32 players and the arena.
    EXPECT_EQ(part<SegmentedTabs>("VisibilityTabs")->tab_count(), 1);
    EXPECT_FALSE(part("FormatTabs") || part("FeeTabs"));
    const NewTournament wish = dynamic_cast<CommunityTournamentCreateScreen&>(*tree.current_scene()).build_request();
    EXPECT_EQ(wish.max_players, 32);
    EXPECT_EQ(wish.format, "ARENA");

    // This profile also says can_create, so it is the level that hides the button.
    back_end.replies["rpc_community_tournament_profile"] = _profile("BLOCKED");
    go<CommunityTournamentCreateScreen>(TournamentCreateDoor::SCENE);
    EXPECT_TRUE(sees("• Ton droit d'organiser des tournois est suspendu."));
    EXPECT_FALSE(button("CreateButton").is_shown());
}

// ---------------------------------------------------------------------------------------------------------------------

TEST_F(OrganisingTournaments, ShowsTheStateOfEachTournament)
{
    using Screen = CommunityMyTournamentsScreen;
    // The row has to cope with gaps: without a status it counts as finished, and a winner whose
    // name is blank becomes "un joueur".
    EXPECT_EQ(Screen::organized_row_text({.display_name = "Coupe",
                  .member_count = 3,
                  .same_device = 1,
                  .podium = {{1, "", "Awa", ""}, {2, "", " ", ""}}}),
        "Coupe — Terminé\n3 inscrit(s) · Joueurs qualifiés : comptés à la fin\n1 compte(s) non compté(s) : même "
        "téléphone qu'un autre joueur.\nPodium : 1. Awa  2. un joueur");
    EXPECT_EQ(Screen::joined_row_text({.display_name = "Coupe",
                  .status = "ACTIVE",
                  .my_rank = 3,
                  .my_score = 14,
                  .trophy_item_id = "id_title_tournament_podium",
                  .stake = {.entry_fee = 50, .pot = 600, .settled = true, .my_prize = 108}}),
        "Coupe — En cours\nTon rang : n° 3 (14 pts)\nTrophée gagné : Podium de tournoi (à réclamer dans "
        "Récompenses)\nDroit d'entrée : 50 pièces · cagnotte 600 pièces\nTu as gagné 108 pièces !");
    MyTournaments mine;
    // The keys are texts and are given out of order. Sorted as texts, 1000 would come before 500,
    // so they have to be ordered as numbers.
    my_tournaments_in(
        {{"tier_rewards", {{"1000", {{"gems", 3}}}, {"100", {{"gems", 1}}}, {"500", {{"gems", 2}}}}}}, mine);
    EXPECT_EQ(Screen::tier_rewards_text(mine.tier_rewards),
        "Récompenses versées 48 h après la fin : 100 : 1 gemmes · 500 : 2 gemmes · 1000 : 3 gemmes. Au-delà, Tamo Ludo "
        "décide.");
}

TEST_F(OrganisingTournaments, IncompleteFormsAreNotSent)
{
    back_end.replies["rpc_community_tournament_mine"] = {{"ok", true},
        {"organized", {{{"event_id", "cup"}, {"display_name", "Coupe"}, {"can_propose_sponsor", true}}}},
        {"cash_payouts", {{"details", {{"name", "Awa"}, {"operator", "TMONEY"}, {"phone_masked", "•• 12"}}}}},
        {"partner_application", {{"visible", true}, {"can_apply", true}}}};
    go<CommunityMyTournamentsScreen>(MyTournamentsDoor::SCENE);
    EXPECT_TRUE(sees("Paiement à : Awa · T-Money •• 12"));

    press("PartnerButton");
    // A short form like this is refused with a message, not read as 1 or 12. The next value, with
    // a space between the digits, is sent as the number 1200.
    part<TextField>("PartnerFollowers")->set_text("1,2k");
    press("PartnerSend");
    EXPECT_TRUE(sees("Indique ton nombre d'abonnés en chiffres."));
    part<TextField>("PartnerFollowers")->set_text("1 200");
    // Here the form is complete and the back end refuses it. Its error code must appear as a
    // sentence the player can act on.
    back_end.replies["rpc_community_partner_apply"] = {{"ok", false}, {"error", "invalid_link"}};
    press("PartnerSend");
    EXPECT_EQ(sent("rpc_community_partner_apply")["followers"], 1200);
    EXPECT_TRUE(sees("Mets le lien complet"));

    press("SponsorButton");
    // Pressed before a picture was chosen, so the form must ask for one.
    press("SponsorSend");
    EXPECT_TRUE(sees("Choisis d'abord la bannière du sponsor."));
    auto& form = *part<SponsorProposalForm>("SponsorForm");
    // The picture is prepared in the background, so its result is visible only after some time.
    // The first is too small; the second, at 600 by 200, gives a preview.
    form.set_sponsor_banner(encode_png(Image(100, 100)));
    step(2);
    EXPECT_TRUE(sees("Cette image est trop petite"));
    form.set_sponsor_banner(encode_png(Image(600, 200)));
    step(2);
    EXPECT_TRUE(part("SponsorPreview")->is_shown());
    back_end.replies["rpc_community_sponsor_propose"] = {{"ok", true}};
    press("SponsorSend");
    EXPECT_EQ(sent("rpc_community_sponsor_propose")["event_id"], "cup");
    EXPECT_FALSE(part("SponsorForm")->is_shown()) << "the form closes, and the page is updated";
}

TEST_F(OrganisingTournaments, RunningTournamentsComeFirstWithOnePrimaryButton)
{
    const std::int64_t now = tree.clock().unix_seconds();
    // The running cup's code and link come from the event list, since the reply below has neither.
    // The page must join both sources by the event's id.
    events->apply_remote_list(
        {{{"id", "cup"}, {"display_name", "Coupe"}, {"starts_at", now - 60}, {"ends_at", now + 3600},
            {"community", {{"is_organizer", true}, {"invite_code", "ABC234"}, {"invite_link", "tamoludo://ABC234"}}}}});
    back_end.replies["rpc_community_tournament_mine"] = {{"ok", true},
        {"organized",
            {{{"event_id", "old"}, {"display_name", "Chez Mamie"}, {"status", "ENDED"}, {"can_propose_sponsor", true}},
                {{"event_id", "cup"}, {"display_name", "Coupe"}, {"status", "ACTIVE"}}}},
        {"partner_application", {{"visible", true}, {"can_apply", true}}}};
    go<CommunityMyTournamentsScreen>(MyTournamentsDoor::SCENE);
    ASSERT_TRUE(sees("Chez Mamie"));
    // If the code is missing, find gives the largest possible number, and the comparison fails as
    // it should.
    EXPECT_LT(seen().find("ABC234"), seen().find("Chez Mamie"));
    press("ShareLinkButton");
    EXPECT_EQ(device.clipboard_text, "Rejoins mon tournoi « Coupe » sur Tamo Ludo !\ntamoludo://ABC234\nCode : ABC234");

    // Collects the names of all visible primary buttons, so a second one would show up as an extra
    // name.
    const auto gold = [&] {
        std::string names;
        for (const Button* button : tree.current_scene()->all<Button>())
            if (button->is_shown() && button->variation() == "CtaPrimary")
                names += button->name() + " ";
        return names;
    };
    EXPECT_EQ(gold(), "ShareLinkButton ");
    // Opening a form moves the highlight to its send button. Opening the other form must take it
    // away from the first.
    press("SponsorButton");
    EXPECT_EQ(gold(), "SponsorSend ");
    press("PartnerButton");
    EXPECT_EQ(gold(), "PartnerSend ");
}

TEST(PartnerApplication, AcceptsFollowerCountsInAnySpelling)
{
    // Only the second argument matters here; it is the text of the followers field.
    const auto count = [](const char* text) { return PartnerApplicationForm::values("", text, "", "", "").followers; };
    // Spaces, no-break spaces and dots between digits are dropped. An answer of 0 is valid, so -1
    // stands for an unusable one: empty, words, or a number too large for an int.
    for (const auto& [text, number] : std::initializer_list<std::pair<const char*, int>>{{"1 200", 1200},
             {" 1.200", 1200}, {"1\u00a0200", 1200}, {"0", 0}, {"", -1}, {"beaucoup", -1}, {"99999999999", -1}})
        EXPECT_EQ(count(text), number) << text;
    // A longer message is cut to 300 characters, not refused.
    EXPECT_EQ(PartnerApplicationForm::values("", "", "", "", std::string(350, 'a')).message.size(), 300u);
}
