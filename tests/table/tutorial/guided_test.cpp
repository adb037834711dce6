/*
 * Plays the guided first lesson the way a new player would and checks which steps and messages
 * appear. The fixture records each step of the guide; act() makes one decision for the player, and
 * play() repeats it while time passes until a condition is met. Forced throws make the start of a
 * match predictable. Other tests leave the lesson, reload its stored progress or continue a saved
 * match, to see when it starts again. take_messages() is often called only to drop what was shown
 * before the part being tested.
 */
#include "game/ludo/match/ai_controller.h"
#include "game/ludo/match/save_manager.h"
#include "tests/table/tutorial/lesson.h"
#include <set>

using Messages = std::vector<std::string>;
using Steps = std::vector<GuidedTutorialFlow::Step>;

namespace {

struct Guided : Lesson {
    Guided()
    {
        guide->step_changed.connect(guide, [this](GuidedTutorialFlow::Step step) { steps.push_back(step); });
        settings->reduce_motion_enabled = true;
    }
    /// How the player assigns a die to a pawn. SPREAD selects the pawn first, and always the one that is farthest from
    /// home.
    enum Hand { PAWN_FIRST, SPREAD, DIE_ALONE, CARRIED };

    /// Does what a new player would do next, if it is their turn.
    void act(Hand hand)
    {
        // One call does at most one thing in the match, and nothing while the board is still
        // presenting the last one.
        if (turns().is_presenting())
            return;
        if (popup->is_toast_showing())
            tips->confirm_current(); // every tap does this
        if (turns().can_local_player_roll()) {
            // Once the prepared throws are used up, the dice are left to chance again, as a forced
            // pair might otherwise remain.
            if (throws.empty())
                match->dice().clear_forced_pair();
            else
                match->dice().set_forced_pair(throws[0].first, throws[0].second);
            if (!throws.empty())
                throws.erase(throws.begin());
            return turns().request_roll();
        }
        if (!turns().can_local_player_select())
            return;
        const Pawn* pawn = nullptr;
        for (const Pawn& other : match->board_manager().all_pawns)
            if (!turns().get_pawn_destinations(other.id).empty()
                && (!pawn || (hand == SPREAD && other.progress < pawn->progress)))
                pawn = &other;
        // Relies on can_local_player_select() being true only if some pawn has a destination,
        // since pawn would be null otherwise.
        const Destination place = turns().get_pawn_destinations(pawn->id)[0];
        if (hand == CARRIED)
            turns().play_pawn_to_landing(pawn->id, place.new_state, place.new_progress);
        else if (hand <= SPREAD && turns().get_active_pawn_id() != pawn->id)
            turns().set_active_pawn(pawn->id);
        else
            turns().tap_die(place.die_id);
    }
    void play(Hand hand, const std::function<bool()>& is_over)
    {
        // Each moment lasts 0.3 seconds, so a lesson gets at most 6000 seconds before the check
        // below fails.
        for (int moment = 0; moment < 20000 && !is_over(); moment++) {
            act(hand);
            for (int i = 0; i < 3; i++)
                tree.step(0.1);
        }
        EXPECT_TRUE(is_over());
    }
    void play(Hand hand = PAWN_FIRST)
    {
        play(hand, [this] { return guide->is_completed(); });
    }

    // The pairs for the next rolls, used from the front. Computer players do not take from it.
    std::vector<std::pair<int, int>> throws;
    Steps steps;
};

}

TEST_F(Guided, TheLessonCanBeFinishedAfterAnyFirstRoll)
{
    using enum GuidedTutorialFlow::Step;
    std::set<std::string> all_messages;
    for (int a = 1; a <= 6; a++)
        for (int b = a; b <= 6; b++)
            for (const Hand hand : {PAWN_FIRST, SPREAD, DIE_ALONE, CARRIED}) {
                SCOPED_TRACE(fmt::format("{} {}, hand {}", a, b, int(hand)));
                // Guide and tips remember what was shown, so both start afresh for every lesson.
                guide->reset_for_tests();
                tips->reset_for_tests();
                steps.clear();
                take_messages();
                // If the first throw has no six, the second one brings it: after 1 and 2, a pawn
                // can leave the yard with 6 and 3.
                throws = {{a, b}, {6, 3}, {2, 4}};
                open();
                match->dice().set_seed_value(1);
                match->find<AiController>("AiController")->set_seed(1);
                play(hand);
                // The steps are compared by their order in the enum, so the guide must never go
                // back.
                EXPECT_TRUE(std::ranges::is_sorted(steps));
                for (const auto step : {WAIT_SIX_OFFER, WAIT_PAWN_SELECT, WAIT_PAWN_MOVE, WAIT_SECOND_DIE_OFFER, DONE})
                    EXPECT_EQ(std::ranges::count(steps, step), 1) << step;
                Messages messages = take_messages();
                // Praise may come for several achievements, so it is exempt from the rule that
                // nothing is shown twice.
                std::erase(messages, "bravo");
                const std::set<std::string> different(messages.begin(), messages.end());
                EXPECT_EQ(messages.size(), different.size()) << "no message is shown twice";
                all_messages.insert(messages.begin(), messages.end());
            }
    // Collected over all lessons: each of these messages must appear at least once, and no others
    // may.
    EXPECT_EQ(all_messages,
        (std::set<std::string>{"guided_v1_welcome", "guided_v1_select_pawn_multi", "guided_v1_assign_die",
            "guided_v3_second_die_multi", "barrier_formed_tip", "needs_six_exit"}));
}

TEST_F(Guided, AnInterruptedLessonRestartsWithTheNextMatch)
{
    // Leaves the match once at each unfinished step, from the offer of a six up to the last step
    // before DONE.
    for (int step = GuidedTutorialFlow::WAIT_SIX_OFFER; step < GuidedTutorialFlow::DONE; step++) {
        SCOPED_TRACE(step);
        throws = {{6, 6}, {2, 3}};
        open();
        play(SPREAD, [&] { return guide->current_step() >= step; });
        tree.change_scene("scenes/ui/main_menu");
        tips->confirm_current();
        take_messages();
        tree.run_for(20);
        EXPECT_EQ(take_messages(), Messages()) << "no messages about pawns on the home screen";
        // Rolling counts as learned once the lesson has moved past its first step, even though the
        // lesson itself starts over.
        EXPECT_EQ(stored("roll", "learned"), step > GuidedTutorialFlow::WAIT_SIX_OFFER);
        guide->debug_reload_from_disk_for_tests(); // restarts the game
        EXPECT_FALSE(guide->is_completed());
    }
    open();
    EXPECT_EQ(take_messages(), Messages{"guided_v1_welcome"});
    play();
    // A completed lesson must survive a restart, unlike the interrupted ones above.
    guide->debug_reload_from_disk_for_tests();
    open();
    EXPECT_TRUE(turns().merge_interchangeable_pawns);
    EXPECT_EQ(guide->current_step(), GuidedTutorialFlow::INACTIVE);
}

TEST_F(Guided, AContinuedMatchHasNoWelcome)
{
    auto& saves = service<SaveManager>();
    // Saves the running match and opens it again. Earlier messages are dropped before opening, so
    // what remains comes from the continued match.
    const auto resume = [&] {
        const auto game = saves.current_game();
        ASSERT_TRUE(game && saves.save_game("soir", *game) && saves.queue_load("soir"));
        take_messages();
        open();
    };
    open();
    resume();
    EXPECT_EQ(take_messages(), Messages());
    EXPECT_EQ(guide->current_step(), GuidedTutorialFlow::WAIT_SIX_OFFER);
    // A pawn on the ring has already left the yard, which is what the lesson begins with.
    open({{0, -1, PawnState::RING, 3}});
    resume();
    EXPECT_EQ(take_messages(), Messages());
    EXPECT_EQ(guide->current_step(), GuidedTutorialFlow::INACTIVE) << "the player knows how pawns leave the yard";
}

TEST_F(Guided, MatchesOfComputerPlayersHaveNoWelcome)
{
    setup->player_types.fill(GameSetup::AI);
    open();
    EXPECT_EQ(take_messages(), Messages());
}

TEST_F(Guided, HesitatingPlayersGetOneHint)
{
    open();
    roll(6, 3);
    tree.run_for(5);
    turns().set_active_pawn(1);
    tree.run_for(5);
    // Drops the messages of the first ten seconds, so that only hints for a player with a selected
    // pawn are left.
    take_messages();
    tree.run_for(20);
    EXPECT_EQ(take_messages(), Messages{"guided_hint_assign_die"});
}

TEST_F(Guided, PlayersOfOlderVersionsSkipTheLesson)
{
    ConfigFile file(TUTORIAL_FILE);
    // Only the learned roll is stored, with nothing about the guide. Loading this must mark the
    // lesson as completed and store that too.
    file.set("roll", "learned", true);
    ASSERT_TRUE(file.save());
    guide->debug_reload_from_disk_for_tests();
    EXPECT_TRUE(guide->is_completed());
    EXPECT_TRUE(stored("guided", "v1_completed"));
}

TEST_F(Guided, PlayersWithOnlyOnlineMatchesStillGetTheLesson)
{
    setup->mode = GameSetup::ONLINE;
    // Starting an online match first is what separates this case from the one above: the learned
    // roll no longer counts as a finished lesson.
    service<GameEvents>().game_started.emit(0);
    ConfigFile file(TUTORIAL_FILE);
    file.set("roll", "learned", true); // during an online match
    ASSERT_TRUE(file.save());
    guide->debug_reload_from_disk_for_tests(); // restarts the game
    setup->mode = GameSetup::LOCAL;
    open();
    EXPECT_EQ(take_messages(), Messages{"guided_v1_welcome"});
}

TEST_F(Guided, NoTipIsRepeatedInTheFirstMatch)
{
    bool reads = false, is_over = false;
    tips->concept_shown.connect(tips, [&] {
        if (reads)
            popup->expand();
        // The popup is closed later and not inside the signal, which is sent while the tip is
        // being shown.
        tree.defer(*popup, [this] { popup->close(); });
    });
    service<GameEvents>().game_over.connect(tips, [&] { is_over = true; });
    setup->player_count = 2;
    std::set<std::string> once;
    // Tips of the first match are closed unread and may return. Those of the second are read and
    // collected, and the third must not show any of them again.
    for (const bool now_reads : {false, true, true}) {
        reads = now_reads;
        is_over = false;
        // Only the guide is reset. The tips keep their memory from match to match, which is what
        // is tested.
        guide->reset_for_tests();
        open();
        play(SPREAD, [&] { return is_over; });
        Messages messages = take_messages();
        std::erase(messages, "bravo");
        EXPECT_EQ(std::set<std::string>(messages.begin(), messages.end()).size(), messages.size());
        EXPECT_TRUE(std::ranges::none_of(messages, [&](const std::string& id) { return once.contains(id); }));
        if (reads)
            once.insert(messages.begin(), messages.end());
    }
    // Makes sure that enough tips were read for the comparison to mean something.
    EXPECT_GE(once.size(), 4U);
}
