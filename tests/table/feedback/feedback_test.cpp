/*
 * Checks what the players see beside the board: comic words on captures, short notices and tokens
 * that fly to a reward. The fixture starts the services and an empty scene, screen() adds the
 * layer under test, and events are then emitted by hand in place of a match. Only the test for the
 * placing of the words builds a real match, as it needs pawns and a camera. Time is advanced
 * explicitly, so the durations expected here are part of the behaviour.
 */
#include "engine/ui/layer.h"
#include "engine/ui/widgets/label.h"
#include "engine/world/world_view.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/match_people.h"
#include "game/ludo/match/open.h"
#include "game/ludo/match/scenario_state.h"
#include "game/table/board/intro/match_intro_director.h"
#include "game/table/board/match_scene.h"
#include "game/table/board/open.h"
#include "game/table/board/pawns/pawn_controller.h"
#include "game/table/feedback/comic_pop_layer.h"
#include "game/table/feedback/feedback_layer.h"
#include "game/table/feedback/game_toast_layer.h"
#include "game/table/feedback/open.h"
#include "game/table/feedback/voice_notices.h"
#include "tests/interface/widgets/stage.h"

using enum PawnState;

namespace {

struct Feedback : Stage {
    Feedback()
    {
        open_match(tree);
        open_board(tree);
        open_feedback(tree);
        tree.start_service<WorldView>().set_size({400, 800});
        turn_to({400, 800});
        open("a");
    }
    // The scene owns the layer, so the reference is only valid until the scene changes.
    template <class T> T& screen() { return tree.current_scene()->add<T>(); }
    GameEvents& events() { return service<GameEvents>(); }
};

ShownPawn pawn(int id)
{
    // Four ids in a row belong to one seat, so pawn 9 is of seat 9 / 4 = 2.
    return ShownPawn({.id = id, .player = id / 4});
}

}

// Comic words ---------------------------------------------------------------------------------------------------------

TEST_F(Feedback, ComicWordsAreNotRepeated)
{
    auto& layer = screen<ComicPopLayer>();
    step();
    std::string last;
    for (int i = 0; i < 40; i++) {
        events().capture_impact.emit(pawn(4), pawn(0));
        const auto pops = layer.all<ComicPop>();
        // Only neighbouring words have to differ. The newest is at the back, and a word may come
        // again after another one.
        EXPECT_NE(pops.back()->word(), last);
        last = pops.back()->word();
    }
    const auto pops = layer.all<ComicPop>();
    EXPECT_EQ(pops[0]->font_size(), 46);
    // Without a match there is no pawn to aim at, so the word goes to half the width and two
    // fifths of the height: 400 / 2 = 200 and 800 * 0.4 = 320.
    EXPECT_EQ(pops[0]->visual_offset(), Vec2(200, 320)) << "the places of the pawns are unknown";
    EXPECT_NE(pops[1]->visual_offset(), pops[0]->visual_offset()) << "two victims of the same move";
    tree.run_for(0.95);
    EXPECT_TRUE(layer.all<ComicPop>().empty());
    step(2);
    // Once the words have gone, the layer must let the tree rest instead of asking for further
    // frames.
    EXPECT_GT(tree.idle_time(), 0);
}

TEST_F(Feedback, ComicWordsDoNotCoverTheCapture)
{
    service<ScenarioState>().set_pending({{0, -1, RING, 13}, {4, -1, RING, 13}, {9, -1, RING, 33}}, 0);
    auto scene = std::make_unique<MatchScene>();
    MatchScene& match = *scene;
    tree.change_scene(std::move(scene));
    step(2);
    match.intro().skip();
    step(2);
    const auto* layer = match.interface_layer().find<ComicPopLayer>("ComicPopLayer");
    // An upright phone, a wide window and a phone on its side, where the little height leaves the
    // least room for evading the pawn.
    for (const Vec2 window : {Vec2(400, 800), Vec2(1280, 720), Vec2(844, 390)}) {
        turn_to(window);
        service<WorldView>().set_size(window);
        // Gives the view time to settle in the new size before places are compared.
        tree.run_for(2);
        for (const int captor : {0, 4, 9}) {
            // The victim is pawn 9, except when that one is the captor itself.
            events().capture_impact.emit(pawn(captor == 9 ? 0 : 9), pawn(captor));
            // Index 0 is the word just created, since the wait at the end of the loop is longer
            // than a word lives.
            const ComicPop& pop = *layer->all<ComicPop>().at(0);
            const Vec2 place = WorldView::camera_on(match.pawns())
                                   ->project(match.pawns().get_pawn_body(captor)->global_position() + UP * 0.1f);
            // What remains of the distance on each axis after the extent of the word. One positive
            // axis is enough to be clear of it: 60 and 70 pixels away with a reach of 100 and 40
            // gives -40 and 30, so the pawn lies below or above the word.
            const Vec2 distance = glm::abs(pop.visual_offset() - place) - pop.reach();
            EXPECT_GT(std::max(distance.x, distance.y), 0) << window.x << " " << captor;
            // Keeps the middle of the word away from the left and upper edges. At a font size of
            // 46 that is about 120 and 83 pixels.
            EXPECT_GE(pop.visual_offset().x, 2.6f * float(pop.font_size()));
            EXPECT_GE(pop.visual_offset().y, 1.8f * float(pop.font_size()));
            tree.run_for(1);
        }
    }
}

// Notices -------------------------------------------------------------------------------------------------------------

namespace {

// One node fills both services, so the test can supply names and raise notices from a single
// object.
struct Talkers : Node, MatchPeople, VoiceNotices {
    // Only seat 1 has a usable name. The blank ones make the notices fall back to the colour of
    // the seat, such as "Rouge" for seat 2.
    std::string display_name(int seat) const override { return seat == 1 ? "Éloïse" : " "; }
    std::string user_id(int) const override { return ""; }
    std::string name_of_user(const std::string&) const override { return ""; }
    void open_card(int) override { }
};

}

TEST_F(Feedback, NoticesAnnounceWhatPlayersDoBesidesMoving)
{
    auto& talkers = tree.root().add<Talkers>();
    // Both services are in place before the layer is created, so that it can find them from the
    // start.
    tree.provide_service<MatchPeople>(talkers);
    tree.provide_service<VoiceNotices>(talkers);
    auto& layer = screen<GameToastLayer>();
    const auto live = [&] {
        std::vector<std::string> texts;
        for (const GameToast* toast : layer.all<GameToast>())
            if (!toast->is_dismissed())
                texts.push_back(toast->find<Label>("Label")->text());
        return texts;
    };
    using Texts = std::vector<std::string>;
    events().player_finished_ranked.emit(1, 1);
    EXPECT_EQ(live(), Texts()) << "the winner sees the result screen instead";
    // Seat 2 comes third, which is announced. The arguments are the seat and its rank, and rank 1
    // above stays silent.
    events().player_finished_ranked.emit(2, 3);
    events().player_left.emit(0, "timeout_ejected");
    events().player_left.emit(3, "disconnected");
    EXPECT_EQ(live(), Texts({"Rouge termine 3e", "Bleu a été éjecté pour inactivité", "Jaune a quitté la partie"}));

    events().seat_look_changed.emit(1);
    events().seat_look_changed.emit(2);
    // No more than three notices are live at once. These three have pushed out the previous ones,
    // and the hint below pushes out the oldest of them.
    talkers.notice_raised.emit("Micro coupé", 7);
    EXPECT_EQ(live(), Texts({"Éloïse a changé de look", "Rouge a changé de look", "Micro coupé"}));

    // However often the dice are tapped, the hint is only shown once until it has gone.
    for (int tap = 0; tap < 3; tap++)
        events().pawn_selection_required.emit(tap);
    EXPECT_EQ(live(), Texts({"Rouge a changé de look", "Micro coupé", "Sélectionne d'abord un pion"}));
    tree.run_for(2.5);
    // Counts the dismissed notices too, so they must have been removed and not merely hidden.
    EXPECT_EQ(layer.all<GameToast>().size(), 0u);
    events().pawn_selection_required.emit(1);
    EXPECT_EQ(live(), Texts({"Sélectionne d'abord un pion"}));
    tree.run_for(2.5);

    // Praise comes piece by piece.
    events().tutorial_congrats.emit("Bravo !");
    events().tutorial_congrats.emit("Bonne chance, champion !");
    // The second praise waits until the first has gone, unlike the notices above, which are shown
    // side by side.
    EXPECT_EQ(live(), Texts({"Bravo !"}));
    tree.run_for(2.5);
    EXPECT_EQ(live(), Texts({"Bonne chance, champion !"}));
    events().tutorial_congrats.emit("Bravo !");
    // Removes the praise on show, and the one that was waiting must not appear in its place at
    // once.
    layer.dismiss_all();
    EXPECT_EQ(live(), Texts());
}

// Rewards -------------------------------------------------------------------------------------------------------------

TEST_F(Feedback, FlyingTokensAddUpToTheReward)
{
    auto& spawner = screen<RewardFxSpawner>();
    step();
    std::vector<int> shares;
    bool is_finished = false;
    const auto burst = [&](int amount) {
        // Must be reset before spawn(), which calls back before it returns if there is nothing to
        // animate.
        shares.clear();
        is_finished = false;
        return spawner.spawn({.to = {300, 40},
            .icon = "coin",
            .amount = amount,
            .landed = [&](int share) { shares.push_back(share); },
            .finished = [&] { is_finished = true; }});
    };
    const double length = burst(100);
    EXPECT_NEAR(length, 1.7160032, 1e-9);
    // Stops 0.03 seconds before the announced length and then goes 0.03 seconds past it, which
    // pins the end to that time.
    tree.run_for(length - 0.03);
    EXPECT_FALSE(is_finished);
    tree.run_for(0.06);
    // Eight tokens share 100, which is 12.5 each. Rounding the running total down gives 12, 25,
    // 37, 50 and so on up to 100, hence shares of 12 and 13 in turn and no loss.
    EXPECT_EQ(shares, (std::vector{12, 13, 12, 13, 12, 13, 12, 13}));
    EXPECT_TRUE(is_finished);
    step(2);
    EXPECT_EQ(spawner.child_count(), 0);
    EXPECT_GT(tree.idle_time(), 0);

    EXPECT_NEAR(burst(3), 1.55, 1e-9);
    tree.run_for(1.6);
    // An amount below eight sends one token for each unit, so no token lands with nothing.
    EXPECT_EQ(shares, (std::vector{1, 1, 1}));
    // Nothing flies for an amount of 0. The length is 0 and landed is not called, but finished
    // still is, so that a caller waiting for it can go on.
    EXPECT_EQ(burst(0), 0);
    EXPECT_TRUE(is_finished && shares.empty());

    settings->reduce_motion_enabled = true;
    // With reduced motion the whole amount lands at once as a single share. The number is close to
    // 2,147,483,647, the limit of a 32-bit int.
    EXPECT_EQ(burst(2'000'000'000), 0);
    EXPECT_EQ(shares, std::vector{2'000'000'000});
    EXPECT_TRUE(is_finished);
}
