/*
 * Compares the landings offered for a drag with a search that plays the dice one by one through
 * the rules, in random positions. Each position is set up and rolled, and is skipped if there is
 * nothing to choose. The first test then drags a pawn to each of its landings and restores the
 * position in between. The second plays one landing, sometimes undoes it, and compares the figures
 * with a fresh setup. The seeds are fixed, so a failing position can be repeated by its number.
 */
#include "engine/base/random.h"
#include "game/ludo/rules/pawn_move_planner.h"
#include "tests/table/board/hand/player.h"
#include <set>

using Landing = std::pair<PawnState, int>;

static std::vector<Pawn> _random_position(Random& random)
{
    std::vector<Pawn> pawns;
    // Four pawns for each of the four seats, so id / 4 is the seat.
    for (int id = 0; id < 16; id++) {
        // Half of the pawns are on the ring, a tenth each in the home lane, finished or captured,
        // and the rest in the yard. A captor is another seat: for id 5, seat 1 plus 3 gives 4 % 4
        // = 0.
        const int kind = random.between(0, 9);
        if (kind < 5)
            pawns.push_back(on_ring(id, random.between(0, 50)));
        else if (kind == 5)
            pawns.push_back({id, -1, PawnState::HOME_LANE, random.between(51, 55)});
        else if (kind == 6)
            pawns.push_back({id, -1, PawnState::FINI, 56});
        else if (kind == 7)
            pawns.push_back({id, -1, PawnState::CAPTURED, -1, (id / 4 + random.between(1, 3)) % 4});
        else
            pawns.push_back({id, -1, PawnState::MAISON, -1});
    }
    return pawns;
}

/// Finds all landings of a pawn by playing one die after another, as in a match.
static void _explore(int pawn_id, const PawnList& pawns, const DicePool& pool, const Ids& locked, bool double_six,
    const MatchRules& rules, std::set<Landing>& found)
{
    // Different orders may lead to the same place, and the set keeps it once: from 10 with 2 and
    // 3, the paths 12, 15 and 13, 15 give 12, 13 and 15.
    for (const Die& die : pool) {
        // Each branch plays on its own copy, so that one die doesn't change the position for the
        // next. pawn refers into this copy and shows the new place after the move.
        PawnList after = pawns;
        Pawn& pawn = *after.find(pawn_id);
        const DieChoicePlan plan =
            PawnMovePlanner::plan_die_choice(pawn.player, pawn, die, after, pool, locked, double_six, rules);
        if (!plan.legal)
            continue;
        DicePool left = pool;
        DieValues values;
        // A plan may use several dice for one choice. All of them leave the pool, and their values
        // are then played as one combined move.
        for (const int id : plan.die_ids) {
            values.add(pool.find(id)->value);
            left.remove_id(id);
        }
        const MoveResult move = values.size() > 1 ? RuleEngine::apply_combined_dice_move(pawn, values, after, rules)
                                                  : RuleEngine::apply_move(pawn, values[0], after, double_six, rules);
        ASSERT_TRUE(move.legal);
        found.insert({pawn.state, pawn.progress});
        // Breaking a gate costs another die, the first of those that are left.
        if (move.gate_break && !left.empty())
            left.remove_at(0);
        // A pawn that has captured is locked, so the search ends there.
        if (move.captured_pawn < 0)
            _explore(pawn_id, after, left, locked, double_six, rules, found);
    }
}

namespace {

struct Roll {
    int a, b;
};

}

/// Opens the choice of moves. Returns false if no pawn can move, or if a move that was played automatically can't be
/// undone.
static bool _offer(Player& player, const PawnList& position, Roll dice)
{
    // The board and the figures must get the same position before the turn starts.
    player.board().all_pawns = position;
    player.pawns().setup(position);
    player.turns().start_from_scenario(0);
    player.roll(dice.a, dice.b);
    // The roll may already have played a forced move. It is taken back, so that the choice starts
    // from the given position, and the comparison at the end rejects the position if that failed.
    if (player.turns().can_undo()) {
        player.turns().undo_moves_from(0);
        player.wait(0.5);
    }
    return player.turns().can_local_player_select() && player.board().all_pawns == position;
}

/// Drags the pawn to each landing, and back if that is allowed. The offered landings must be those that can be reached
/// by playing the dice one by one.
static void _check_position(Player& player, Random& random, Roll dice)
{
    TurnManager& turns = player.turns();
    // A copy, as the board changes with each landing that is played below.
    const PawnList before = player.board().all_pawns;
    const Ids selectable = RuleEngine::get_selectable_pawn_ids(
        0, before, turns.dice_pool(), {}, turns.double_six_active_this_turn(), turns.rules());
    ASSERT_FALSE(selectable.empty());
    const int carried = selectable[int(random.below(std::uint32_t(selectable.size())))];
    // The offer is compared for each pawn that can move, but only one of them is dragged.
    for (const int id : selectable) {
        std::set<Landing> reachable;
        _explore(id, before, turns.dice_pool(), {}, turns.double_six_active_this_turn(), turns.rules(), reachable);
        ASSERT_TRUE(turns.set_active_pawn(id));
        // Lets the controller notice the new selection without any time passing.
        player.tree.step(0);
        std::set<Landing> offered;
        for (const DragDestination& landing : player.drag().get_destinations())
            EXPECT_TRUE(offered.insert({landing.new_state, landing.new_progress}).second)
                << "a landing was offered twice";
        EXPECT_EQ(offered, reachable) << "pawn " << id;
    }
    ASSERT_TRUE(turns.set_active_pawn(carried));
    player.tree.step(0);
    // A copy, since playing a landing changes the controller's own list.
    const DragDestinations landings = player.drag().get_destinations();
    for (const DragDestination& landing : landings) {
        // Remaining dice may be played automatically, so the pawn needn't stay there.
        std::set<Landing> places;
        Object listener;
        // The callback refers to places, which is new for each landing, so the connection is tied
        // to a listener with the same short life.
        service<GameEvents>().move_played.connect(
            &listener, [&](const Pawn& pawn) { places.insert({pawn.state, pawn.progress}); });
        // The press is started directly, so it doesn't matter whether another figure covers the
        // pawn.
        player.drag().begin_pawn_press(carried, player.event(Player::Kind::PRESS, {0, 0}));
        player.touch(Player::Kind::MOVE, player.grip_for(landing.world));
        ASSERT_GE(player.drag().get_target_index(), 0);
        // Landings can be close together, so the target must be the intended one and not just any.
        ASSERT_TRUE(landing.is_same_landing(landings[std::size_t(player.drag().get_target_index())]));
        player.touch(Player::Kind::RELEASE, player.grip_for(landing.world));
        ASSERT_TRUE(places.contains({landing.new_state, landing.new_progress}));
        player.wait(0.5);
        // If the move can't be undone, the same position and dice are set up again. Either way the
        // next landing starts from the same state.
        if (turns.undo_moves_from(0)) {
            player.wait(0.5);
            ASSERT_EQ(player.board().all_pawns, before);
        } else
            ASSERT_TRUE(_offer(player, before, dice));
        ASSERT_TRUE(turns.set_active_pawn(carried));
        player.tree.step(0);
    }
}

TEST(Landings, AreOfferedAndPlayableInRandomPositions)
{
    constexpr int POSITIONS = 2000;
    Player player;
    player.turns().preferences.validate_moves_enabled = true;
    player.open();
    player.wait();
    Random random(8);
    int checked = 0;
    // Stops after the first failing position, as later ones would start from a damaged state.
    for (int i = 0; i < POSITIONS && !::testing::Test::HasFailure(); i++) {
        player.setup->rules = i % 2 ? MatchRules::classic() : MatchRules::tamo();
        // Odd positions use the classic rules with -1 in place of a second die, even ones the
        // other rules with two dice.
        player.board().reset_all_to_yard();
        player.board().apply_scenario(_random_position(random));
        const Roll dice{random.between(1, 6), i % 2 ? -1 : random.between(1, 6)};
        if (!_offer(player, PawnList(player.board().all_pawns), dice))
            continue;
        checked++;
        SCOPED_TRACE(fmt::format("position {}", i));
        _check_position(player, random, dice);
    }
    // Skipped positions prove nothing, so more than half must have been checked.
    EXPECT_GT(checked, POSITIONS / 2);
}

/// Returns the place, the size and the direction of each pawn.
static std::vector<Mat4> _looks(const Player& player)
{
    std::vector<Mat4> looks;
    for (const Pawn& pawn : player.pawns().shown_pawns())
        looks.push_back(player.figure(pawn.id).mesh_node->global_transform());
    return looks;
}

/// Checks that the board looks as if it had just been set up.
static void _expect_fresh_looks(Player& player)
{
    // The offer is cleared and the animations get time to end, since a selected or moving pawn
    // would differ from a fresh one.
    player.pawns().clear_offer();
    player.tree.run_for(2);
    const auto worn = _looks(player);
    const PawnList pawns = player.pawns().shown_pawns();
    player.pawns().setup(pawns);
    player.tree.run_for(0.5);
    const auto fresh = _looks(player);
    // Columns 0 to 2 of the matrix hold direction and size, column 3 the place. For finished pawns
    // only the place is compared.
    for (int i = 0; i < pawns.size(); i++)
        // Pawns that have finished can face any direction.
        for (int column = pawns[i].state == PawnState::FINI ? 3 : 0; column < 4; column++)
            ASSERT_LT(glm::distance(worn[std::size_t(i)][column], fresh[std::size_t(i)][column]), 0.01f)
                << "pawn " << pawns[i].id << " in state " << int(pawns[i].state) << " at " << pawns[i].progress;
}

TEST(Landings, MarkersDisappearAfterPlayingOrUndoing)
{
    Player player;
    player.turns().preferences.validate_moves_enabled = true;
    player.open();
    player.wait();
    Random random(5);
    int taken_back = 0;
    for (int i = 0; i < 600 && !::testing::Test::HasFailure(); i++) {
        player.board().reset_all_to_yard();
        player.board().apply_scenario(_random_position(random));
        const Roll dice{random.between(1, 6), random.between(1, 6)};
        if (!_offer(player, PawnList(player.board().all_pawns), dice))
            continue;
        SCOPED_TRACE(fmt::format("position {}", i));
        TurnManager& turns = player.turns();
        const Ids selectable = RuleEngine::get_selectable_pawn_ids(
            0, player.board().all_pawns, turns.dice_pool(), {}, turns.double_six_active_this_turn(), turns.rules());
        turns.set_active_pawn(selectable[int(random.below(std::uint32_t(selectable.size())))]);
        player.tree.step(0);
        const DragDestinations landings = player.drag().get_destinations();
        const DragDestination& landing = landings[random.below(std::uint32_t(landings.size()))];
        ASSERT_TRUE(turns.play_pawn_to_landing(turns.get_active_pawn_id(), landing.new_state, landing.new_progress));
        player.wait();
        // The pause varies, so that an undo or the comparison starts at different moments after
        // the move.
        player.tree.run_for(random.between(0.0, 1.0));
        // Only odd positions are undone, and the count below makes sure that this happened often
        // enough.
        if (i % 2 && turns.undo_moves_from(0)) {
            player.wait();
            taken_back++;
        }
        _expect_fresh_looks(player);
    }
    EXPECT_GT(taken_back, 50);
}
