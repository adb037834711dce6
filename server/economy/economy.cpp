/*
 * Keeps each player's balance twice: as running totals in `purses`, and as one row per movement in
 * `ledger`. Payments and charges pass an amount check, then write the ledger row and the purse in
 * one transaction. The ledger's key of player, place and reference is what makes a repeated event
 * harmless. Ownership of goods has no table of its own but is read from the ledger's item column.
 * Rewards wait in `pending_grants`, outside the purse, until a claim turns them into an ordinary
 * payment. After a change, the complete state is built again from the database and sent to the
 * player's devices.
 */
#include "server/economy/economy.h"
#include "engine/base/log.h"
#include "engine/base/secrets.h"
#include "game/shared/goods/economy_config.h"
#include "game/shared/goods/good.h"
#include "server/notifications/notifications.h"

Economy::Economy(BackEnd& back_end) : _back_end(back_end), _database(back_end.database)
{
    // The primary key of `ledger` decides whether an event is new, so `place` and `reference` must
    // stay stable for the same event. The index `owned_items` leaves out rows that only move
    // money. A query has to say `item != ''` itself for the database to be able to use it.
    _database.lay_out("economy", {R"(
        CREATE TABLE purses (
            user_id TEXT PRIMARY KEY REFERENCES users (id) ON DELETE CASCADE,
            coins BIGINT NOT NULL,
            gems BIGINT NOT NULL,
            fragments BIGINT NOT NULL,
            xp BIGINT NOT NULL,
            revision BIGINT NOT NULL);
        CREATE TABLE ledger (
            user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            place TEXT NOT NULL,
            reference TEXT NOT NULL,
            coins BIGINT NOT NULL,
            gems BIGINT NOT NULL,
            fragments BIGINT NOT NULL,
            xp BIGINT NOT NULL,
            item TEXT NOT NULL,
            created_at_ms BIGINT NOT NULL,
            PRIMARY KEY (user_id, place, reference));
        CREATE INDEX owned_items ON ledger (user_id, item) WHERE item != '';
        CREATE TABLE pending_grants (
            id TEXT PRIMARY KEY,
            user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            place TEXT NOT NULL,
            reference TEXT NOT NULL,
            title TEXT NOT NULL,
            coins BIGINT NOT NULL,
            gems BIGINT NOT NULL,
            fragments BIGINT NOT NULL,
            xp BIGINT NOT NULL,
            item TEXT NOT NULL,
            is_claimed BIGINT NOT NULL DEFAULT 0,
            UNIQUE (user_id, place, reference));)"});
}

Json as_json(const Worth& worth)
{
    // The field is called `itemId` here, and holds an empty string if there is no item.
    return {{"coins", worth.coins}, {"gems", worth.gems}, {"fragments", worth.fragments}, {"xp", worth.xp},
        {"itemId", worth.item}};
}

// ---------------------------------------------------------------------------------------------------------------------
// The ledger

/// Returns false if a module moves an impossible amount, which no player can cause.
static bool _is_sound(const Worth& worth, std::string_view place)
{
    // Amounts must be between 0 and a billion, for prices too. `charge` relies on this when it
    // turns the signs round: a price of -5 coins would otherwise add 5 to the purse.
    constexpr std::int64_t MOST = 1'000'000'000;
    const auto is_sound = [](std::int64_t amount) { return amount >= 0 && amount <= MOST; };
    if (is_sound(worth.coins) && is_sound(worth.gems) && is_sound(worth.fragments) && is_sound(worth.xp)
        && (worth.item.empty() || find_good(worth.item)))
        return true;
    log_error("Economy: rejected a transaction for \"{}\" with an invalid amount or an unknown item: {}", place,
        to_text(as_json(worth)));
    return false;
}

/// Returns false if the player already has a purse.
bool Economy::_open_purse(const std::string& user_id)
{
    const auto& config = EconomyConfig::shared();
    const std::int64_t now = _back_end.clock.unix_milliseconds();
    // If the purse exists, the insert changes no row, `run` gives 0, and the starting coins aren't
    // given twice.
    if (!_database.run("INSERT INTO purses (user_id, coins, gems, fragments, xp, revision) "
                       "VALUES ($1, $2, $3, 0, 0, $4) ON CONFLICT (user_id) DO NOTHING",
            user_id, config.starting_coins, config.starting_gems, now))
        return false;
    // The starting amounts also get a ledger row, so that the sum of a player's rows matches the
    // purse from the beginning.
    _database.run("INSERT INTO ledger (user_id, place, reference, coins, gems, fragments, xp, item, created_at_ms) "
                  "VALUES ($1, 'start', '', $2, $3, 0, 0, '', $4)",
        user_id, config.starting_coins, config.starting_gems, now);
    return true;
}

Economy::Outcome Economy::_move(
    const std::string& user_id, const Worth& change, std::string_view place, std::string_view reference)
{
    // Holds the ledger row and the purse update together. If the transaction can't be kept, the
    // caller hears REFUSED, whatever `_enter` has returned.
    Transaction movement(_database);
    const Outcome outcome = _enter(user_id, change, place, reference);
    return movement.keep() ? outcome : REFUSED;
}

/// One row of the ledger stands for both sides: what the player gets, the place gives.
Economy::Outcome Economy::_enter(
    const std::string& user_id, const Worth& change, std::string_view place, std::string_view reference)
{
    const std::int64_t now = _back_end.clock.unix_milliseconds();
    // The ledger row goes in first because it is the test for repetition. If the key is taken, no
    // row is inserted and the purse isn't touched.
    if (!_database.run(
            "INSERT INTO ledger (user_id, place, reference, coins, gems, fragments, xp, item, created_at_ms) "
            "VALUES ($1, $2, $3, $4, $5, $6, $7, $8, $9) "
            "ON CONFLICT (user_id, place, reference) DO NOTHING",
            user_id, place, reference, change.coins, change.gems, change.fragments, change.xp, change.item, now))
        return REPEATED;
    // Revisions grow with time. So the next one is higher even if an older copy has replaced the database.
    const auto fill_purse = [&] {
        // The conditions in WHERE check the balance and change it in one statement. With 300 coins
        // and a change of -500, no row matches, and the result is false, just as if there were no
        // purse. The revision takes the current time, or goes up by one if it is already there:
        // 1000 becomes 5000 at time 5000, and 5001 with a second change in the same millisecond.
        return _database.run("UPDATE purses SET coins = coins + $1, gems = gems + $2, fragments = fragments + $3, "
                             "xp = xp + $4, revision = CASE WHEN revision < $5 THEN $5 ELSE revision + 1 END "
                             "WHERE user_id = $6 AND coins + $1 >= 0 AND gems + $2 >= 0 AND fragments + $3 >= 0 "
                             "AND xp + $4 >= 0",
                   change.coins, change.gems, change.fragments, change.xp, now, user_id)
            > 0;
    };
    // A failed update means either no purse or too little in it. `_open_purse` tells them apart:
    // it returns true only if it has just made one, and then the change is tried again on the
    // starting amounts. So a new player can be charged at once.
    if (fill_purse() || (_open_purse(user_id) && fill_purse()))
        return DONE;
    // The transaction is kept after a refusal too, so the row has to be deleted here. If it
    // stayed, a later attempt with enough money would count as REPEATED, and `owns` would find an
    // item that was never paid for.
    _database.run("DELETE FROM ledger WHERE user_id = $1 AND place = $2 AND reference = $3", user_id, place, reference);
    return REFUSED;
}

Economy::Outcome Economy::pay(
    const std::string& user_id, const Worth& reward, std::string_view place, std::string_view reference)
{
    return _is_sound(reward, place) ? _move(user_id, reward, place, reference) : REFUSED;
}

Economy::Outcome Economy::charge(
    const std::string& user_id, const Worth& price, std::string_view place, std::string_view reference)
{
    // Only the amounts change their sign. A good for 500 gems gives one row with -500 gems and the
    // item, so that paying and receiving can't come apart.
    return _is_sound(price, place)
        ? _move(user_id, {-price.coins, -price.gems, -price.fragments, -price.xp, price.item}, place, reference)
        : REFUSED;
}

void Economy::take_back_items(const std::string& user_id, std::string_view place)
{
    // Only rows without any amount are deleted. Removing a row that moved money would leave the
    // purse different from the sum of the ledger. It also frees the key, so the same item can be
    // given again from this place with the same reference.
    if (_database.run("DELETE FROM ledger WHERE user_id = $1 AND place = $2 AND item != '' "
                      "AND coins = 0 AND gems = 0 AND fragments = 0 AND xp = 0",
            user_id, place))
        _database.run("UPDATE purses SET revision = revision + 1 WHERE user_id = $1", user_id);
}

Worth Economy::purse(const std::string& user_id)
{
    // A player without a purse gets one first, so the answer includes the starting amounts. The
    // zeros below apply only if there is still no row.
    _open_purse(user_id);
    const auto [coins, gems, fragments, xp] =
        _database
            .first<std::int64_t, std::int64_t, std::int64_t, std::int64_t>(
                "SELECT coins, gems, fragments, xp FROM purses WHERE user_id = $1", user_id)
            .value_or(std::tuple(0, 0, 0, 0));
    return {coins, gems, fragments, xp};
}

std::vector<std::string> Economy::experienced() const
{
    return _database.all<std::string>("SELECT user_id FROM purses WHERE xp > 0 ORDER BY user_id");
}

bool Economy::owns(const std::string& user_id, std::string_view item)
{
    const Good* good = find_good(item);
    // A good also counts as owned if the ledger has the one it goes with. `goes_with` can be
    // empty, and rows that only move money have an empty item. Without `item != ''`, any such row
    // would make the player an owner.
    return good
        && (good->is_default_owned()
            || _database.first<int>("SELECT 1 FROM ledger WHERE user_id = $1 AND item IN ($2, $3) AND item != ''",
                user_id, good->id, good->goes_with));
}

/// Without the goods that everybody has.
Json Economy::_inventory(const std::string& user_id)
{
    Json inventory = Json::array();
    for (std::string& item :
        _database.all<std::string>("SELECT DISTINCT item FROM ledger WHERE user_id = $1 AND item != ''", user_id)) {
        // The partner of a good has no ledger row of its own when it comes along with it, so it is
        // added here. An item that the catalogue no longer knows is still listed, but without a
        // partner.
        if (const Good* good = find_good(item); good && !good->goes_with.empty())
            inventory.push_back(good->goes_with);
        inventory.push_back(std::move(item));
    }
    return inventory;
}

// ---------------------------------------------------------------------------------------------------------------------
// Rewards to claim

Economy::Outcome Economy::grant(const std::string& user_id, const Worth& reward, const std::string& title,
    std::string_view place, std::string_view reference)
{
    if (!_is_sound(reward, place))
        return REFUSED;
    // The purse doesn't change yet. Claimed grants keep their row, so granting the same event
    // again gives REPEATED even after the claim.
    const bool is_new = _database.run(
        "INSERT INTO pending_grants (id, user_id, place, reference, title, coins, gems, fragments, xp, item) "
        "VALUES ($1, $2, $3, $4, $5, $6, $7, $8, $9, $10) ON CONFLICT (user_id, place, reference) DO NOTHING",
        secrets::make_id(), user_id, place, reference, title, reward.coins, reward.gems, reward.fragments, reward.xp,
        reward.item);
    return is_new ? DONE : REPEATED;
}

std::optional<Worth> Economy::claim_grant(const std::string& user_id, const std::string& grant_id)
{
    // The condition on `user_id` keeps players from claiming a grant of somebody else, even if
    // they know its id.
    const auto found = _database.first<std::int64_t, std::int64_t, std::int64_t, std::int64_t, std::string>(
        "SELECT coins, gems, fragments, xp, item FROM pending_grants WHERE id = $1 AND user_id = $2", grant_id,
        user_id);
    if (!found)
        return {};
    const auto& [coins, gems, fragments, xp, item] = *found;
    const Worth reward{coins, gems, fragments, xp, item};
    // The grant's id is the ledger reference, so a second claim gives REPEATED: no more is paid,
    // but the client still learns the reward. It is this key that prevents double payment, while
    // `is_claimed` only takes the grant off the list in `state`.
    if (pay(user_id, reward, "grant", grant_id) == REFUSED)
        return {};
    _database.run("UPDATE pending_grants SET is_claimed = 1 WHERE id = $1", grant_id);
    return reward;
}

// ---------------------------------------------------------------------------------------------------------------------
// For clients

Json Economy::state(const std::string& user_id)
{
    const auto read = [&] {
        return _database.first<std::int64_t, std::int64_t, std::int64_t, std::int64_t, std::int64_t>(
            "SELECT coins, gems, fragments, xp, revision FROM purses WHERE user_id = $1", user_id);
    };
    // Reads before it opens a purse, so that the usual request for the state writes nothing.
    auto purse = read();
    if (!purse && _open_purse(user_id))
        purse = read();
    const auto [coins, gems, fragments, xp, revision] = purse.value_or(std::tuple(0, 0, 0, 0, 0));
    // Clients take a missing field for empty, and would forget what they know.
    Json economy{{"revision", revision}, {"wallet", {{"coins", coins}, {"gems", gems}, {"fragments", fragments}}},
        {"inventory", _inventory(user_id)}, {"migrated", true}, {"xp", xp}, {"premium", false}, {"prestigeClaimed", 0},
        {"passClaimed", {{"free", Json::array()}, {"premium", Json::array()}}}, {"missionsClaimed", Json::array()},
        {"events", Json::object()}};
    // The parts come after the defaults above, so that they can replace them, for example the
    // empty `passClaimed`.
    for (EconomyViewPart* part : _back_end.all<EconomyViewPart>())
        part->describe(user_id, economy);

    Json grants = Json::array();
    for (const auto& [id, title, coins, gems, fragments, xp, item] :
        _database.all<std::string, std::string, std::int64_t, std::int64_t, std::int64_t, std::int64_t, std::string>(
            "SELECT id, title, coins, gems, fragments, xp, item FROM pending_grants "
            "WHERE user_id = $1 AND is_claimed = 0",
            user_id))
        grants.push_back(
            {{"grantId", id}, {"title", title}, {"reward", as_json(Worth{coins, gems, fragments, xp, item})}});
    return {{"economy", std::move(economy)}, {"grants", std::move(grants)}};
}

void Economy::_notify(const std::string& user_id, const Json& content, const std::string& but_session)
{
    _back_end.part<Notifications>().send(
        user_id, {.code = NotificationCode::ECONOMY_UPDATED, .content = content, .but_session = but_session});
}

Reply Economy::answer(const Call& call, const Json& more)
{
    Json content = state(call.user_id());
    // Sent before `more` is merged in: the other devices get only the state, while `more` belongs
    // to the caller's reply. The caller's own session is left out, as it gets the state in the
    // reply.
    if (_back_end.lines.is_here(call.user_id()))
        _notify(call.user_id(), content, call.asker().session);
    content.update(more);
    return content;
}

void Economy::tell(const std::string& user_id, const Json& more)
{
    // Checked first, to save the queries of `state` when there is nobody to tell.
    if (!_back_end.lines.is_here(user_id))
        return;
    Json content = state(user_id);
    // Unlike in `answer`, `more` is merged before sending, because there is no reply that could
    // carry it. Its keys replace those of the state if they have the same name.
    content.update(more);
    _notify(user_id, content);
}
