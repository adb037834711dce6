/*
 * Plays a race from a coroutine: after each wait it looks for the runner controller, then either
 * prints the final order of seats and ends, or requests the chosen move if its score is high
 * enough.
 */
#include "tools/gallery/table/runner/stand_in.h"
#include "engine/scene/tree.h"
#include "game/table/board/board_manager.h"
#include "game/table/runner/controller/runner_controller.h"

Task<> StandIn::_play()
{
    const std::int64_t began = tree().clock().milliseconds();
    // The time is checked before the wait, so a round may still end about 0.9 s after `_length`.
    while (double(tree().clock().milliseconds() - began) / 1000 <= _length) {
        co_await seconds(0.9);
        auto* race = tree().root().find<RunnerController>("RunnerController");
        if (!race)
            continue;
        if (race->is_over()) {
            std::vector<int> order;
            for (const auto& row : race->leaderboard())
                order.push_back(row.seat);
            co_return fmt::print("course finie : [{}]\n", fmt::join(order, ", "));
        }
        const PawnList& pawns = race->board_manager->all_pawns;
        const auto move = race->can_act() ? RunnerAi::choose_move(race->legal_moves_for(), pawns) : std::nullopt;
        if (move && RunnerAi::score_move(*move, pawns) >= RunnerAi::MIN_MOVE_SCORE)
            race->request_move(move->die, move->pawn);
    }
}
