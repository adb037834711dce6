/*
 * Plays races through touches on a complete match and checks the dice tiles, the hints and the
 * pawns. RaceByHand opens the match, waits for the first cycle and then replaces its dice, so that
 * each case starts from known values. Touch points are projected from the 3D board through the
 * current camera. Some cases change the session directly and then emit state_changed, because the
 * HUD isn't told otherwise. The last case needs no match and drives the timer ring alone.
 */
#include "engine/world/camera.h"
#include "game/table/board/flags/board_flag_manager.h"
#include "game/table/board/hand/finger_aim.h"
#include "game/table/board/hand/pawn_drag_controller.h"
#include "game/table/board/pawns/pawn_controller.h"
#include "game/table/runner/hud/runner_hud.h"
#include "game/table/runner/hud/runner_medal.h"
#include "game/table/runner/open.h"
#include "tests/table/hud/table.h"

namespace {

/// A race of a person against three computer players, which have nothing to do in the first cycle.
struct RaceByHand : HudTable {
    // Both are null until open() has found them in the match, and the helpers below use them
    // without a check. Each call of open() looks them up again for the new match.
    RunnerController* race = nullptr;
    RunnerHud* console = nullptr;

    RaceByHand()
    {
        open_runner(tree);
        setup->freestyle_variant = FreestyleVariant::RUNNER;
    }
    void open(const DieValues& dice, std::vector<Pawn> pawns = {{0, -1, PawnState::RING, 10}})
    {
        HudTable::open(std::move(pawns));
        race = match->game_root().find<RunnerController>("RunnerController");
        console = match->interface_layer().find<RunnerHud>("RunnerHud");
        race->rng.set_seed(1);
        // The dice can only be replaced once the cycle is open, since opening it provides its own.
        while (race->phase() != RunnerSession::PHASE_OPEN)
            step();
        race->session.dice = dice;
        // All four dice of the other seats count as used, so the computers can't move pawns or
        // place mines during the case.
        race->session.used[1] = race->session.used[2] = race->session.used[3] = {0, 1, 2, 3};
        race->state_changed.emit();
        // Gives the HUD and the board time to settle before positions are read.
        step(40);
    }
    // Positions are calculated on each call, because the camera may have moved since the last one.
    Vec2 seen(Vec3 place) const { return WorldView::camera_on(*match)->project(place); }
    // Aims slightly above the base of the pawn.
    Vec2 pawn(int id) const { return seen(match->pawns().get_pawn_body(id)->global_position() + UP * 0.1f); }
    // Takes a progress as seat 0 counts it and converts it to the shared ring, so cell(12) is
    // where that seat's pawn stands at progress 12.
    Vec2 cell(int progress) const { return seen(marks::place_on_ring(RunnerSession::ring_of(0, progress))); }
    Vec2 die(int index) const { return console->tile(index).center(); }
    int progress(int id) const { return race->pawn_by_id(id)->progress; }
    RunnerDieTile::State state(int index) const { return console->tile(index).state(); }
    // Moves a finger that is already down, so press() has to come first. The frame afterwards lets
    // the drag react to each position.
    void move(Vec2 place)
    {
        tree.input().push({.kind = InputEvent::Kind::MOVE,
            .position = place,
            .finger = 0,
            .button = PointerButton::LEFT,
            .is_held = true});
        step();
    }
};

}

TEST_F(RaceByHand, TheButtonsBesideTheBoardSlideAway)
{
    open({2, 3, 3, 5});
    // The rail gets a button first, so that there is something to slide away.
    hud->rail().column.add<Button>("Émotes");
    tree.run_for(ContextRailAutoHide::IDLE_SECONDS + 1);
    EXPECT_TRUE(hud->rail().auto_hide.is_retracted());
}

TEST_F(RaceByHand, TheBoardIsLargeOnTabletsToo)
{
    for (const Vec2 tablet : {Vec2{1024, 768}, {1080, 810}, {904, 753}, {884, 717}}) {
        hold(tablet);
        open({2, 3, 3, 5});
        // The board must take more than 52% of the window's height, which is about 399 for a
        // height of 768.
        EXPECT_GT(match->camera().board_rect_at_rest().size.y, 0.52f * tablet.y) << tablet.x;
    }
}

TEST_F(RaceByHand, HintsCoverNoCellOnUnfoldedPhones)
{
    hold({841, 701});
    open({2, 3, 3, 5});
    match->camera().set_base_mode(CameraRig::MULTI_ORTHO);
    // Lets the change of camera finish before the cells are projected.
    tree.run_for(2);
    const Rect hint = console->all<RunnerHint>()[0]->interface_rect();
    for (int progress = 0; progress < BoardConfig::RING_SIZE; progress++)
        EXPECT_FALSE(hint.contains(cell(progress))) << progress;
}

TEST_F(RaceByHand, TappingADieAndThenAPawnOrCellPlays)
{
    open({2, 3, 3, 5}, {{0, -1, PawnState::RING, 10}, {1, -1, PawnState::RING, 30}});
    const auto still = match->pawns().get_pawn_body(0)->visual_pivot.global_position();
    tap(die(0));
    EXPECT_EQ(state(0), RunnerDieTile::SELECTED);
    EXPECT_EQ(console->hint_text(), "Touche un pion qui brille");
    // Pressed without releasing, because the move has to be played as soon as the finger goes
    // down: 10 + 2 = 12.
    press(pawn(0));
    EXPECT_EQ(progress(0), 12);
    step();
    EXPECT_NE(match->pawns().get_pawn_body(0)->visual_pivot.global_position(), still)
        << "the pawn moves in the next frame";
    release(pawn(0));

    tap(die(1));
    // A highlighted cell works like the pawn that would reach it. Only pawn 1 gets to 33 with a 3,
    // so the cell also decides which pawn moves.
    tap(cell(33));
    EXPECT_EQ(progress(1), 33);
    EXPECT_EQ(state(0), RunnerDieTile::USED);
    tap(die(0));
    EXPECT_EQ(console->hint_text(), "Ce dé est déjà joué");

    // If only one die is left, it is selected automatically.
    tap(die(2));
    tap(cell(36));
    EXPECT_EQ(state(3), RunnerDieTile::SELECTED);
}

TEST_F(RaceByHand, AnAutomaticallySelectedDieIsNotPlayedByAccident)
{
    open({2, 3, 3, 5}, {{0, -1, PawnState::RING, 10}});
    // Leaves dice 0 and 3. Playing die 0 then makes die 3 the last one, which is selected without
    // a touch.
    race->session.used[0] = {1, 2};
    race->state_changed.emit();
    step(2);
    tap(die(0));
    press(pawn(0));
    ASSERT_EQ(state(3), RunnerDieTile::SELECTED);
    const InputEvent second{.kind = InputEvent::Kind::PRESS,
        .position = pawn(0),
        .finger = 0,
        .button = PointerButton::LEFT,
        .is_double = true};
    // The second press of a double tap lands on the same pawn while the 5 is already selected. It
    // must be ignored, or the pawn would go on to 17.
    tree.input().push(second);
    step();
    EXPECT_EQ(progress(0), 12);

    tap(die(3));
    EXPECT_EQ(state(3), RunnerDieTile::SELECTED) << "the first tap confirms the automatic selection";
    tap(die(3));
    EXPECT_EQ(state(3), RunnerDieTile::READY);
}

TEST_F(RaceByHand, TappingAPawnAndThenACellPlays)
{
    open({2, 2, 4, 5}, {{0, -1, PawnState::RING, 10}, {1, -1, PawnState::RING, 30}});
    tap(pawn(0));
    EXPECT_EQ(console->active_pawn(), 0);
    // No die was chosen, so the distance decides: 14 - 10 = 4 picks die 2.
    tap(cell(14));
    EXPECT_EQ(progress(0), 14);
    EXPECT_EQ(state(2), RunnerDieTile::USED);

    // Waits until the first pawn has arrived before the drag begins.
    step(90);
    press(pawn(1));
    const Vec2 from = pawn(1), to = cell(32);
    // The finger travels in several steps, as a real drag does, rather than jumping to the cell.
    for (const float share : {0.3f, 0.6f, 1.f})
        move(glm::mix(from, to, share));
    // The dragged pawn is beside the finger.
    const Vec2 beside = match->pawns().get_drag_controller().get_carry_screen_position() - to;
    move(to - beside);
    step(20);
    release(to - beside);
    EXPECT_EQ(progress(1), 32) << "the pawn was dropped there";
}

TEST_F(RaceByHand, ButtonsAboveAHighlightedCellPlayNothing)
{
    open({2, 3, 3, 5});
    tap(die(0));
    auto& button = match->interface_layer().add<Button>("Menu");
    // A square of 40 by 40 centered on the cell, so a tap on the cell hits the button first. Once
    // it is hidden, the same tap plays the move.
    button.place(anchors::TOP_LEFT, {cell(12).x - 20, cell(12).y - 20, cell(12).x + 20, cell(12).y + 20});
    step();
    tap(cell(12));
    EXPECT_EQ(progress(0), 10);
    button.hide();
    step();
    tap(cell(12));
    EXPECT_EQ(progress(0), 12);
}

TEST_F(RaceByHand, ADieBecomesAMineWhereItIsDropped)
{
    open({2, 3, 3, 5});
    press(die(2));
    // The drag begins at a distance of 18; at 17 the touch can still be a tap on the die.
    move(die(2) - Vec2(0, 17));
    EXPECT_FALSE(console->is_mine_dragging());
    move(die(2) - Vec2(0, 18));
    EXPECT_TRUE(console->is_mine_dragging());
    EXPECT_EQ(console->hint_text(), "Lâche le dé sur une case pour y poser une mine");
    // Counts the marks of the cells that would accept the mine.
    const auto lit_cells = [&] {
        return std::ranges::count(match->board().all<Node3D>(), "FreeCell", [](Node3D* mark) { return mark->name(); });
    };
    const auto before = lit_cells();
    // Seat 1 takes cell 20 during the drag, so its light has to go out. The mine is removed again,
    // because the second drag uses the same cell.
    race->session.mines.add({RunnerSession::ring_of(0, 20), 1});
    race->state_changed.emit();
    step(2);
    EXPECT_EQ(lit_cells(), before - 1) << "another player has placed a mine there";
    race->session.mines.remove_at(race->session.mines.size() - 1);
    // This point is off the board, so the die isn't spent.
    release({5, 300});
    EXPECT_EQ(console->hint_text(), "Lâche le dé sur une case allumée");
    EXPECT_EQ(race->my_mine_count(), 0);

    press(die(2));
    // The die is held away from the finger by TOUCH_LIFT, so the finger goes that far beside the
    // cell to drop the die on it.
    move(cell(20) + TOUCH_LIFT);
    release(cell(20) + TOUCH_LIFT);
    EXPECT_EQ(race->my_mine_count(), 1);
    EXPECT_TRUE(race->session.mine_at(RunnerSession::ring_of(0, 20)));
    EXPECT_EQ(console->hint_text(), "Mine posée !");
    EXPECT_EQ(state(2), RunnerDieTile::USED);
}

TEST_F(RaceByHand, OnlineADieWaitsForTheReply)
{
    struct Server final : MatchServer {
        std::string last_action;
        void send_runner_move(int, int, int, int, const std::string& action) override { last_action = action; }
    } server;
    tree.provide_service<MatchServer>(server);
    open({2, 3, 3, 5});
    // The cycle was opened offline and the controller becomes an online client only now. Its own
    // processing is off and the deadline is 10 s ahead, so the cycle doesn't end while the reply
    // is awaited.
    race->set_process(false);
    race->online = true;
    race->session.ends_at_ms = race->clock() + 10'000;
    tap(die(0));
    tap(pawn(0));
    EXPECT_EQ(state(0), RunnerDieTile::PENDING);
    EXPECT_TRUE(race->is_animating()) << "the pawn doesn't wait for the server";
    // The refusal has to carry the id of the request, which the server noted when the move was
    // sent.
    race->apply_server_reject("runner_illegal", server.last_action);
    step(2);
    EXPECT_EQ(console->hint_text(), "Ce coup n'est plus possible");
    EXPECT_EQ(state(0), RunnerDieTile::READY);

    // The server still accepts requests that are on their way, but no new ones can be made.
    step(200);
    race->session.ends_at_ms = race->clock();
    step(2);
    EXPECT_EQ(console->hint_text(), "Prochains dés…");
}

TEST_F(RaceByHand, EveryLossIsExplained)
{
    open({1, 4, 4, 5}, {{0, -1, PawnState::HOME_LANE, 53}});
    // 53 + 5 = 58 goes past the center at 56, so no pawn can use this die. As long as mines may be
    // placed, the hint offers that instead; without them the die is blocked and the hint explains
    // why.
    tap(die(3));
    EXPECT_EQ(console->hint_text(), "Glisse ce 5 sur une case : il y pose une mine");
    race->session.config.placed_mines = false;
    race->state_changed.emit();
    tap(die(3));
    EXPECT_EQ(state(3), RunnerDieTile::BLOCKED);
    EXPECT_EQ(console->hint_text(), "5 est trop grand : il faut tomber pile au centre");

    // Ends the cycle at once. None of the dice were played, so all four are counted.
    race->session.ends_at_ms = race->clock();
    step(2);
    EXPECT_EQ(console->hint_text(), "Temps écoulé · 4 dés non joués");

    // Losing a pawn at the end of the cycle matters more than unused dice.
    while (race->phase() != RunnerSession::PHASE_OPEN)
        step();
    // Lets the earlier hints run out.
    step(200);
    *match->board_manager().get_pawn_by_id(0) = {0, 0, PawnState::RING, 3};
    race->session.waves[0] = 0;
    race->session.ends_at_ms = race->clock();
    step(3);
    // The wave sends the pawn back to the yard. Its hint replaces the one about unused dice,
    // although dice are left this time too.
    EXPECT_EQ(progress(0), -1);
    EXPECT_EQ(console->hint_text(), "La vague a avalé ton pion !");
}

TEST_F(RaceByHand, ABonusPromisesTheRightNumberOfDice)
{
    open({2, 3, 3, 5});
    race->session.config.dice_per_cycle = 2;
    // The bonus lies where die 0 takes the pawn: 10 + 2 = 12. The next cycle then has 2 + 1 = 3
    // dice, although four are on the table now.
    race->session.bonuses.add({RunnerSession::ring_of(0, 12), BONUS_EXTRA_DIE, 9});
    ASSERT_TRUE(race->request_move(0, 0));
    // The hint belongs to the pawn's arrival, so the movement has to end first; the limit keeps a
    // stuck animation from looping forever.
    for (int frame = 0; frame < 200 && race->is_animating(); frame++)
        step();
    EXPECT_EQ(console->hint_text(), "Dé en plus ! 3 dés au prochain cycle");
}

TEST_F(RaceByHand, TheWaveIsExplainedWhenItFirstThreatensAPawn)
{
    open({2, 3, 3, 5}, {{0, -1, PawnState::RING, 10}});
    const std::string explanation = "Une vague te suit · quitte ses cases rouges !";
    // Moves the wave of seat 0 and returns the hint the player sees two frames later.
    const auto advance = [&](int wave) {
        race->session.waves[0] = wave;
        race->state_changed.emit();
        step(2);
        return console->hint_text();
    };
    EXPECT_NE(advance(0), explanation) << "the wave is far away";
    EXPECT_EQ(advance(5), explanation);
    tap(die(0));
    EXPECT_EQ(console->hint_text(), explanation) << "the message stays long enough to be read";
    step(240);
    EXPECT_NE(advance(6), explanation) << "the player knows it already";
}

TEST_F(RaceByHand, TheClockStopsWhileTheDiceAreCovered)
{
    open({2, 3, 3, 5});
    auto& menu = match->interface_layer().add<Button>("Menu");
    // Covers the whole window, including the dice.
    menu.place(anchors::FULL);
    step(2);
    const auto left = race->remaining_ms();
    step(600);
    EXPECT_EQ(race->remaining_ms(), left);
    menu.queue_free();
    step(600);
    // The same 600 frames that changed nothing before now cost more than 9 s.
    EXPECT_LT(race->remaining_ms(), left - 9000);
}

TEST_F(RaceByHand, AFinishedPlayerCanSkipTheRest)
{
    // Three pawns have finished and the last needs 3 to get from 53 to 56, so the first die ends
    // the player's race.
    const std::vector<Pawn> pawns{{0, -1, PawnState::FINI, 56}, {1, -1, PawnState::FINI, 56},
        {2, -1, PawnState::FINI, 56}, {3, -1, PawnState::HOME_LANE, 53}};
    for (const Vec2 window : {Vec2{390, 844}, {711, 320}}) {
        hold(window);
        open({3, 1, 1, 1}, pawns);
        tap(die(0));
        tap(pawn(3));
        ASSERT_TRUE(race->session.finish_order.contains(0));
        step(240);
        EXPECT_EQ(console->hint_text(), "Arrivé 1er ! Les autres finissent");
        // The others race at a higher speed while the player waits. Skipping must bring the speed
        // back to normal as well as produce the full ranking.
        EXPECT_GT(tree.time_scale, 1);
        Seats ranking;
        service<GameEvents>().game_over.connect(console, [&](const Seats& seats) { ranking = seats; });
        tap(console->find<Button>("ResultButton")->center());
        step(60);
        EXPECT_EQ(ranking.size(), 4) << "immediately";
        EXPECT_EQ(ranking[0], 0);
        EXPECT_EQ(tree.time_scale, 1);
    }
}

/// LUDO_RACES=10 runs more races.
TEST_F(RaceByHand, RandomTouchesReachTheResult)
{
    const char* wanted = std::getenv("LUDO_RACES");
    // Each race has its number as seed, so a failing one can be repeated. Without the variable
    // only seed 1 is played.
    for (int seed = 1; seed <= (wanted ? std::atoi(wanted) : 1); seed++) {
        open({6, 5, 4, 3});
        Random whim{std::uint64_t(seed)};
        Seats ranking;
        service<GameEvents>().game_over.connect(console, [&](const Seats& seats) { ranking = seats; });
        const auto& result = *console->find<Button>("ResultButton");
        for (int touch = 0; touch < 5000 && ranking.empty(); touch++) {
            const int chosen = whim.between(0, 3);
            // The result button is tapped as soon as it appears. Until then each touch goes to a
            // die, a pawn or a random point, and many of them are expected to do nothing.
            switch (result.is_shown() ? 3 : whim.between(0, 2)) {
            case 0:
                tap(die(chosen));
                break;
            case 1:
                tap(pawn(chosen));
                break;
            case 2:
                tap({float(whim.between(0, 390)), float(whim.between(100, 844))});
                break;
            default:
                tap(result.center());
            }
            // Long frames of 0.05 s let the race advance by 0.2 s per touch, beyond the time the
            // tap itself takes.
            for (int frame = 0; frame < 4; frame++)
                tree.step(0.05);
        }
        EXPECT_EQ(ranking.size(), 4) << "seed " << seed << ", cycle " << race->session.cycle;
    }
}

TEST_F(RaceByHand, SpectatorsAreToldThatTheyAreWatching)
{
    // Has to be set before open(), which builds the match from it. No seat is left for a person,
    // so touches must neither change the hint nor select a die.
    setup->player_types.fill(GameSetup::AI);
    open({2, 3, 3, 5});
    EXPECT_EQ(console->hint_text(), "Tu regardes la course");
    tap(die(0));
    tap(pawn(0));
    EXPECT_EQ(console->hint_text(), "Tu regardes la course");
    EXPECT_EQ(state(0), RunnerDieTile::PENDING);
}

TEST_F(RaceByHand, RanksStayOnTheBoardAfterAChangeOfLanguage)
{
    open({2, 3, 3, 5});
    const auto& flags = *match->find<BoardFlagManager>("BoardFlagManager");
    // Reports seat 2 as first; the flag is named after the seat.
    service<GameEvents>().player_finished_ranked.emit(2, 1);
    EXPECT_TRUE(flags.get_flag("podium_2"));
    settings->language_code = "en";
    EXPECT_TRUE(flags.get_flag("podium_2"));
    // Puts the language back for whatever runs next.
    settings->language_code = "fr";
}

TEST_F(RaceByHand, TheMedalsDisappearAtTheEnd)
{
    open({2, 3, 3, 5});
    // A seat that has left gets a medal during the race. The final ranking has to remove it and
    // hide the HUD.
    race->session.departed = {2};
    race->state_changed.emit();
    step(2);
    EXPECT_EQ(match->interface_layer().all<RunnerMedal>().size(), 1);
    race->apply_game_over({0, 1, 3, 2});
    step(2);
    EXPECT_TRUE(match->interface_layer().all<RunnerMedal>().empty());
    EXPECT_FALSE(console->is_visible());
}

TEST(RunnerTimerRing, TicksEachSecondOnce)
{
    Tree tree;
    auto& ring = tree.root().add<RunnerTimerRing>();
    std::vector<int> ticks;
    ring.second_ticked.connect([&](int left) { ticks.push_back(left); });
    // Ten calls fall into each second, but each number may tick only once. Nothing ticks at 6 s,
    // since the countdown starts at 5.
    for (int left = 6000; left >= 0; left -= 100)
        ring.show_running(left, 15000);
    EXPECT_EQ(ticks, (std::vector{5, 4, 3, 2, 1, 0}));
    EXPECT_FALSE(ring.is_urgent());
    // The pause between cycles follows the 0. Going from there back to 15 s must not be taken for
    // another second passing.
    ring.show_waiting(0, 1500, "GO");
    EXPECT_EQ(ring.ratio(), 1);
    ring.show_running(15000, 15000);
    EXPECT_EQ(ticks.size(), 6u) << "a new cycle never begins with a tick";
}
