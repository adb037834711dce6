/*
 * Reads the fees, points and rewards of tournaments from a single record, with the smallest value
 * that each number may have. `shared` loads it at the first call and hands out the same object
 * afterwards.
 */
#include "game/shared/goods/tournament_pay.h"

void TournamentPay::OrganizerReward::read(Record& record)
{
    record.field("players", players, 1);
    record.field("gems", gems, 0);
    record.field("item", item);
}

void TournamentPay::read(Record& record)
{
    record.field("entry_fees", entry_fees);
    record.field("win", win, 0);
    record.field("played", played, 0);
    record.field("counted_a_day", counted_a_day, 1);
    record.field("matches_to_qualify", matches_to_qualify, 1);
    record.field("arena", arena);
    record.field("podium", podium);
    // Each entry of this list is a record of its own, described by `OrganizerReward::read`.
    record.field("organizers", organizers);
}

const TournamentPay& TournamentPay::shared()
{
    static const auto pay = load_record<TournamentPay>("resources/goods/tournaments");
    return pay;
}
