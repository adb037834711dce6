/*
 * Gives the screens for online play small replacements of optional services, such as energy,
 * accounts, stake tables, events, links and voice controls, and checks how the screens react.
 * `come` adds a player, lets the test put its services into the player's tree, and then opens the
 * screen anew so that it finds them. Replacements that have to wait for the player await a signal,
 * so the test decides when the answer comes and what it is. The static `pending_` fields of
 * `ModeSelectOnline` are set before the screen opens and tell it what to begin with.
 */
#include "game/community/lobby/create_private_game_screen.h"
#include "game/community/lobby/deep_link_manager.h"
#include "game/community/lobby/link_targets.h"
#include "game/connections/online/match_energy.h"
#include "game/connections/online/remote_config.h"
#include "game/home/menus/online/player_account.h"
#include "game/home/menus/online/special_matches.h"
#include "game/table/hud/seats/voice_controls.h"
#include "server/configuration/configuration.h"
#include "tests/community/lobby/gathering.h"

// Tests what other modules add to the screens for online play.

namespace {

// Without points, no search may begin. The 61 seconds are just over one minute and appear as "~2
// min", so the time is rounded up.
struct Energy : MatchEnergy {
    bool has_energy_for_match() const override { return points > 0; }
    int seconds_until_next_energy() const override { return 61; }
    bool consume_for_match(const std::string&) override { return false; }
    int points = 0;
};

// `ask_for_name()` stays open until the test emits `answer`, where an empty text means that the
// player has cancelled. `sign_out()` counts its calls and reports false, as if the player had
// changed their mind.
struct Account : Node, PlayerAccount {
    Task<std::string> ask_for_name() override { co_return co_await answer; }
    Task<bool> sign_out() override
    {
        sign_outs++;
        co_return false;
    }
    Signal<std::string> answer;
    int sign_outs = 0;
};

struct Tables : Node, StakeTables {
    Task<std::string> choose_table(int party_size) override
    {
        // Noted before the task waits, so a test can check the requested size while the choice is
        // still open.
        asked_for = party_size;
        co_return co_await choice;
    }
    Signal<std::string> choice;
    int asked_for = 0;
};

struct Events : MatchEvents {
    int match_party_size(const std::string& event_id) const override
    {
        // Appends each id instead of replacing the last one. A result of exactly "pluie" therefore
        // shows that the method was called once; two calls would give "pluiepluie".
        event_ids += event_id;
        return 3;
    }
    mutable std::string event_ids;
};

// Serves for clubs and tournaments alike, as both kinds of links have the same methods. `word`
// decides which links belong to it, and `opened` keeps the last one it was given.
template <class Kind> struct Target : Kind {
    explicit Target(std::string word) : word(std::move(word)) { }
    std::string code_in(const std::string& url) const override
    {
        const std::size_t code = url.find("?c=");
        return looks_like_link(url) && code != url.npos ? url.substr(code + 3) : "";
    }
    bool looks_like_link(const std::string& url) const override { return url.find(word) != url.npos; }
    void open_link(const std::string& url) override { opened = url; }
    std::string word, opened;
};

struct Badge : VoiceBadge {
    void show_seat(int shown) override { seat = shown; }
    // Starts at -2, which tells a badge that was never set apart from one that was set to -1 for
    // an empty seat.
    int seat = -2;
};
struct Microphone : MicrophoneButton {
    Microphone() { set_minimum_size(Vec2(48)); }
    bool is_in_use() const override { return false; }
};
struct Voice : VoiceControls {
    std::unique_ptr<VoiceBadge> make_badge() override { return std::make_unique<Badge>(); }
    std::unique_ptr<MicrophoneButton> make_microphone(bool require_channel) override
    {
        needs_channel = require_channel;
        return std::make_unique<Microphone>();
    }
    bool needs_channel = false;
};

struct LobbyFeatures : Gathering {
    /// Adds a player whose game has the services that `provide` adds, and opens the screen for online play again.
    template <class Provide> Home& come(Provide provide, bool is_guest = false)
    {
        Home& home = add("Zoé", is_guest);
        home.tree.make_current();
        provide(home.tree);
        // Has to follow `provide`, because the screen opened by `add` was built before these
        // services existed.
        home.nav->reset(std::string(ModeSelectOnline::SCENE));
        run(1);
        home.tree.make_current();
        return home;
    }
};

}

TEST_F(LobbyFeatures, NoMatchIsSearchedWithoutEnergy)
{
    static constexpr char REFUSAL[] = "Plus d'énergie pour jouer en ligne. Prochaine recharge dans ~2 min.";
    Energy energy;
    Home& home = come([&](Tree& tree) { tree.provide_service<MatchEnergy>(energy); });
    for (const char* button : {"QuickMatchButton", "RankedButton", "CreateRoomButton"}) {
        // Clears the message of the previous button, so that each button has to show the refusal
        // itself.
        home.part<Label>("StatusLabel").set_text("");
        press(home, button);
        EXPECT_EQ(home.status(), REFUSAL) << button;
        EXPECT_FALSE(home.part<Button>(button).is_disabled());
    }
    home.tree.make_current();
    home.go(CreatePrivateGameScreen::SCENE);
    press(home, "CreateButton");
    EXPECT_EQ(home.status(), REFUSAL);
    EXPECT_TRUE(home.manager->match_id.empty());
    // The screen stays open and keeps asking the same object, so one point is enough to let the
    // next press through.
    energy.points = 1;
    press(home, "CreateButton");
    EXPECT_FALSE(home.manager->match_id.empty());
}

TEST_F(LobbyFeatures, ATableWithStakesCanBeChosen)
{
    Tables* tables = nullptr;
    Home& home = come([&](Tree& tree) {
        tables = &tree.root().add<Tables>();
        tree.provide_service<StakeTables>(*tables);
        // Set inside the callback because `come` opens the screen right after it. The choice of a
        // table is then open before any button is pressed, for the default size of four.
        ModeSelectOnline::pending_open_stakes = true;
    });
    EXPECT_EQ(tables->asked_for, 4) << "immediately, as the last match had an entry fee";
    // An empty choice means that the player has closed the tables, which is no error and leaves no
    // message.
    tables->choice.emit("");
    EXPECT_EQ(home.status(), "");
    home.choose("PartySizeTabs", 0);
    press(home, "StakeTablesButton");
    EXPECT_EQ(tables->asked_for, 2);
    home.tree.make_current();
    tables->choice.emit("table_50");
    run(1);
    EXPECT_EQ(home.status(), "Cette table à mise n'est pas disponible pour le moment.")
        << "the back end has no such table";

    ModeSelectOnline::pending_event_id = "pluie";
    home.tree.make_current();
    home.nav->reset(std::string(ModeSelectOnline::SCENE));
    run(1);
    EXPECT_FALSE(home.part("StakeTablesButton").is_visible());
}

// The pending event applies to one search only. The back end refuses it, and the second press must
// search without it instead of failing again.
TEST_F(LobbyFeatures, AMatchCanCountForAnEvent)
{
    Events events;
    Home& home = come([&](Tree& tree) {
        tree.provide_service<MatchEvents>(events);
        ModeSelectOnline::pending_event_id = "pluie";
    });
    press(home, "QuickMatchButton");
    EXPECT_EQ(events.event_ids, "pluie");
    EXPECT_EQ(home.status(), "Cet événement n'est plus ouvert.") << "the back end knows no such event";
    press(home, "QuickMatchButton");
    run(2);
    EXPECT_TRUE(home.room()) << "the next match is an ordinary one";
}

TEST_F(LobbyFeatures, AReconnectedMatchStillCountsForItsEvent)
{
    Home &zoe = add("Zoé"), &naim = add("Naïm");
    for (Home* home : {&zoe, &naim}) {
        home->tree.make_current();
        home->manager->find_quick_match_async(3);
        run(0.2);
        home->tree.make_current();
        // Written into the manager after the match was found, since a search for this event would
        // be refused. The reconnection therefore has to carry the id along from the manager.
        home->manager->match_event_id = "pluie"; // an event that the back end doesn't know
        MatchEntry::enter_lobby();
        run(0.2);
    }
    naim.tree.make_current();
    naim.network->end_sockets();
    run(4);
    // Zoé has stayed in the match and kept it alive, so Naïm can return to the same one.
    EXPECT_EQ(naim.manager->match_id, zoe.manager->match_id);
    EXPECT_EQ(naim.manager->match_event_id, "pluie");
}

TEST_F(LobbyFeatures, DisabledFeaturesShowTheReason)
{
    Home& home = come([](Tree&) { });
    for (const auto& [feature, button] : {std::pair("quick_match", "QuickMatchButton"), {"ranked", "RankedButton"},
             {"private_match", "CreateRoomButton"}}) {
        // Switched off after the screen has opened, so the reason has to reach the player as the
        // answer to the press. Each reason names its feature, which exposes a message left over
        // from the previous button.
        home.network->back_end().part<Configuration>().switch_off(feature, std::string("Pause : ") + feature);
        press(home, button);
        run(1);
        EXPECT_EQ(home.status(), std::string("Pause : ") + feature);
    }
}

TEST_F(LobbyFeatures, SigningOutAndNamingTheAccount)
{
    Account* account = nullptr;
    Home& home = come([&](Tree& tree) {
        account = &tree.root().add<Account>();
        tree.provide_service<PlayerAccount>(*account);
    });
    auto& button = home.part<Button>("AccountButton");
    EXPECT_EQ(button.text(), "Se déconnecter");
    press(home, button);
    EXPECT_EQ(account->sign_outs, 1);
    EXPECT_FALSE(button.is_disabled()) << "the player cancelled";

    // Players without a name must enter one before a ranked match.
    home.tree.make_current();
    home.manager->logout_async();
    // Signs up with an address and a password only, so the new account has no name yet and the
    // ranked search has to ask for one.
    home.manager->signup_email_async("nouveau@example.com", "12345678");
    run(1);
    press(home, "RankedButton");
    home.tree.make_current();
    account->answer.emit("");
    EXPECT_EQ(home.status(), "");
    press(home, "RankedButton");
    home.tree.make_current();
    // Goes on with the search that was waiting for the name: the name is saved and the room opens
    // without another press.
    account->answer.emit("Malo");
    run(1);
    EXPECT_EQ(home.manager->get_display_name(), "Malo");
    EXPECT_TRUE(home.room());
}

TEST_F(LobbyFeatures, LinksOpenClubsAndTournaments)
{
    Target<ClubLinks> clubs("://club/");
    Target<TournamentLinks> tournaments("://tournoi/");
    Home& home = come([&](Tree& tree) {
        tree.provide_service<ClubLinks>(clubs);
        tree.provide_service<TournamentLinks>(tournaments);
    });
    auto& links = service<DeepLinkManager>();
    // The link contains the word for tournaments, but `code_in()` finds no "?c=" and returns an
    // empty code, so it is refused.
    EXPECT_FALSE(links.submit_url("tamoludo://tournoi/ABC234")) << "neither a code nor a room";
    EXPECT_TRUE(links.submit_url("tamoludo://club/?c=TAMO"));
    EXPECT_TRUE(links.submit_url("tamoludo://tournoi/?c=ABC234")) << "only the last link counts";
    links.try_open_pending();
    run(1);
    EXPECT_EQ(clubs.opened, "");
    EXPECT_EQ(tournaments.opened, "tamoludo://tournoi/?c=ABC234");
    EXPECT_FALSE(links.has_pending());
    home.tree.make_current();
}

TEST_F(LobbyFeatures, SeatsShowTheVoiceChat)
{
    Voice voice;
    Home& home = come([&](Tree& tree) { tree.provide_service<VoiceControls>(voice); });
    press(home, "CreateRoomButton");
    run(1);
    ASSERT_TRUE(home.room());
    EXPECT_TRUE(home.part("VoiceMicButton").is_shown());
    EXPECT_TRUE(voice.needs_channel);
    std::vector<int> seats;
    for (const LobbySeatTag* tag : home.seats()) {
        seats.push_back(tag->all<Badge>().at(0)->seat);
        EXPECT_EQ(tag->all<Badge>()[0]->size(), tag->size());
    }
    // Zoé sits in seat 0, and the badges of the three empty seats get -1.
    EXPECT_EQ(seats, (std::vector{0, -1, -1, -1}));
}

TEST_F(LobbyFeatures, ALongChatMessageDoesNotMoveTheSeats)
{
    meet(2);
    Home& home = *homes[0];
    home.tree.make_current();
    // A wide, low window, in which the chat could take width away from the seats if it grew with
    // its text.
    home.hold({844, 390});
    const float width = home.part("Seats").size().x;
    homes[1]->tree.make_current();
    service<GameChatManager>().send_text("On attend encore Malo, ou bien on commence à trois ? Moi ça me va");
    run(1);
    EXPECT_EQ(home.part("Seats").size().x, width);
}
