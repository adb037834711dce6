/*
 * Checks how the events of a turn are shown one after another while the rules run ahead. A slow
 * board takes time for each motion and logs it, so the tests advance the clock and compare the
 * log, the busy flag and the signals. They also remove the board or the match in the middle of a
 * presentation, and feed the presentation queue directly.
 */
#include "tests/ludo/match/table.h"

TEST(Presentation, ShowsSeveralEventsInOrderAsOneBusyPeriod)
{
    Table table;
    auto& board = table.match.add<SlowBoard>();
    table.open(MatchRules::tamo(), 2, {on_ring(0, 10), on_ring(1, 20), on_ring(8, 39)}, &board);
    table.roll(2, 1);
    table.turns.play_pawn_to_landing(0, PawnState::RING, 13);
    EXPECT_TRUE(table.turns.is_presenting());
    // The dice are shown first, so the board has not been asked to move anything yet.
    EXPECT_EQ(board.log, "");
    table.tree.run_for(1.5);
    EXPECT_TRUE(table.turns.is_presenting_motion());
    table.tree.run_for(5);
    EXPECT_EQ(board.log, "move 0 at once\nmove 0 direct\nzone 0\n");
    // The turn ends before the first pawn_moved, since the rules do not wait for the board. The
    // busy signal changes once to true and once to false, although several events are shown.
    EXPECT_EQ(table.heard_of("presentation_busy_changed dice_rolled turn_ended barrier_formed pawn_moved"),
        R"(presentation_busy_changed [true]
dice_rolled [2,1,false]
turn_ended [0,2]
pawn_moved [{"id":0,"player":0,"state":1,"progress":12,"captor_id":-1},2]
pawn_moved [{"id":0,"player":0,"state":1,"progress":13,"captor_id":-1},1]
presentation_busy_changed [false]
)");
    EXPECT_FALSE(table.turns.is_presenting());
}

TEST(Presentation, NamesNoRingCellForABarrierInAHomeLane)
{
    Table table;
    table.open(MatchRules::classic(), 2, {on_ring(0, 50), in_lane(1, 52)});
    table.roll(2);
    // The pawn goes from 50 to 52 and joins pawn 1 in the home lane, so the signal carries -1 in
    // place of a ring cell.
    table.turns.play_pawn_to_landing(0, PawnState::HOME_LANE, 52);
    EXPECT_EQ(table.heard_of("barrier_formed"),
        "barrier_formed [{\"id\":0,\"player\":0,\"state\":2,\"progress\":52,\"captor_id\":-1},-1]\n");
}

TEST(Presentation, ContinuesIfTheBoardIsDestroyed)
{
    Table table;
    auto& board = table.match.add<SlowBoard>();
    table.open(MatchRules::tamo(), 2, {on_ring(0, 10)}, &board);
    // With this short wait, 0.2 seconds are enough to get past the dice and into the motion.
    table.turns.DICE_ROLL_ANIMATION_WAIT_SECONDS = 0.1;
    table.roll(2, 1);
    EXPECT_FALSE(table.turns.is_presenting_motion());
    table.tree.run_for(0.2);
    EXPECT_TRUE(table.turns.is_presenting_motion());
    // The board disappears during the motion, so the presentation has to end without it. The roll
    // that follows shows that the match goes on.
    board.queue_free();
    EXPECT_FALSE(table.turns.is_presenting());
    table.roll(6, 6);
    EXPECT_EQ(table.turns.state(), TurnState::WAITING_FOR_REROLL);
}

TEST(Presentation, DoesNotContinueInTheNextMatch)
{
    Table table;
    auto& board = table.match.add<SlowBoard>();
    table.open(MatchRules::tamo(), 2, {in_lane(0, 55), at_centre(1), at_centre(2), at_centre(3)}, &board);
    // The 1 takes the last pawn home from 55, so the match is over while its presentation is still
    // running.
    table.roll(1, 2);
    table.tree.run_for(1.5);
    EXPECT_EQ(table.turns.state(), TurnState::GAME_OVER);
    table.heard();
    table.match.queue_free();
    EXPECT_EQ(table.heard("presentation_busy_changed"), "presentation_busy_changed [false]\n");
    auto& next = table.tree.root().add<HeadlessMatch>();
    next.open({AiDifficulty::RANDOM, std::nullopt, AiDifficulty::RANDOM, std::nullopt}, MatchRules::tamo(), 1);
    table.heard();
    table.tree.run_for(0.3); // too short for the computer player
    EXPECT_EQ(table.heard(), "");
    EXPECT_EQ(next.run().ranking.size(), 1);
}

TEST(Presentation, ShowsTheEventsOfAVariantWithTheirPauses)
{
    Table table;
    auto& board = table.match.add<SlowBoard>();
    MatchPreferences preferences{.reduce_motion_enabled = true};
    TurnPresentationQueue queue(table.events, preferences);
    queue.setup(&board);
    // Besides usual events, the list holds a player 40, a state 99 and an entry that is not an
    // object, none of which may stop the queue.
    queue.enqueue(FreestyleEvents{Json::parse(R"([
        {"type":"forced_move","pawn_id":4,"player":1,"from_progress":10,"to_progress":12},
        {"type":"forced_capture","victim_pawn_id":0,"victim_player":0,"captor_id":1},
        {"type":"mine_triggered","blocked":true,"victim_pawn_id":5},
        {"type":"mine_triggered","victim_pawn_id":5,"victim_player":40,"new_state":99,"captor_id":-1},
        "nonsense"])")});
    // The first event is shown within enqueue itself; the later ones need time to pass.
    EXPECT_EQ(board.log, "move 4 direct\n");
    table.tree.run_for(2.3);
    EXPECT_EQ(board.log, "move 4 direct\ncapture 0\nzone 1\n");
    table.tree.run_for(0.2);
    EXPECT_EQ(board.log, "move 4 direct\ncapture 0\nzone 1\ncapture 5\n");
    // Drops whatever is still waiting, so the next three seconds bring no signal.
    queue.reset();
    table.heard();
    table.tree.run_for(3);
    EXPECT_EQ(table.heard(), "");
}
