/*
 * Plays turns with forced dice and checks the pawns, states and signals that result. A test places
 * the pawns, rolls chosen values, and picks a pawn only where the rules leave a choice. Reading
 * the recorded signals also empties the record, so each comparison covers what happened since the
 * last one, and a bare heard() skips a part. Without a presenter, movements take no time, and a
 * single call can run to the end of the turn.
 */
#include "tests/ludo/match/table.h"

TEST(Dice, ForcedDiceApplyToOneRoll)
{
    DiceSystem dice;
    dice.set_forced_value(4);
    dice.roll(2); // a single value doesn't count for two dice
    EXPECT_EQ(dice.roll(1), DieValues{4});
    dice.set_forced_pair(2, 6);
    EXPECT_EQ(dice.roll(2), (DieValues{2, 6}));
    EXPECT_FALSE(dice.has_forced_pair());
    dice.set_forced_pair(2, 6);
    // A single die uses up the whole pair: it gets the first value, and the second is dropped.
    EXPECT_EQ(dice.roll(1), DieValues{2});
    EXPECT_FALSE(dice.has_forced_pair());
}

TEST(Turn, AnnouncesACaptureAndTheEndOfATurnInOrder)
{
    Table table;
    // Progress counts from the start of each seat. Seat 2 starts 26 fields after seat 0 on a ring
    // of 52, so pawn 8 stands on field 38 + 26 - 52 = 12, which pawn 0 reaches from 10 with the
    // die 2.
    table.open(MatchRules::tamo(), 2, {on_ring(0, 10), on_ring(1, 20), on_ring(8, 38)});
    table.roll(2, 1);
    EXPECT_EQ(table.heard("dice_pool_changed dice_outcome"), R"(turn_state_changed
presentation_busy_changed
dice_rolled
dice_outcome [0,[2,1],3,0,false,false]
presentation_busy_changed
turn_state_changed
dice_pool_changed [0,[{"id":0,"value":2},{"id":1,"value":1}]]
turn_state_changed
pawns_offered
)");
    table.turns.set_active_pawn(0);
    table.heard();
    table.turns.apply_die_to_active_pawn(0);
    // The pawn that captured is locked, so the other pawn must play the last die.
    EXPECT_EQ(table.heard("pawn_captured turn_ended pawn_advanced active_pawn_changed"), R"(turn_state_changed
dice_pool_changed
move_played
move_validated
capture_played
pawn_captured [{"id":8,"player":2,"state":4,"progress":-1,"captor_id":0},{"id":0,"player":0,"state":1,"progress":12,"captor_id":-1}]
presentation_busy_changed
pawn_moved
pawn_advanced [{"id":0,"player":0,"state":1,"progress":12,"captor_id":-1},1,10,1,12,2,2]
presentation_busy_changed
turn_state_changed
turn_state_changed
active_pawn_changed [0,1,[1]]
turn_state_changed
dice_pool_changed
move_played
move_validated
presentation_busy_changed
pawn_moved
pawn_advanced [{"id":1,"player":0,"state":1,"progress":21,"captor_id":-1},1,20,1,21,1,1]
presentation_busy_changed
turn_state_changed
die_queue_changed
active_pawn_changed [0,-1,[]]
turn_ended [0,2]
turn_state_changed
)");
}

TEST(Turn, DoubleSixesAddDiceAndTheThirdEndsTheTurn)
{
    Table table;
    table.open(MatchRules::tamo());
    table.roll(6, 6);
    // The sixes aren't played yet. They stay in the pool, and the next roll is added to them.
    EXPECT_EQ(table.turns.state(), TurnState::WAITING_FOR_REROLL);
    table.heard();
    table.roll(3, 4);
    // Position 0 means that the first change already holds all four dice. What follows is left
    // open, as playing the dice changes the pool again.
    EXPECT_EQ(
        table.heard_of("dice_pool_changed")
            .find(
                R"(dice_pool_changed [0,[{"id":0,"value":6},{"id":1,"value":6},{"id":2,"value":3},{"id":3,"value":4}]])"),
        0u);

    // Starts over, so that the double six above isn't counted among the three.
    table.turns.start_new_game();
    table.heard();
    for (int i = 0; i < 3; i++)
        table.roll(6, 6);
    // The pool grows to two and then to four dice. The third double six isn't added to it: the
    // turn is lost at once and passes to seat 2.
    EXPECT_EQ(table.heard_of("turn_busted dice_pool_changed turn_ended"),
        R"(dice_pool_changed [0,[{"id":0,"value":6},{"id":1,"value":6}]]
dice_pool_changed [0,[{"id":0,"value":6},{"id":1,"value":6},{"id":2,"value":6},{"id":3,"value":6}]]
turn_busted [0]
turn_ended [0,2]
)");
}

TEST(Turn, ASixGivesABonusRollWithOrWithoutAMove)
{
    Table table;
    table.open(MatchRules::classic());
    table.roll(6); // one of four equal pawns leaves the yard automatically
    EXPECT_EQ(table.pawn(0).progress, 0);
    EXPECT_EQ(table.turns.state(), TurnState::WAITING_FOR_REROLL);
    EXPECT_TRUE(table.turns.dice_pool().empty());

    // The centre is at 56. The first six brings pawn 0 there from 50. The second can't be played,
    // because pawn 3 at 55 needs exactly 1, but it still gives another roll.
    table.open(MatchRules::classic(), 2, {on_ring(0, 50), at_centre(1), at_centre(2), in_lane(3, 55)});
    table.roll(6);
    EXPECT_EQ(table.heard_of("no_legal_move player_finished_ranked"), "");
    EXPECT_EQ(table.turns.state(), TurnState::WAITING_FOR_REROLL);
    table.roll(6);
    EXPECT_EQ(table.heard_of("no_legal_move turn_ended"), "no_legal_move [0]\n");
    EXPECT_EQ(table.turns.state(), TurnState::WAITING_FOR_REROLL);
    table.roll(1); // the last pawn finishes, and the match is over without a bonus roll
    EXPECT_EQ(table.heard_of("player_finished_ranked victory match_context_ended game_over turn_ended"),
        "player_finished_ranked [0,1]\nvictory [0]\nmatch_context_ended [[0],-1,0,0,0]\ngame_over [[0]]\n");
}

TEST(Turn, AsksOnlyIfThereIsAChoice)
{
    Table table;
    table.open(MatchRules::classic());
    // Unless equal pawns are merged, four pawns in the yard are a choice, and the player is asked.
    table.turns.merge_interchangeable_pawns = false;
    table.roll(6);
    EXPECT_EQ(table.heard_of("pawns_offered"), "pawns_offered [0,[0,1,2,3],-1]\n");
    EXPECT_TRUE(table.turns.tap_die(0)); // with a six, the first pawn in the yard is chosen
    EXPECT_EQ(table.pawn(0).state, PawnState::RING);

    // open() doesn't reset this setting, so it has to be switched back here.
    table.turns.merge_interchangeable_pawns = true;
    table.open(MatchRules::tamo(), 2, {on_ring(0, 10)});
    table.roll(2, 5); // a single pawn plays the highest die first
    EXPECT_EQ(table.heard_of("pawn_moved"), R"(pawn_moved [{"id":0,"player":0,"state":1,"progress":15,"captor_id":-1},5]
pawn_moved [{"id":0,"player":0,"state":1,"progress":17,"captor_id":-1},2]
)");
    // Both dice were played without a question, which ended the turn.
    EXPECT_EQ(table.turns.active_player(), 2);
}

TEST(Turn, ExplainsWhyAPawnCannotMove)
{
    Table table;
    // Pawns 8 and 9 stand together on field 39 + 26 - 52 = 13 and form a barrier. Pawn 0 would
    // have to pass it to reach 14 or 15, while pawns 1 and 2 are already beyond it.
    table.open(MatchRules::tamo(), 2, {on_ring(0, 10), on_ring(1, 20), on_ring(2, 30), on_ring(8, 39), on_ring(9, 39)});
    table.roll(5, 4);
    table.heard();
    // More than one pawn can play this die, so tapping it only asks for a selection.
    EXPECT_FALSE(table.turns.tap_die(0));
    EXPECT_FALSE(table.turns.set_active_pawn(0));
    EXPECT_FALSE(table.turns.set_active_pawn(3));
    // A pawn of another seat is refused without an explanation, so just two move_blocked signals
    // follow.
    EXPECT_FALSE(table.turns.set_active_pawn(8));
    const std::string heard = table.heard_of("pawn_selection_required move_blocked");
    EXPECT_EQ(heard, R"(pawn_selection_required [0]
move_blocked [{"id":0,"player":0,"state":1,"progress":10,"captor_id":-1},"path_blocked_by_barrier",13]
move_blocked [{"id":3,"player":0,"state":0,"progress":-1,"captor_id":-1},"needs_six_to_enter",-1]
)");
    EXPECT_EQ(table.turns.why_refused(1).reason, "");
    EXPECT_EQ(table.turns.why_refused(0, 1).blocking_ring_index, 13);
}

TEST(Turn, LocksAPawnThatHasCaptured)
{
    Table table;
    auto& board = table.match.add<SlowBoard>();
    // Pawns 1 and 2 leave a choice after pawn 0 is locked. With only one of them, the last die
    // would be played automatically, and the turn would be over.
    table.open(MatchRules::tamo(), 2, {on_ring(0, 10), on_ring(1, 20), on_ring(2, 30), on_ring(8, 38)}, &board);
    table.roll(2, 1);
    table.tree.run_for(2);
    table.turns.set_active_pawn(0);
    table.turns.apply_die_to_active_pawn(0);
    table.heard();
    // While the capture is being shown, the pawn stays active but can't move on.
    EXPECT_EQ(table.turns.get_active_pawn_id(), 0);
    EXPECT_FALSE(table.turns.apply_die_to_active_pawn(1));
    EXPECT_NE(table.heard("move_blocked").find("pawn_locked_after_capture"), std::string::npos);
    // SlowBoard shows a movement and a capture for a second each, so two seconds are enough for
    // both.
    table.tree.run_for(2);
    EXPECT_EQ(table.turns.get_active_pawn_id(), -1);
    EXPECT_EQ(name_of(table.turns.state()), "WAITING_FOR_SELECTION");
    EXPECT_EQ(table.turns.dice_pool().values(), (DieValues{1}));
    // The pool only holds what is left to play, while turn_dice() keeps the used die as well.
    EXPECT_EQ(table.turns.turn_dice().values(), (DieValues{2, 1}));
}

TEST(Turn, TheComputerCanPlayOnlyItsOwnTurnsAndLegalMoves)
{
    Table table;
    const auto open = [&] { table.open(MatchRules::tamo(), 2, {on_ring(0, 5), on_ring(1, 9), on_ring(8, 5)}); };
    open();
    table.roll(3, 4);
    table.turns.play_ai_choice(0, 0);
    EXPECT_EQ(table.pawn(0).progress, 5) << "it is a person's turn";
    // The mode has to change too, because a local match ignores the seat types.
    table.setup.mode = GameSetup::VS_COMPUTER;
    table.setup.player_types[0] = GameSetup::AI;
    open();
    table.roll(3, 4);
    table.turns.play_ai_choice(0, 8);
    EXPECT_EQ(table.pawn(8).progress, 5) << "the pawn belongs to another seat";
    // The arguments are the die and the pawn: die 0 shows 3, so pawn 0 goes from 5 to 8.
    table.turns.play_ai_choice(0, 0);
    EXPECT_EQ(table.pawn(0).progress, 8);
}

TEST(Turn, ADoubleSixBreaksAGate)
{
    Table table;
    // Progress 26 of seat 2 is field 26 + 26 - 52 = 0, where the pawns of seat 0 enter the ring.
    // So the gate stands right on their entrance.
    table.open(MatchRules::tamo(), 2, {on_ring(8, 26), on_ring(9, 26), on_ring(10, 26)});
    table.roll(6, 6);
    table.roll(1, 2);
    // One pawn uses both sixes. The small dice follow.
    const std::string heard = table.heard_of("dice_pool_changed capture_impact");
    // Dice keep their ids when others are used up, so the small ones are still 2 and 3.
    EXPECT_NE(heard.find(R"(dice_pool_changed [0,[{"id":2,"value":1},{"id":3,"value":2}]])"), std::string::npos)
        << heard;
    // The slots count from 0, so the last of three hostages has slot 2.
    EXPECT_EQ(table.match.board.capture_slot(table.pawn(10)), 2);
    for (const int victim : {8, 9, 10})
        EXPECT_EQ(table.pawn(victim).captor_id, 0) << victim;
}

TEST(Turn, RanksAllSeatsAndFreesTheHostagesOfThoseThatFinish)
{
    Table table;
    MatchRules rules = MatchRules::tamo();
    rules.win_format = WinFormat::FULL_RANKING;
    // The owner is left at -1 here, but the signal below reports seat 1: the board knows the owner
    // from the pawn's id.
    const Pawn hostage{4, -1, PawnState::CAPTURED, -1, 0};
    table.open(rules, 3,
        {in_lane(0, 55), at_centre(1), at_centre(2), at_centre(3), hostage, at_centre(8), at_centre(9), at_centre(10),
            in_lane(11, 55)});
    // The 1 brings pawn 0 from 55 to the centre. Seat 0 is first, its hostage returns to the yard,
    // and the match goes on for the other places.
    table.roll(1, 2);
    EXPECT_EQ(table.heard_of("player_finished_ranked captives_released victory game_over turn_ended"),
        R"(player_finished_ranked [0,1]
captives_released [0,[{"id":4,"player":1,"state":0,"progress":-1,"captor_id":-1}]]
victory [0]
turn_ended [0,1]
)");
    // Seat 1 has all its pawns in the yard and can't use 1 and 2, so the turn passes on. With the
    // second roll, pawn 11 finishes for seat 2, and seat 1 gets the last place without playing on.
    table.roll(1, 2);
    table.roll(1, 2);
    EXPECT_EQ(table.heard_of("player_finished_ranked victory game_over"),
        "player_finished_ranked [2,2]\ngame_over [[0,2,1]]\n");
}

TEST(Turn, RanksSeatsThatStartFinished)
{
    Table table;
    const auto all_home = [](std::initializer_list<int> seats) {
        std::vector<Pawn> pawns;
        for (const int seat : seats)
            for (int slot = 0; slot < 4; slot++)
                pawns.push_back(at_centre(seat * 4 + slot));
        return pawns;
    };
    MatchRules ranking = MatchRules::tamo();
    ranking.win_format = WinFormat::FULL_RANKING;
    const auto result = [&](const MatchRules& rules, const std::vector<Pawn>& pawns, const Seats& finish_order) {
        table.open(rules, 3, pawns);
        // open() has started a match with these pawns already, but clears the record at its end.
        // So only the signals of this second start are compared.
        table.turns.start_from_save(0, {{}, finish_order}, rules);
        return table.heard_of("game_over");
    };
    // All three seats are home, so the order in the file decides who the single winner is.
    EXPECT_EQ(result(MatchRules::tamo(), all_home({0, 1, 2}), {2, 0, 1}), "game_over [[2]]\n");
    // The file names seat 2 only. The others that are home follow in the order of their seats.
    EXPECT_EQ(result(ranking, all_home({0, 1, 2}), {2}), "game_over [[2,0,1]]\n");
    // Seat 2 isn't home, but as the only one left, it gets the last place and the match is over.
    EXPECT_EQ(result(ranking, all_home({0, 1}), {}), "game_over [[0,1,2]]\n");
    EXPECT_EQ(table.turns.state(), TurnState::GAME_OVER);
    // When one seat has finished, the others continue, whatever the file says about them.
    EXPECT_EQ(result(ranking, all_home({0}), {1, 2}), "");
    EXPECT_EQ(table.turns.get_ranking_snapshot().remaining_players, (Seats{1, 2}));
    // The save was started with seat 0, which has finished, so the next seat plays.
    EXPECT_EQ(table.turns.active_player(), 1);
}

TEST(Turn, ChangesTheWinFormatBetweenTurns)
{
    Table table;
    table.open(MatchRules::tamo(), 3, {on_ring(0, 10), on_ring(1, 20)});
    auto& turns = table.turns;
    EXPECT_EQ(turns.request_win_format_change(2), RequestAnswer::REFUSED);
    EXPECT_EQ(turns.request_win_format_change(1), RequestAnswer::APPLIED);
    EXPECT_EQ(table.setup.win_mode(), GameSetup::FULL_RANKING);
    table.roll(1, 2);
    // During a turn, the change has to wait for the end of that turn.
    EXPECT_EQ(turns.request_win_format_change(0), RequestAnswer::PENDING);
    // Asking for the format that is still in force withdraws the waiting change, so none is
    // pending afterwards.
    EXPECT_EQ(turns.request_win_format_change(1), RequestAnswer::UNCHANGED);
    EXPECT_EQ(turns.get_pending_win_format(), -1);
    EXPECT_EQ(turns.request_win_format_change(0), RequestAnswer::PENDING);
    table.heard();
    // The landing at 13 uses both dice, 10 + 1 + 2, and so ends the turn.
    turns.play_pawn_to_landing(0, PawnState::RING, 13);
    // Position 0 means that the new rules are announced before the end of the turn.
    EXPECT_EQ(table.heard_of("match_rules_changed turn_ended").find("match_rules_changed"), 0u);

    // If a seat has finished already, the change ends the match instead of the turn.
    MatchRules ranking = MatchRules::tamo();
    ranking.win_format = WinFormat::FULL_RANKING;
    table.open(ranking, 3, {at_centre(0), at_centre(1), at_centre(2), at_centre(3), on_ring(4, 10), on_ring(5, 20)});
    // Seat 0 is home already, so seat 1 makes this roll.
    table.roll(1, 2);
    EXPECT_EQ(turns.request_win_format_change(0), RequestAnswer::PENDING);
    table.heard();
    turns.play_pawn_to_landing(4, PawnState::RING, 13);
    // Under the new format, the first place of seat 0 decides the match. No next turn is
    // announced, and no second victory.
    EXPECT_EQ(table.heard_of("turn_ended game_over victory"), "game_over [[0]]\n");
}
