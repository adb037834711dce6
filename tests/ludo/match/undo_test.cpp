/*
 * Checks that undoing moves puts a Ludo match back exactly as it was, first in random play and
 * then in two fixed positions. The random player keeps its own books from the events of the match:
 * moves played, moves validated, and progress held back until a move is confirmed. These books
 * must agree whenever a turn is validated. The fixed tests pin the cells offered for an undo, the
 * order of the events and the point behind which nothing can be undone.
 */
#include "game/ludo/match/turns/held_progress.h"
#include "tests/ludo/match/table.h"

namespace {

/// Plays random moves for people who confirm their turns, and undoes some of them.
class Waverer {
public:
    // The handlers capture this, so a Waverer must stay where it was constructed. They are bound
    // to _ear because the table outlives the player: each seed brings a new one.
    Waverer(Table& table, std::uint64_t seed) : _table(table), _random(seed)
    {
        table.events.turn_validation_changed.connect(&_ear, [this](int, const ValidationView& view) { _view = view; });
        table.events.move_played.connect(
            &_ear, [this](const Pawn& pawn, int value) { _played.emplace_back(pawn.id, value); });
        table.events.move_validated.connect(
            &_ear, [this](const Pawn& pawn, int value) { _validated.emplace_back(pawn.id, value); });
        // Undone moves must have left no trace by now: no validation, no count and nothing still
        // held. The books are then emptied for the next turn.
        table.events.turn_validated.connect(&_ear, [this] {
            EXPECT_EQ(_validated, _played);
            EXPECT_EQ(_counted, int(_played.size()));
            EXPECT_TRUE(_progress.is_empty());
            _played.clear();
            _validated.clear();
            _counted = 0;
        });
        // Like a mission: counts moves when they are shown.
        table.events.pawn_advanced.connect(&_ear,
            [this](const ShownPawn& pawn) { EXPECT_TRUE(_progress.stash_if_held(pawn, [this] { _counted++; })); });
        table.events.move_confirmed.connect(&_ear, [this](int serial) { _progress.release(serial); });
        table.events.move_undone.connect(&_ear, [this](const UndoRecord& record) {
            _progress.drop(record.serial);
            _undone++;
        });
    }

    void play(int steps)
    {
        auto& turns = _table.turns;
        for (int i = 0; i < steps && turns.state() != TurnState::GAME_OVER; i++) {
            turns.request_roll();
            turns.validate_turn();
            // Half of the selections try an undo first. The state is checked again afterwards,
            // because a move that became final may have ended the selection.
            if (turns.state() == TurnState::WAITING_FOR_SELECTION && _random.below(2))
                _play_and_undo();
            if (turns.state() == TurnState::WAITING_FOR_SELECTION)
                _play_one();
        }
    }
    int undone() const { return _undone; }

private:
    void _play_one()
    {
        auto& turns = _table.turns;
        const auto choice = AiStrategy::choose_die_and_pawn(AiDifficulty::RANDOM, turns.active_player(),
            _table.match.board.all_pawns, turns.dice_pool(), turns.locked_pawn_ids(),
            turns.double_six_active_this_turn(), turns.rules(), _random);
        ASSERT_TRUE(choice && turns.set_active_pawn(choice->pawn.id));
        const auto landings = turns.get_pawn_destinations(choice->pawn.id);
        const auto& landing = landings[_random.below(std::uint32_t(landings.size()))];
        ASSERT_TRUE(turns.play_pawn_to_landing(choice->pawn.id, landing.new_state, landing.new_progress));
    }
    void _play_and_undo()
    {
        auto& turns = _table.turns;
        // One landing can spend several dice and so add several moves to undo. The depth before it
        // tells how far to go back.
        const int depth = _view.undo_depth;
        const auto played = _played;
        const PawnList pawns = _table.match.board.all_pawns;
        const DicePool dice = turns.dice_pool();
        const Ids locked = turns.locked_pawn_ids();
        _play_one();
        if (!turns.can_undo() || _view.undo_depth <= depth)
            return; // a bonus roll has begun, so the move is final
        // Half of the time, one call goes back the whole way and the loop below finds nothing to
        // do. Otherwise the loop goes back move by move, and must reach the same position.
        if (_random.below(2))
            EXPECT_TRUE(turns.undo_moves_from(depth));
        while (_view.undo_depth > depth)
            ASSERT_TRUE(turns.undo_last_move());
        EXPECT_EQ(_table.match.board.all_pawns, pawns);
        EXPECT_EQ(turns.dice_pool(), dice);
        EXPECT_EQ(turns.locked_pawn_ids(), locked);
        EXPECT_EQ(turns.state(), TurnState::WAITING_FOR_SELECTION);
        // The undone moves are already in _played but will never be validated, so the comparison
        // at the end of the turn would fail without the old copy.
        _played = played;
    }

    Table& _table;
    Random _random;
    Object _ear;
    ValidationView _view;
    HeldProgress _progress;
    std::vector<std::pair<int, int>> _played, _validated;
    int _counted = 0;
    int _undone = 0;
};

}

TEST(Undo, RestoresEverything)
{
    Table table;
    table.turns.preferences.validate_moves_enabled = true;
    MatchRules open_board = MatchRules::tamo();
    open_board.barriers_enabled = false;
    int undone = 0;
    // Rules and seats both follow seed % 3: tamo has two players, classic three and the open board
    // four. HasFailure() is needed because a failed ASSERT in the Waverer only leaves its own
    // method.
    for (int seed = 0; seed < 60 && !testing::Test::HasFailure(); seed++) {
        const MatchRules rules[] = {MatchRules::tamo(), MatchRules::classic(), open_board};
        table.open(rules[seed % 3], 2 + seed % 3);
        Waverer player(table, std::uint64_t(seed));
        table.match.dice.set_seed_value(std::uint64_t(seed));
        player.play(3000);
        undone += player.undone();
        EXPECT_EQ(table.turns.state(), TurnState::GAME_OVER) << seed;
    }
    // Without this, the test would also pass if no move could ever be undone.
    EXPECT_GT(undone, 1000);
}

TEST(Undo, OffersThePreviousCellsOfAPawnAndUndoesSeveralMoves)
{
    Table table;
    auto& board = table.match.add<SlowBoard>();
    table.turns.preferences.validate_moves_enabled = true;
    // Pawn 8 starts from cell 26, so its progress of 39 means cell 65 - 52 = 13, where pawn 0 will
    // land and capture it.
    table.open(MatchRules::tamo(), 2, {on_ring(0, 10), on_ring(1, 20), on_ring(8, 39)}, &board);
    table.roll(2, 1);
    table.tree.run_for(2);
    table.turns.play_pawn_to_landing(0, PawnState::RING, 13);
    EXPECT_FALSE(table.turns.can_undo()); // the move is still being shown
    table.tree.run_for(5);
    EXPECT_TRUE(table.turns.get_undo_returns(1).empty());
    const auto returns = table.turns.get_undo_returns(0);
    ASSERT_EQ(returns.size(), 2u);
    // The latest move comes first: going back to 12 undoes the die of 1, going back to 10 undoes
    // both dice.
    EXPECT_EQ(returns[0].new_progress, 12);
    EXPECT_EQ(returns[1].new_progress, 10);
    board.log.clear();
    table.heard();
    EXPECT_TRUE(table.turns.undo_moves_from(returns[1].undo_index));
    EXPECT_EQ(table.heard(), R"(die_queue_changed
active_pawn_changed
dice_pool_changed
turn_validation_changed
presentation_busy_changed
turn_state_changed
pawns_offered
turn_validation_changed
)");
    table.tree.run_for(5);
    EXPECT_EQ(board.log, "undo 2\nundo 0\noffer 2\n");
    EXPECT_EQ(table.pawn(8), (Pawn{8, 2, PawnState::RING, 39, -1}));
}

TEST(Undo, StopsAtABonusRollAndAtTheEndOfTheTurn)
{
    Table table;
    auto& turns = table.turns;
    turns.preferences.validate_moves_enabled = true;
    table.open(MatchRules::classic(), 2, {on_ring(0, 10), on_ring(1, 20)});
    table.roll(6);
    EXPECT_TRUE(turns.tap_die(0));
    EXPECT_FALSE(turns.undo_last_move());
    table.roll(3);
    turns.set_active_pawn(1);
    turns.apply_die_to_active_pawn(1);
    EXPECT_EQ(turns.state(), TurnState::WAITING_FOR_VALIDATION);
    // Depth 0 lies before the bonus roll, so this is refused although the last move can still be
    // undone.
    EXPECT_FALSE(turns.undo_moves_from(0));
    table.events.undo_requested.emit();
    EXPECT_EQ(turns.state(), TurnState::WAITING_FOR_SELECTION);
    EXPECT_EQ(table.pawn(1).progress, 20);
    turns.set_active_pawn(0);
    turns.apply_die_to_active_pawn(1);
    table.heard();
    turns.preferences.validate_moves_enabled = false;
    table.events.validation_requested.emit();
    // Each move is confirmed before turn_validated, which the Waverer relies on. The undone move
    // used up serial 1, so its replacement has serial 2.
    EXPECT_EQ(table.heard("move_confirmed turn_validated turn_ended"), R"(turn_state_changed
turn_validation_changed
move_validated
move_confirmed [0]
move_validated
move_confirmed [2]
turn_validated [0]
die_queue_changed
active_pawn_changed
turn_ended [0,2]
turn_state_changed
validation_requested
)");
}
