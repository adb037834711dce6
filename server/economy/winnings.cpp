/*
 * Pays people for a finished match and tells them about it. `ended` picks the players who stayed,
 * `_pay` settles the coins and experience, and the message goes out with the new state. The rows
 * in `paid_matches` serve both as the count for the daily limits and as the memory behind
 * `coins_of`.
 */
#include "server/economy/winnings.h"
#include "engine/base/secrets.h"
#include "game/shared/goods/economy_config.h"

std::int64_t payment_day(const BackEnd& back_end)
{
    constexpr std::int64_t DAY = 24 * 3600;
    // Whole days only: 90000 seconds / 86400 = 1, the second day.
    return back_end.clock.unix_seconds() / DAY;
}

Winnings::Winnings(BackEnd& back_end) : _back_end(back_end), _database(back_end.database)
{
    _database.lay_out("winnings", {R"(
        CREATE TABLE paid_matches (
            user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            match_id TEXT NOT NULL,
            day BIGINT NOT NULL,
            coins BIGINT NOT NULL,
            beaten TEXT NOT NULL,
            PRIMARY KEY (user_id, match_id));)"});
}

/// A hash of the people whom the player has beaten. "" if the player hasn't won, or has only beaten computer players.
static std::string _fingerprint_of_beaten(const MatchFacts& match, const MatchFacts::Player& winner)
{
    std::vector<std::string> people;
    for (const auto& player : match.players)
        if (!player.is_computer && player.user_id != winner.user_id)
            people.push_back(player.user_id);
    if (winner.place != 1 || people.empty())
        return "";
    // Sorted, so that the same group gives the same hash in whatever order the match lists its
    // players.
    std::ranges::sort(people);
    return secrets::fingerprint(fmt::format("{}", fmt::join(people, " ")));
}

int Winnings::_pay(const MatchFacts& match, const MatchFacts::Player& player)
{
    constexpr int DAYS_KEPT = 7;
    const auto& config = EconomyConfig::shared();
    const auto& limits = MatchPay::shared();
    const std::int64_t today = payment_day(_back_end);
    // With "" it counts the player's paid matches of today, otherwise only those won against the
    // same people.
    const auto count = [&](const std::string& beaten) {
        return _database
            .first<int>(
                "SELECT COUNT(*) FROM paid_matches WHERE user_id = $1 AND day = $2 AND ($3 = '' OR beaten = $3)",
                player.user_id, today, beaten)
            .value_or(0);
    };
    // The count doesn't include this match yet. With a limit of 5, the fifth match finds 4 and is
    // paid, the sixth finds 5 and isn't.
    if (player.turns < limits.least_turns || count("") >= limits.paid_a_day)
        return 0;
    const bool has_won = player.place == 1;
    const std::string beaten = _fingerprint_of_beaten(match, player);
    // Otherwise, two players who meet again and again could take turns at winning.
    const bool is_paid_as_win = has_won && (beaten.empty() || count(beaten) == 0);
    const int coins = is_paid_as_win ? config.win_coin_reward : config.loss_coin_reward;
    // On day 100, rows before day 93 go. After that, `coins_of` returns 0 for those matches.
    _database.run("DELETE FROM paid_matches WHERE user_id = $1 AND day < $2", player.user_id, today - DAYS_KEPT);
    _database.run("INSERT INTO paid_matches (user_id, match_id, day, coins, beaten) VALUES ($1, $2, $3, $4, $5)",
        player.user_id, match.id, today, coins, beaten);
    // `has_won` counts as 0 or 1. A repeated win against the same people brings only the coins of
    // a loss, but still `win_xp`.
    _back_end.part<Economy>().pay(
        player.user_id, {.coins = coins, .xp = limits.xp + has_won * limits.win_xp}, "match", match.id);
    return coins;
}

void Winnings::ended(const MatchFacts& match)
{
    if (!match.table.empty()) // at a table, the players' stakes are paid instead
        return;
    for (const auto& player : match.players) {
        if (player.is_computer || !player.left_because.empty())
            continue;
        // `_pay` has to come before `tell`, which reads the purse again and sends it along with
        // this message.
        Json message{{"matchId", match.id}, {"coins", _pay(match, player)}, {"win", player.place == 1}};
        for (MatchRewardPart* part : _back_end.all<MatchRewardPart>())
            part->add(match, player.user_id, message);
        _back_end.part<Economy>().tell(player.user_id, message);
    }
}

int Winnings::coins_of(const std::string& user_id, const std::string& match_id) const
{
    return _database
        .first<int>("SELECT coins FROM paid_matches WHERE user_id = $1 AND match_id = $2", user_id, match_id)
        .value_or(0);
}
