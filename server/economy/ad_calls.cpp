/*
 * Pays coins for advertisements in two calls. `_begin` stores a row with a fresh nonce and
 * `_complete` exchanges that nonce for coins, then writes the amount and the day into the row. An
 * empty `match_id` means plain coins with a daily limit; otherwise the winnings of that match are
 * increased, once per match. The daily count comes from the same rows.
 */
#include "server/economy/ad_calls.h"
#include "engine/base/secrets.h"
#include "game/shared/goods/economy_config.h"
#include "server/economy/winnings.h"

namespace {

struct AdBegin {
    std::string purpose, match_id;
    void read(Given& given)
    {
        given.choice("purpose", purpose, {"COINS", "MATCH_DOUBLE"});
        // For "COINS" the id stays empty, and the rest of the code tells the two purposes apart by
        // that.
        if (purpose == "MATCH_DOUBLE")
            given.id("match_id", match_id);
    }
};

struct AdEnd {
    std::string nonce;
    void read(Given& given) { given.id("nonce", nonce); }
};

}

/// Returns what the next advertisement for plain coins brings today.
static int _next_coins(BackEnd& back_end, const std::string& user_id)
{
    const AdPay& limits = AdPay::shared();
    const int paid =
        back_end.database
            .first<int>("SELECT COUNT(*) FROM watched_ads WHERE user_id = $1 AND day = $2 AND match_id = '' "
                        "AND coins >= 0",
                user_id, payment_day(back_end))
            .value_or(0);
    // With `paid_a_day` 5 and `refused_from` 11, the first five bring `coins`, the next five
    // `coins_after`, and the eleventh 0, which means refused. Advertisements begun but not
    // completed don't count.
    return paid + 1 >= limits.refused_from ? 0 : paid < limits.paid_a_day ? limits.coins : limits.coins_after;
}

namespace {

/// Tells clients what the next advertisement brings, so that they don't promise more.
class NextAd final : public EconomyViewPart {
public:
    explicit NextAd(BackEnd& back_end) : _back_end(back_end) { }

private:
    void describe(const std::string& user_id, Json& economy) override
    {
        economy["nextAd"] = {{"coins", _next_coins(_back_end, user_id)}, {"day", payment_day(_back_end)}};
    }

    BackEnd& _back_end;
};

}

static Reply _begin(Call& call, const AdBegin& wish)
{
    if (wish.match_id.empty() && _next_coins(call.back_end, call.user_id()) == 0)
        return refuse("daily_limit");
    if (!wish.match_id.empty() && call.back_end.part<Winnings>().coins_of(call.user_id(), wish.match_id) == 0)
        return refuse("match_not_found", 404);
    const std::int64_t today = payment_day(call.back_end);
    const std::string nonce = secrets::make_id();
    // Yesterday's rows stay, so an advertisement begun before the change of day can still be
    // completed.
    call.database().run("DELETE FROM watched_ads WHERE user_id = $1 AND day < $2", call.user_id(), today - 1);
    call.database().run("INSERT INTO watched_ads (nonce, user_id, day, match_id) VALUES ($1, $2, $3, $4)", nonce,
        call.user_id(), today, wish.match_id);
    return {{"nonce", nonce}};
}

static Reply _complete(Call& call, const AdEnd& wish)
{
    const auto found = call.database().first<std::string, int>(
        "SELECT match_id, coins FROM watched_ads WHERE nonce = $1 AND user_id = $2", wish.nonce, call.user_id());
    if (!found)
        return refuse("expired", 404);
    const auto& [match_id, paid] = *found;
    auto& economy = call.back_end.part<Economy>();
    // A repeated request for plain coins gets the same answer without a second payment. A match
    // goes on to `pay`, which reports the repetition.
    if (paid >= 0 && match_id.empty())
        return economy.answer(call, {{"coins", paid}});

    // Calculated now, not at the beginning. For a match only the part above the winnings is paid:
    // 100 coins and a multiplier of 2 give 100 * (2 - 1) = 100.
    const int coins = match_id.empty()
        ? _next_coins(call.back_end, call.user_id())
        : int(std::lround(call.back_end.part<Winnings>().coins_of(call.user_id(), match_id)
              * (EconomyConfig::shared().win_reward_ad_multiplier - 1)));
    // Several advertisements may have been begun before the limit was reached, so it is checked
    // again.
    if (match_id.empty() && coins == 0)
        return refuse("daily_limit");
    // The key for a match has no nonce in it, so a second advertisement for the same match is a
    // repetition.
    const auto outcome =
        economy.pay(call.user_id(), {.coins = coins}, "ad", match_id.empty() ? wish.nonce : "match:" + match_id);
    if (outcome == Economy::REPEATED)
        return refuse("already_claimed", 409, economy.state(call.user_id()));
    // The advertisement counts for the day on which it pays, however long ago it began.
    call.database().run(
        "UPDATE watched_ads SET coins = $1, day = $2 WHERE nonce = $3", coins, payment_day(call.back_end), wish.nonce);
    return economy.answer(call, {{"coins", coins}});
}

void add_ad_calls(BackEnd& back_end)
{
    // `coins` is -1 until the payment, as 0 could be a real amount.
    back_end.database.lay_out("ads", {R"(
        CREATE TABLE watched_ads (
            nonce TEXT PRIMARY KEY,
            user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            day BIGINT NOT NULL,
            match_id TEXT NOT NULL,
            coins BIGINT NOT NULL DEFAULT -1);
        CREATE INDEX watched_ads_of_user ON watched_ads (user_id, day);)"});
    back_end.provide<EconomyViewPart>(back_end.start<NextAd>(back_end));
    back_end.calls.add("rpc_economy_ad_begin", _begin, {.rate = {0.01, 10}});
    back_end.calls.add("rpc_economy_ad_complete", _complete);
}
