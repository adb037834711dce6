/*
 * Checks the movement rules of the board with tables of small positions: refused moves, legal
 * moves with their effects, and several dice spent as one move. Further tests cover the hook
 * through which a variant changes movement, and lookups of cells and stacks. The last one feeds
 * random, mostly impossible records to the planner, the computer players and the engine. Positions
 * come from the helpers in board.h, where on_ring counts from the seat's own start and on_cell
 * names the same cell for all seats.
 */
#include "game/ludo/rules/ai_strategy.h"
#include "game/ludo/rules/pawn_move_planner.h"
#include "tests/ludo/rules/board.h"
#include <gtest/gtest.h>

// Simulations copy these types by value, on the stack.
static_assert(std::is_trivially_copyable_v<PawnList> && std::is_trivially_copyable_v<DicePool>);
// The hook in MatchRules is a plain pointer, so copied rules share it and it must outlive them
// all.
static_assert(std::is_trivially_copyable_v<MatchRules> && std::is_trivially_copyable_v<MoveResult>);

// The change is a plain function pointer, so a lambda passed here can't capture anything. Without
// one, the default rules come back.
static MatchRules house(void (*change)(MatchRules&) = [](MatchRules&) { })
{
    MatchRules rules;
    change(rules);
    return rules;
}
static const MatchRules HOUSE = house();
static const MatchRules CLASSIC = MatchRules::classic();
static const MatchRules NO_BARRIERS = house([](MatchRules& rules) { rules.barriers_enabled = false; });
static const MatchRules SAFE_STARTS = house([](MatchRules& rules) { rules.start_squares_protected = true; });
static const MatchRules SAFE_CELLS = house([](MatchRules& rules) { rules.safe_squares_enabled = true; });
static const MatchRules LASTING_GATES = house([](MatchRules& rules) { rules.gate_break_on_double_six = false; });

// In each position, the first pawn moves.

TEST(Moves, RefusalsNameTheReasonAndTheBarrier)
{
    struct Case {
        const char* name;
        PawnList pawns;
        int die;
        std::string_view reason;
        // Stays -1 if no single ring cell can be blamed: for barriers in the lane and for a cell
        // shared by pawns of two seats.
        int blocking_ring_index = -1;
        MatchRules rules = HOUSE;
        bool double_six = false;
    };
    // Two red pawns on cell 0, the start of blue, keep pawn 0 in the yard.
    const PawnList gate{in_yard(0), on_cell(8, 0), on_cell(9, 0)};
    // The blocking index is a cell, not a progress. Pawn 4 with progress 10 stands on cell 13 + 10
    // = 23, so a 3 would take it past the barrier on 25. From cell 50, a 6 meets cell 51 before
    // cell 1, so 51 is reported, the first on the way and not the lowest number. The centre has
    // progress 56 and must be hit exactly: 52 + 5 and 50 + 7 both give 57 and are refused.
    const Case cases[] = {
        {"finished", {at_centre(0)}, 6, "pawn_already_finished"},
        {"hostage without a six", {held_by(2, 0)}, 5, "needs_six_to_escape_capture"},
        {"yard without a six", {in_yard(0)}, 5, "needs_six_to_enter"},
        {"a boosted die is no six", {in_yard(0)}, 12, "needs_six_to_enter"},
        {"gate", gate, 6, "start_tile_blocked_by_enemy_barrier", 0},
        {"gate that no double six breaks", gate, 6, "start_tile_blocked_by_enemy_barrier", 0, LASTING_GATES, true},
        {"gate on a protected start", gate, 6, "start_tile_blocked_by_enemy_barrier", 0, SAFE_STARTS, true},
        {"past the centre", {in_lane(0, 52)}, 5, "overshoot_home_center"},
        {"past the centre from the ring", {on_ring(0, 50)}, 7, "overshoot_home_center"},
        {"over an enemy barrier", {on_ring(4, 10), on_cell(8, 25), on_cell(9, 25)}, 3, "path_blocked_by_barrier", 25},
        {"over one's own barrier", {on_ring(0, 10), on_ring(1, 12), on_ring(2, 12)}, 3, "path_blocked_by_barrier", 12},
        {"over two barriers: the first one counts",
            {on_cell(4, 50), on_cell(8, 1), on_cell(9, 1), on_cell(12, 51), on_cell(13, 51)}, 6,
            "path_blocked_by_barrier", 51},
        {"over a barrier in the lane", {in_lane(0, 52), in_lane(1, 53), in_lane(2, 53)}, 2, "path_blocked_by_barrier"},
        {"into the lane over a barrier there", {on_ring(0, 49), in_lane(1, 52), in_lane(2, 52)}, 4,
            "path_blocked_by_barrier"},
        {"onto an enemy barrier", {on_ring(0, 10), on_cell(8, 13), on_cell(9, 13)}, 3, "landing_blocked_enemy_barrier",
            13},
        {"onto an enemy barrier on a safe cell", {on_ring(0, 5), on_cell(8, 8), on_cell(9, 8)}, 3,
            "landing_blocked_enemy_barrier", 8, SAFE_CELLS},
        {"onto pawns of two seats", {on_ring(0, 10), on_cell(4, 13), on_cell(8, 13)}, 3,
            "landing_blocked_enemy_barrier"},
        {"no die at all", {on_ring(0, 10)}, 0, "invalid_die"},
        {"a seat that does not exist", {{0, 7, PawnState::RING, 10}}, 3, "invalid_pawn"},
        {"a place that does not exist", {{0, 0, PawnState::RING, 400}}, 3, "invalid_pawn"},
        {"a state that does not exist", {{0, 0, PawnState(9), 10}}, 3, "invalid_pawn"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // apply_move writes to the list it is given, so each case works on a copy and can be
        // compared with the original afterwards.
        PawnList pawns = c.pawns;
        const MoveResult move = RuleEngine::apply_move(pawns[0], c.die, pawns, c.double_six, c.rules);
        EXPECT_FALSE(move.legal);
        EXPECT_EQ(move.reason, c.reason);
        EXPECT_EQ(move.blocking_ring_index, c.blocking_ring_index);
        EXPECT_EQ(move.new_progress, -1);
        EXPECT_EQ(pawns, c.pawns) << "a refused move changes nothing";
    }
}

TEST(Moves, FollowTheRules)
{
    // Distinct powers of two, so that one number holds any mix of effects. Capturing through a
    // gate is 1 + 16 = 17, and no other mix gives that sum.
    enum { CAPTURES = 1, JOINS = 2, COMES_HOME = 4, FINISHES = 8, BREAKS_GATE = 16 };
    struct Case {
        const char* name;
        PawnList pawns;
        int die;
        Pawn expected;
        int effects = 0;
        Ids victims = {};
        MatchRules rules = HOUSE;
        bool double_six = false;
    };
    // A seat walks the ring from 0 to 50 and enters its lane at 51, so 48 + 2 stays on the ring
    // and 48 + 5 = 53 is in the lane. Cells wrap at 52: pawn 12 with progress 10 stands on 39 + 10
    // = 49, and a 5 takes it to 54 - 52 = 2, where pawn 0 is captured. On a start, an enemy beside
    // one pawn of the mover's seat is captured, but beside two it is left alone.
    const Case cases[] = {
        {"on the ring, past a lone enemy", {on_ring(0, 10), on_cell(8, 12)}, 5, on_ring(0, 15)},
        {"a hostage goes home first", {held_by(2, 0)}, 6, in_yard(0)},
        {"out of the yard", {in_yard(4)}, 6, on_ring(4, 0)},
        {"out beside one's own", {in_yard(0), on_ring(1, 0)}, 6, on_ring(0, 0), JOINS},
        {"out onto one's own barrier", {in_yard(0), on_ring(1, 0), on_ring(2, 0), on_cell(8, 0)}, 6, on_ring(0, 0),
            JOINS},
        {"out onto an enemy", {in_yard(0), on_cell(8, 0)}, 6, on_ring(0, 0), CAPTURES, {8}},
        {"out beside one's own and onto an enemy", {in_yard(0), on_ring(1, 0), on_cell(8, 0)}, 6, on_ring(0, 0),
            CAPTURES | JOINS, {8}},
        {"out beside two seats", {in_yard(0), on_cell(4, 0), on_cell(8, 0)}, 6, on_ring(0, 0)},
        {"out onto a protected start", {in_yard(0), on_cell(8, 0)}, 6, on_ring(0, 0), 0, {}, SAFE_STARTS},
        {"through the gate", {in_yard(0), on_cell(8, 0), on_cell(9, 0)}, 6, on_ring(0, 0), CAPTURES | BREAKS_GATE,
            {8, 9}, HOUSE, true},
        {"without barriers all are captured", {on_ring(0, 10), on_cell(9, 13), on_cell(4, 13), on_cell(8, 13)}, 3,
            on_ring(0, 13), CAPTURES, {9, 4, 8}, NO_BARRIERS},
        {"without barriers none is formed", {on_ring(0, 10), on_ring(1, 13)}, 3, on_ring(0, 13), 0, {}, NO_BARRIERS},
        {"captured on its own start", {on_ring(8, 22), on_ring(0, 0)}, 4, on_ring(8, 26), CAPTURES, {0}},
        {"beside an enemy on a safe cell", {on_ring(0, 5), on_cell(8, 8)}, 3, on_ring(0, 8), 0, {}, SAFE_CELLS},
        {"a safe cell does not protect a start", {on_ring(0, 10), on_cell(8, 13)}, 3, on_ring(0, 13), CAPTURES, {8},
            SAFE_CELLS},
        {"across the end of the ring", {on_ring(12, 10), on_cell(0, 2)}, 5, on_ring(12, 15), CAPTURES, {0}},
        {"to the last cell of the ring", {on_ring(0, 48)}, 2, on_ring(0, 50)},
        {"into the lane", {on_ring(0, 48), in_lane(1, 53)}, 5, in_lane(0, 53), COMES_HOME | JOINS},
        {"along the lane", {in_lane(0, 51)}, 2, in_lane(0, 53)},
        {"from the ring to the centre", {on_ring(0, 50), at_centre(1)}, 6, at_centre(0), COMES_HOME | FINISHES},
        {"from the lane to the centre", {in_lane(0, 53)}, 3, at_centre(0), FINISHES},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        PawnList pawns = c.pawns;
        const MoveResult move = RuleEngine::apply_move(pawns[0], c.die, pawns, c.double_six, c.rules);
        ASSERT_TRUE(move.legal) << move.reason;
        EXPECT_EQ(pawns[0], c.expected);
        EXPECT_EQ(move.capture * CAPTURES + move.forms_barrier * JOINS + move.enters_home * COMES_HOME
                + move.finishes * FINISHES + move.gate_break * BREAKS_GATE,
            c.effects);
        const Ids victims = move.victims();
        EXPECT_EQ(victims, c.victims);
        // Bystanders must be unchanged and victims must be held by the mover's seat. This catches
        // a move that reports the right effects but alters the wrong pawn.
        for (const Pawn& pawn : c.pawns) {
            const bool is_victim = victims.contains(pawn.id);
            if (pawn.id != c.pawns[0].id)
                EXPECT_EQ(*pawns.find(pawn.id), is_victim ? held_by(c.expected.player, pawn.id) : pawn);
        }
    }
}

TEST(Moves, SendCapturedPawnsHomeInTheClassicGame)
{
    PawnList pawns{on_ring(0, 10), on_cell(8, 12)};
    EXPECT_TRUE(RuleEngine::apply_move(pawns[0], 2, pawns, false, CLASSIC).capture);
    // Under the house rules the pawn would be held by seat 0 instead. Cell 12 is just before the
    // start of green, so the protected starts of the classic game don't prevent the capture.
    EXPECT_EQ(pawns[1], in_yard(8));
}

TEST(Moves, SpendSeveralDiceAsOne)
{
    struct Case {
        const char* name;
        PawnList pawns;
        DieValues values;
        // -1 doesn't prove a refusal: a freed hostage returns to the yard, where the progress is
        // -1 too. Only an empty reason marks a legal case.
        int new_progress;
        std::string_view reason = "";
        int blocking_ring_index = -1;
        int captured_pawn = -1;
    };
    // Only the last cell captures: with 2 and 3, the enemy on 12 is passed and one on 15 is taken.
    // From the yard, one six is spent on leaving, wherever it is in the list, and the rest is
    // walked: 6, 6 and 2 lead to 8. With 6, four times 12 and 3, the rest is 51, one more than the
    // ring allows. A hostage needs a sum of exactly six, so 4 and 2 free it, but 6 and 2 don't.
    const Case cases[] = {
        {"passes a lone enemy", {on_ring(0, 10), on_cell(8, 12)}, {2, 3}, 15},
        {"captures at the end", {on_ring(0, 10), on_cell(8, 15)}, {2, 3}, 15, "", -1, 8},
        {"is stopped by a barrier between two dice", {on_ring(0, 10), on_cell(8, 12), on_cell(9, 12)}, {2, 3}, -1,
            "path_blocked_by_barrier", 12},
        {"leaves the yard and goes on, past an enemy", {in_yard(0), on_cell(8, 0)}, {5, 6}, 5},
        {"uses one six to leave", {in_yard(0)}, {6, 6, 2}, 8},
        {"captures after leaving the yard", {in_yard(0), on_cell(8, 5)}, {6, 5}, 5, "", -1, 8},
        {"needs a six to leave", {in_yard(0)}, {4, 2}, -1, "needs_six_to_enter"},
        {"needs more than a six to go on", {in_yard(0)}, {6}, -1, "invalid_combined_distance"},
        {"stays on the ring", {in_yard(0)}, {6, 12, 12, 12, 12, 3}, -1, "invalid_combined_distance"},
        {"never breaks a gate, not even its own", {in_yard(0), on_ring(1, 0), on_ring(2, 0)}, {6, 3}, -1,
            "path_blocked_by_barrier", 0},
        {"is stopped soon after the start", {in_yard(4), on_cell(8, 15), on_cell(9, 15)}, {6, 3}, -1,
            "path_blocked_by_barrier", 15},
        {"frees a hostage by exactly six", {held_by(1, 0)}, {4, 2}, -1},
        {"frees no hostage by more", {held_by(1, 0)}, {6, 2}, -1, "needs_six_to_escape_capture"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        PawnList pawns = c.pawns;
        const MoveResult move = RuleEngine::apply_combined_dice_move(pawns[0], c.values, pawns);
        EXPECT_EQ(move.reason, c.reason);
        EXPECT_EQ(move.legal, c.reason.empty());
        EXPECT_EQ(move.new_progress, c.new_progress);
        EXPECT_EQ(move.blocking_ring_index, c.blocking_ring_index);
        EXPECT_EQ(move.captured_pawn, c.captured_pawn);
        if (move.legal)
            EXPECT_EQ(pawns[0].progress, c.new_progress);
    }
}

TEST(Moves, FollowTheHookOfAVariant)
{
    // Blue walks backwards and the other seats forwards, so both directions are tested in one
    // position. Pawn 3 may not move at all.
    struct Hook : MoveModifiers {
        int direction_for(const Pawn& pawn) const override { return pawn.player == 0 ? REVERSE : FORWARD; }
        std::string_view move_block_reason(const Pawn& pawn) const override
        {
            return pawn.id == 3 ? "pawn_frozen" : "";
        }
    } hook;
    MatchRules rules;
    rules.move_modifiers = &hook;
    const PawnList pawns{on_ring(0, 10), on_ring(1, 2), in_yard(2), on_ring(3, 30), on_cell(4, 7), on_cell(8, 5),
        on_cell(9, 5), on_cell(10, 6), on_cell(11, 6)};
    // try_move leaves the pawns alone, so each call below starts from the same position.
    const auto go = [&](int id, int die) { return RuleEngine::try_move(*pawns.find(id), die, pawns, false, rules); };
    EXPECT_EQ(go(0, 3).captured_pawn, 4);
    // Pawn 0 goes from 10 down to 4, past the barriers on 6 and 5.
    EXPECT_EQ(go(0, 6).blocking_ring_index, 5) << "of two barriers, the one closer to the landing is reported";
    EXPECT_EQ(go(0, 4).reason, "landing_blocked_enemy_barrier");
    EXPECT_EQ(go(1, 2).new_progress, 0);
    // 2 - 3 would be -1: a pawn walking backwards can't go behind its own start.
    EXPECT_EQ(go(1, 3).reason, "reverse_before_start");
    // Leaving the yard isn't reversed; the pawn still appears on its start.
    EXPECT_EQ(go(2, 6).new_progress, 0);
    EXPECT_EQ(go(3, 1).reason, "pawn_frozen");
    // For green, cell 7 is a progress of 7 - 13 + 52 = 46, so one step forward gives 47.
    EXPECT_EQ(go(4, 1).new_progress, 47);
}

TEST(Board, SurvivesCellsThatDoNotExist)
{
    EXPECT_EQ(RuleEngine::get_ring_index({0, 9, PawnState::RING, 3}), -1);
    EXPECT_EQ(RuleEngine::get_start_tile_index(4), -1);
    EXPECT_EQ(RuleEngine::get_home_entry_ring_index(-1), -1);
    EXPECT_EQ(RuleEngine::get_barrier_owner_at(99, {on_ring(0, 3)}), -1);
    // The starts are 13 cells apart, so -13 and 52 would pass a check that only looks at the
    // remainder. The range has to be checked too.
    EXPECT_FALSE(RuleEngine::is_protected_ring_index(-13, SAFE_STARTS));
    EXPECT_FALSE(RuleEngine::is_protected_ring_index(52, SAFE_STARTS));
    EXPECT_FALSE(BoardConfig::is_start_ring_index(-13));
}

TEST(Board, FindsPawnsOnTheSameCell)
{
    const PawnList pawns{on_cell(0, 14), on_cell(4, 14), on_cell(8, 14), on_cell(9, 14), on_cell(5, 14), in_lane(1, 53),
        in_lane(2, 53), in_yard(3), at_centre(12), at_centre(13)};
    // The stack includes the pawn itself and counts all seats: pawns 0, 4, 8, 9 and 5 are on cell
    // 14.
    EXPECT_EQ(RuleEngine::get_stack_at(pawns[0], pawns).size(), 5);
    EXPECT_EQ(RuleEngine::get_stack_at(pawns[5], pawns).size(), 2);
    EXPECT_EQ(RuleEngine::get_stack_at(pawns[7], pawns).size(), 0);
    // Yard and centre have no stacks, although pawns 12 and 13 are both at the centre.
    EXPECT_EQ(RuleEngine::get_stack_at(pawns[8], pawns).size(), 0);
    // The red pair is complete earlier in the list, as pawn 5 comes last, so the order of the
    // seats decides and not that of the pawns.
    EXPECT_EQ(RuleEngine::get_barrier_owner_at(14, pawns), 1) << "green comes before red on that cell";
    EXPECT_EQ(RuleEngine::get_barrier_owner_at(14, pawns, NO_BARRIERS), -1);
    EXPECT_TRUE(RuleEngine::is_home_lane_barrier_at(0, 53, pawns));
    EXPECT_FALSE(RuleEngine::is_home_lane_barrier_at(3, 56, pawns));
    EXPECT_EQ(RuleEngine::get_ring_index(on_ring(12, 13)), 0);
    EXPECT_EQ(RuleEngine::get_home_entry_ring_index(1), 12);
}

TEST(Board, SurvivesInvalidRecords)
{
    // The fixed seed makes each run produce the same records, so a crash can be reproduced.
    Random random(7);
    // The smallest int is written as a difference because 2147483648 itself doesn't fit an int.
    const int numbers[] = {-2147483647 - 1, -13, -1, 0, 1, 2, 3, 4, 7, 26, 50, 53, 56, 57, 400, 2147483647};
    const auto any = [&] { return numbers[random.below(std::size(numbers))]; };
    for (int round = 0; round < 3000; round++) {
        PawnList pawns;
        // Two of three pawns stand on one of the four starts, so that barriers and gates are
        // frequent. The others get arbitrary fields, though eight of nine keep their proper id, so
        // that lookups by id still find them.
        for (int id = 0; id < 16; id++)
            pawns.add(random.below(3) ? on_cell(id, int(random.below(4)) * 13)
                                      : Pawn{random.below(9) ? id : any(), any(), PawnState(any()), any(), any()});
        // The first die is a real six, so that the code for leaving the yard is reached even if
        // the other two are nonsense.
        const DicePool dice{{1, 6}, {2, any()}, {3, any()}};
        const int seat = any();
        // Results are ignored from here on: the test passes if each call returns without a crash
        // or an endless loop.
        PawnMovePlanner::plan_six(seat, pawns, {}, true);
        for (const Pawn& pawn : pawns) {
            PawnMovePlanner::destinations_for_pawn(seat, pawn.id, pawns, dice, {}, true);
            PawnMovePlanner::plan_die_choice(pawn.player, pawn, dice[1], pawns, dice);
            RuleEngine::get_stack_at(pawn, pawns);
            RuleEngine::get_home_lane_index(pawn);
        }
        for (const auto difficulty : {AiDifficulty::RANDOM, AiDifficulty::GREEDY, AiDifficulty::HEURISTIC})
            AiStrategy::choose_die_and_pawn(difficulty, pawns[0].player, pawns, dice, {}, true, {}, random);
        RuleEngine::validate_scenario(pawns);
        // This comes last because it changes the pawns that the calls above read.
        RuleEngine::apply_move(pawns[0], dice[2].value, pawns, true);
    }
}
