#include "game/ludo/rules/seeded_game.h"
#include "tests/ludo/rules/board.h"
#include <gtest/gtest.h>

static std::optional<AiCandidate> choose(AiDifficulty difficulty, const PawnList& pawns, const DicePool& pool)
{
    Random random;
    return AiStrategy::choose_die_and_pawn(difficulty, 0, pawns, pool, {}, false, TAMO_RULES, random);
}

TEST(AiStrategy, PrefersUsefulMoves)
{
    const auto best = [](AiDifficulty difficulty, const PawnList& pawns, const DicePool& pool) {
        const auto choice = choose(difficulty, pawns, pool);
        return choice ? std::pair(choice->pawn.id, choice->die_id) : std::pair(-1, -1);
    };
    const PawnList chance{in_lane(0, 53), on_ring(1, 10), on_cell(8, 13)};
    EXPECT_EQ(best(AiDifficulty::GREEDY, chance, {{5, 3}}), std::pair(1, 5)) << "a capture is better than finishing";
    EXPECT_EQ(best(AiDifficulty::GREEDY, {on_ring(0, 10), on_ring(1, 10)}, {{5, 3}, {6, 3}}), std::pair(0, 5))
        << "the first of several equal moves is chosen";
    EXPECT_EQ(best(AiDifficulty::GREEDY, {in_yard(0)}, {{5, 3}}), std::pair(-1, -1));
    // Both pawns end 30 cells further, but a red pawn stands two cells behind the first landing.
    const PawnList risk{on_ring(0, 27), on_ring(1, 20), on_cell(8, 29)};
    EXPECT_EQ(best(AiDifficulty::GREEDY, risk, {{5, 4}}), std::pair(0, 5));
    EXPECT_EQ(best(AiDifficulty::HEURISTIC, risk, {{5, 4}}), std::pair(1, 5));
}

TEST(AiStrategy, ScoresMovesByTheFormula)
{
    const PawnList pawns{on_ring(0, 10), on_cell(8, 14), on_cell(9, 12)};
    const AiCandidate capture = *choose(AiDifficulty::HEURISTIC, pawns, {{1, 4}});
    EXPECT_EQ(AiStrategy::score_greedy(capture), 1014);
    EXPECT_EQ(AiStrategy::score_heuristic(capture, pawns, TAMO_RULES), 800 + 15 * 40 + 14 - 30);

    // An opponent can reach the cell with a two from the ring, or with a six from the yard of green.
    const auto risk = [](const PawnList& pawns, int progress) {
        MoveResult result;
        result.new_state = PawnState::RING;
        result.new_progress = progress;
        return AiStrategy::capture_risk_after(0, 0, pawns, result, TAMO_RULES);
    };
    EXPECT_EQ(risk({in_yard(0), on_cell(8, 11), in_yard(4), in_yard(5)}, 13), 2 / 6.0);
    EXPECT_EQ(risk({in_yard(0), on_ring(1, 13), on_cell(8, 11)}, 13), 0) << "two pawns on a cell are safe";
    EXPECT_EQ(risk({on_ring(1, 13), on_cell(8, 11)}, 13), 0) << "the pawn doesn't exist";
}

TEST(AiStrategy, HarderLevelsWinMoreOften)
{
    // By chance alone, there would be 500 wins, and more than 550 only once in a thousand runs.
    EXPECT_GT(SeededGame::wins_in_thousand(AiDifficulty::GREEDY, AiDifficulty::RANDOM), 750);
    EXPECT_GT(SeededGame::wins_in_thousand(AiDifficulty::HEURISTIC, AiDifficulty::GREEDY), 550);
}
