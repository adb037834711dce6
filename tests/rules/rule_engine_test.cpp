/*
 * Checks which dice the planner spends on one pawn, and that the rule types can be copied byte by
 * byte. From progress 10, choosing the 2 uses both dice and ends at 10 + 2 + 4 = 16, while
 * choosing the 4 uses it alone and ends at 14.
 */
#include "game/rules/pawn_move_planner.h"
#include <gtest/gtest.h>
#include <type_traits>

// A simulation is a plain copy on the stack.
static_assert(std::is_trivially_copyable_v<PawnList> && std::is_trivially_copyable_v<DicePool>);
static_assert(std::is_trivially_copyable_v<MatchRules> && std::is_trivially_copyable_v<MoveResult>);

static Pawn on_ring(int id, int progress)
{
    // The second member follows from the id: pawn 8 gets 8 / 4 = 2, pawn 0 gets 0.
    return {id, id / 4, PawnState::RING, progress};
}

TEST(RuleEngine, FoldsDiceThatACaptureWouldWaste)
{
    const PawnList pawns{on_ring(0, 10), {1, 0}, {2, 0}, {3, 0}, on_ring(8, 38)};
    const DicePool pool{{0, 2}, {1, 4}};
    const auto with_two = PawnMovePlanner::plan_die_choice(0, pawns[0], pool[0], pawns, pool);
    EXPECT_TRUE(with_two.combined);
    EXPECT_EQ(with_two.preview.new_progress, 16);
    EXPECT_FALSE(with_two.preview.capture);
    const auto with_four = PawnMovePlanner::plan_die_choice(0, pawns[0], pool[1], pawns, pool);
    EXPECT_FALSE(with_four.combined);
    EXPECT_EQ(with_four.preview.new_progress, 14);
}
