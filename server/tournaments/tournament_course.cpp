/*
 * Carries tournaments from their start through the rounds to the podium, the prizes and the
 * refunds, by timers and not by requests of players. `_go_on` holds everything back while play
 * isn't possible, makes up for lost time once, and then hands the tournaments that are due to
 * `_go_on_with`, which begins another round or finishes. `_set_alarm` derives the next wake-up
 * from `next_at` in the database. The steps change a copy of the tournament, so nothing counts
 * before `_store`. Refunds run beside this on their own timer, in batches, led by the mark
 * `is_going_home`.
 */
#include "engine/base/text.h"
#include "game/shared/goods/tournament_pay.h"
#include "server/matches/match_ends.h"
#include "server/notifications/notifications.h"
#include "server/tournaments/tournaments.h"
#include <numeric>

// Each tournament goes on by itself, whatever its players do or don't do.

static constexpr std::int64_t MINUTE = 60;

// The callers here sort out arenas first: there, `round` and `rounds` are both 0 and would pass
// for a last round.
bool Tournaments::_is_complete(const Tournament& tournament) const
{
    return tournament.state == Tournament::RUNNING && tournament.round == tournament.rounds
        && _rounds.is_decided(tournament);
}

/// Postpones tournaments with rounds by the time in which nobody could play.
void Tournaments::_recover()
{
    // An open tournament whose start is still ahead keeps at least this long for checking in.
    constexpr std::int64_t LEAST_TO_CHECK_IN = 5 * MINUTE;
    // The greatest possible time also takes in tournaments that aren't due yet.
    for (Tournament& tournament : _due(std::numeric_limits<std::int64_t>::max())) {
        // Arenas keep their fixed times, and a last round that is decided only needs to be
        // finished, not prolonged.
        if (!tournament.has_rounds() || _is_complete(tournament))
            continue;
        // A running round gets its full length again, counted from now. If the start was missed,
        // players get the whole 15 minutes to check in.
        const std::int64_t least_left = tournament.state == Tournament::RUNNING ? tournament.round_minutes * MINUTE
            : tournament.next_at <= _now()                                      ? Tournament::CHECK_IN_SECONDS
                                                                                : LEAST_TO_CHECK_IN;
        // A round of 30 minutes with 10 left is moved by 20 minutes, and a start that is 2 minutes
        // ahead by 3. A start in an hour gives 5 - 60, which is negative, so nothing moves.
        const std::int64_t lost = std::max<std::int64_t>(0, _now() + least_left - tournament.next_at);
        // Once the tournament runs, its start is a fact and stays; only the end of the round and
        // the planned end move.
        if (tournament.state == Tournament::OPEN)
            tournament.starts_at += lost;
        tournament.next_at += lost;
        tournament.ends_at += lost;
        _store(tournament);
    }
}

// Each way out sets `_next_step` again or leaves that to `_set_alarm`; a new early return has to
// do the same, or the tournaments stand still.
void Tournaments::_go_on()
{
    // A round due at 12:00 waits for its unfinished matches until 13:00 at the latest, so that one
    // endless match can't hold up everybody else.
    constexpr std::int64_t MOST_OVERTIME = 60 * MINUTE;
    constexpr double SOON = 5;
    if (const double doubt = _back_end.seconds_in_doubt(); doubt > 0)
        return _next_step.set(doubt);
    if (_back_end.part<MatchEnds>().are_waiting())
        return _next_step.set(SOON); // the winners of these matches aren't known yet
    // Without the part that holds the switches, nothing counts as switched off.
    auto* switches = _back_end.find<FeatureSwitches>();
    if (switches && (switches->why_off("quick_match") || switches->why_off("events"))) {
        // The pause costs players time, so `_recover` has to run again once matches are possible.
        _has_recovered = false;
        return _next_step.set(double(MINUTE));
    }
    // Recovery must run once per interruption and not at each step: it gives a running round its
    // full length from now, so repeating it would push the end away for good.
    if (!_has_recovered) {
        const Reply done = _back_end.calls.together([&] {
            _recover();
            return Reply();
        });
        // The flag is still false here, so the next try begins with the recovery again.
        if (!done.refusal.empty())
            return _next_step.set(SOON);
        _has_recovered = true;
    }
    for (const Tournament& tournament : _due(_now())) {
        // Nobody loses a match because the round is over.
        if (_matches.contains(tournament.id) && _now() < tournament.next_at + MOST_OVERTIME)
            continue;
        _back_end.calls.together([&] {
            // The operator may have withdrawn it a moment ago.
            if (const auto present = find(tournament.id); present && !present->is_over())
                _go_on_with(*present);
            return Reply();
        });
    }
    _set_alarm();
}

void Tournaments::_set_alarm()
{
    constexpr std::int64_t AGAIN = MINUTE, LONGEST = 60 * MINUTE; // the clock may be set meanwhile
    // The query relies on the order of `Tournament::State`: OPEN is 0 and RUNNING is 1, and the
    // states from 2 on need no more steps.
    const auto next = _database.first<std::int64_t>("SELECT next_at FROM tournaments WHERE state < 2 "
                                                    "ORDER BY next_at LIMIT 1");
    if (!next)
        return _next_step.stop();
    // A step due in 90 seconds is awaited exactly, and one in three hours is looked at again after
    // an hour. One that is overdue, such as a round waiting for its matches, is tried again each
    // minute.
    _next_step.set(double(*next > _now() ? std::min(*next - _now(), LONGEST) : AGAIN));
}

// An arena passes here twice: the first time it starts and returns, the second time it has no
// rounds to begin and finishes. With rounds, the first pass goes straight on to round 1, and later
// ones close the old round before the next.
void Tournaments::_go_on_with(Tournament tournament)
{
    if (tournament.state == Tournament::OPEN) {
        tournament.state = Tournament::RUNNING;
        // This is for arenas, whose next step is their end. `_begin_round` replaces it with the
        // end of the round.
        tournament.next_at = tournament.ends_at;
        // The number of rounds is settled once, by the players who have checked in, and later
        // departures don't change it.
        tournament.rounds = tournament.has_rounds() ? Rounds::count_for(present_count(tournament)) : 0;
        if (!tournament.has_rounds())
            return _store(tournament);
    } else if (tournament.has_rounds())
        for (const std::string& user_id : _rounds.close(tournament))
            _tell(tournament, user_id, HAS_WAITED);
    // With fewer than two players left there is nobody to pair, so the tournament ends early, even
    // before its first round.
    if (tournament.round < tournament.rounds && _rounds.player_count(tournament) > 1)
        _begin_round(tournament);
    else
        _finish(tournament);
}

void Tournaments::_begin_round(Tournament& tournament)
{
    // The round number goes up before `_rounds.begin`, which gets the tournament with the new
    // round already in it.
    const std::int64_t length = tournament.round_minutes * MINUTE;
    tournament.round++;
    tournament.next_at = _now() + length;
    // If round 2 of 5 begins at 12:00 with 30 minutes each, it ends at 12:30 and the tournament at
    // 12:30 + 3 * 30 minutes = 14:00. Overtime of former rounds is thereby included.
    tournament.ends_at = tournament.next_at + (tournament.rounds - tournament.round) * length;
    _store(tournament);
    _rounds.begin(tournament);
}

// ---------------------------------------------------------------------------------------------------------------------
// The podium

/// Players who are qualified come first, then those who have taken part at all.
Tournaments::Result Tournaments::_result_of(const Tournament& tournament) const
{
    Result result;
    // `others` starts with the members and shrinks as `take` moves them out, so nobody gets two
    // places, and those left over have not taken part.
    std::vector<Member> others = members(tournament), hardly;
    const auto& scores = _back_end.part<EventScores>();
    const int least_played = TournamentPay::shared().matches_to_qualify;
    const auto is_qualified = [&](const Member& member) {
        return tournament.has_rounds() ? tournament.round > 0 && member.is_present
                                       : scores.score_of(member.user_id, tournament.id).played >= least_played;
    };
    // Players who have left get no place, but `_finish` still counts them among the qualified.
    std::ranges::copy_if(_members(tournament, true), std::back_inserter(result.gone), is_qualified);
    const auto take = [&](const std::string& user_id, std::vector<Member>& into) {
        const auto found = std::ranges::find(others, user_id, &Member::user_id);
        if (found == others.end())
            return; // the player has left
        into.push_back(std::move(*found));
        others.erase(found);
    };
    if (!tournament.has_rounds())
        for (const auto& score : scores.best_of(tournament.id, INT_MAX))
            take(score.user_id, score.played >= least_played ? result.order : hardly);
    else if (tournament.round > 0) // otherwise, nobody had an opponent
        for (const std::string& user_id : _rounds.standings(tournament))
            take(user_id, result.order);
    // The sizes are read between the insertions, as they mark the borders within `order`. With 3
    // qualified, 2 who hardly played and 4 others, `qualified` is 3, `taken_part` is 5 and `order`
    // holds 9.
    result.qualified = result.order.size();
    result.order.insert(result.order.end(), hardly.begin(), hardly.end());
    result.taken_part = result.order.size();
    result.order.insert(result.order.end(), others.begin(), others.end());
    return result;
}

void Tournaments::_finish(Tournament& tournament)
{
    const Result result = _result_of(tournament);
    for (std::size_t i = 0; i < result.order.size(); i++)
        _database.run("UPDATE tournament_members SET place = $1 WHERE tournament_id = $2 AND user_id = $3", i + 1,
            tournament.id, result.order[i].user_id);
    std::vector<Member> qualified(result.order.begin(), result.order.begin() + std::ptrdiff_t(result.qualified));
    qualified.insert(qualified.end(), result.gone.begin(), result.gone.end());
    std::set<std::string> phones;
    tournament.qualified = 0;
    for (const Member& member : qualified) {
        // The best placed player on a phone counts and the others go into `same_phone`: three on
        // one phone add 2 there. The phone is noted even if its first player is a newcomer.
        // Members without a known device aren't compared.
        const bool is_known_phone = !member.device.empty() && !phones.insert(member.device).second;
        tournament.same_phone += is_known_phone;
        tournament.qualified += !is_known_phone && !is_newcomer(member.user_id);
    }
    tournament.state = Tournament::OVER;
    tournament.ends_at = std::min(tournament.ends_at, _now());
    // The minimum is compared before newcomers and shared phones are taken out, and includes
    // players who have left: three present and one gone are enough. Somebody qualified must still
    // be there to receive the first prize.
    if (tournament.entry_fee > 0 && result.qualified > 0 && qualified.size() >= Tournament::MIN_QUALIFIED)
        _pay_prizes(tournament, result);
    else if (tournament.entry_fee > 0)
        tournament.refund = "too_few";
    _store(tournament);
    if (!tournament.refund.empty())
        _refund_all(tournament);
    const auto& titles = TournamentPay::shared().podium;
    // Titles need less than prizes: one match in an arena is enough for `taken_part`, while
    // `_pay_prizes` stops at `qualified`.
    for (std::size_t i = 0; i < std::min(result.taken_part, titles.size()); i++)
        _give_title(tournament, result.order[i].user_id, titles[i]);
    finished.emit(tournament);
}

/// Prizes that would be for players who have left go to the first one.
void Tournaments::_pay_prizes(const Tournament& tournament, const Result& result)
{
    auto prizes = tournament.prizes();
    // `_finish` only calls this with at least one qualified player; otherwise the sum below would
    // go to nobody.
    const std::size_t winners = std::min(prizes.size(), result.qualified);
    // If the prizes were 500, 300 and 200 with two qualified players, the first would get 500 +
    // 200 = 700 and the second 300.
    prizes[0] = std::accumulate(prizes.begin() + std::ptrdiff_t(winners), prizes.end(), prizes[0]);
    for (std::size_t i = 0; i < winners; i++) {
        const std::string& user_id = result.order[i].user_id;
        _economy.pay(user_id, {.coins = prizes[i]}, PLACE, tournament.id + ":prize");
        _database.run("UPDATE tournament_members SET prize = $1 WHERE tournament_id = $2 AND user_id = $3", prizes[i],
            tournament.id, user_id);
    }
}

/// Gives everybody their fee back, and tells them if the tournament was called off.
void Tournaments::_refund_all(const Tournament& tournament)
{
    // Those who have left are included only if there is a fee to return. Without one, the mark
    // just serves to tell the remaining members.
    _database.run("UPDATE tournament_members SET is_going_home = 1 "
                  "WHERE tournament_id = $1 AND (has_left = 0 OR $2 > 0)",
        tournament.id, tournament.entry_fee);
    _refund_some();
}

/// A thousand players at once would hold up all others. Whatever happens meanwhile, each gets their coins exactly once.
void Tournaments::_refund_some()
{
    constexpr int AT_ONCE = 50;
    constexpr double PAUSE = 0.05;
    _next_refunds.set(double(MINUTE)); // the operator may withdraw a tournament by a command beside this server
    _back_end.calls.together([&] {
        const auto some = _database.all<std::string, std::string, std::string>(
            "SELECT tournament_id, user_id, entry FROM tournament_members WHERE is_going_home = 1 "
            "ORDER BY tournament_id, joined_at_ms, user_id LIMIT $1",
            AT_ONCE);
        for (const auto& [tournament_id, user_id, entry] : some)
            _refund(*find(tournament_id), user_id, entry);
        // With 120 marked players, batches of 50, 50 and 20 follow each other, and then the timer
        // stays at a minute. Exactly 50 lead to one more batch, which is empty.
        if (some.size() == AT_ONCE)
            _next_refunds.set(PAUSE);
        return Reply();
    });
}

void Tournaments::_refund(const Tournament& tournament, const std::string& user_id, const std::string& entry)
{
    const bool has_fee = tournament.entry_fee > 0;
    if (has_fee) {
        _economy.pay(user_id, {.coins = tournament.entry_fee}, PLACE, entry + ":back");
        _economy.tell(user_id);
    }
    // If too few took part, the state is OVER, so the coins come back without this message. An
    // organiser who cancels isn't told of their own decision.
    if (tournament.state == Tournament::WITHDRAWN
        || (tournament.state == Tournament::CANCELLED && user_id != tournament.organizer_id))
        _tell(tournament, user_id, "Le tournoi « %s » est annulé", NotificationCode::EVENT,
            {{"body", has_fee ? "Ton droit d'entrée t'est rendu." : ""}});
    // The mark goes in the same `together` as the payment, so that the next batch doesn't pick
    // this player again.
    _database.run("UPDATE tournament_members SET is_going_home = 0 WHERE tournament_id = $1 AND user_id = $2",
        tournament.id, user_id);
}

/// The value of "actorName" isn't translated.
void Tournaments::_tell(
    const Tournament& tournament, const std::string& user_id, const char* subject, NotificationCode code, Json content)
{
    content["actorName"] = tournament.name;
    _back_end.part<Notifications>().send(
        user_id, {.code = code, .subject = replaced(subject, "%s", tournament.name), .content = std::move(content)});
}

void Tournaments::_give_title(const Tournament& tournament, const std::string& user_id, const std::string& title)
{
    _economy.grant(user_id, {.item = title}, "Tournoi", PLACE, tournament.id);
    _economy.tell(user_id);
    _tell(tournament, user_id, "Te voilà sur le podium de « %s »", NotificationCode::REWARD,
        {{"body", "Ton titre t'attend dans Récompenses."}, {"actionType", "OPEN_REWARD"}});
}

void Tournaments::call_off(Tournament tournament, Tournament::State state, const std::string& reason)
{
    // `was_over` must be read before the state changes, as both new states count as over. After a
    // regular end, the prizes may have been paid, so no fees are given back.
    const bool is_withdrawn = state == Tournament::WITHDRAWN, was_over = tournament.is_over();
    tournament.state = state;
    tournament.reason = reason;
    // Games only know by the times that the tournament is over.
    tournament.ends_at = std::min(tournament.ends_at, _now() - 1);
    // Withdrawn at 12:00:00 before a start at 18:00, the tournament gets 11:59:59 for both times,
    // so it doesn't end before it starts.
    tournament.starts_at = std::min(tournament.starts_at, tournament.ends_at);
    if (tournament.entry_fee > 0 && !was_over)
        tournament.refund = is_withdrawn ? "delisted" : "cancelled";
    // `_refund` reads the tournament afresh through `find` and chooses its message by the state,
    // so the new state has to be stored first.
    _store(tournament);
    if (!was_over)
        _refund_all(tournament);
}
