/*
 * Plays up to sixty seeded matches in which random requests arrive while the board is still
 * showing earlier events, and checks that each match can still be brought to an end. A helper
 * makes one random request, and the test alternates it with short time steps and checks the pawns
 * after each step. Then the people hand their seats to the computer, which must reach GAME_OVER.
 * Table, board and busy flag are shared by the matches, so leftovers of one would show in the
 * next.
 */
#include "tests/ludo/match/table.h"

/// Uses every function that a match offers, at random, even while the board is still showing earlier events.
static void _press_something(Table& table, SlowBoard& board, Random& random)
{
    TurnManager& turns = table.turns;
    const DicePool& dice = turns.dice_pool();
    const int seat = random.between(0, 3);
    const int pawn = random.between(0, 15);
    switch (random.between(0, 15)) {
    case 0:
        turns.hand_seat_to_ai(seat, AiDifficulty(random.between(0, 3)));
        break;
    case 1:
        turns.reclaim_seat_from_ai(seat);
        break;
    case 2:
        // 2 isn't a win format, so some of these requests have to be refused.
        turns.request_win_format_change(random.between(0, 2));
        break;
    case 3:
        turns.preferences.validate_moves_enabled = random.below(4);
        break;
    case 4:
        table.events.undo_requested.emit();
        break;
    case 5:
        turns.undo_moves_from(random.between(-1, 3));
        break;
    case 6:
    case 7:
        table.events.validation_requested.emit();
        break;
    case 8:
        // With an empty pool, the range would be 0 to -1 and there would be no die to read, so the
        // id 0 is sent instead.
        turns.tap_die(dice.empty() ? 0 : dice[random.between(0, dice.size() - 1)].id);
        break;
    case 9:
        board.pawn_activated.emit(pawn);
        break;
    case 10:
        board.pawn_click_rejected.emit(pawn);
        break;
    case 11:
        board.pawn_deactivated.emit();
        break;
    // The numbers 12 to 15 end here, so about a quarter of the presses are regular play that moves
    // the match forward.
    default:
        if (turns.can_local_player_roll())
            turns.request_roll();
        // The landings are asked for after the roll, because the roll may have changed them.
        if (const auto landings = turns.get_pawn_destinations(pawn); !landings.empty())
            turns.play_pawn_to_landing(pawn, landings.back().new_state, landings.back().new_progress);
    }
}

TEST(RestlessPlayers, CannotFreezeOrBreakAMatch)
{
    Table table;
    auto& board = table.match.add<SlowBoard>();
    bool is_busy = false;
    // The signal has to alternate: the same value twice in a row fails.
    table.events.presentation_busy_changed.connect(&board, [&](bool busy) {
        EXPECT_NE(busy, is_busy);
        is_busy = busy;
    });
    int finished = 0;
    for (int seed = 0; seed < 60 && !testing::Test::HasFailure(); seed++) {
        Random random(std::uint64_t(seed) + 1);
        MatchRules rules = seed % 2 ? MatchRules::classic() : MatchRules::tamo();
        // Four seeds in a row cover all pairs of rules and format: 0 is tamo with format 0, 1
        // classic with 0, 2 tamo with 1, and 3 classic with 1.
        rules.win_format = WinFormat(seed / 2 % 2);
        table.setup.mode = GameSetup::LOCAL;
        table.open(rules, random.between(2, 4), {}, &board);
        table.match.set_seed(std::uint64_t(seed));
        // Reaching the limit is no failure, since the computer finishes the match below.
        for (int i = 0; i < 4000 && table.turns.state() != TurnState::GAME_OVER; i++) {
            _press_something(table, board, random);
            // A step is shorter than the second that SlowBoard takes for a movement, so requests
            // also arrive in the middle of one.
            table.tree.step(random.between(0.0, 0.6));
            for (const Pawn& pawn : table.match.board.all_pawns)
                ASSERT_TRUE(RuleEngine::is_progress_valid_for_state(pawn.state, pawn.progress));
            table.trace.entries.clear();
        }
        // Then the players leave, and the computer finishes the match.
        for (const int seat : table.turns.get_ai_handoff_candidates())
            table.turns.hand_seat_to_ai(seat, AiDifficulty::GREEDY);
        for (int i = 0; i < 20000 && table.turns.state() != TurnState::GAME_OVER; i++)
            table.tree.step(0.8);
        finished += table.turns.state() == TurnState::GAME_OVER;
        EXPECT_EQ(finished, seed + 1) << "state " << int(table.turns.state());
        // Leaves time for the last movements to end before the busy flag is checked.
        table.tree.run_for(5);
        EXPECT_FALSE(is_busy);
        table.setup.restore_seat_handoffs();
        table.trace.entries.clear();
    }
}
