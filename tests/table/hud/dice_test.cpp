/*
 * Drives the dice of the table's HUD through a match and checks what the player would see and
 * touch. A test opens a match with chosen pawns, forces a roll, applies a server message or emits
 * an event, and advances frames; taps and raw input events go in through the tree. Results are
 * read from the controls, from the turn manager's dice pool and from signals of GameEvents. The
 * turn manager runs ahead of what is shown, so it matters whether a check comes before or after
 * show(). The geometry of the pie menu is tested without a table.
 */
#include "game/table/board/pawns/pawn_controller.h"
#include "game/table/hud/dice/dice_pie_menu.h"
#include "tests/table/hud/table.h"

using enum PawnState;

using DiceControls = HudTable;

// Reads the numbers from the face inside each button and not from the turn manager's pool, so a
// button with an outdated face makes a comparison fail. Each button must contain a DieFace, as the
// found pointer is used directly.
static std::vector<int> _values(const std::vector<DieButton*>& dice)
{
    std::vector<int> values;
    for (const DieButton* die : dice)
        values.push_back(die->find<DieFace>("DieFace")->value());
    return values;
}

TEST_F(DiceControls, ShowTheDiceOnceTheyHaveLanded)
{
    open({{0, -1, RING, 20}, {1, -1, RING, 30}});
    // The pair is forced before the request, so that this roll gives 3 and 5. No frame runs
    // between the request and the next check, hence the dice are rolled but not yet visible.
    match->dice().set_forced_pair(3, 5);
    turns().request_roll();
    EXPECT_TRUE(dice().empty());
    show();
    ASSERT_EQ(_values(dice()), (std::vector{3, 5}));
    EXPECT_FALSE(dice()[0]->is_disabled());

    // Dice that were played stay visible, but can't be played again.
    ASSERT_TRUE(turns().set_active_pawn(0));
    // Pawn 0 is active, so this tap plays the 3. Its button keeps its place in dice(), which is
    // why index 1 still means the 5 further down.
    tap(dice()[0]->center());
    EXPECT_TRUE(dice()[0]->is_disabled());
    EXPECT_LT(dice()[0]->opacity(), 1);
    // The same applies to the last die, although the turn ends before the board has shown it.
    tap(dice()[1]->center());
    EXPECT_NE(turns().active_player(), 0);
    EXPECT_EQ(dice().size(), 2u);
    show();
    EXPECT_TRUE(dice().empty());
}

TEST_F(DiceControls, AreShownWhenAPawnStartsToMoveByItself)
{
    open({{0, -1, RING, 20}});
    match->dice().set_forced_pair(1, 2);
    turns().request_roll();
    // Stops at the first frame in which a motion is presented. The dice must be readable from that
    // moment on, not just after the pawn has arrived, and no help text may ask for a choice.
    while (!turns().is_presenting_motion())
        step(1);
    EXPECT_EQ(_values(dice()), (std::vector{1, 2}));
    EXPECT_EQ(helper(), "");
}

TEST_F(DiceControls, ShowTurnsSeparatelyIfTheServerIsAhead)
{
    // The setup is changed before open(), so that the match starts as an online one with seat 0 on
    // this device.
    setup->mode = GameSetup::ONLINE;
    setup->local_seat = 0;
    setup->player_count = 2;
    open();
    // Takes a pointer to a member function, so rolls and moves can both be passed to the turn
    // manager as JSON text.
    const auto tell = [this](auto apply, const char* payload) { (turns().*apply)(Json::parse(payload)); };
    tell(&TurnManager::apply_server_roll, R"({"a":6,"b":3,"nextState":"WAITING_FOR_SELECTION",
        "dicePool":[{"id":0,"value":6},{"id":1,"value":3}]})");
    show();
    // No frame runs from here to the loop. Two moves, the change of turn, another roll and its
    // first move pile up behind the first roll, which is the last thing the player has seen.
    tell(&TurnManager::apply_server_move,
        R"({"pawnId":0,"dieIds":[0],"dieValues":[6],"nextState":"WAITING_FOR_SELECTION"})");
    tell(&TurnManager::apply_server_move, R"({"pawnId":0,"dieIds":[1],"dieValues":[3],"nextState":"TURN_ENDED"})");
    turns().apply_server_turn_changed(0, 2, 20, 0);
    tell(&TurnManager::apply_server_roll, R"({"a":6,"b":1,"nextState":"WAITING_FOR_SELECTION",
        "dicePool":[{"id":2,"value":6},{"id":3,"value":1}]})");
    // Pawn ids are counted in fours for each seat, so 8 = 4 * 2 is the first pawn of seat 2, which
    // has the turn now.
    tell(&TurnManager::apply_server_move,
        R"({"pawnId":8,"dieIds":[2],"dieValues":[6],"nextState":"WAITING_FOR_SELECTION"})");

    const std::string own_turn = part<Label>("TurnLabel").text();
    std::vector<std::vector<int>> shown;
    for (int frame = 0; frame < 3000 && turns().is_presenting(); frame++) {
        // Notes a set of dice if it isn't empty and differs from the last one noted, so the list
        // doesn't depend on how many frames a set stays visible. While {6, 3} is the only entry,
        // the label must still name the own turn; as soon as {6, 1} is added, it must have
        // changed. Dice and label thus have to switch in the same frame.
        if (const auto values = _values(dice()); !values.empty() && (shown.empty() || shown.back() != values)) {
            shown.push_back(values);
            EXPECT_EQ(part<Label>("TurnLabel").text() == own_turn, shown.size() == 1);
        }
        step();
    }
    EXPECT_EQ(shown, (std::vector<std::vector<int>>{{6, 3}, {6, 1}}));
    step(2);
    EXPECT_EQ(_values(dice()), (std::vector{6, 1})) << "one die is left to play";
}

TEST_F(DiceControls, APressSurvivesOtherEvents)
{
    open({{0, -1, RING, 20}, {1, -1, RING, 30}});
    roll(3, 5);
    ASSERT_TRUE(turns().set_active_pawn(0));
    // Taken before the events, so that the release lands where the press did, even if the buttons
    // are laid out again in between.
    const Vec2 place = dice()[1]->center();
    press(place);
    // Both events can make the HUD refresh its dice while the finger is down. If that replaced the
    // button or reset its press, the release would play nothing and the pool would still have two
    // dice.
    service<GameEvents>().presentation_busy_changed.emit(false);
    service<GameEvents>().dice_pool_changed.emit(0, turns().dice_pool());
    release(place);
    EXPECT_EQ(turns().dice_pool().size(), 1);
}

TEST_F(DiceControls, LetTapsThroughDuringAReroll)
{
    open({{0, -1, RING, 20}, {1, -1, RING, 30}});
    roll(6, 6);
    step(90);
    ASSERT_EQ(turns().state(), TurnState::WAITING_FOR_REROLL);
    // The dice still lie under the finger, but the tap is meant for the reroll. If the button kept
    // it for itself, no presentation would start.
    tap(dice()[0]->center());
    EXPECT_TRUE(turns().is_presenting());
}

TEST_F(DiceControls, DoNotGrowUnderARestingMouse)
{
    open({{0, -1, RING, 20}, {1, -1, RING, 30}});
    // Gives nothing but a position, so the pointer moves without a press, as a mouse does.
    const auto point_at = [this](Vec2 place) {
        tree.input().push({.position = place});
        step();
    };
    // The pointer rests here before there are dice, 30 left of the backdrop's centre. The buttons
    // then appear under it, instead of it being moved onto them.
    point_at(part<Control>("DicePoolBackdrop").center() - Vec2(30, 0));
    roll(3, 5);
    step(60);
    point_at({195, 300});
    step(60);
    ASSERT_EQ(dice().size(), 2u);
    // The button and its face have a scale each, and an enlargement could remain on either of
    // them.
    for (const DieButton* die : dice()) {
        EXPECT_EQ(die->scale(), Vec2(1));
        EXPECT_EQ(die->find<Control>("DieFace")->scale(), Vec2(1));
    }
}

TEST_F(DiceControls, FitTheScreen)
{
    open({{0, -1, RING, 20}, {1, -1, RING, 30}});
    // A double six allows another roll, so these three rolls fill the pool with 2 + 2 + 2 = 6
    // dice, which need far more width than a single pair.
    roll(6, 6);
    roll(6, 6);
    roll(1, 2);
    for (const Vec2 window : {Vec2{360, 640}, {390, 844}, {844, 390}, {1280, 720}}) {
        // Changes the window while the match is open, so the dice already shown must be arranged
        // anew for each size.
        hold(window);
        ASSERT_EQ(dice().size(), 6u);
        for (const DieButton* die : dice()) {
            // A row of six may not be made to fit by shrinking the buttons below their normal
            // size.
            EXPECT_GE(die->size().x, DieButton::SIZE) << window.x;
            EXPECT_GE(die->interface_rect().position.x, 0) << window.x;
            EXPECT_LE(die->interface_rect().end().x, window.x) << window.x;
        }
    }
}

TEST(DicePieMenu, FindsADieByDirection)
{
    // Goes there and back: the offset of branch i at a distance of 300 must be recognised as i.
    // The last argument is the distance from the centre below which no die is chosen. {5, 5} is
    // only about 7 away, less than 30, and gives -1.
    for (const int count : {1, 2, 3, 4, 6})
        for (int i = 0; i < count; i++)
            EXPECT_EQ(DicePieMenu::branch_index_at(DicePieMenu::branch_offset(i, count, 300), count, 30), i) << count;
    EXPECT_EQ(DicePieMenu::branch_index_at({5, 5}, 4, 30), -1);
    // The y axis points down. The first branch is therefore straight above the pawn, near (0,
    // -80), and the second of four is a quarter turn clockwise from there, near (80, 0).
    EXPECT_LT(DicePieMenu::branch_offset(0, 3, 80).y, -79);
    EXPECT_GT(DicePieMenu::branch_offset(1, 4, 80).x, 79);
    EXPECT_EQ(DicePieMenu::radius_for_viewport({360, 640}), 76);
    EXPECT_EQ(DicePieMenu::radius_for_viewport({1080, 1920}), 96);
}

TEST_F(DiceControls, CanBeShownAroundThePawn)
{
    settings->pie_menu_enabled = true;
    open({{0, -1, RING, 20}, {1, -1, RING, 30}});
    roll(3, 5);
    ASSERT_TRUE(turns().set_active_pawn(0));
    // Aims slightly above the pawn's origin, so the press hits its body.
    const Vec2 pawn = match->camera().project_at_rest(match->pawns().get_pawn_body(0)->global_position() + UP * 0.1f);
    auto& menu = part<DicePieMenu>("DicePieMenu");
    press(pawn);
    ASSERT_TRUE(menu.is_visible());
    // If the finger is lifted near the pawn, the menu stays open. A tap on its centre closes it.
    release(pawn);
    EXPECT_TRUE(menu.is_visible());
    tap(pawn);
    EXPECT_FALSE(menu.is_visible());

    // Branch 1 of 2 belongs to the 5. The radius is that of a window of 390 x 844, which has to be
    // the size this test runs in.
    const Vec2 second_die = pawn + DicePieMenu::branch_offset(1, 2, DicePieMenu::radius_for_viewport({390, 844}));
    press(pawn);
    // The position alone would choose the 5; the cancelled flag is what must prevent it.
    tree.input().push({.kind = InputEvent::Kind::RELEASE, .position = second_die, .finger = 0, .is_cancelled = true});
    step();
    EXPECT_EQ(turns().dice_pool().size(), 2) << "a telephone call ended the touch, which must play nothing";
    // Closed by hand, so that the next press opens the menu anew instead of acting on an open one.
    menu.close();

    press(pawn);
    // Press, slide and release in one gesture: the 5 is played, the menu closes, and the 3 is left
    // in the pool.
    release(second_die);
    EXPECT_FALSE(menu.is_visible());
    ASSERT_EQ(turns().dice_pool().size(), 1);
    EXPECT_EQ(turns().dice_pool()[0].value, 3);
}

TEST_F(DiceControls, ShownAroundThePawnLeaveOtherPointersToTheBoard)
{
    using Kind = InputEvent::Kind;
    settings->pie_menu_enabled = true;
    open({{0, -1, RING, 20}, {1, -1, RING, 30}});
    roll(3, 5);
    const Vec2 pawn = match->camera().project_at_rest(match->pawns().get_pawn_body(0)->global_position() + UP * 0.1f);
    const auto& menu = part<DicePieMenu>("DicePieMenu");
    const auto send = [this](const InputEvent& event) {
        tree.input().push(event);
        step();
    };
    press(pawn);
    // A press on the pawn alone opens the menu, as in the test above. The second finger lands one
    // frame later and moves away, so the gesture must go to the board and the menu must be gone a
    // second later.
    send({.kind = Kind::PRESS, .position = pawn - Vec2(0, 60), .finger = 1});
    send({.kind = Kind::MOVE, .position = pawn - Vec2(0, 120), .finger = 1, .is_held = true});
    step(60);
    EXPECT_FALSE(menu.is_visible()) << "two fingers zoom";
    send({.kind = Kind::RELEASE, .position = pawn - Vec2(0, 120), .finger = 1});
    release(pawn);

    // The right button starts to turn the board and captures the pointer. The menu then opens
    // while that button is still held. Its release has to get past the menu, or the pointer would
    // stay captured.
    send({.kind = Kind::PRESS, .position = pawn, .button = PointerButton::RIGHT});
    ASSERT_TRUE(device.is_pointer_captured);
    press(pawn);
    ASSERT_TRUE(menu.is_visible());
    send({.kind = Kind::RELEASE, .position = pawn, .button = PointerButton::RIGHT});
    EXPECT_FALSE(device.is_pointer_captured) << "the mouse no longer turns the board";
}

TEST_F(DiceControls, AnnounceAReadableRollOnce)
{
    open({{0, -1, RING, 20}, {1, -1, RING, 30}});
    std::vector<int> revealed;
    service<GameEvents>().dice_revealed.connect(hud, [&](int a, int) { revealed.push_back(a); });
    service<GameEvents>().dice_rolled.emit(1, 2, false);
    step(5);
    // Comes five frames after the first roll, before that one could be read. Only the 4 may be
    // announced, not the 1 it replaced.
    service<GameEvents>().dice_rolled.emit(4, 2, false);
    step(120);
    EXPECT_EQ(revealed, std::vector{4});
    // If the board has no dice of its own, flat ones are shown.
    match->find<Node>("BoardDice3D")->queue_free();
    // A second value of 0 stands for a roll with a single die, so DieB has to stay hidden.
    service<GameEvents>().dice_rolled.emit(5, 0, false);
    EXPECT_TRUE(part<Control>("DieA").is_shown());
    EXPECT_FALSE(part<Control>("DieB").is_shown());
    step(120);
    EXPECT_EQ(revealed, (std::vector{4, 5}));
    EXPECT_FALSE(part<Control>("DieA").is_shown());
}

TEST_F(DiceControls, MoveToTheirSlotsOnceReadable)
{
    open({{0, -1, RING, 20}, {1, -1, RING, 30}});
    const auto flying = [this] { return part<Control>("DiceRollAnimator").all<RewardToken>(); };
    Vec2 last(0);
    // The position doubles as a state: (0, 0) until the roll is revealed, (-1, -1) from then until
    // a die flies, and afterwards the die's last place in the air. The loop can therefore tell
    // "not started" from "finished" while flying() is empty in both cases.
    service<GameEvents>().dice_revealed.connect(hud, [&] { last = Vec2(-1); });
    match->dice().set_forced_pair(3, 5);
    turns().request_roll();
    EXPECT_TRUE(flying().empty());
    for (int frame = 0; frame < 300 && (last == Vec2(0) || !flying().empty()); frame++) {
        step();
        if (!flying().empty())
            last = flying()[0]->center();
    }
    show();
    // The last place seen in the air may be a frame's movement away from the slot, hence the
    // tolerance.
    EXPECT_LT(glm::distance(last, dice()[0]->center()), 15);

    settings->reduce_motion_enabled = true;
    show();
    service<GameEvents>().dice_rolled.emit(1, 2, false);
    step(2);
    EXPECT_TRUE(flying().empty());
}
