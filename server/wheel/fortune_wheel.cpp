/*
 * Keeps each player's spins, draws the prizes of the wheel and pays them. A spin is taken from the
 * stock, and its result is stored as JSON in `wheel_results`; `claim` later pays from that stored
 * text, so the prize is settled before the player sees it. The stock is brought up to date
 * whenever it is read, which is how daily spins arrive without any timer. Advertisements take two
 * calls: `begin_ad` hands out a nonce, and `complete_ad` turns it into one spin.
 */
#include "server/wheel/fortune_wheel.h"
#include "engine/base/secrets.h"
#include "engine/base/text.h"
#include "game/shared/goods/good.h"
#include "server/economy/winnings.h"
#include "server/season/season_pass.h"
#include "server/wheel/wheel_luck.h"
#include <numeric>

// Day numbers times this give the time at which the day begins, in Unix milliseconds.
static constexpr std::int64_t DAY_MS = 24 * 3600 * 1000;

FortuneWheel::FortuneWheel(BackEnd& back_end)
    : _back_end(back_end),
      _database(back_end.database),
      _economy(back_end.part<Economy>())
{
    // Some values have a special meaning: `claimed_at_ms` 0 is a result not claimed yet,
    // `paid_day` -1 an advertisement not paid, and `look` '' a prize that is no item. UNIQUE
    // (user_id, request) ensures that one request id can't store two results for a player.
    _database.lay_out("wheel", {R"(
        CREATE TABLE wheel_players (
            user_id TEXT PRIMARY KEY REFERENCES users (id) ON DELETE CASCADE,
            free BIGINT NOT NULL,
            pass BIGINT NOT NULL,
            ad BIGINT NOT NULL,
            event BIGINT NOT NULL,
            unlucky BIGINT NOT NULL,
            free_day BIGINT NOT NULL,
            pass_day BIGINT NOT NULL);
        CREATE TABLE wheel_results (
            id TEXT PRIMARY KEY,
            user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            request TEXT NOT NULL,
            look TEXT NOT NULL,
            result TEXT NOT NULL,
            drawn_at_ms BIGINT NOT NULL,
            claimed_at_ms BIGINT NOT NULL DEFAULT 0,
            UNIQUE (user_id, request));
        CREATE INDEX unclaimed_wheel_results ON wheel_results (user_id, drawn_at_ms) WHERE claimed_at_ms = 0;
        CREATE TABLE wheel_ads (
            nonce TEXT PRIMARY KEY,
            user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            began_at_ms BIGINT NOT NULL,
            paid_day BIGINT NOT NULL DEFAULT -1);
        CREATE INDEX wheel_ads_of_user ON wheel_ads (user_id, paid_day);)"});
}

// ---------------------------------------------------------------------------------------------------------------------
// Spins

/// Includes the spins that the days since the last call have brought.
FortuneWheel::Stock FortuneWheel::_stock_of(const std::string& user_id)
{
    const std::int64_t today = payment_day(_back_end);
    // For a player without a row, the days end yesterday, so the first call brings the spins of
    // one day.
    Stock stock{.free_day = today - 1, .pass_day = today - 1};
    const auto row = _database.first<int, int, int, int, int, std::int64_t, std::int64_t>(
        "SELECT free, pass, ad, event, unlucky, free_day, pass_day FROM wheel_players WHERE user_id = $1", user_id);
    if (row) {
        const auto& [free, pass, ad, event, unlucky, free_day, pass_day] = *row;
        stock = {{free, pass, ad, event}, unlucky, free_day, pass_day};
    }
    // Kept to find out below whether the days have moved and the row must be written.
    const Stock before = stock;
    for (std::int64_t* day : {&stock.free_day, &stock.pass_day})
        if (*day > today + 1) // the clock was wrong for a while, and nobody must wait for that day
            *day = today;

    const auto& rules = WheelRules::shared();
    // Adds the spins of the missed days up to `most`, but never takes any away. With 2 spins, 1 a
    // day, 5 days and at most 3, the result is min(3, 7) = 3. A player who was given 5 keeps them:
    // max(5, 3) = 5. The sum has 64 bits, so a long absence can't overflow it before the limit
    // applies.
    const auto add = [&](Source source, int a_day, int most, std::int64_t since) {
        int& spins = stock.spins[source];
        spins = std::max(spins, int(std::min<std::int64_t>(most, spins + a_day * (today - since))));
    };
    const bool is_premium = _back_end.part<SeasonPass>().is_premium(user_id);
    add(FREE, rules.free_a_day, rules.most_kept, stock.free_day);
    if (is_premium)
        add(PASS, rules.premium_a_day, rules.most_premium_kept(), stock.pass_day);
    // `max` keeps a day that is already tomorrow, so its spins aren't paid a second time when
    // tomorrow comes. Without the pass, `pass_day` still moves on to yesterday, so days without it
    // are not made up for later.
    stock.free_day = std::max(stock.free_day, today);
    // A player who gets the pass today gets today's spins.
    stock.pass_day = std::max(stock.pass_day, is_premium ? today : today - 1);
    // If both days are unchanged, nothing was added either, and reading the stock costs no write.
    if (!row || stock.free_day != before.free_day || stock.pass_day != before.pass_day)
        _store(user_id, stock);
    return stock;
}

// Overwrites the whole row, so `stock` must come from `_stock_of` and not be put together from a
// few fields.
void FortuneWheel::_store(const std::string& user_id, const Stock& stock)
{
    // The names follow the order of `Source`; a new source needs a place here, in the table and in
    // the query of `_stock_of`.
    const auto& [free, pass, ad, event] = stock.spins;
    _database.run("INSERT INTO wheel_players (user_id, free, pass, ad, event, unlucky, free_day, pass_day) "
                  "VALUES ($1, $2, $3, $4, $5, $6, $7, $8) ON CONFLICT (user_id) DO UPDATE SET free = excluded.free, "
                  "pass = excluded.pass, ad = excluded.ad, event = excluded.event, unlucky = excluded.unlucky, "
                  "free_day = excluded.free_day, pass_day = excluded.pass_day",
        user_id, free, pass, ad, event, stock.unlucky, stock.free_day, stock.pass_day);
}

void FortuneWheel::give_spins(const std::string& user_id, Source source, int count)
{
    // Reading the stock first adds the daily spins that are due. The limit for daily spins doesn't
    // apply to what is given here.
    Stock stock = _stock_of(user_id);
    stock.spins[source] += count;
    _store(user_id, stock);
}

void FortuneWheel::reset(const std::string& user_id)
{
    // The advertisements go too, so the player can watch the full number again today. The next
    // `_stock_of` finds no row and starts with one day's spins.
    for (const char* table : {"wheel_players", "wheel_results", "wheel_ads"})
        _database.run(fmt::format("DELETE FROM {} WHERE user_id = $1", table), user_id);
}

// ---------------------------------------------------------------------------------------------------------------------
// Prizes

static Json _prize_for_clients(const WheelSegment::Prize& prize)
{
    // Only the first amount above zero counts, in this order: a prize of 50 coins and 2 gems would
    // be sent as "COINS_50" alone.
    for (const auto& [type, quantity] : {std::pair("COINS", prize.coins), {"GEMS", prize.gems}, {"XP", prize.xp}})
        if (quantity > 0)
            return {{"type", type}, {"quantity", quantity}, {"rewardId", fmt::format("{}_{}", type, quantity)}};
    return {{"type", "ENERGY"}, {"quantity", prize.energy}, {"rewardId", fmt::format("ENERGY_{}", prize.energy)}};
}

// The kind of an item is told by how its id begins. An id with none of these beginnings is sent as
// an emote, so a new kind needs an entry here.
static Json _look_for_clients(const std::string& look)
{
    for (const auto& [beginning, type] :
        {std::pair("sticker_", "STICKER"), {"skin_", "SKIN"}, {"yard_", "YARD"}, {"id_", "BADGE"}})
        if (look.starts_with(beginning))
            return {{"type", type}, {"id", look}, {"rewardId", look}};
    return {{"type", "EMOTE"}, {"id", look}, {"rewardId", look}};
}

/// Empty for energy, which only the game itself keeps.
static Worth _worth_of(const Json& reward)
{
    // Reads back what `_prize_for_clients` and `_look_for_clients` have written, so the names of
    // types and fields must stay the same in all three, also for results stored earlier.
    const std::string type = text_in(reward, "type");
    const std::int64_t quantity = int_in(reward, "quantity");
    return {.coins = type == "COINS" ? quantity : 0,
        .gems = type == "GEMS" ? quantity : 0,
        .xp = type == "XP" ? quantity : 0,
        .item = text_in(reward, "id")};
}

std::vector<std::string> FortuneWheel::_looks_waiting(const std::string& user_id) const
{
    return _database.all<std::string>(
        "SELECT look FROM wheel_results WHERE user_id = $1 AND claimed_at_ms = 0 AND look != ''", user_id);
}

/// Returns `reward` and, if that is an item, `duplicateReward`: what the player gets if they own it already.
Json FortuneWheel::_reward_of(
    const WheelSegment& segment, const std::string& user_id, const std::vector<std::string>& waiting)
{
    if (segment.looks.empty())
        return {{"reward", _prize_for_clients(segment.prize)}};
    // Items won but not claimed count as owned. Otherwise two spins in a row could bring the same
    // item while the segment still has others.
    const auto is_new = [&](const std::string& look) {
        return std::ranges::find(waiting, look) == waiting.end() && !_economy.owns(user_id, look);
    };
    const auto found = std::ranges::find_if(segment.looks, is_new);
    // If the player has them all, the first one is shown nevertheless, and `claim` pays the
    // `duplicateReward` instead.
    const std::string& look = found == segment.looks.end() ? segment.looks.front() : *found;
    return {{"reward", _look_for_clients(look)}, {"duplicateReward", _prize_for_clients(segment.owned)}};
}

Json FortuneWheel::describe(const std::string& user_id)
{
    const auto& rules = WheelRules::shared();
    // This may write to the database, as it adds the daily spins that are due.
    const Stock stock = _stock_of(user_id);
    const auto waiting = _looks_waiting(user_id);
    const auto part = [](int chance) { return double(chance) / WheelRules::ALL_CHANCES; };

    Json segments = Json::array(), pool = Json::array(), odds = Json::array();
    // Adds up the segments of the same rarity; the map also puts the odds in the order of the
    // rarities.
    std::map<Rarity::Value, int> chances;
    for (const WheelSegment& segment : rules.segments) {
        chances[segment.rarity] += segment.chance;
        Json entry{{"id", segment.id}, {"rarity", Rarity::key(segment.rarity)}, {"weight", segment.chance},
            {"probability", part(segment.chance)}, {"jackpot", segment.is_jackpot()}};
        const Json reward = _reward_of(segment, user_id, waiting);
        // The prizes of jackpot segments are listed in the common pool. The segment itself only
        // keeps its `duplicateReward`, which is null if the prize is no item.
        if (segment.is_jackpot()) {
            pool.push_back({{"probability", part(segment.chance)}});
            pool.back().update(reward);
            entry["duplicateReward"] = reward.value("duplicateReward", Json());
        } else {
            entry.update(reward);
        }
        segments.push_back(std::move(entry));
    }
    for (const auto& [rarity, chance] : chances)
        odds.push_back({{"rarity", Rarity::key(rarity)}, {"bp", chance}});

    // The next free spins are due when the day after `free_day` begins.
    Json spins{{"total", std::accumulate(stock.spins.begin(), stock.spins.end(), 0)},
        {"nextFreeAtMs", (stock.free_day + 1) * DAY_MS}};
    for (std::size_t source = 0; source < SOURCES.size(); source++)
        spins[SOURCES[source]] = stock.spins[source];
    const int ads_left = _ads_left(user_id, payment_day(_back_end));
    return {{"id", rules.id}, {"name", rules.display_name}, {"theme", "daily"},
        {"wheelDay", iso_time(payment_day(_back_end) * DAY_MS).substr(0, 10)}, {"rarityOdds", std::move(odds)},
        {"segments", std::move(segments)}, {"hasJackpot", !pool.empty()},
        {"jackpot", {{"label", "JACKPOT"}, {"pool", std::move(pool)}}},
        {"pity",
            {{"enabled", true}, {"threshold", rules.within}, {"targetRarity", Rarity::key(rules.guarantee)},
                {"counter", stock.unlucky}, {"remaining", rules.within - stock.unlucky}}},
        {"spins", std::move(spins)},
        {"ad",
            {{"enabled", rules.ads_a_day > 0}, {"canWatch", ads_left > 0}, {"remainingToday", ads_left},
                {"dailyLimit", rules.ads_a_day}}},
        {"sources",
            {{"free", {{"enabled", rules.free_a_day > 0}, {"perDay", rules.free_a_day}}},
                {"pass", {{"enabled", rules.premium_a_day > 0}, {"perDay", rules.premium_a_day}}}}}};
}

FortuneWheel::Spin FortuneWheel::spin(
    const std::string& user_id, const std::string& request_id, std::string_view forced)
{
    // Comes before every other check: a game that lost the answer and asks again gets the same
    // result, even if that spin was its last one, and no second spin is used.
    if (const auto found = _database.first<std::string>(
            "SELECT result FROM wheel_results WHERE user_id = $1 AND request = $2", user_id, request_id))
        return {"", *parse_json(*found), true};
    Stock stock = _stock_of(user_id);
    // Takes the first source that has any, so free spins go before those of the pass. The iterator
    // points into `stock`, which is why `--*source` below changes what `_store` writes.
    const auto source = std::ranges::find_if(stock.spins, [](int spins) { return spins > 0; });
    if (source == stock.spins.end())
        return {"no_spins"};
    // A game may be unable to show some prizes. If the player claims others, these no longer count, so that they don't
    // block the wheel.
    constexpr int MOST_UNCLAIMED = 20;
    // Only results drawn since the latest claim count. Somebody with 19 open results who claims
    // one newer result starts again from 0, though the 19 can still be claimed.
    const auto unclaimed = _database.first<int>(
        "SELECT COUNT(*) FROM wheel_results WHERE user_id = $1 AND claimed_at_ms = 0 AND drawn_at_ms >= "
        "(SELECT COALESCE(MAX(claimed_at_ms), 0) FROM wheel_results WHERE user_id = $1)",
        user_id);
    if (unclaimed >= MOST_UNCLAIMED)
        return {"pending_limit"};

    Random random = Random::from_entropy(); // a new one for each spin, so that earlier results reveal nothing about it
    WheelLuck luck{stock.unlucky};
    // Must be asked before `draw`, after which `luck` holds the new count.
    const bool is_guaranteed = luck.is_guaranteed();
    const WheelSegment& segment = luck.draw(random, forced);
    const std::string id = secrets::make_id();
    // `transactionId` is the id of the row, which the game sends back to `claim`.
    Json result{{"transactionId", id}, {"wheelId", WheelRules::shared().id}, {"segmentId", segment.id},
        {"landingOffset", random.between(0.1, 0.9)}, {"rarity", Rarity::key(segment.rarity)},
        {"jackpot", segment.is_jackpot()}, {"spinSource", upper(SOURCES[std::size_t(source - stock.spins.begin())])},
        {"pityTriggered", is_guaranteed}};
    // Runs before the result is stored, or else the new item would be found among those waiting.
    result.update(_reward_of(segment, user_id, _looks_waiting(user_id)));

    const std::int64_t now = _back_end.clock.unix_milliseconds();
    constexpr std::int64_t KEPT = 30 * DAY_MS;
    // Only claimed results are deleted, 30 days after the claim; unclaimed ones stay. Once a row
    // is gone, its request id is no longer recognized as used.
    _database.run("DELETE FROM wheel_results WHERE user_id = $1 AND claimed_at_ms > 0 AND claimed_at_ms < $2", user_id,
        now - KEPT);
    _database.run("INSERT INTO wheel_results (id, user_id, request, look, result, drawn_at_ms) "
                  "VALUES ($1, $2, $3, $4, $5, $6)",
        id, user_id, request_id, text_in(result["reward"], "id"), to_text(result), now);
    --*source;
    stock.unlucky = luck.unlucky;
    _store(user_id, stock);
    return {"", std::move(result)};
}

Json FortuneWheel::unclaimed(const std::string& user_id) const
{
    Json results = Json::array();
    // The id settles the order of results drawn in the same millisecond, so that the list is the
    // same each time.
    for (const std::string& result : _database.all<std::string>(
             "SELECT result FROM wheel_results WHERE user_id = $1 AND claimed_at_ms = 0 ORDER BY drawn_at_ms, id",
             user_id))
        results.push_back(*parse_json(result));
    return results;
}

FortuneWheel::Claim FortuneWheel::claim(const std::string& user_id, const std::string& result_id)
{
    // Asking for the user as well makes the result of another player `UNKNOWN`.
    const auto found = _database.first<std::string, std::int64_t>(
        "SELECT result, claimed_at_ms FROM wheel_results WHERE id = $1 AND user_id = $2", result_id, user_id);
    if (!found)
        return UNKNOWN;
    const auto& [text, claimed_at] = *found;
    if (claimed_at > 0)
        return ALREADY_CLAIMED;
    const Json result = *parse_json(text);
    Worth reward = _worth_of(dictionary_in(result, "reward"));
    // Checked again at this point, because the player may have got the item elsewhere since the
    // spin, or the item may no longer exist among the goods. Both cases pay the substitute that
    // was stored with the result.
    if (!reward.item.empty() && (!find_good(reward.item) || _economy.owns(user_id, reward.item)))
        reward = _worth_of(dictionary_in(result, "duplicateReward"));
    _economy.pay(user_id, reward, "wheel", result_id);
    // The time above 0 takes the result out of `unclaimed` and `_looks_waiting`, and starts the
    // count of `MOST_UNCLAIMED` afresh.
    _database.run(
        "UPDATE wheel_results SET claimed_at_ms = $1 WHERE id = $2", _back_end.clock.unix_milliseconds(), result_id);
    return CLAIMED;
}

// ---------------------------------------------------------------------------------------------------------------------
// Advertisements

int FortuneWheel::_ads_left(const std::string& user_id, std::int64_t day) const
{
    // Advertisements that were begun but not paid don't count.
    const int watched =
        _database.first<int>("SELECT COUNT(*) FROM wheel_ads WHERE user_id = $1 AND paid_day = $2", user_id, day)
            .value_or(0);
    // Stays at 0 if the daily limit is lowered below what somebody has already watched.
    return std::max(0, WheelRules::shared().ads_a_day - watched);
}

std::string FortuneWheel::begin_ad(const std::string& user_id)
{
    const std::int64_t today = payment_day(_back_end);
    // This check spares the player a useless advertisement. Several can be begun while one is
    // left, so `complete_ad` checks again before it pays.
    if (_ads_left(user_id, today) == 0)
        return "";
    const std::string nonce = secrets::make_id();
    // Only deletes whole days: if the paid ones of a day were missing, others of that day would be paid beyond the
    // limit.
    _database.run("DELETE FROM wheel_ads WHERE user_id = $1 AND began_at_ms < $2", user_id, (today - 2) * DAY_MS);
    _database.run("INSERT INTO wheel_ads (nonce, user_id, began_at_ms) VALUES ($1, $2, $3)", nonce, user_id,
        _back_end.clock.unix_milliseconds());
    return nonce;
}

std::string FortuneWheel::complete_ad(const std::string& user_id, const std::string& nonce)
{
    const auto found = _database.first<std::int64_t, std::int64_t>(
        "SELECT began_at_ms, paid_day FROM wheel_ads WHERE nonce = $1 AND user_id = $2", nonce, user_id);
    if (!found)
        return "ad_invalid_token";
    const auto& [began_at, paid_day] = *found;
    // Day 0 is a day too, so only negative values mean unpaid. A repeated report counts as a
    // success but brings no second spin.
    if (paid_day >= 0)
        return "";
    // At 5 seconds, 4,999 ms are refused and 5,000 are enough. The row stays unpaid, so the same
    // nonce can be reported again later.
    if (_back_end.clock.unix_milliseconds() - began_at < LEAST_SECONDS_WATCHED * 1000)
        return "ad_too_fast";
    const std::int64_t day = began_at / DAY_MS; // the day on which it began, as its end may have been reported late
    if (_ads_left(user_id, day) == 0)
        return "ad_limit_reached";
    // Marks the nonce as paid before the spin is given, and makes it count in `_ads_left` for that
    // day.
    _database.run("UPDATE wheel_ads SET paid_day = $1 WHERE nonce = $2", day, nonce);
    give_spins(user_id, AD, 1);
    return "";
}
