/*
 * Checks that the board agrees with the rules: over whole matches, after a sudden catch-up, after
 * leaving, and when a match is resumed from a snapshot or a save. The rules can run ahead of what
 * is shown, so the tests let frames pass until nothing is being presented before they compare
 * positions. BoardTable opens the matches, and the same table is often used for several in a row,
 * which also tests that nothing remains from the one before.
 */
#include "engine/files/folder.h"
#include "engine/ui/control.h"
#include "engine/ui/layer.h"
#include "game/ludo/match/save_manager.h"
#include "game/table/board/dice/board_dice_3d.h"
#include "game/table/board/match_opening.h"
#include "tests/table/board/table.h"

/// Checks that every pawn is at its place, and that no two pawns are at the same spot.
static void _expect_tidy_board(const BoardTable& table)
{
    const auto& pawns = table.board().all_pawns;
    for (const Pawn& pawn : pawns) {
        const PawnFigure& figure = *table.pawns().get_pawn_body(pawn.id);
        // The expected place comes from the state of the pawn in the rules, not from its figure.
        const Vec3 place = table.board().cell_world_position(pawn);
        EXPECT_LT(glm::distance(figure.position(), place), 0.09f)
            << "pawn " << pawn.id << " in state " << int(pawn.state) << " at " << pawn.progress;
        for (const Pawn& other : pawns)
            if (other.id < pawn.id)
                EXPECT_GT(glm::distance(figure.position(), table.pawns().get_pawn_body(other.id)->position()), 0.05f)
                    << pawn.id << " and " << other.id;
    }
}

TEST(MatchScene, ShowsWholeMatches)
{
    BoardTable table;
    table.setup->rules.win_format = WinFormat::FULL_RANKING;
    for (std::uint64_t seed = 1; seed <= 3; seed++) {
        table.open(seed);
        Seats ranking;
        int turns = 0;
        auto& events = service<GameEvents>();
        // Declared after the variables its callbacks write to, so that it is destroyed before
        // them.
        Object listener;
        events.game_over.connect(&listener, [&](const Seats& seats) { ranking = seats; });
        events.turn_ended.connect(&listener, [&] { turns++; });
        int last_checked = 0;
        // The match ends when the ranking arrives. The limit of 200,000 frames is 10,000 seconds
        // of play.
        for (int frame = 0; frame < 200'000 && ranking.empty(); frame++) {
            table.tree.step(0.05);
            // Checked occasionally, once captured pawns have had time to reappear.
            if (turns > last_checked + 20 && !table.turns().is_presenting()) {
                table.tree.step(0.3);
                // Asked again, because the next turn may have begun to move pawns during the extra
                // 0.3 seconds.
                if (!table.turns().is_presenting()) {
                    last_checked = turns;
                    _expect_tidy_board(table);
                }
            }
        }
        EXPECT_EQ(ranking.size(), 4) << "seed " << seed << ", " << turns << " turns";
        // Proves that the board was really checked at least once, which first happens after turn
        // 21.
        EXPECT_GT(last_checked, 0);
    }
}

TEST(MatchScene, ShowsTheCurrentStateImmediately)
{
    BoardTable table;
    for (std::uint64_t seed = 1; seed <= 12; seed++) {
        SCOPED_TRACE(seed);
        table.open(seed);
        // Without the controller, only the loop below makes moves.
        table.match->find<AiController>("AiController")->queue_free();
        TurnManager& turns = table.turns();
        turns.DICE_ROLL_ANIMATION_WAIT_SECONDS = 1;
        Random random(seed);
        // No frame passes in this loop, so the rules get far ahead of the board: by 80 steps for
        // seed 1 and by 300 for seed 12.
        for (int step = 0; step < 60 + 20 * int(seed); step++) {
            turns.request_roll();
            // No choice means that no pawn can move, and the loop simply asks for the next roll.
            if (const auto choice = AiStrategy::choose_die_and_pawn(AiDifficulty::GREEDY, turns.active_player(),
                    table.board().all_pawns, turns.dice_pool(), turns.locked_pawn_ids(),
                    turns.double_six_active_this_turn(), turns.rules(), random))
                turns.play_ai_choice(choice->die_id, choice->pawn.id);
        }
        table.tree.run_for(0.3 * double(seed)); // interrupts the match at different moments
        // Makes the board drop what it still had to show and take up the current state.
        turns.apply_server_caught_up(0, 0);
        table.tree.run_for(5);
        EXPECT_FALSE(turns.is_presenting());
        _expect_tidy_board(table);
    }
}

TEST(MatchScene, CanBeLeftAtAnyMoment)
{
    BoardTable table;
    for (int round = 0; round < 40; round++) {
        table.enter(std::uint64_t(round)); // the first matches are left while the board is still arriving
        // Round 0 leaves at once, and each round stays 0.37 seconds longer, up to about 14.4
        // seconds.
        table.tree.run_for(0.37 * round);
    }
    table.tree.change_scene(std::make_unique<Node>());
    table.tree.run_for(3);
    // Asked after the scene is gone: the turns must not keep waiting for a board that can no
    // longer finish its animations.
    EXPECT_FALSE(table.turns().is_presenting());
}

TEST(MatchScene, HasALayerForTheInterface)
{
    BoardTable table;
    table.open();
    auto* layer = table.match->at<Layer>("UIManager");
    ASSERT_TRUE(layer);
    // A control in this layer must lie above layer 0.
    EXPECT_GT(Layer::of(layer->add<Control>()), 0);
}

TEST(MatchScene, NeedsNoFramesWhileWaitingForARoll)
{
    BoardTable table;
    table.setup->mode = GameSetup::LOCAL;
    table.setup->player_types[0] = GameSetup::HUMAN;
    table.open();
    const auto* die = table.match->find<Node>("BoardDice3D")->find<Node3D>("Die0");
    // The light marks a die that the local player may roll.
    const auto is_lit = [&] { return die->find<Node3D>("Light")->is_shown(); };
    table.tree.run_for(0.5);
    EXPECT_TRUE(is_lit());
    const float rest = die->all<MeshInstance>().front()->global_position().y;
    table.tree.run_for(20);
    // The dice must lie still after the long wait, since any movement would need new frames.
    EXPECT_FLOAT_EQ(die->all<MeshInstance>().front()->global_position().y, rest);
    int pictures = 0;
    // Counts the frames that are really drawn. The tree is stepped for 20 seconds, but a still
    // picture must not be drawn again.
    const Connection drawing = table.tree.drawing.connect([&] { pictures++; });
    table.tree.run_for(20);
    EXPECT_EQ(pictures, 0);
    // The light must follow each change at once, as no frame passes between these calls.
    table.turns().hand_seat_to_ai(0, AiDifficulty::RANDOM);
    EXPECT_FALSE(is_lit());
    table.turns().reclaim_seat_from_ai(0);
    EXPECT_TRUE(is_lit());
    table.turns().request_roll();
    EXPECT_FALSE(is_lit());
}

TEST(MatchScene, ShowsAnOnlineMatchFromTheOwnSeat)
{
    BoardTable table;
    table.setup->mode = GameSetup::ONLINE;
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++) {
        table.setup->local_seat = seat;
        table.enter();
        const auto height_of = [&](int side) {
            const auto& place = static_cast<Node3D&>(table.match->board().sides_root.child(side).child(0));
            // A larger y is lower on the screen. The own side must be nearer to the player than
            // the opposite one, which for seat 3 is seat 1. The camera is measured in its resting
            // pose, so the arrival does not matter.
            return table.match->camera().project_at_rest(place.global_position()).y;
        };
        EXPECT_GT(height_of(seat), height_of((seat + 2) % 4)) << seat;
    }
}

TEST(MatchScene, ShowsTheDiceAndLocksOfACurrentTurn)
{
    BoardTable table;
    table.setup->mode = GameSetup::ONLINE;
    // A snapshot from the middle of a turn, with three dice in the pool and pawn 1 locked.
    table.setup->spectate_live = {{"turnState", "WAITING_FOR_SELECTION"},
        {"dicePool", {{{"id", 3}, {"value", 6}}, {{"id", 4}, {"value", 4}}, {{"id", 5}, {"value", 2}}}},
        {"lockedPawnIds", {1}}};
    table.open();
    const auto* dice = BoardDice3D::find_active(table.tree);
    ASSERT_TRUE(dice);
    // There are two dice on the board but three in the pool, so the last two, 4 and 2, are shown.
    EXPECT_EQ(dice->shown_values(), (DieValues{4, 2}));
    EXPECT_FALSE(table.pawns().get_pawn_body(0)->find("CaptureLockIcon"));
    EXPECT_TRUE(table.pawns().get_pawn_body(1)->find("CaptureLockIcon"));
}

TEST(MatchScene, ContinuesASavedMatch)
{
    // Declared before the table, so that it outlives everything that might still use the folder.
    const FreshUserFolder folder;
    BoardTable table;
    table.setup->player_types[0] = table.setup->player_types[2] = GameSetup::HUMAN;
    table.setup->player_count = 2;
    table.open({{0, -1, PawnState::RING, 12}, {9, -1, PawnState::CAPTURED, -1, 0}}, 2);
    auto& saves = service<SaveManager>();
    ASSERT_TRUE(saves.save_game("Dimanche", *saves.current_game()));

    // Meanwhile, another match with four seats was played.
    table.setup->player_count = 4;
    // Seats and rules now differ from the saved ones, so values left over from this match would be
    // noticed.
    table.setup->rules = MatchRules::classic();
    table.open();
    EXPECT_EQ(table.board().all_pawns.size(), 16);
    ASSERT_TRUE(saves.queue_load(saves.list_saves()[0].filename));
    int seats_at_entry = 0;
    const Connection entering =
        service<MatchOpening>().entered.connect([&] { seats_at_entry = table.setup->player_count; });
    table.open();
    EXPECT_EQ(seats_at_entry, 2);
    EXPECT_EQ(table.board().all_pawns.size(), 8);
    EXPECT_TRUE(table.turns().rules().is_tamo());
    // Pawn 9 is the only captive, so it has the first of one place in the prison of seat 0.
    EXPECT_EQ(table.pawns().get_pawn_body(9)->position(), table.board().capture_position(0, 0, 1));
    // The load is used up by opening the match, and a match just loaded has nothing new to save.
    EXPECT_FALSE(saves.has_pending_load());
    EXPECT_FALSE(saves.is_dirty());
    EXPECT_EQ(table.turns().active_player(), 2);
    EXPECT_TRUE(table.turns().can_local_player_roll());
}
