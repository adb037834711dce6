/*
 * Derives a tournament's scoring rules and its three prizes from its own fields and the shared pay
 * table.
 */
#include "server/tournaments/tournament.h"
#include "game/shared/goods/tournament_pay.h"

EventScoring Tournament::scoring() const
{
    const auto& pay = TournamentPay::shared();
    return {.id = id,
        .starts_at = starts_at,
        .ends_at = ends_at,
        .win = pay.win,
        .played = pay.played,
        .counted_a_day = has_rounds() ? 0 : pay.counted_a_day,
        .people = has_rounds() ? 1 : 2};
}

std::array<int, 3> Tournament::prizes() const
{
    constexpr int SECOND = 30, THIRD = 20; // per cent
    // Divisions round down and the first prize takes the rest: 101 to share gives 51, 30 and 20.
    const int shared = pot - pot * RAKE_PERCENT / 100, second = shared * SECOND / 100, third = shared * THIRD / 100;
    return {shared - second - third, second, third};
}
