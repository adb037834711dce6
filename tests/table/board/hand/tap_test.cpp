/*
 * Checks how touches and clicks become taps, and what taps do while pawns move or when they hit
 * nothing useful. The detector is fed hand-made events and needs no tree. The speed boost is
 * called directly and is judged by the speeds it announces. The camera is reached the long way, by
 * a player whose taps go through the input of the tree, so frames must pass before it has settled.
 */
#include "engine/scene/tree.h"
#include "game/ludo/match/open.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/board/hand/move_speed_boost.h"
#include "tests/table/board/camera/stand.h"
#include "tests/table/board/hand/player.h"

using Kind = InputEvent::Kind;

static InputEvent finger(Kind kind, Vec2 place, int finger = 0)
{
    return {.kind = kind, .position = place, .finger = finger, .button = PointerButton::LEFT};
}
// The finger number keeps its default here, which is what tells these events from those of
// finger().
static InputEvent mouse(Kind kind, Vec2 place, PointerButton button = PointerButton::LEFT)
{
    return {.kind = kind, .position = place, .button = button};
}

TEST(Taps, AreShortTouchesOfOneFingerInOnePlace)
{
    InputEvent taken_away = finger(Kind::RELEASE, {100, 100});
    taken_away.is_cancelled = true;
    // A finger may end up to 20 units from its press, so 120 counts and 121 does not. For a finger
    // the whole path matters, as one excursion to 121 spoils the tap even if it returns. A mouse
    // may wander 80 units and still tap.
    const struct {
        const char* name;
        std::vector<InputEvent> events;
        int taps;
    } cases[] = {
        {"20 units are near", {finger(Kind::PRESS, {100, 100}), finger(Kind::RELEASE, {120, 100})}, 1},
        {"21 are not", {finger(Kind::PRESS, {100, 100}), finger(Kind::RELEASE, {121, 100})}, 0},
        {"a finger that slid off and came back",
            {finger(Kind::PRESS, {100, 100}), finger(Kind::MOVE, {121, 100}), finger(Kind::RELEASE, {100, 100})}, 0},
        {"a mouse may",
            {mouse(Kind::PRESS, {100, 100}), mouse(Kind::MOVE, {180, 100}), mouse(Kind::RELEASE, {100, 100})}, 1},
        {"the right button",
            {mouse(Kind::PRESS, {0, 0}, PointerButton::RIGHT), mouse(Kind::RELEASE, {0, 0}, PointerButton::RIGHT)}, 0},
        {"two fingers, in any order",
            {finger(Kind::PRESS, {100, 100}), finger(Kind::PRESS, {200, 100}, 1), finger(Kind::RELEASE, {100, 100}),
                finger(Kind::RELEASE, {200, 100}, 1), finger(Kind::PRESS, {200, 100}, 1),
                finger(Kind::RELEASE, {200, 100}, 1)},
            0},
        {"a touch that the system takes away", {finger(Kind::PRESS, {100, 100}), taken_away}, 0},
        {"a release alone", {finger(Kind::RELEASE, {100, 100})}, 0},
    };
    for (const auto& [name, events, taps] : cases) {
        // A new detector for each case keeps a half-finished touch from leaking into the next one.
        NetTapDetector detector;
        int count = 0;
        for (const InputEvent& event : events)
            count += detector.feed(event, [] { return true; });
        EXPECT_EQ(count, taps) << name;
        // The callback decides at the press whether a tap may begin. After a refusal, a release at
        // the same place is no tap, even if the callback would agree by then.
        EXPECT_FALSE(detector.feed(finger(Kind::PRESS, {0, 0}), [] { return false; }));
        EXPECT_FALSE(detector.feed(finger(Kind::RELEASE, {0, 0}), [] { return true; }))
            << "the question was asked at the press";
    }
}

TEST(SpeedBoost, GrowsWithTapsUntilAllIsShown)
{
    Tree tree;
    open_match(tree);
    auto& events = service<GameEvents>();
    std::vector<double> heard;
    events.move_speed_changed.connect([&](double speed) { heard.push_back(speed); });
    auto& boost = tree.root().add<MoveSpeedBoost>();
    boost.register_tap();
    boost.register_tap();
    events.presentation_busy_changed.emit(false);
    // The first tap doubles the speed. The second finds it at the default limit and announces
    // nothing, so only the return to 1 follows.
    EXPECT_EQ(heard, (std::vector<double>{2, 1}));

    heard.clear();
    // With a limit of 4, the taps announce 2, 3 and 4, and the fourth is silent. A roll of the
    // dice resets the speed just as the end of the presentation does.
    boost.board_tuning.move_tap_boost_max = 4;
    for (int i = 0; i < 4; i++)
        boost.register_tap();
    events.dice_rolled.emit(1, 2, false);
    EXPECT_EQ(heard, (std::vector<double>{2, 3, 4, 1}));

    heard.clear();
    // A limit below the normal speed must not slow the pawns down.
    boost.board_tuning.move_tap_boost_max = 0.5;
    boost.register_tap();
    // Assigning a whole new tuning also restores the default limit, so only the switch can silence
    // this tap.
    boost.board_tuning = {.move_tap_boost_enabled = false};
    boost.register_tap();
    EXPECT_TRUE(heard.empty());
}

TEST(TapsInVain, LeanTheCameraWithoutHidingPlayablePawns)
{
    Player player;
    player.open({on_ring(0, 12), on_ring(1, 38), {2, -1, PawnState::MAISON, -1}, {3, -1, PawnState::MAISON, -1}});
    player.roll(2, 3);
    ASSERT_TRUE(player.turns().can_local_player_select());
    const auto eye = [&] { return player.view.camera()->global_position(); };
    const auto tap_in_vain = [&](Vec2 place) {
        // Several taps add up, and the two seconds let the camera come to rest before it is
        // measured.
        for (int i = 0; i < 4; i++)
            player.tap(place);
        player.tree.run_for(2);
    };
    const Vec3 upright = eye();
    tap_in_vain({200, 800});
    EXPECT_EQ(eye(), upright) << "the tap was beside the board";
    for (const Vec3 corner : {Vec3(0.3f, 0, 0.3f), {2.7f, 0, 0.3f}, {0.3f, 0, 2.7f}, {2.7f, 0, 2.7f}}) {
        tap_in_vain(player.screen_of(corner));
        // Pawns 0 and 1 are on the ring, and both must stay between the bars however the camera
        // leans.
        for (const int id : {0, 1})
            EXPECT_TRUE(between_bars(PHONE).contains(player.screen_of(id))) << id;
    }
    EXPECT_GT(glm::distance(eye(), upright), 0.1f);
    player.pawns().suspend_offer(); // as whenever a pawn moves, also in a race
    player.tree.run_for(2);
    EXPECT_LT(glm::distance(eye(), upright), 0.01f);
}
