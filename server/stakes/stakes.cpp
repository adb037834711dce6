/*
 * Takes coins from the players when a match at a stake table begins, and gives the whole pot to
 * one of them when it ends. `why_not` decides who may join, `begins` charges and writes a row for
 * each player who paid, and `ended` pays the pot and closes the rows. The rows also serve to limit
 * what a player wins or loses in a day, and to find stakes whose match was cut short. Matches
 * without a stake table pass through untouched.
 */
#include "server/stakes/stakes.h"
#include "server/accounts/shared_phones.h"
#include "server/economy/winnings.h"
#include "server/matches/match_ends.h"
#include "server/matches/matches.h"
#include "server/standings/played_matches.h"

static constexpr char PLACE[] = "stakes"; ///< in the ledger

Stakes::Stakes(BackEnd& back_end)
    : _back_end(back_end),
      _database(back_end.database),
      _economy(back_end.part<Economy>())
{
    // `won` is what the player has gained. While the match goes on, their stake counts as lost.
    _database.lay_out("stakes", {R"(
        CREATE TABLE stakes (
            user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            match_id TEXT NOT NULL,
            day BIGINT NOT NULL,
            amount BIGINT NOT NULL,
            won BIGINT NOT NULL,
            pot BIGINT NOT NULL DEFAULT 0,
            is_over BIGINT NOT NULL DEFAULT 0,
            PRIMARY KEY (user_id, match_id));
        CREATE INDEX stakes_of_match ON stakes (match_id);
        CREATE INDEX stakes_under_way ON stakes (match_id) WHERE is_over = 0;)"});
    // Leaves the recovery to `_recovery`, which `_give_back_interrupted` also sets when it has to
    // try again later.
    _recovery.set(0);
}

/// No match survives the end of its back end, so stakes are given back. Matches that were already over are reported
/// first, as their winners take the stakes.
void Stakes::_give_back_interrupted()
{
    constexpr double PAUSE = 5;
    // Giving stakes back now would take the pot from a winner whose match end is still waiting.
    if (_back_end.part<MatchEnds>().are_waiting())
        return _recovery.set(PAUSE);
    const Reply done = _back_end.calls.together([&] {
        // A match that can be found is being played in this back end, so its stakes stay.
        for (const auto& [user_id, match_id, amount] : _database.all<std::string, std::string, int>(
                 "SELECT user_id, match_id, amount FROM stakes WHERE is_over = 0"))
            if (!_back_end.part<Matches>().find(match_id)) {
                _economy.pay(user_id, {.coins = amount}, PLACE, match_id + ":back");
                // Deleted rather than closed: the row counts the stake as a loss, which would
                // otherwise still weigh on the player's daily limit.
                _database.run("DELETE FROM stakes WHERE user_id = $1 AND match_id = $2", user_id, match_id);
                _economy.tell(user_id);
            }
        return Reply();
    });
    // If the work was refused, it is tried again after the pause.
    if (!done.refusal.empty())
        _recovery.set(PAUSE);
}

// ---------------------------------------------------------------------------------------------------------------------
// Who may play there

bool Stakes::has_table(const std::string& table)
{
    return StakePay::shared().find(table) != nullptr;
}

std::string Stakes::why_closed_to(const std::string& user_id) const
{
    const auto& rules = StakePay::shared();
    if (_back_end.part<PlayedMatches>().finished_count(user_id) < rules.matches_needed)
        return "Termine encore quelques parties en ligne, et ces tables s'ouvriront.";
    // Adds up gains and losses of the day, with stakes under way counted as lost.
    const int won_today = _database
                              .first<int>("SELECT COALESCE(SUM(won), 0) FROM stakes WHERE user_id = $1 AND day = $2",
                                  user_id, payment_day(_back_end))
                              .value_or(0);
    // Reaching a limit is enough. If the most to lose is 500, a sum of -500 closes the tables,
    // while -499 doesn't.
    const bool is_enough = won_today <= -rules.most_lost_a_day || won_today >= rules.most_won_a_day;
    return is_enough ? "C'est assez misé pour aujourd'hui. Les tables t'attendent demain." : "";
}

std::string Stakes::why_not(const MatchFacts& match, const std::string& user_id)
{
    const auto* table = StakePay::shared().find(match.table);
    if (!table)
        return "";
    if (!why_closed_to(user_id).empty())
        return "stake_unavailable";
    // Nothing is taken yet. The coins can be gone by the time the match starts, so `begins` has to
    // check again by charging.
    if (_economy.purse(user_id).coins < table->amount)
        return "insufficient_funds";
    const auto* phones = _back_end.find<SharedPhones>();
    // The player may already be in the list, and mustn't be compared with themselves. Without
    // `SharedPhones`, nobody is held back here.
    const auto could_be_same = [&](const MatchFacts::Player& player) {
        return player.user_id != user_id && phones && phones->have_shared(player.user_id, user_id);
    };
    return std::ranges::any_of(match.players, could_be_same) ? "match_not_found" : "";
}

// ---------------------------------------------------------------------------------------------------------------------
// Stakes

static Json _stake(const StakePay::Table& table, int pot)
{
    return {{"table", table.id}, {"name", table.display_name}, {"amount", table.amount}, {"payout", pot}, {"pot", pot}};
}

int Stakes::_pot_of(const std::string& match_id) const
{
    // Every row of a match holds the same pot, so the maximum just reads it. Without rows the pot
    // is 0.
    return _database.first<int>("SELECT COALESCE(MAX(pot), 0) FROM stakes WHERE match_id = $1", match_id).value_or(0);
}

void Stakes::describe_lobby(const MatchFacts& match, Json& lobby_state)
{
    // Before the start nobody has paid, so this is the pot for a full table.
    if (const auto* table = StakePay::shared().find(match.table))
        lobby_state["stake"] = _stake(*table, table->amount * match.size);
}

void Stakes::describe_start(const MatchFacts& match, Json& match_start)
{
    // Shows what was really collected, so it has to come after `begins` has stored the pot.
    if (const auto* table = StakePay::shared().find(match.table))
        match_start["stake"] = _stake(*table, _pot_of(match.id));
}

/// Players who have spent their coins since they joined put up nothing, and win nothing.
void Stakes::begins(const MatchFacts& match)
{
    const auto* table = StakePay::shared().find(match.table);
    if (!table)
        return;
    constexpr int DAYS_KEPT = 7;
    const std::int64_t today = payment_day(_back_end);
    int pot = 0;
    for (const auto& player : match.players) {
        // Without a successful charge there is no row, and `ended` takes the missing row to mean
        // that the player has no claim to the pot.
        if (_economy.charge(player.user_id, {.coins = table->amount}, PLACE, match.id) != Economy::DONE)
            continue;
        pot += table->amount;
        // Old rows are cleared when their player stakes again. Rows that aren't over are kept
        // whatever their age, as their coins may still have to be given back.
        _database.run(
            "DELETE FROM stakes WHERE user_id = $1 AND day < $2 AND is_over = 1", player.user_id, today - DAYS_KEPT);
        _database.run("INSERT INTO stakes (user_id, match_id, day, amount, won) VALUES ($1, $2, $3, $4, $5)",
            player.user_id, match.id, today, table->amount, -table->amount);
        _economy.tell(player.user_id);
    }
    // The pot is known only after everyone has been charged. If one of four players can't pay 50,
    // it is 150.
    _database.run("UPDATE stakes SET pot = $1 WHERE match_id = $2", pot, match.id);
}

void Stakes::ended(const MatchFacts& match)
{
    // A pot of 0 means that nobody paid, so there is nothing to hand out or to close.
    const int pot = match.table.empty() ? 0 : _pot_of(match.id);
    if (pot == 0)
        return;
    bool is_taken = false;
    for (const auto& player : match.players) { // the winner first
        const auto amount = _database.first<int>(
            "SELECT amount FROM stakes WHERE user_id = $1 AND match_id = $2", player.user_id, match.id);
        // The best-placed player who paid takes everything. If the winner had put up nothing, the
        // pot goes to the next one in the list with a row.
        const bool takes_it = amount && !is_taken;
        if (takes_it) {
            is_taken = true;
            _economy.pay(player.user_id, {.coins = pot}, PLACE, match.id + ":pot");
            // The row began at minus the stake, so this leaves the net gain: -50 + 150 = 100.
            _database.run(
                "UPDATE stakes SET won = won + $1 WHERE user_id = $2 AND match_id = $3", pot, player.user_id, match.id);
        }
        // Players who left aren't told. "win" follows the place and "coins" the pot, so a winner
        // without a stake gets "win" with 0 coins.
        if (player.left_because.empty())
            _economy.tell(player.user_id,
                {{"matchId", match.id}, {"coins", takes_it ? pot : 0}, {"win", player.place == 1},
                    {"stake", amount.value_or(0)}, {"pot", pot}});
    }
    // From here on the recovery passes over these rows, but they still count for the daily limits.
    _database.run("UPDATE stakes SET is_over = 1 WHERE match_id = $1", match.id);
}
