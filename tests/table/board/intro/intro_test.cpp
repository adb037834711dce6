/*
 * Measures how long the opening of a match lasts, what it plays and shows, and when it may be cut
 * short. Arrival builds a scene, sets the intro before the tree enters it, and counts frames until
 * the signal for the first turn. One Arrival often serves several matches, so its flag and its
 * recorded pitches must be reset between them. The remaining tests cover skipping, a covered board
 * and the order of the yards.
 */
#include "engine/ui/interface.h"
#include "game/interface/display/transition_manager.h"
#include "game/interface/settings/settings_manager.h"
#include "game/interface/widgets/motion/sounds.h"
#include "game/table/board/intro/match_intro_director.h"
#include "game/table/board/match_opening.h"
#include "tests/table/board/hand/player.h"

namespace {

using Intro = MatchIntroDirector;

// Takes the place of the real sounds and keeps only the pitch of each effect, so the size of the
// list is also the number of sounds.
struct Heard : Sounds {
    std::vector<double> pitches;
    void play_sfx(std::string_view, double pitch) override { pitches.push_back(pitch); }
};

/// A match whose first player is a person.
struct Arrival : Player {
    Heard sounds;
    Object listener;
    bool has_begun = false;

    Arrival() : Player(DESKTOP)
    {
        tree.provide_service<Sounds>(sounds);
        service<GameEvents>().game_started.connect(&listener, [this] { has_begun = true; });
    }
    /// Opens the match, and returns the seconds until its first turn.
    double arrive(Intro::IntroStyle style, bool enabled)
    {
        has_begun = false;
        auto scene = std::make_unique<MatchScene>();
        // The scene is owned by the tree after the change, so this pointer is taken before the
        // move.
        match = scene.get();
        match->intro().intro_style = style;
        match->intro().enabled = enabled;
        tree.change_scene(std::move(scene));
        // Counted outside the loop, because the number is the result: 60 frames are 1 second. An
        // opening that never ends gives up after 1000 frames, about 16.7 seconds, and then fails
        // the expected length.
        int frames = 0;
        for (; !has_begun && frames < 1000; frames++)
            tree.step(1.0 / 60);
        return frames / 60.0;
    }
    // Collects the transforms of the camera, the yards and the pawns in a fixed order, so two
    // lists can be compared directly.
    std::vector<Mat4> places() const
    {
        std::vector<Mat4> places{match->camera().camera().global_transform()};
        for (Node* yard : match->board().yard_anchors_root.children())
            places.push_back(static_cast<Node3D*>(yard)->global_transform());
        for (const Pawn& pawn : board().all_pawns)
            places.push_back(figure(pawn.id).global_transform());
        return places;
    }
};

}

TEST(Intro, LeavesEverythingInItsPlaceAfterItsTime)
{
    Arrival arrival;
    // Disabling the intro does not remove the opening: HERO_FLEX still takes 1.22 seconds with
    // four seats instead of 6.8. Fewer seats shorten it, but four sounds are expected with two
    // seats as well.
    const struct {
        Intro::IntroStyle style;
        bool enabled;
        int seats;
        double length;
        std::size_t sounds;
    } cases[] = {
        {Intro::EMERGE, true, 4, 0.72 + 6 / 60.0, 0},
        {Intro::HERO_FLEX, false, 4, 1.22, 4},
        {Intro::HERO_FLEX, false, 2, 0.9, 4},
        {Intro::HERO_FLEX, true, 4, 6.8, 4},
        {Intro::HERO_FLEX, true, 2, 3.52, 4},
    };
    for (const auto& [style, enabled, seats, length, sounds] : cases) {
        SCOPED_TRACE(fmt::format("style {}, enabled {}, {} seats", int(style), enabled, seats));
        arrival.setup->player_count = seats;
        arrival.sounds.pitches.clear();
        EXPECT_NEAR(arrival.arrive(style, enabled), length, 0.2);
        EXPECT_EQ(arrival.sounds.pitches.size(), sounds);
        const auto places = arrival.places();
        arrival.open(); // opens the match without the intro
        // The comparison is exact, so an animation that stops slightly short of its end fails.
        EXPECT_EQ(arrival.places(), places);
        EXPECT_TRUE(arrival.match->board().flags_root.is_shown());
    }
}

TEST(Intro, CanBeSkippedUnlessOthersWaitToo)
{
    // Counts rolls that would go to the server, where an accidental roll in an online match would
    // show up.
    struct : MatchServer {
        int rolls = 0;
        void send_roll(bool) override { rolls++; }
    } server;
    Arrival arrival;
    arrival.tree.provide_service<MatchServer>(server);
    arrival.setup->local_seat = 0;
    for (const auto mode : {GameSetup::LOCAL, GameSetup::VS_COMPUTER, GameSetup::ONLINE}) {
        arrival.setup->mode = mode;
        arrival.has_begun = false;
        arrival.enter();
        arrival.tree.run_for(0.2);
        EXPECT_FALSE(arrival.has_begun);
        arrival.touch(Player::Kind::PRESS, {600, 300});
        // The press alone ends the opening, before the release. Online it has no such effect, and
        // the opening runs to its end during the two seconds below.
        EXPECT_EQ(arrival.has_begun, mode != GameSetup::ONLINE);
        arrival.touch(Player::Kind::RELEASE, {600, 300});
        arrival.tree.run_for(2);
        EXPECT_TRUE(arrival.has_begun);
        EXPECT_EQ(arrival.turns().state(), TurnState::WAITING_FOR_ROLL)
            << "the tap that skips the opening must not roll the dice";
        EXPECT_EQ(server.rolls, 0);
    }
}

TEST(Intro, IsSkippedForSpectatorsAndWithReducedMotion)
{
    Arrival arrival;
    arrival.setup->spectating = true;
    // Less than 0.1 seconds means at most 5 frames, where the full intro takes seconds.
    EXPECT_LT(arrival.arrive(Intro::HERO_FLEX, true), 0.1);
    // Reset, so that the second arrival is shortened by reduced motion alone.
    arrival.setup->spectating = false;
    arrival.tree.start_service<SettingsManager>().reduce_motion_enabled = true;
    EXPECT_LT(arrival.arrive(Intro::HERO_FLEX, true), 0.1);
}

TEST(Intro, WaitsUntilTheBoardIsVisible)
{
    Arrival arrival;
    arrival.tree.start_service<Interface>();
    auto& cover = arrival.tree.start_service<TransitionManager>();
    const Task<bool> change = cover.go_to(std::string(MatchScene::SCENE));
    int frames = 0;
    while (!change.is_done() && frames++ < 200)
        arrival.tree.step(1.0 / 60);
    // The transition created the scene itself, so the pointer that arrive() would have set is set
    // here.
    arrival.match = static_cast<MatchScene*>(arrival.tree.current_scene());
    // The yards are still high above the board, which shows that the opening has not run on behind
    // the cover.
    for (Node* yard : arrival.match->board().yard_anchors_root.children())
        EXPECT_GT(static_cast<Node3D*>(yard)->position().y, 2.5f);
    // Counted from the end of the transition, the first turn must begin between 1.1 and 1.3
    // seconds.
    arrival.tree.run_for(1.1);
    EXPECT_FALSE(arrival.has_begun);
    arrival.tree.run_for(0.2);
    EXPECT_TRUE(arrival.has_begun);
}

namespace {

/// Records when the intro visits its yard.
struct Decoration : Node3D, CustomYardIntro {
    Decoration(std::vector<int>& visits, int seat) : visits(visits), seat(seat) { }
    double play_custom_intro() override
    {
        visits.push_back(seat);
        // The intro waits this many seconds at the yard, so four decorations add 2 seconds.
        return 0.5;
    }
    std::vector<int>& visits;
    int seat;
};

}

TEST(Intro, ShowsTheOwnYardFirst)
{
    Arrival arrival;
    arrival.setup->mode = GameSetup::ONLINE;
    arrival.setup->local_seat = 2;
    std::vector<int> visits;
    // The decorations are put up once the match is prepared, in time for the intro to find them.
    service<MatchOpening>().prepared.connect(&arrival.listener, [&](MatchScene& match) {
        for (int seat = 0; seat < 4; seat++)
            match.board_manager().set_yard_overlay(seat, std::make_unique<Decoration>(visits, seat));
    });
    EXPECT_NEAR(arrival.arrive(Intro::HERO_FLEX, true), 6.8 + 4 * 0.5, 0.2);
    // The own seat 2 comes first, and the others follow in ascending order. The pitch rises by
    // 0.04 with each visit, whichever seat is visited.
    EXPECT_EQ(visits, (std::vector{2, 0, 1, 3}));
    EXPECT_EQ(arrival.sounds.pitches, (std::vector{1.0, 1.04, 1.08, 1.12}));
}
