/*
 * Connects matches, the calendar's events and the economy. After a match, `add()` counts it
 * through `EventScores` and writes the result into the player's message. Points unlock rewards,
 * which the player takes with `claim()`, while prizes by rank are given by `_give_prizes()` when
 * the calendar emits `over`. `taken_event_rewards` remembers what was claimed, and `describe()`
 * merges it with scores and inventory for the client. The live numbers of participants are counted
 * at the start and then kept up by `add()`.
 */
#include "server/events/events.h"
#include "game/shared/goods/economy_config.h"
#include "game/shared/goods/event_plan.h"
#include "game/shared/goods/pass_tier_definition.h"
#include "server/accounts/accounts.h"
#include "server/events/event_source.h"
#include "server/live/live_figures.h"
#include "server/notifications/notifications.h"

Events::Events(BackEnd& back_end)
    : _back_end(back_end),
      _database(back_end.database),
      _economy(back_end.part<Economy>()),
      _scores(back_end.part<EventScores>()),
      _calendar(back_end.part<EventCalendar>())
{
    _database.lay_out("event rewards", {R"(
        CREATE TABLE taken_event_rewards (
            user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            event_id TEXT NOT NULL,
            tier_id TEXT NOT NULL,
            PRIMARY KEY (user_id, event_id, tier_id));)"});
    _calendar.over.connect([this](const Json& event) { _give_prizes(event); });
    // An account's scores are deleted with it, so the numbers of participants can fall and are
    // counted anew.
    back_end.part<Accounts>().deleted.connect([this] { _count_participants(); });
    _count_participants();
}

// ---------------------------------------------------------------------------------------------------------------------
// Matches

bool Events::has_event(const std::string& event_id)
{
    // `find()` also returns events that have ended, so finding one isn't enough.
    const auto event = _calendar.find(event_id);
    return event && EventCalendar::runs(*event, _back_end.clock.unix_seconds());
}

// A match without an event, or with one that the calendar doesn't know, isn't held back here.
std::string Events::why_not(const MatchFacts& match, const std::string& user_id)
{
    const auto event = match.event_id.empty() ? std::nullopt : _calendar.find(match.event_id);
    if (!event)
        return "";
    // The event's size is kept within 2 to 4, so an entry of 6 asks for a match of 4.
    if (match.size != std::clamp(int32_in(*event, "match_party_size", 4), 2, 4))
        return "event_unavailable";
    if (list_in(*event, "access_rules").empty())
        return "";
    const Worth purse = _economy.purse(user_id);
    // All rules have to be met. Types other than these two are passed over and keep nobody out.
    for (const Json& rule : list_in(*event, "access_rules")) {
        const std::string type = text_in(rule, "rule_type");
        const std::int64_t least = int_in(rule, "int_param");
        if ((type == "MIN_COINS_BALANCE" && purse.coins < least)
            || (type == "MIN_BATTLE_PASS_TIER" && PassTierCatalog::shared().tier_at(purse.xp) < least))
            return "event_unavailable";
    }
    return "";
}

std::optional<EventScoring> Events::_scoring_of(const std::string& event_id)
{
    // Sources come first, so an event that a source has scoring for isn't looked for in the
    // calendar.
    for (EventSource* source : _back_end.all<EventSource>())
        if (auto scoring = source->scoring_of(event_id))
            return scoring;
    const auto event = _calendar.find(event_id);
    if (!event)
        return {};
    // Negative numbers become 0. If the operator leaves out the points, matches count but give 0;
    // if the daily limit is missing, there is none.
    const auto number = [&](const char* name, int fallback) { return std::max(0, int32_in(*event, name, fallback)); };
    return EventScoring{event_id, int_in(*event, "starts_at"), int_in(*event, "ends_at"), number("points_per_win", 0),
        number("points_per_participation", 0), number("max_counted_matches_per_day", 0), number("people", 2)};
}

void Events::add(const MatchFacts& match, const std::string& user_id, Json& message)
{
    const auto scoring = match.event_id.empty() ? std::nullopt : _scoring_of(match.event_id);
    if (!scoring)
        return;
    // Has to be read before `count()`, because the difference shows what this match gave: 4 before
    // and 7 after are 3 points. A skipped match gives 0.
    const EventScores::Score before = _scores.score_of(user_id, scoring->id);
    const std::string skipped = _scores.count(*scoring, match, user_id);
    message["eventPoints"] = _scores.score_of(user_id, scoring->id).points - before.points;
    message["eventSkipped"] = skipped;
    // The limit that goes with the reason in `eventSkipped`; reasons without a number have 0.
    message["eventSkippedLimit"] = skipped == SKIPPED_TOO_FEW_HUMANS ? scoring->people
        : skipped == SKIPPED_DAILY_CAP                               ? scoring->counted_a_day
        : skipped == SKIPPED_HARDLY_PLAYED                           ? MatchPay::shared().least_turns
                                                                     : 0;
    // Tournaments of players are only shown to those who may see them, so their participants aren't counted here.
    if (skipped.empty() && before.played == 0 && _calendar.find(scoring->id))
        _back_end.part<LiveFigures>().participants[scoring->id]++;
}

void Events::_count_participants()
{
    // Events that aren't running are left as they are here; `_give_prizes()` removes their number.
    auto& participants = _back_end.part<LiveFigures>().participants;
    for (const Json& event : _calendar.events())
        if (const std::string id = text_in(event, "id"); EventCalendar::runs(event, _back_end.clock.unix_seconds()))
            participants[id] = _scores.participants_of(id);
}

// ---------------------------------------------------------------------------------------------------------------------
// Rewards

Worth Events::worth_of(const Json& reward)
{
    const std::string kind = text_in(reward, "kind");
    const std::int64_t amount = std::max<std::int64_t>(0, int_in(reward, "amount"));
    // A cosmetic pays `bonus_coins` with the item and ignores `amount`. Kinds other than XP, even
    // a missing one, pay coins below.
    if (kind == "COSMETIC")
        return {.coins = std::max<std::int64_t>(0, int_in(reward, "bonus_coins")), .item = text_in(reward, "item_id")};
    return kind == "XP" ? Worth{.xp = amount} : Worth{.coins = amount};
}

Events::Outcome Events::claim(const std::string& user_id, const std::string& event_id, const Json& reward)
{
    const std::string tier_id = text_in(reward, "tier_id");
    const Worth worth = worth_of(reward);
    // An owned item counts as claimed even without a row in the table. This comes before the check
    // of the points, so the answer is REPEATED even if the player has too few.
    if (_database.first<int>("SELECT 1 FROM taken_event_rewards WHERE user_id = $1 AND event_id = $2 AND tier_id = $3",
            user_id, event_id, tier_id)
        || (!worth.item.empty() && _economy.owns(user_id, worth.item)))
        return REPEATED;
    if (_scores.score_of(user_id, event_id).points < int_in(reward, "points_required"))
        return NOT_REACHED;
    // The row is written after the payment, so a refused one leaves nothing that would answer
    // REPEATED to the next try.
    if (_economy.pay(user_id, worth, "event", event_id + ":" + tier_id) == Economy::REFUSED)
        return NOT_PAID;
    _database.run(
        "INSERT INTO taken_event_rewards (user_id, event_id, tier_id) VALUES ($1, $2, $3)", user_id, event_id, tier_id);
    return DONE;
}

/// If the player owns an item from an earlier event already, the reward is shown as claimed.
void Events::describe(const std::string& user_id, Json& economy)
{
    Json& entries = economy["events"];
    // Includes tournaments of players, which are shorter than this.
    std::int64_t since = _back_end.clock.unix_seconds() - EventCalendar::DAYS_SHOWN * 24 * 3600;
    std::set<std::string> listed;
    for (const Json& event : _calendar.events()) {
        // Moved back to the start of the oldest event on the list. Otherwise, a player who only
        // played on the first day of a 30-day event that ended 20 days ago would no longer see the
        // score, as that match is older than 28 days.
        since = std::min(since, int_in(event, "starts_at"));
        listed.insert(text_in(event, "id"));
    }
    // Creates an entry with zeros if there is none, so that claimed rewards can be shown for
    // events without a match.
    const auto entry_of = [&](const std::string& event_id) -> Json& {
        if (!entries.contains(event_id))
            entries[event_id] = {{"score", 0}, {"played", 0}, {"wins", 0}, {"claimed", Json::array()}};
        return entries[event_id];
    };
    for (const auto& [event_id, score] : _scores.scores_of(user_id, since))
        entry_of(event_id).update({{"score", score.points}, {"played", score.played}, {"wins", score.wins}});
    for (const auto& [event_id, tier_id] :
        _database.all<std::string, std::string>(
            "SELECT event_id, tier_id FROM taken_event_rewards WHERE user_id = $1 ORDER BY event_id, tier_id", user_id))
        if (entries.contains(event_id) || listed.contains(event_id)) // a reward for 0 points needs no match
            entry_of(event_id)["claimed"].push_back(tier_id);
    // The inventory has to be in `economy` before this method is called. `claim()` answers
    // REPEATED for an owned item, so its tier must not be shown as open.
    const Json& inventory = list_in(economy, "inventory");
    for (const Json& event : _calendar.events())
        for (const Json& reward : list_in(event, "rewards")) {
            const std::string item = text_in(reward, "item_id"), tier_id = text_in(reward, "tier_id");
            if (item.empty() || std::ranges::find(inventory, Json(item)) == inventory.end())
                continue;
            Json& claimed = entry_of(text_in(event, "id"))["claimed"];
            if (std::ranges::find(claimed, Json(tier_id)) == claimed.end())
                claimed.push_back(tier_id);
        }
}

/// Gives the prizes to the best players when the event is over.
void Events::_give_prizes(const Json& event)
{
    constexpr int MOST = 1000;
    const std::string id = text_in(event, "id");
    _back_end.part<LiveFigures>().participants.erase(id);
    int last = 0;
    // Finds the last rank with a prize, at most `MOST`, so that one query fetches all winners. A
    // prize without `rank_to` is for `rank_from` alone: one for 1 to 3 and one for just 10 give
    // 10.
    for (const Json& prize : list_in(event, "rank_rewards"))
        last = std::max(last, std::min(MOST, int32_in(prize, "rank_to", int32_in(prize, "rank_from"))));
    const std::vector<EventScores::Score> best = _scores.best_of(id, last);
    for (const Json& prize : list_in(event, "rank_rewards")) {
        const Json& reward = dictionary_in(prize, "reward");
        const int from = std::max(1, int32_in(prize, "rank_from")),
                  to = std::min(last, int32_in(prize, "rank_to", from));
        // With 5 players, a prize for ranks 4 to 10 goes to ranks 4 and 5.
        for (int rank = from; rank <= std::min(to, int(best.size())); rank++) {
            const std::string& user_id = best[std::size_t(rank - 1)].user_id;
            const Worth worth{
                int_in(reward, "coins"), int_in(reward, "gems"), 0, int_in(reward, "xp"), text_in(reward, "item_id")};
            const auto outcome = _economy.grant(user_id, worth, text_in(event, "display_name"), "event prize", id);
            // Only the rest of this prize is put off; the outer loop goes on with the next one.
            // When `over` is emitted again, the whole list is gone through once more.
            if (outcome == Economy::REFUSED) { // the operator has to correct it, as for `NOT_PAID`
                _calendar.owe_prizes(id);
                break;
            }
            // Given in an earlier round, so the player isn't notified a second time.
            if (outcome == Economy::REPEATED)
                continue;
            _economy.tell(user_id);
            _back_end.part<Notifications>().send(user_id,
                {.code = NotificationCode::REWARD,
                    .subject = "Tu finis parmi les premiers !",
                    .content = {{"body", "Ton prix t'attend dans Récompenses."}, {"actionType", "OPEN_REWARD"}}});
        }
    }
}
