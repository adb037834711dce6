/*
 * Picks one action at a time for a computer player in a race: a move, a mine or waiting.
 * choose_action() finds the best move with choose_move(), rates a mine on the cell that opponents
 * threaten most, and compares both on the same scale of scores. Moves below MIN_MOVE_SCORE are
 * held back unless better dice wouldn't help. The session and the pawns are only read; carrying
 * out the action is up to the caller.
 */
#include "game/ludo/runner_rules/runner_ai.h"
#include <limits>

using B = BoardConfig;

double RunnerAi::score_move(const RunnerMove& move, const PawnList& pawns, int wave_front, int wave_speed)
{
    const Pawn* pawn = pawns.find(move.pawn);
    if (!pawn)
        return -1000;
    const int from = pawn->progress;
    const bool is_on_ring = pawn->state == PawnState::RING;
    double score = 0;
    // A mine costs more the further the pawn has come. For a ring move from progress 20 to 24, the
    // score is -80 + 4 + 1 = -75, far below MIN_MOVE_SCORE.
    if (move.mine >= 0)
        score -= 60 + std::max(0, from);
    if (move.state == PawnState::FINI)
        score += 100;
    else if (is_on_ring && move.state == PawnState::HOME_LANE)
        score += 45;
    if (pawn->state == PawnState::MAISON)
        score += 35;
    else
        score += move.progress - from + 0.05 * from;
    if (move.mine >= 0)
        return score;
    if (move.bonus != NO_BONUS)
        score += 18;
    // The wave next covers what lies just ahead of its front: with front 10 and speed 3, progress
    // 11 to 13 is swept, while 10 and 14 aren't.
    const auto will_be_swept = [&](bool on_ring, int progress) {
        return on_ring && wave_front >= 0 && progress > wave_front && progress <= wave_front + wave_speed;
    };
    const bool was_in_danger = will_be_swept(is_on_ring, from);
    const bool will_be_in_danger = will_be_swept(move.state == PawnState::RING, move.progress);
    if (was_in_danger && !will_be_in_danger)
        score += 40;
    if (!was_in_danger && will_be_in_danger)
        score -= 25;
    return score;
}

std::optional<RunnerMove> RunnerAi::choose_move(
    const RunnerSession::Moves& moves, const PawnList& pawns, int wave_front, int wave_speed)
{
    std::optional<RunnerMove> best;
    double best_score = -std::numeric_limits<double>::infinity();
    for (const RunnerMove& move : moves) {
        // Between equal moves, prefer the one with the higher die.
        const double score = score_move(move, pawns, wave_front, wave_speed) + 0.01 * move.value;
        if (score > best_score) {
            best = move;
            best_score = score;
        }
    }
    return best;
}

RunnerAi::MineCell RunnerAi::best_mine_cell(const RunnerSession& session, int seat, const PawnList& pawns)
{
    // Adds up, per ring cell, the dice with which active opponents could land there. A pawn at
    // progress 10, with the home lane still far off, adds 0.7 at 11 and 16 and 1 at 12 to 15.
    // Several pawns can push a cell above 1.
    std::array<double, B::RING_SIZE> threats{};
    for (const Pawn& pawn : pawns) {
        if (pawn.player == seat || pawn.state != PawnState::RING || !session.is_active(pawn.player))
            continue;
        for (int die = 1; die <= 6 && pawn.progress + die < B::HOME_ENTRY_PROGRESS; die++)
            threats[std::size_t(session.ring_of(pawn.player, pawn.progress + die))] += die == 1 || die == 6 ? 0.7 : 1;
    }
    MineCell best;
    // The best threat starts at 0, so a cell that no opponent can reach isn't chosen, and the
    // result keeps cell -1 if there is no other.
    for (const int cell : session.free_mine_cells(pawns))
        if (threats[std::size_t(cell)] > best.threat)
            best = {cell, threats[std::size_t(cell)]};
    return best;
}

/// True if each move with any die would end on a mine, so that it's useless to wait for better dice.
static bool _is_walled_in(RunnerSession session, int seat, const PawnList& pawns)
{
    // The session is a copy, so its dice can be replaced by one of each value, all unused.
    session.dice = {1, 2, 3, 4, 5, 6};
    session.used = {};
    const auto moves = session.legal_moves(seat, pawns);
    return std::all_of(moves.begin(), moves.end(), [](const RunnerMove& move) { return move.mine >= 0; });
}

/// True if a pawn of the seat has left the start cell and hasn't arrived yet.
static bool _is_under_way(int seat, const PawnList& pawns)
{
    return std::any_of(pawns.begin(), pawns.end(), [seat](const Pawn& pawn) {
        return pawn.player == seat && pawn.progress > 0 && !RuleEngine::is_finished(pawn);
    });
}

RunnerAi::Action RunnerAi::choose_action(const RunnerSession& session, int seat, const PawnList& pawns)
{
    const Ids free_dice = session.free_dice(seat);
    if (free_dice.empty())
        return {};
    const RunnerConfig& config = session.config;
    const int wave = config.wave ? session.waves[std::size_t(seat)] : -1;
    const auto move = choose_move(session.legal_moves(seat, pawns), pawns, wave, config.wave_speed);
    // Without a move, a mine with any score beats this value.
    const double move_score =
        move ? score_move(*move, pawns, wave, config.wave_speed) : -std::numeric_limits<double>::infinity();

    if (config.placed_mines) {
        const DieValues dice = session.dice_for(seat);
        const int weakest =
            *std::min_element(free_dice.begin(), free_dice.end(), [&](int a, int b) { return dice[a] < dice[b]; });
        const MineCell place = best_mine_cell(session, seat, pawns);
        // For threat 2 and a weakest die of 1, this gives 6 + 16 - 1.5 = 20.5. It drops to 8.5 if
        // the seat already has all its mines, and further to 4.5 if the best move needs the same
        // die.
        double score = 6 + 8 * place.threat - 1.5 * dice[weakest];
        const bool is_full = session.mine_count(seat) >= config.max_mines_per_player;
        if (is_full)
            score -= 12;
        if (move && move->die == weakest)
            score -= 4;
        // Otherwise, players whose pawns all stand on their start cells would mine each other for minutes.
        const bool has_to_leave = is_full && move_score >= MIN_MOVE_SCORE && !_is_under_way(seat, pawns);
        if (place.cell >= 0 && score > move_score && !has_to_leave)
            return {.kind = Action::MINE, .die = weakest, .cell = place.cell};
    }
    // The seat waits rather than play a poor move, unless each value from 1 to 6 would end on a
    // mine too.
    if (!move || (move_score < MIN_MOVE_SCORE && !_is_walled_in(session, seat, pawns)))
        return {};
    return {.kind = Action::MOVE, .die = move->die, .pawn = move->pawn, .progress = move->progress};
}
