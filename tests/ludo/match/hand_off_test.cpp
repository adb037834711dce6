/*
 * Checks what becomes of a turn when its seat passes to a computer player and when a person takes
 * the seat back. The tests open a position on the shared table, mostly roll chosen dice, then hand
 * over the seat and read the answer, the turn state and the recorded signals. Time passes only
 * through run_for, so its argument decides whether a move is still being shown or the computer has
 * already acted.
 */
#include "tests/ludo/match/table.h"

TEST(HandOff, UndoesTheMovesOfASeatThatIsStillMoving)
{
    Table table;
    auto& board = table.match.add<SlowBoard>();
    auto& turns = table.turns;
    turns.preferences.validate_moves_enabled = true;
    table.open(MatchRules::tamo(), 2, {on_ring(0, 10), on_ring(1, 20)}, &board);
    table.roll(2, 1);
    table.tree.run_for(2);
    turns.set_active_pawn(0);
    turns.apply_die_to_active_pawn(0);
    // The number 3 is refused as a difficulty, and the refusal leaves the seat free for the valid
    // request that follows.
    EXPECT_EQ(turns.hand_seat_to_ai(0, AiDifficulty(3)), RequestAnswer::REFUSED);
    // The slow board is still showing the move just applied, so the request is accepted but has to
    // wait. Until it is carried out, the seat cannot be reclaimed either.
    EXPECT_EQ(turns.hand_seat_to_ai(0, AiDifficulty::GREEDY), RequestAnswer::PENDING);
    EXPECT_TRUE(turns.is_ai_takeover_pending());
    EXPECT_FALSE(turns.can_reclaim_seat(0));
    table.heard();
    table.tree.run_for(1.2);
    EXPECT_FALSE(turns.is_ai_takeover_pending());
    // The half-played turn was taken back: pawn 0 is on 10 again and both dice are in the pool, so
    // the computer starts from the full roll.
    EXPECT_EQ(table.pawn(0).progress, 10);
    EXPECT_EQ(turns.dice_pool().size(), 2);
    EXPECT_EQ(table.heard_of("seat_handed_to_ai move_confirmed"), "seat_handed_to_ai [0,1]\n");
    EXPECT_FALSE(turns.is_validation_active());
    table.tree.run_for(10);
    EXPECT_EQ(turns.active_player(), 2); // the computer has played, and the next person has the turn
    EXPECT_EQ(turns.state(), TurnState::WAITING_FOR_ROLL);
}

TEST(HandOff, ConfirmsATurnThatWaitedForItsPlayer)
{
    Table table;
    table.turns.preferences.validate_moves_enabled = true;
    table.open(MatchRules::tamo());
    table.roll(1, 2);
    EXPECT_EQ(table.turns.state(), TurnState::WAITING_FOR_VALIDATION);
    EXPECT_EQ(table.turns.hand_seat_to_ai(0, AiDifficulty::RANDOM), RequestAnswer::APPLIED);
    EXPECT_EQ(table.turns.active_player(), 2);
}

TEST(HandOff, ASeatCanBeTakenBackBeforeTheComputerHasActed)
{
    Table table;
    auto& turns = table.turns;
    table.open(MatchRules::tamo(), 2, {on_ring(0, 10), on_ring(1, 20)});
    EXPECT_EQ(turns.hand_seat_to_ai(0, AiDifficulty::RANDOM), RequestAnswer::APPLIED);
    EXPECT_EQ(table.setup.mode, GameSetup::VS_COMPUTER);
    // Too short for the computer to act. The two further seconds below show that its planned
    // action no longer happens once the person is back.
    table.tree.run_for(0.3);
    EXPECT_EQ(turns.reclaim_seat_from_ai(0), RequestAnswer::APPLIED);
    EXPECT_EQ(table.setup.mode, GameSetup::LOCAL);
    table.tree.run_for(2);
    EXPECT_EQ(turns.state(), TurnState::WAITING_FOR_ROLL);
    EXPECT_TRUE(turns.can_local_player_roll());

    // When the person takes the seat back during the turn, the only possible move is played, and the turn ends.
    table.open(MatchRules::tamo(), 2, {on_ring(0, 10)});
    turns.hand_seat_to_ai(0, AiDifficulty::RANDOM);
    table.roll(1, 2);
    table.heard();
    turns.reclaim_seat_from_ai(0);
    EXPECT_TRUE(table.heard("turn_ended").ends_with("turn_ended [0,2]\nturn_state_changed\nseat_reclaimed_from_ai\n"));
}

TEST(HandOff, CannotBeUndoneInAMatchAgainstTheComputer)
{
    Table table;
    table.setup.mode = GameSetup::VS_COMPUTER;
    table.open(MatchRules::tamo());
    EXPECT_EQ(table.turns.hand_seat_to_ai(2, AiDifficulty::RANDOM), RequestAnswer::APPLIED);
    EXPECT_TRUE(table.turns.get_ai_reclaim_candidates().empty());
    table.match.queue_free();
    EXPECT_FALSE(table.setup.is_ai(2));
}

TEST(HandOff, TheComputerConfirmsAnUnconfirmedWinningMove)
{
    Table table;
    table.turns.preferences.validate_moves_enabled = true;
    table.open(MatchRules::classic(), 2, {on_ring(0, 50), at_centre(1), at_centre(2), at_centre(3)});
    table.roll(6);
    EXPECT_EQ(table.turns.state(), TurnState::WAITING_FOR_VALIDATION); // no bonus roll, as no pawn is left to move
    table.turns.hand_seat_to_ai(0, AiDifficulty::RANDOM);
    // The win is not settled within the hand-over: pawn 0 stands on 50, and game_over is expected
    // once the tree has run.
    EXPECT_EQ(table.pawn(0).progress, 50);
    table.tree.run_for(1);
    EXPECT_EQ(table.heard_of("game_over"), "game_over [[0]]\n");
}

TEST(HandOff, IsImpossibleInARace)
{
    Table table;
    table.open(MatchRules::tamo()); // as left by the match before
    table.turns.runner_active = true;
    EXPECT_TRUE(table.turns.get_ai_handoff_candidates().empty());
    EXPECT_EQ(table.turns.hand_seat_to_ai(0, AiDifficulty::RANDOM), RequestAnswer::REFUSED);
    EXPECT_FALSE(table.setup.is_ai(0));
}
