/*
 * Plays the end of a match to the result screen through signals, frames and taps, and checks what
 * the screen shows and where its buttons lead. MatchEnd opens a match scene, and its end() sends a
 * whole short match: start, two captures and the ranking. OnlineEnd builds on it with one fake
 * node behind four services, starts the match in its constructor and lets each test change the
 * fake's fields before finish() sends the ranking. One screen object receives several endings in a
 * row, so the tests also cover what a new ending must reset.
 */
#include "engine/base/text.h"
#include "engine/ui/layer.h"
#include "game/interface/display/notices.h"
#include "game/interface/widgets/dialogs/modal_base.h"
#include "game/interface/widgets/dialogs/sheet.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/open.h"
#include "game/table/victory/match_progress.h"
#include "game/table/victory/match_rewards.h"
#include "game/table/victory/victory_screen.h"
#include "tests/interface/navigation/navigation_stage.h"

namespace {

/// The result of a match of one person against three computer players, on a phone in portrait.
struct MatchEnd : NavigationStage {
    MatchEnd()
    {
        open_match(tree);
        // The navigation is simulated, so a test learns where a button leads by reading
        // simulated_scene. It starts as the match scene to make a change visible.
        nav->simulated = true;
        nav->simulated_scene = NavStack::MATCH_SCENE;
        auto& setup = service<GameSetup>();
        setup.mode = GameSetup::VS_COMPUTER;
        setup.player_types = {GameSetup::HUMAN, GameSetup::AI, GameSetup::AI, GameSetup::AI};
        turn_to({390, 844});
        open("a");
    }
    // The ranking lists seats from the winner down. The default names a winner alone, and {3, 0,
    // 1, 2} ranks the whole table with seat 3 first.
    VictoryScreen& end(const Seats& ranking = {0})
    {
        // Later calls in a test reuse the screen, so they check a second ending on the same object
        // and not on a fresh one.
        if (!screen)
            screen = &tree.current_scene()->add<VictoryScreen>();
        service<GameEvents>().match_context_started.emit(GameSetup::LOCAL, GameSetup::FIRST_WINNER, 4, {}, {});
        for (int i = 0; i < 2; i++)
            service<GameEvents>().pawn_captured.emit({.player = 1}, {.player = 0});
        service<GameEvents>().game_over.emit(ranking);
        // The screen needs frames to react to the signal before its parts are looked at.
        step(2);
        return *screen;
    }
    // The name must exist, because the result of find() is dereferenced unchecked. For a part that
    // may be absent, compare screen->find() with nullptr, as the podium test does for the fourth
    // place.
    template <class T = Control> T& part(std::string_view name) const { return *screen->find<T>(name); }
    Vec2 button(std::string_view name) const { return part(name).center(); }
    /// Checks the final state of the result screen.
    void expect_finished(const char* when)
    {
        // The show slows down the whole tree and not just this screen, so it must hand back normal
        // speed when it ends.
        EXPECT_EQ(tree.time_scale, 1) << when;
        EXPECT_FALSE(screen->is_sequence_running()) << when;
        const auto& scrim = part<Spotlight>("Scrim");
        EXPECT_FLOAT_EQ(scrim.opacity(), 0.85f) << when;
        EXPECT_LT(scrim.hole(), 0) << when;
        EXPECT_EQ(part<VictoryBanner>("Banner").unfurl(), 1) << when;
        // These parts may be animated on their way in. The exact comparisons catch an entrance
        // that was cut short and left a part slightly faded, shrunk or tilted.
        for (const char* name : {"Title", "Podium", "Place1", "Highlights", "PrimaryCta", "Actions"}) {
            const Control& shown = part(name);
            EXPECT_EQ(shown.opacity(), 1) << when << name;
            EXPECT_EQ(shown.scale(), Vec2(1)) << when << name;
            EXPECT_EQ(shown.rotation(), 0) << when << name;
        }
        EXPECT_TRUE(screen->interface_rect() == Rect({}, interface_size())) << when;
        // The buttons must stay within reach at each size a test turns the window to, so their
        // left, right and bottom edges are compared with the interface.
        const Rect actions = part("Actions").interface_rect();
        EXPECT_TRUE(
            actions.position.x >= 0 && actions.end().x <= interface_size().x && actions.end().y <= interface_size().y)
            << when;
    }
    Vec2 interface_size() const { return service<Interface>().size(); }

    // Null until end() or the constructor of OnlineEnd adds the screen to the current scene. Don't
    // use it after another scene has been opened.
    VictoryScreen* screen = nullptr;
};

}

// The first tap skips the show and must not count as a press, even though it lands on a button. A
// later tap on a button works as usual.
TEST_F(MatchEnd, ATapDuringSlowMotionOnlyShowsTheResult)
{
    end();
    step(6);
    EXPECT_LT(tree.time_scale, 0.5);
    tap(button("PrimaryCta"));
    expect_finished("after the press");
    EXPECT_EQ(nav->simulated_scene, NavStack::MATCH_SCENE);
    // Taps are ignored for a moment after the skip. One second is long enough for that to pass.
    tree.run_for(1);
    tap(button("MenuButton"));
    EXPECT_EQ(nav->simulated_scene, NavStack::MAIN_MENU_SCENE);
}

// A result that arrives under an open page or dialog is held back, and a notice tells the player
// about it meanwhile. The show starts only when both covers are gone.
TEST_F(MatchEnd, WaitsUntilNothingCoversIt)
{
    // Titles are appended when notified and cut out when withdrawn. A notice sent twice would
    // therefore show as a doubled text, and an empty string proves the withdrawal.
    struct ListedNotices : Notices {
        void notify_local(const std::string& title, const std::string&, const std::string&) override
        {
            titles += title;
        }
        void withdraw(const std::string& title) override { titles = replaced(titles, title, ""); }
        std::string titles;
    } notices;
    tree.provide_service<Notices>(notices);
    auto& page = tree.current_scene()->add<Sheet>();
    auto& question = tree.current_scene()->add<ModalBase>();
    // The second round reuses the page, the dialog and the screen, so it also checks that waiting
    // works again after a finished show.
    for (const bool is_calm : {false, true}) {
        settings->reduce_motion_enabled = is_calm;
        notices.titles.clear();
        page.open();
        question.show();
        end();
        tree.run_for(5);
        EXPECT_EQ(notices.titles, "La partie est terminée");
        // Closing the dialog alone is not enough, since the page below it still covers the result.
        question.dismiss();
        tree.run_for(2);
        EXPECT_FALSE(screen->is_shown());
        page.close();
        tree.run_for(0.5);
        EXPECT_TRUE(screen->is_shown());
        EXPECT_EQ(notices.titles, "") << "the notice would cover the winner";
        // Both values are booleans, so being unequal means that the show runs exactly when motion
        // is not reduced.
        EXPECT_NE(screen->is_sequence_running(), is_calm);
        tree.run_for(20);
        expect_finished("after the page was closed");
    }
}

// A player who taps quickly to hurry the match along may still be tapping when the result appears.
// Those taps must not leave the screen by accident, with or without animations.
TEST_F(MatchEnd, TapsThatSpeedUpTheMatchDoNotPressTheResult)
{
    for (const bool is_calm : {false, true}) {
        settings->reduce_motion_enabled = is_calm;
        end();
        // No real scene has this name, so a press that leads anywhere at all is noticed.
        nav->simulated_scene = "untouched";
        // Each ignored tap renews the wait. The third tap comes about 1.4 seconds after the first
        // and is still ignored, although a pause of one second is enough below.
        for (int i = 0; i < 3; i++) {
            tree.run_for(0.7);
            tap(button("PrimaryCta"));
            EXPECT_EQ(nav->simulated_scene, "untouched") << is_calm << i;
            expect_finished("from the first tap on");
        }
        tree.run_for(1);
        tap(button("PrimaryCta"));
        EXPECT_NE(nav->simulated_scene, "untouched") << is_calm;
    }
}

// The screen takes a tap anywhere as a wish to skip, but only if nothing above it wants that tap.
TEST_F(MatchEnd, DialogsAboveItReceiveTheirTaps)
{
    end();
    // The button fills a layer above the result, so the tap near the middle of the phone belongs
    // to it.
    auto& page = tree.root().add<Layer>(120).add<Button>("Fermer");
    page.place(anchors::FULL);
    int presses = 0;
    page.pressed.connect(&page, [&] { presses++; });
    step(6);
    tap({195, 400});
    EXPECT_EQ(presses, 1);
    // If the tap had reached the result screen too, the show would have been skipped and the speed
    // would be back at 1.
    EXPECT_LT(tree.time_scale, 0.5) << "the show continues";
}

// Once the buttons are fully visible, a tap on one is a real press, even though the show goes on.
// Before that, the same tap would only skip.
TEST_F(MatchEnd, ButtonsWorkAsSoonAsTheyAppear)
{
    service<GameSetup>().set_win_mode(GameSetup::FULL_RANKING);
    end({3, 0, 1, 2});
    // The limit of 300 frames lets the test fail instead of hanging if the buttons never become
    // opaque.
    for (int frame = 0; frame < 300 && part("Actions").opacity() < 1; frame++)
        step();
    EXPECT_TRUE(screen->is_sequence_running()) << "the show continues";
    tap(button("MenuButton"));
    EXPECT_TRUE(screen->is_sequence_running());
    EXPECT_EQ(nav->simulated_scene, NavStack::MAIN_MENU_SCENE);
}

// The show is disturbed by a second ending, a turned phone, one huge time step and a change of
// scene. After each of the first three it must still reach its normal final state.
TEST_F(MatchEnd, TheCelebrationSurvivesInterruptions)
{
    end();
    step(20);
    end({0}); // the first show is still running
    step(70);
    turn_to({844, 390});
    tree.run_for(8);
    expect_finished("another end, then the phone was turned");
    // Two endings were sent, each with its own captures. A single card shows that the second
    // ending replaced the cards of the first instead of adding to them.
    EXPECT_EQ(screen->highlight_cards().size(), 1u);
    EXPECT_EQ(part("Podium").children().size(), 2u) << "the cascade and one place";

    end({0});
    step(5);
    // A single step of 30 seconds jumps past many stages of the show at once, so nothing may
    // depend on seeing each stage in its own frame.
    tree.step(30); // as when the window was hidden
    tree.run_for(8);
    expect_finished("the window was away");

    end({0});
    step(5);
    EXPECT_LT(tree.time_scale, 1);
    // The speed belongs to the tree and outlives the scene. Without a reset on closing, the next
    // scene would run in slow motion.
    open("b");
    EXPECT_EQ(tree.time_scale, 1) << "the screen was closed";
}

TEST_F(MatchEnd, NothingIsDrawnOnceItIsStill)
{
    end();
    tree.run_for(25);
    expect_finished("after a while");
    // An animation left running would keep asking for frames and hold the idle time near zero,
    // which costs battery on a phone.
    EXPECT_GT(tree.idle_time(), 60);

    // With reduced motion no waiting is needed: the two frames inside end() already lead to the
    // final state.
    settings->reduce_motion_enabled = true;
    end();
    expect_finished("without animations, at once");
    EXPECT_GT(tree.idle_time(), 60);
}

// The winner stands in the middle, the second on the left and the third on the right. The fourth
// seat of a full ranking gets no place on the podium.
TEST_F(MatchEnd, ThePodiumHoldsThreeAndLongTitlesFit)
{
    service<GameSetup>().set_win_mode(GameSetup::FULL_RANKING);
    // The widths cover a narrow phone, a usual phone and a wide window. The same screen is laid
    // out anew for each of them.
    for (const float width : {320.f, 390.f, 1280.f}) {
        turn_to({width, 844});
        end({3, 0, 1, 2});
        tree.run_for(6);
        const Vec2 second = button("Place2"), first = button("Place1"), third = button("Place3");
        EXPECT_LT(second.x, first.x);
        EXPECT_LT(first.x, third.x);
        EXPECT_EQ(screen->find("Place4"), nullptr);
        const Rect title = part("Title").interface_rect();
        const Rect panel = part("Panel").interface_rect();
        // The natural width is what the text would like to have, so this fails when a title would
        // have to be cut or squeezed.
        EXPECT_LT(part<Label>("Title").natural_width(), panel.size.x);
        EXPECT_GE(title.position.x, panel.position.x);
        EXPECT_LE(part("Place3").interface_rect().end().x, panel.end().x);
        expect_finished("all of it on the screen");
    }
}

// Online --------------------------------------------------------------------------------------------------------------

namespace {

// Plays the other players, the missions, the rewards and the friend requests in one object. Tests
// set its fields as the answers the screen will get, and read its counters to see what the screen
// asked for.
struct Company : Node, MatchCompany, MatchProgress, MatchRewards, OpponentFriends {
    std::vector<MatchOpponent> opponents() const override { return others; }
    std::vector<MatchOpponent> rematch_candidates() const override { return candidates; }
    void offer_rematch() override { offers++; }
    void play_again() override { searches++; }
    void leave_match() override { has_left = true; }

    std::set<std::string> claimable_mission_ids() const override { return missions; }
    int current_pass_tier() const override { return tier; }

    std::optional<Reward> get_pending_reward() const override { return reward; }
    void claim_base_reward() override { claims++; }
    int get_double_bonus_coins() const override { return bonus; }
    // Stays suspended until a test emits the signal, which lets the test look at the screen while
    // the advertisement runs. Only a true result uses up the bonus, so a cancelled one can be
    // tried again.
    Task<bool> claim_doubled_reward_async() override
    {
        const bool is_paid = co_await advertisement;
        if (is_paid)
            bonus = 0;
        co_return is_paid;
    }
    std::string event_skip_reason_text() const override { return reason; }

    // An empty text means that a request is possible, which holds for "u1" alone.
    std::string why_not(const std::string& user_id) const override { return user_id == "u1" ? "" : "Déjà ami"; }
    Task<bool> add(std::string) override { co_return co_await answer; }

    // The order matters, because candidates is filled from others. It holds a copy, so a later
    // change to one list leaves the other as it was.
    std::vector<MatchOpponent> others{{1, "u1", "Éloïse"}, {2, "", "Robot", true}}, candidates{others[0]};
    int offers = 0, searches = 0, claims = 0;
    bool has_left = false;
    // This mission could be claimed before the match, so the screen must not present it as earned.
    // The same goes for pass tier 3.
    std::set<std::string> missions{"old"};
    int tier = 3;
    Reward reward{.base_coins = 40, .has_won = true};
    int bonus = 40;
    std::string reason;
    Signal<bool> advertisement, answer;
};

struct OnlineEnd : MatchEnd {
    OnlineEnd()
    {
        // Added to the root and not to the scene, so the services stay available when the scene
        // changes.
        company = &tree.root().add<Company>();
        tree.provide_service<MatchCompany>(*company);
        tree.provide_service<MatchProgress>(*company);
        tree.provide_service<MatchRewards>(*company);
        tree.provide_service<OpponentFriends>(*company);
        auto& setup = service<GameSetup>();
        setup.mode = GameSetup::ONLINE;
        setup.local_seat = 0;
        // Without animations the result is complete after the few frames of finish(). Tests that
        // watch the counting or scrolling switch motion back on.
        settings->reduce_motion_enabled = true;
        screen = &tree.current_scene()->add<VictoryScreen>();
        // The screen notes the missions and the tier at this moment. Whatever a test adds
        // afterwards counts as earned in this match.
        service<GameEvents>().match_context_started.emit(GameSetup::ONLINE, GameSetup::FIRST_WINNER, 4, {}, {});
    }
    // Sends no new match start, so departures reported before one call still count in the next
    // call of the same test.
    void finish(const Seats& ranking = {0, 1, 2, 3})
    {
        service<GameEvents>().game_over.emit(ranking);
        step(3);
    }
    std::string coins() const { return part<RewardCard>("RewardCard").coin_label().text(); }
    // Each text is closed by a semicolon, so one comparison covers the number, the order and the
    // wording of the stamps.
    std::string stamps() const
    {
        std::string all;
        for (const Label* stamp : part("Stamps").all<Label>())
            all += stamp->text() + ";";
        return all;
    }

    Company* company;
};

}

TEST_F(OnlineEnd, ShowsOnlyRewardsOfThisMatch)
{
    // Of the three missions that can now be claimed, "old" was there at the start, which leaves 2.
    // The tier rose from 3 to 4 and gets a stamp of its own.
    company->missions.insert({"new", "newer"});
    company->tier = 4;
    finish();
    // The base reward is claimed by the screen itself, once and without a press.
    EXPECT_EQ(company->claims, 1);
    EXPECT_EQ(coins(), "+40");
    EXPECT_EQ(stamps(), "2 MISSIONS ACCOMPLIES;PALIER 4 DU PASS;");
    EXPECT_EQ(screen->intensity_level(), VictoryIntensity::GRAND_VICTORY);

    // An advertisement that is closed early changes nothing. One that is watched to its end doubles the coins, once.
    auto& twice = part<Button>("DoubleButton");
    EXPECT_EQ(twice.text(), "Doubler avec une pub  (+40 pièces)");
    twice.press();
    // The button is locked while the advertisement runs, so a second press can't start a second
    // claim.
    EXPECT_TRUE(twice.is_disabled());
    company->advertisement.emit(false);
    EXPECT_FALSE(twice.is_disabled());
    EXPECT_EQ(coins(), "+40");
    twice.press();
    company->advertisement.emit(true);
    EXPECT_FALSE(twice.is_visible());
    // The base of 40 and the bonus of 40 add up to 80.
    EXPECT_EQ(coins(), "+80");

    company->reason = "Il faut au moins 3 joueurs humains à la table.";
    // The reason may become known after the result is already on display, so the signal must make
    // the screen read it again.
    company->event_skip_known.emit();
    EXPECT_TRUE(part("EventSkipNotice").is_visible());
}

TEST_F(OnlineEnd, ExplainsAWinByTheDepartureOfOthers)
{
    auto& events = service<GameEvents>();
    events.player_left.emit(2, "disconnected");
    finish({0});
    EXPECT_EQ(part<Label>("Subtitle").text(), "") << "the other players continued the match";
    // Now seats 1, 2 and 3 are all gone and seat 0 wins by being left alone. The subtitle tells of
    // the last departure, the ejection of seat 3.
    events.player_left.emit(1, "disconnected");
    events.player_left.emit(3, "timeout_ejected");
    finish({0});
    EXPECT_EQ(part<Label>("Subtitle").text(), "Jaune a été éjecté pour inactivité");
    EXPECT_EQ(screen->intensity_level(), VictoryIntensity::VICTORY) << "it is not a grand victory";
}

// The match is decided when net_game_over arrives, even if game_over follows later. Players who
// leave in between did not hand over the win.
TEST_F(OnlineEnd, DeparturesAfterTheResultExplainNothing)
{
    auto& events = service<GameEvents>();
    events.net_game_over.emit(Seats{0, 1, 2, 3}); // the board is still showing the last move
    for (const int seat : {1, 2, 3})
        events.player_left.emit(seat, "disconnected");
    finish();
    EXPECT_EQ(part<Label>("Subtitle").text(), "");
}

TEST_F(OnlineEnd, CoinsCanBeDoubledWhileTheyAreCounted)
{
    settings->reduce_motion_enabled = false;
    finish();
    // Waits for the first counted coin, so that the doubling arrives in the middle of the count.
    // The count must then go on to 80 and not stop at its old goal of 40.
    while (coins() == "+0")
        step();
    part<Button>("DoubleButton").press();
    company->advertisement.emit(true);
    while (screen->is_sequence_running())
        step();
    step(60);
    EXPECT_EQ(coins(), "+80");
}

TEST_F(OnlineEnd, RewardsAreScrolledIntoView)
{
    turn_to({568, 320}); // the rewards are below the visible part of the page
    settings->reduce_motion_enabled = false;
    company->missions.insert("new");
    finish();
    // Proves that the check inside the loop ran at all. Without it, the test would pass if the
    // coins never started to count.
    int counting_frames = 0;
    for (int frame = 0; frame < 1200 && screen->is_sequence_running(); frame++) {
        if (coins() != "+0") {
            // The bar of buttons would hide the card, so the card must end above it for as long as
            // coins are being counted.
            EXPECT_LE(part("RewardCard").interface_rect().end().y, part("Actions").interface_rect().position.y);
            counting_frames++;
        }
        step();
    }
    EXPECT_GT(counting_frames, 0);
    tree.run_for(1);
    EXPECT_EQ(coins(), "+40");
    EXPECT_EQ(part<ScrollView>("Scroll").offset().y, 0) << "the page scrolls back to the winner";
}

TEST_F(OnlineEnd, ATableWithStakesShowsThePot)
{
    // A lost stake brings no coins, yet the card must appear to tell about the loss. With a bonus
    // of 0 there is nothing to double.
    company->reward = {.base_coins = 0, .has_won = false, .stake = 200};
    company->bonus = 0;
    finish({1, 0});
    EXPECT_TRUE(part("RewardCard").is_visible());
    EXPECT_EQ(stamps(), "MISE PERDUE · 200 PIÈCES;");
    EXPECT_FALSE(part("DoubleButton").is_visible());
    company->reward = {.base_coins = 400, .has_won = true, .stake = 200};
    finish();
    EXPECT_EQ(stamps(), "POT REMPORTÉ;");
}

TEST_F(OnlineEnd, AMatchForAnEventShowsItsPoints)
{
    company->reward = {.base_coins = 40, .has_won = true, .event_points = 3};
    finish();
    EXPECT_EQ(stamps(), "+3 POINTS D'ÉVÉNEMENT;");
}

// The main button offers a rematch while there are candidates, and otherwise a search for a new
// match. It is the same button in both cases, so its action must change along with its text.
TEST_F(OnlineEnd, ARematchInvitesTheSamePlayers)
{
    finish();
    auto& next = part<Button>("PrimaryCta");
    EXPECT_EQ(next.text(), "REVANCHE");
    next.press();
    EXPECT_EQ(company->offers, 1);

    company->candidates.clear();
    finish();
    EXPECT_EQ(next.text(), "REJOUER");
    next.press();
    EXPECT_EQ(company->searches, 1);
    // A request to leave from outside the screen must also take the player out of the match, not
    // just change the scene.
    nav->leave_victory_requested.emit();
    EXPECT_TRUE(company->has_left);
    EXPECT_EQ(nav->simulated_scene, NavStack::MAIN_MENU_SCENE);
}

TEST_F(OnlineEnd, AFriendRequestCanBeSentOnce)
{
    // The robot is ranked ahead of Éloïse, yet the first button must be hers, since she is the
    // only one who can be asked.
    finish({0, 2, 1, 3});
    const auto buttons = part("OpponentList").all<IconButton>();
    ASSERT_FALSE(buttons.empty());
    Button& add = *buttons[0];
    add.press();
    EXPECT_TRUE(add.is_disabled());
    company->answer.emit(false);
    EXPECT_FALSE(add.is_disabled()) << "the player can try again";
    add.press();
    company->answer.emit(true);
    EXPECT_TRUE(add.is_disabled());
}

TEST_F(OnlineEnd, TellsWhyAnOpponentCantBeSentAFriendRequest)
{
    // Changed before finish(), because the list of opponents is filled when the result arrives.
    company->others[0].user_id = "u2";
    finish();
    const IconButton& add = *part("OpponentList").all<IconButton>().at(0);
    EXPECT_TRUE(add.is_disabled());
    EXPECT_EQ(add.tooltip(), "Déjà ami");
}

// Someone who only watches has no seat. Nothing is claimed for them, and the notice stays hidden
// even though a reason is set.
TEST_F(OnlineEnd, SpectatorsEarnNothing)
{
    auto& setup = service<GameSetup>();
    setup.local_seat = -1;
    setup.spectating = true;
    company->reason = "Il faut au moins 3 joueurs humains à la table.";
    finish();
    EXPECT_EQ(company->claims, 0);
    for (const char* hidden : {"RewardCard", "DoubleButton", "EventSkipNotice"})
        EXPECT_FALSE(part(hidden).is_visible()) << hidden;
    auto& close = part<Button>("PrimaryCta");
    EXPECT_EQ(close.text(), "FERMER");
    close.press();
    // Closing must end the spectating, or the setup would still say so in the next match.
    EXPECT_FALSE(setup.spectating);
    EXPECT_EQ(nav->simulated_scene, NavStack::MAIN_MENU_SCENE);
}
