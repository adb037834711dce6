/*
 * Tests the club screens as players use them: homes share a back end, buttons are found by their
 * visible French text, and the shown labels are compared with what should have happened. Some
 * tests let the back end do its work, others install a handmade record in the ClubManager, which
 * the screen then shows although the back end knows nothing of it. Before each use of service(),
 * the tree of the home that is meant has to be current, and run() is needed before the results can
 * be seen.
 */
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/text_field.h"
#include "game/community/clubs/club_chat_screen.h"
#include "game/community/clubs/club_editor_screen.h"
#include "game/community/clubs/club_leaderboard_screen.h"
#include "game/community/clubs/club_manager.h"
#include "game/community/clubs/club_search_screen.h"
#include "game/community/clubs/open.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/widgets/kit/list_row.h"
#include "game/talk/messages/open.h"
#include "server/clubs/clubs.h"
#include "tests/community/lobby/gathering.h"

namespace {

/// Players who visit each other's clubs.
struct Clubhouse : Gathering {
    Home& settle(const std::string& name, bool is_guest = false)
    {
        Home& home = add(name, is_guest);
        // Has to come first, as the manager that gets its device id below is looked up in the
        // current tree.
        home.tree.make_current();
        open_messages(home.tree);
        open_clubs(home.tree);
        // The back end can refuse rewards for a shared phone, so each player gets a device of
        // their own.
        service<ClubManager>().device_id_provider = [name] { return "the device of " + name; };
        home.turn_to({390, 844});
        visit(home, ClubDoor::SCENE);
        return home;
    }
    void visit(Home& home, std::string_view scene)
    {
        home.tree.make_current();
        home.nav->push(std::string(scene));
        run(1);
    }
    static bool sees(Home& home, std::string_view text)
    {
        // Hidden labels do not count, so a text on a covered but still existing page is no false
        // hit as long as it is hidden.
        return std::ranges::any_of(home.tree.root().all<Label>(),
            [&](const Label* label) { return label->is_shown() && label->text().find(text) != std::string::npos; });
    }
    /// Returns the last button or row with that text, or null if there is none that can be pressed.
    static Button* button(Home& home, std::string_view text)
    {
        // Later hits replace earlier ones, so of two buttons with the same text the one further
        // down the tree is pressed.
        Button* found = nullptr;
        for (Button* button : home.tree.root().all<Button>()) {
            // Rows are matched by any label inside them, which is how a member is tapped by name.
            const auto labels = dynamic_cast<ListRow*>(button) ? button->all<Label>() : std::vector<Label*>();
            const bool says = button->text() == text
                || std::ranges::any_of(labels, [&](const Label* label) { return label->text() == text; });
            if (says && button->is_shown() && !button->is_disabled())
                found = button;
        }
        return found;
    }
    void tap(Home& home, std::string_view text)
    {
        Button* found = button(home, text);
        // Ends only tap() when it fails. The test continues, so later failures may just follow
        // from this one.
        ASSERT_TRUE(found) << text;
        press(home, *found);
        run(0.5);
    }
    static void write(Home& home, std::string_view placeholder_of, std::string_view text)
    {
        home.tree.make_current();
        auto& field = home.part<TextField>(placeholder_of);
        field.set_text(text);
        // The screen listens to this signal, so it is emitted by hand as if the text had been
        // typed.
        field.changed.emit(std::string(text));
    }
    /// Makes the gesture twice: without a network, and with a lost reply.
    void insist(Home& home, const std::function<void()>& gesture)
    {
        // Only the next request gets this answer. Later requests reach the back end again.
        home.network->answers = {{503}};
        gesture();
        EXPECT_TRUE(sees(home, "Le serveur ne répond pas."));
        home.network->lost_answers = 1;
        gesture();
        // Enough time for the home to find out what became of the request whose reply was lost.
        run(20);
    }
};

}

TEST_F(Clubhouse, EveryActionCanBeRepeatedAfterANetworkError)
{
    Home &zoe = settle("Zoé"), &naim = settle("Naïm");
    tap(zoe, "Fonder mon club");
    write(zoe, "NameEdit", " Les Lions ");
    // What is not a plain letter or digit is dropped and the rest is put in capitals.
    write(zoe, "TagEdit", "li-on é");
    EXPECT_TRUE(sees(zoe, "[LION]"));
    insist(zoe, [&] { tap(zoe, "Fonder le club"); });
    // The founding is the one step that is repeated a third time: the button has to be there
    // still, and the club that may exist already must not get in the way.
    tap(zoe, "Fonder le club");
    run(1);
    EXPECT_TRUE(sees(zoe, "Mon club"));

    naim.network->answers = {{503}};
    tap(naim, "Trouver un club");
    EXPECT_TRUE(sees(naim, "Recherche impossible"));
    write(naim, "QueryEdit", "lion");
    // The search waits for a pause in typing, so the result is not there at once.
    run(1);
    tap(naim, "Les Lions");
    insist(naim, [&] { tap(naim, "Demander à rejoindre"); });
    EXPECT_TRUE(button(naim, "Annuler ma demande"));

    // Zoé has not touched her screen since the founding, so this proves that the page updates by
    // itself.
    EXPECT_TRUE(sees(zoe, "DEMANDES (1)")) << "Zoé's page shows the request";
    insist(zoe, [&] {
        tap(zoe, "Naïm");
        tap(zoe, "Accepter");
    });
    EXPECT_TRUE(sees(zoe, "MEMBRES (2)"));
    EXPECT_TRUE(sees(naim, "MEMBRES (2)"));
    insist(zoe, [&] {
        tap(zoe, "Naïm");
        tap(zoe, "Nommer lieutenant");
    });
    EXPECT_TRUE(button(naim, "Modifier le club"));
    // An owner with other members only gets a notice, which has to be closed before the next
    // gesture.
    tap(zoe, "Quitter le club");
    EXPECT_TRUE(sees(zoe, "Avant de partir, nomme un nouveau chef"));
    tap(zoe, "Compris");
    // The gesture starts again from the member's row, since each attempt needs its menu and its
    // confirmation anew.
    insist(zoe, [&] {
        tap(zoe, "Naïm");
        tap(zoe, "Nommer chef du club");
        tap(zoe, "Nommer chef");
    });
    insist(zoe, [&] {
        tap(zoe, "Quitter le club");
        tap(zoe, "Quitter");
    });
    EXPECT_TRUE(button(zoe, "Fonder mon club"));
    EXPECT_TRUE(sees(naim, "MEMBRES (1)"));
    insist(naim, [&] {
        tap(naim, "Dissoudre le club");
        tap(naim, "Dissoudre");
    });
    EXPECT_TRUE(button(naim, "Fonder mon club"));
}

TEST_F(Clubhouse, ShowsARecruitAsSoonAsTheyJoin)
{
    Home &zoe = settle("Zoé"), &naim = settle("Naïm");
    zoe.tree.make_current();
    // The task is not kept. The reply arrives during run(), and the text checked next shows that
    // the page has changed.
    service<ClubManager>().create_async({.tag = "LION", .name = "Les Lions", .mode = ClubRules::MODE_OPEN});
    run(1);
    EXPECT_TRUE(sees(zoe, "Personne pour l'instant"));
    // Nothing is assumed about which tree is current after run().
    zoe.tree.make_current();
    // A copy, because the manager in use changes to Naïm's before the values are needed.
    const ClubRecord club = service<ClubManager>().get_club();
    naim.tree.make_current();
    // The code makes Naïm a recruit of Zoé, not just a member, so the note that nobody has come
    // yet has to vanish from her page.
    service<ClubManager>().join_async(club.group_id, club.recruit_code);
    run(1);
    EXPECT_FALSE(sees(zoe, "Personne pour l'instant"));
}

// Makes a club by hand with one plain member, one admin and one request, enough to try each kind
// of target. It only exists in the game, so anything that asks the back end about it gets a
// different picture.
static ClubRecord _lions(const std::string& role)
{
    ClubRecord club;
    club.group_id = "lions";
    club.role = role;
    club.members = {{"max", "Max", ClubRules::ROLE_MEMBER}, {"ada", "Ada", ClubRules::ROLE_ADMIN}};
    club.requests = {{"tom", "Tom"}};
    club.pending_requests = 1;
    return club;
}

TEST_F(Clubhouse, OffersOnlyActionsThatTheRoleAllows)
{
    Home& zoe = settle("Zoé");
    // Gives one sign for each text, "x" if it can be pressed and "-" if not, so that a failure
    // shows the whole pattern at once.
    const auto offered = [&](std::initializer_list<const char*> texts) {
        std::string all;
        for (const char* text : texts)
            all += button(zoe, text) ? 'x' : '-';
        return all;
    };
    // For an owner, "x-xx" means that Max can be promoted, made chief or removed, but has no rank
    // to lose. Ada, who has one, gives "-xxx". An admin can only remove Max and do nothing to Ada.
    const std::tuple<const char*, const char*, const char*, const char*> cases[] = {
        {ClubRules::ROLE_OWNER, "xxx", "x-xx", "-xxx"},
        {ClubRules::ROLE_ADMIN, "xx-", "---x", "----"},
        {ClubRules::ROLE_MEMBER, "---", "----", "----"},
    };
    for (const auto& [role, orders, for_max, for_ada] : cases) {
        zoe.tree.make_current();
        // Replaces the record in place, so one page is tested with all roles.
        service<ClubManager>().install(_lions(role));
        run(0.5);
        EXPECT_EQ(offered({"Tom", "Modifier le club", "Dissoudre le club"}), orders) << role;
        for (const auto& [name, expected] : {std::pair("Max", for_max), std::pair("Ada", for_ada)}) {
            tap(zoe, name);
            EXPECT_EQ(offered({"Nommer lieutenant", "Retirer le grade de lieutenant", "Nommer chef du club",
                          "Exclure du club"}),
                expected)
                << role << name;
            zoe.tree.make_current();
            // The menu has to be gone before the next name is tapped, or its buttons would still
            // be found.
            zoe.nav->topmost_popup()->dismiss();
            run(0.5);
        }
    }
}

TEST_F(Clubhouse, LoadsTheRecruitsAgainAfterANetworkError)
{
    Home& zoe = settle("Zoé");
    // The order matters: the second round shows that the message disappears once the same club is
    // installed with a working network.
    for (const bool is_offline : {true, false}) {
        zoe.tree.make_current();
        if (is_offline)
            zoe.network->answers = {{503}};
        // Installing the club makes the page ask for the recruits, and this request takes the
        // prepared 503.
        service<ClubManager>().install(_lions(ClubRules::ROLE_MEMBER));
        run(0.5);
        EXPECT_EQ(sees(zoe, "Le serveur ne répond pas."), is_offline);
    }
}

TEST_F(Clubhouse, ShowsTheProgressOfEachChest)
{
    Home& zoe = settle("Zoé");
    ClubRecord club = _lions(ClubRules::ROLE_OWNER);
    ClubWeek week{.week = "1", .pool = 300, .my_counted = 7};
    // The three chests are in different states: already opened, ready to be opened, and one match
    // short. The expected texts below follow this order, with the chief's chest last.
    week.chests = {{"bronze", 100, true, true}, {"silver", 200, true, false, true}, {"gold", 250, true}};
    week.chief = {ClubRules::CHIEF_TIER, 250, true};
    // At the highest level the next level starts where this one does, so the distance between them
    // is zero and no share of it can be calculated.
    club.progress = ClubProgress{.level = 9, .total = 18'500, .level_floor = 18'000, .next_level_at = 18'000};
    club.progress->week = week;
    club.progress->prev_week = ClubWeek{.week = "0", .pool = 90, .chests = {{"bronze", 100}}};
    // This player is not among the members, so the page has to do without a name.
    club.progress->top = {{"gone", 40}};
    zoe.tree.make_current();
    service<ClubManager>().install(club);
    run(0.5);
    const auto texts = [&] {
        std::string all;
        // Takes only the wide buttons of the scene, which leaves out popups and the small buttons
        // around the chests.
        for (Button* button : zoe.tree.current_scene()->all<Button>())
            if (button->minimum_size().x >= 150 && button->is_shown() && !button->text().empty())
                all += button->text() + ", ";
        return all;
    };
    EXPECT_EQ(texts(), "Ouvert, Ouvrir, Joue 1 de plus, Joue 5 parties, ");
    EXPECT_TRUE(sees(zoe, "Niveau maximum  ·  18\u00a0500 points"));
    EXPECT_TRUE(sees(zoe, "1.  Ancien membre  —  40 pts"));
    EXPECT_FALSE(sees(zoe, "COFFRE DE LA SEMAINE DERNIÈRE"));
    auto& page = zoe.part<ScrollView>("ListScroll");
    // Scrolled before the second install, to see whether refilling the page moves it.
    page.set_offset({0, 300});
    run(0.5);
    // Last week's chest is now worth showing, which adds its section and one more "Ouvrir" at the
    // end.
    club.progress->prev_week->chests[0].claimable = true;
    // The pool equals the 100 points of the chest, but the chest is not marked as reached. The
    // difference of 0 is shown as 1, since "0 more" would make no sense.
    club.progress->week.pool = 100;
    club.progress->week.chests[0] = {"bronze", 100};
    service<ClubManager>().install(club);
    run(0.5);
    EXPECT_EQ(texts(), "Encore 1 pts, Ouvrir, Joue 1 de plus, Joue 5 parties, Ouvrir, ");
    EXPECT_EQ(page.offset().y, 300) << "the page keeps its scroll position";

    // button() returns the last match, which is last week's chest. The signal is emitted directly
    // because tap() would run for half a second and skip the moments that the loop looks at.
    button(zoe, "Ouvrir")->pressed.emit(); // the back end knows that Zoé is in no club any more
    for (int i = 0; i < 50; i++) {
        run(0.02);
        // Looks at 50 steps of 0.02 seconds, so that the change from one page to the other cannot
        // hide a moment in which both can be used.
        ASSERT_FALSE(button(zoe, "Trouver un club") && button(zoe, "Quitter le club"));
    }
    EXPECT_TRUE(button(zoe, "Trouver un club"));
}

TEST_F(Clubhouse, TheCountdownOfTheWeekStartsAgain)
{
    Home& zoe = settle("Zoé");
    zoe.tree.make_current();
    const auto founding = service<ClubManager>().create_async({.tag = "LION", .name = "Les lions"});
    run(1);
    ASSERT_TRUE(founding.is_done() && founding.result().ok);
    ClubRecord club = service<ClubManager>().get_club();
    // Remembers the real end of the week and moves it to 150 seconds from now. After 1 second 149
    // are left, shown as 2 min, and after 60 more 89 are left, shown as 1 min.
    const std::int64_t ends_at_ms =
        std::exchange(club.progress->week_ends_at_ms, zoe.tree.clock().unix_milliseconds() + 150'000);
    service<ClubManager>().install(club);
    run(1);
    EXPECT_TRUE(sees(zoe, "remise à zéro dans 2 min"));
    run(60);
    EXPECT_TRUE(sees(zoe, "remise à zéro dans 1 min"));
    // 156 seconds have passed by now, so the week has ended and the page has to fetch the club
    // with its real end.
    run(95);
    EXPECT_EQ(service<ClubManager>().get_club().progress->week_ends_at_ms, ends_at_ms) << "it was loaded again";
}

TEST_F(Clubhouse, TheEditorSendsOnlyChangedFields)
{
    Home &zoe = settle("Zoé"), &naim = settle("Naïm");
    zoe.tree.make_current();
    service<ClubManager>().create_async({.tag = "LION", .name = "Les Lions", .mode = ClubRules::MODE_OPEN});
    run(1);
    zoe.tree.make_current();
    const std::string club = service<ClubManager>().get_club_id();
    auto& clubs = zoe.network->back_end().part<Clubs>();
    // Done directly in the back end, without Naïm's game, which is why it has to refresh
    // afterwards. As a plain member he would not be offered the editor.
    clubs.join(club, naim.manager->get_user_id());
    clubs.set_admin(club, naim.manager->get_user_id(), true);
    naim.tree.make_current();
    service<ClubManager>().refresh_async();
    run(1);
    std::vector<std::string> sent;
    naim.network->requested.connect([&](const HttpRequest& request) {
        // Picks out the requests of the editor by a field that they contain, and ignores what else
        // the game sends.
        if (request.body.find("motto") != std::string::npos)
            sent.push_back(request.body);
    });
    tap(naim, "Modifier le club");
    // An admin may edit the club but not rename it.
    EXPECT_FALSE(naim.part<TextField>("NameEdit").is_editable());
    // Nothing was changed, so saving just closes the screen and sends nothing.
    tap(naim, "Enregistrer");
    EXPECT_TRUE(button(naim, "Modifier le club")) << "the screen closed without a question";
    EXPECT_TRUE(sent.empty());
    tap(naim, "Modifier le club");
    write(naim, "MottoEdit", " Rugir ensemble ");
    tap(naim, "Enregistrer");
    run(1);
    EXPECT_TRUE(sees(naim, "« Rugir ensemble »"));
    ASSERT_EQ(sent.size(), 1u);
    // The motto is sent, but the untouched emblem is not, so it cannot overwrite what someone else
    // may have changed.
    EXPECT_EQ(sent[0].find("emblem"), std::string::npos) << sent[0];
}

TEST_F(Clubhouse, SearchesOnceTypingHasPaused)
{
    Home& zoe = settle("Zoé");
    int searches = 0;
    zoe.network->requested.connect(
        [&](const HttpRequest& request) { searches += request.body.find("only_join") != std::string::npos; });
    tap(zoe, "Trouver un club");
    run(1);
    // The screen searches once by itself when it opens. Each exchange also sets the counter back
    // for the next step.
    EXPECT_EQ(std::exchange(searches, 0), 1);
    for (const char* query : {"l", "li", "lio", "lion"}) {
        write(zoe, "QueryEdit", query);
        // Shorter than the pause that starts a search, so each letter postpones it and only "lion"
        // is searched for.
        run(0.1);
    }
    run(1);
    EXPECT_EQ(std::exchange(searches, 0), 1);
    write(zoe, "QueryEdit", "lions");
    // Submitting searches at once and has to cancel the search that the change above has
    // scheduled, or there would be two.
    zoe.part<TextField>("QueryEdit").submitted.emit("lions");
    run(1);
    EXPECT_EQ(searches, 1) << "immediately, and only once";
    tap(zoe, "Valider");
    EXPECT_TRUE(sees(zoe, "Ce code n'est pas valide"));
}

TEST_F(Clubhouse, SaysThatClubsAreDisabled)
{
    // settle() would visit the page at once, before the answer below could be prepared.
    Home& zoe = add("Zoé");
    zoe.tree.make_current();
    open_clubs(zoe.tree);
    zoe.turn_to({390, 844});
    // The request itself succeeds and the refusal is in the body, so the page has to look at more
    // than the status.
    zoe.network->answers = {{200, R"({"ok": false, "error": "feature_disabled"})"}};
    visit(zoe, ClubDoor::SCENE);
    EXPECT_TRUE(sees(zoe, "Les clubs sont momentanément indisponibles."));
    // The prepared answer is used up, so this attempt reaches the back end.
    tap(zoe, "Réessayer");
    EXPECT_TRUE(button(zoe, "Trouver un club")) << "the connection is back";
}

TEST_F(Clubhouse, GuestsCanUseTheChat)
{
    Home &zoe = settle("Zoé"), &tom = settle("Tom", true);
    zoe.tree.make_current();
    // The reference stays with Zoé's manager, so her club's id can still be read while Tom's tree
    // is current.
    auto& clubs = service<ClubManager>();
    clubs.create_async({.tag = "LION", .name = "Les Lions", .mode = ClubRules::MODE_OPEN});
    run(1);
    tom.tree.make_current();
    service<ClubManager>().join_async(clubs.get_club().group_id, "");
    run(1);
    tap(zoe, "Discuter");
    run(1);
    // Sent before Tom opens the chat, so he can only see it if the page loads older messages.
    tap(zoe, "Saluer le club");
    tap(tom, "Discuter");
    run(1);
    const auto read = [&](Home& home) {
        std::string texts;
        for (const ChannelMessage& message :
            dynamic_cast<ClubChatScreen&>(*home.tree.current_scene()).thread().messages())
            texts += message.text + " ";
        return texts;
    };
    EXPECT_EQ(read(tom), "Salut le club ! ") << "new members can read older messages";
    for (Home* home : {&tom, &zoe}) {
        home->tree.make_current();
        dynamic_cast<ClubChatScreen&>(*home->tree.current_scene()).composer().written.emit("Coucou");
        run(1);
    }
    // Both are read after both have written. A message that its sender saw twice, once when sent
    // and once when received, would show up here.
    for (Home* home : {&tom, &zoe})
        EXPECT_EQ(read(*home), "Salut le club ! Coucou Coucou ");
}

TEST_F(Clubhouse, TheChatLeadsBackToTheClub)
{
    Home& zoe = settle("Zoé");
    zoe.tree.make_current();
    service<ClubManager>().create_async({.tag = "LION", .name = "Les Lions"});
    run(1);
    tap(zoe, "Discuter");
    run(1);
    EXPECT_TRUE(sees(zoe, "[LION]  ·  1 membre"));
    tap(zoe, "Saluer le club");
    run(1);
    const auto greeting = [&] {
        const auto& chat = dynamic_cast<ClubChatScreen&>(*zoe.tree.current_scene());
        // Gives the text only if there is exactly one message, so a greeting that appears twice
        // after coming back fails as well.
        return chat.thread().messages().size() == 1 ? chat.thread().messages()[0].text : "";
    };
    EXPECT_EQ(greeting(), "Salut le club !");
    press(zoe, "InfoButton");
    run(1);
    EXPECT_TRUE(sees(zoe, "MEMBRES (1)"));
    zoe.tree.make_current();
    // The chat was left for the club page and is now shown again, with its message still there.
    zoe.nav->back();
    run(1);
    EXPECT_EQ(greeting(), "Salut le club !");
    zoe.tree.make_current();
    service<ClubManager>().leave_async();
    run(1);
    // The chat can be opened by its scene even without a club, and then has to say so instead of
    // showing an empty talk.
    visit(zoe, ClubChatScreen::SCENE);
    EXPECT_TRUE(sees(zoe, "Club introuvable."));
}
