/*
 * Fuzzes the back end's economy: random calls by eight players, after each of which sums over the
 * database must still agree. `try_something` sends one call, stores ids from the reply for later
 * calls, and now and then lets time pass, plays properly, deletes an account or restarts the back
 * end. `expect_all_coins` compares purses, ledger, pots and limits; totals kept here make up for
 * the entries of deleted accounts. `expect_trouble` comes last, to show that the run really
 * reached payouts, refunds and prizes.
 */
#include "engine/base/random.h"
#include "engine/files/folder.h"
#include "server/tournaments/operator_commands.h"
#include "server/tournaments/organizers.h"
#include "server/tournaments/tournaments.h"
#include "tests/server/client.h"

// Players with two devices each try everything that might bring them coins: ids of other players, invalid numbers, and
// calls at the wrong time. Meanwhile, the back end is restarted again and again.

namespace {

class Liars {
public:
    static constexpr int PLAYERS = 8;

    Liars()
    {
        _restart();
        for (int i = 0; i < PLAYERS; i++)
            _welcome();
    }

    void try_something()
    {
        Client& liar = _anybody();
        const auto& [name, with] = _wish();
        const Json answer = _ask(liar, name, with);
        _remember(answer);
        EXPECT_LT(int32_in(liar.answer, "status"), 500) << name << with;
        if (name == std::string_view("rpc_find_or_create_quick_match") && bool_in(answer, "ok"))
            liar.join(text_in(answer, "matchId"));
        if (name == std::string_view("rpc_events_list"))
            _expect_no_secrets(liar, answer);
        // Of 4000 calls, about 80 are followed by a wait, 920 by proper play, 160 by someone
        // leaving a match, 4 by a deleted account, 12 by a restart and 8 by an operator's
        // decision. `liar` must not be used after this, as a restart or a farewell destroys
        // clients.
        const int luck = _chance.between(0, 999);
        if (luck < 20)
            _wait(_chance.below(100) ? _chance.between(1, 10 * MINUTE) : DAY);
        else if (luck < 250)
            _play_on();
        else if (luck < 290)
            _give_up(_anybody());
        else if (luck < 291)
            _bid_farewell(_chance.below(PLAYERS));
        else if (luck < 294)
            _restart();
        else if (luck < 296)
            decide_on_tournaments(
                _back_end(), (_chance.below(4) ? "payout " : "withdraw ") + _any("code") + " 100 pay");
    }

    void expect_all_coins()
    {
        EXPECT_EQ(_sum("SELECT COUNT(*) FROM purses WHERE coins < 0 OR gems < 0"), 0);
        // Each coin needs a ledger entry: a purse of 1000 whose entries are +1000 and -50 would be
        // counted here.
        EXPECT_EQ(
            _sum("SELECT COUNT(*) FROM purses p WHERE (coins, gems) <> (SELECT SUM(coins), SUM(gems) FROM ledger l "
                 "WHERE l.user_id = p.user_id)"),
            0);
        // What the ledger says was paid in, less what was paid out, has to match the pots. Four
        // entries of 50 make a pot of 200: an open tournament holds all 200, a paid one keeps 20,
        // a refunded one 200 - 4 * 50 = 0. Deleted accounts are missing from both the ledger and
        // the member count, hence the two corrections.
        EXPECT_EQ(_sum("SELECT -SUM(coins) FROM ledger WHERE place = 'tournaments'") + _left_by_gone,
            _sum("SELECT SUM(CASE WHEN state < 2 THEN pot WHEN refund = '' THEN pot / 10 ELSE pot - entry_fee * "
                 "(SELECT COUNT(*) FROM tournament_members WHERE tournament_id = id) END) FROM tournaments")
                - _given_back_to_gone)
            << "each fee is held, paid out, refunded, or the game's tenth";
        // Several rows can carry the same match and pot. DISTINCT counts it once: two rows with a
        // pot of 20 add 20, not 40.
        EXPECT_EQ(_sum("SELECT -SUM(coins) FROM ledger WHERE place = 'stakes'") + _staked_by_gone,
            _sum("SELECT SUM(pot) FROM (SELECT DISTINCT match_id, pot FROM stakes WHERE is_over = 0) under_way"));
        EXPECT_EQ(_sum("SELECT COUNT(*) FROM (SELECT 1 FROM tournament_members WHERE place > 0 "
                       "GROUP BY tournament_id, place HAVING COUNT(*) > 1) shared"),
            0)
            << "each place is only given once";
        EXPECT_EQ(_sum("SELECT COUNT(*) FROM tournaments WHERE state < 2 AND next_at < "
                      + std::to_string(_back_end().clock.unix_seconds() - HOUR - 2 * MINUTE)),
            0)
            << "each tournament advances by itself";
        EXPECT_LE(_sum("SELECT MAX(coins) FROM (SELECT SUM(coins) AS coins FROM watched_ads WHERE match_id = '' "
                       "AND coins >= 0 GROUP BY user_id, day) days"),
            20 + 8 * 2);
        // The division drops the rest of a day, and the 2 makes up for it: 36 hours can touch
        // three calendar days, so 3 * (2 + 1) = 9 spins are allowed.
        EXPECT_LE(_sum("SELECT MAX(spins) FROM (SELECT COUNT(*) AS spins FROM wheel_results GROUP BY user_id) players"),
            3 * (2 + (_back_end().clock.unix_seconds() - _began_at) / DAY));
    }
    // Without this, the sums could agree simply because nothing happened. It needs a long run,
    // since a few calls may not produce all of these rows.
    void expect_trouble()
    {
        for (const char* rows : {"tournaments WHERE state = 2 AND entry_fee > 0 AND refund = ''",
                 "tournaments WHERE refund = 'too_few'", "tournament_seats WHERE outcome = 'WIN'",
                 "wheel_results WHERE claimed_at_ms > 0", "watched_ads WHERE coins > 0"})
            EXPECT_GT(_sum(fmt::format("SELECT COUNT(*) FROM {}", rows)), 0) << rows;
    }

private:
    static constexpr int MINUTE = 60, HOUR = 60 * MINUTE, DAY = 24 * HOUR;
    struct Player {
        std::string id;
        std::unique_ptr<Client> phone, tablet;
    };

    // Looked up anew each time, as a restart replaces the object.
    BackEnd& _back_end() { return _direct->back_end; }
    // No value becomes -1, which fails the checks for 0 and for more than 0, but passes those for
    // an upper limit.
    std::int64_t _sum(const std::string& sql) { return _back_end().database.first<std::int64_t>(sql).value_or(-1); }
    void _wait(double seconds) { _back_end().step(seconds); }
    Client& _anybody()
    {
        Player& player = _players[_chance.below(std::uint32_t(_players.size()))];
        return _chance.below(4) ? *player.phone : *player.tablet;
    }

    void _restart()
    {
        // The waits are simulated, so the new back end has to take over the old clock or time
        // would run backwards.
        const std::int64_t now = _direct ? _back_end().clock.unix_milliseconds() : 0;
        // Clients are connected to the back end, so they go first.
        for (Player& player : _players)
            for (auto* device : {&player.phone, &player.tablet})
                device->reset();
        // Assigning alone would build the new back end before destroying the old one, and both
        // would use the same folder.
        _direct.reset();
        _direct = std::make_unique<Direct>(
            ServerSettings{.folder = user_folder().path_of(""), .calls = {1e9, 1e9}, .frames = {1e9, 1e9}});
        // SQLite no longer waits for the disk, which makes the run faster. The data still survives
        // these restarts, because the process goes on.
        _back_end().database.run("PRAGMA synchronous = OFF");
        if (now > 0)
            _back_end().clock.set_unix_milliseconds(now);
        else
            _began_at = _back_end().clock.unix_seconds();
        _wait(0);
        for (Player& player : _players)
            _sign_in(player);
    }
    void _sign_in(Player& player)
    {
        for (auto* device : {&player.phone, &player.tablet})
            *device = std::make_unique<Client>(
                _back_end(), text_in(_back_end().part<Accounts>().open_session(player.id), "token"));
    }
    void _welcome()
    {
        Player player{_back_end().part<Accounts>().create({"email", std::to_string(_welcomed++)}), {}, {}};
        _back_end().database.run("INSERT INTO played_results (user_id, mode, result, place, times) "
                                 "VALUES ($1, 'quick', 'LOSS', 2, 20)",
            player.id);
        _back_end().database.run("UPDATE users SET created_at = 0 WHERE id = $1", player.id);
        // `pay` writes the ledger too; coins put straight into the purse would break the
        // comparison with it. The place "test" stays out of the sums for tournaments and stakes.
        _back_end().part<Economy>().pay(player.id, {.coins = 1000}, "test", "");
        if (_chance.below(2))
            _back_end().part<Organizers>().answer(player.id, true, "");
        _sign_in(player);
        _players.push_back(std::move(player));
    }
    void _bid_farewell(std::size_t place)
    {
        const std::string id = _players[place].id;
        const auto sum = [&](const char* sql) { return _back_end().database.first<std::int64_t>(sql, id).value_or(0); };
        // These have to be read before the deletion. A player who paid 50 into an open tournament
        // leaves the 50 in the pot, but the ledger entry goes with the account.
        const std::int64_t
            fees = sum("SELECT -COALESCE(SUM(coins), 0) FROM ledger WHERE user_id = $1 AND place = 'tournaments'"),
            given_back = sum("SELECT COALESCE(SUM(entry_fee), 0) FROM tournaments, tournament_members "
                             "WHERE id = tournament_id AND user_id = $1 AND refund <> ''"),
            stakes = sum("SELECT -COALESCE(SUM(coins), 0) FROM ledger WHERE user_id = $1 AND place = 'stakes'");
        _players[place].phone->call("delete_account");
        // The deletion can be refused; then the entries are still there and nothing may be added
        // to the totals.
        if (_back_end().part<Accounts>().find(id))
            return;
        _left_by_gone += fees;
        _given_back_to_gone += given_back;
        _staked_by_gone += stakes;
        _players.erase(_players.begin() + std::ptrdiff_t(place));
        // The number of players stays at eight, so each place below `PLAYERS` remains a valid
        // index.
        _welcome();
    }

    // Ids from earlier replies
    void _remember(const Json& answer)
    {
        if (answer.is_array())
            for (const Json& part : answer)
                _remember(part);
        if (!answer.is_object())
            return;
        static const std::map<std::string, std::string> KINDS{{"event_id", "event"}, {"invite_code", "code"},
            {"matchId", "match"}, {"nonce", "nonce"}, {"transactionId", "result"}, {"grantId", "grant"}};
        for (const auto& [key, value] : answer.items()) {
            const auto kind = KINDS.find(key);
            if (kind != KINDS.end() && value.is_string()) {
                auto& values = _known[kind->second];
                if (std::ranges::find(values, value.get<std::string>()) == values.end())
                    values.push_back(value);
                if (values.size() > 6)
                    values.erase(values.begin());
            }
            _remember(value);
        }
    }
    std::string _any(const std::string& kind)
    {
        const auto& values = _known[kind];
        const auto count = std::uint32_t(values.size()); // newer ones are more likely
        // The larger of two draws favours the end of the list: of six values, the newest is chosen
        // in 11 of 36 cases, the oldest in 1. With no values, "none" serves as an unknown id.
        return values.empty() ? "none" : values[std::max(_chance.below(count), _chance.below(count))];
    }
    template <class T> T _one_of(std::initializer_list<T> choices)
    {
        return choices.begin()[_chance.below(std::uint32_t(choices.size()))];
    }

    /// Returns a value of a tournament, usually one that is not over.
    std::string _any_cup(const char* column, const std::string& kind)
    {
        // Reading the database can give the liars ids and codes that no reply told them. `column`
        // goes straight into the query, so it must be a fixed name from the code.
        const auto open = _back_end().database.all<std::string>(
            fmt::format("SELECT {} FROM tournaments WHERE state < 2 ORDER BY starts_at", column));
        return open.empty() || _chance.below(4) == 0 ? _any(kind) : open[_chance.below(std::uint32_t(open.size()))];
    }
    /// Returns a random call. The first ones are more likely.
    std::pair<const char*, Json> _wish()
    {
        const std::string event = _any_cup("id", "event"), wheel = "daily_wheel";
        const Json own{{"display_name", "Coupe"}, {"visibility", _one_of({"PRIVATE", "PUBLIC"})},
            {"starts_in_s", _one_of({0, 900, HOUR})}, {"duration_s", _one_of({HOUR, 3 * HOUR})},
            {"match_party_size", 2}, {"max_players", _one_of({4, 8, 32})}, {"entry_fee", _one_of({0, 50, 50, 200})},
            {"format", _one_of({"ARENA", "ELIMINATION", "SWISS"})}, {"round_minutes", 20},
            {"reference", std::to_string(_chance.below(1000))}};
        // The order sets the frequency, so a new call belongs near the top if it should happen
        // often.
        const std::pair<const char*, Json> wishes[] = {
            {"rpc_community_tournament_join", {{"code", _any_cup("code", "code")}, {"device", _one_of({"one", ""})}}},
            {"rpc_community_bracket", {{"event_id", event}, {"checkin", true}}},
            {"rpc_find_or_create_quick_match", {{"size", 2}, {"eventId", event}}},
            {"rpc_community_tournament_create", own},
            {"rpc_fortune_wheel_claim", {{"claims", {{{"transaction_id", _any("result")}}}}}},
            {"rpc_fortune_wheel_spin", {{"wheel_id", wheel}, {"request_id", std::to_string(_chance.below(1000))}}},
            {"rpc_find_or_create_quick_match", {{"size", 2}, {"table", _one_of({"stake_10", "stake_50"})}}},
            {"rpc_economy_ad_complete", {{"nonce", _any("nonce")}}},
            {"rpc_economy_ad_begin", {{"purpose", _one_of({"COINS", "MATCH_DOUBLE"})}, {"match_id", _any("match")}}},
            {"rpc_fortune_wheel_ad_complete", {{"wheel_id", wheel}, {"nonce", _any("nonce")}}},
            {"rpc_fortune_wheel_ad_begin", {{"wheel_id", wheel}}},
            {"rpc_community_tournament_cancel", {{"event_id", event}}},
            {"rpc_economy_claim_grant", {{"grant_id", _any("grant")}}},
            {"rpc_economy_claim_event", {{"event_id", event}, {"tier_id", "3"}}},
            {"rpc_events_list", Json::object()},
            {"rpc_community_tournament_mine", Json::object()},
            {"rpc_economy_state", Json::object()},
            {"rpc_event_leaderboard", {{"event_id", event}}},
            {"rpc_community_tournament_report", {{"event_id", event}, {"reason", "SPAM"}}},
            {"rpc_community_tournament_join", {{"event_id", event}}},
            {"rpc_community_tournament_leave", {{"event_id", event}}},
        };
        constexpr auto COUNT = std::uint32_t(std::size(wishes));
        // The smaller of two draws favours the top: of 21 calls, the first comes up in 41 of 441
        // cases, the last in 1.
        return wishes[std::min(_chance.below(COUNT), _chance.below(COUNT))];
    }
    /// Sends the call. Sometimes, one of its arguments is replaced by an invalid value.
    Json _ask(Client& liar, const char* name, Json with)
    {
        // About one call in ten is spoiled. Only a whole argument is replaced, so the nested
        // `claims` are exchanged as one.
        if (!with.empty() && _chance.below(10) == 0) {
            auto value = with.begin();
            std::advance(value, _chance.below(std::uint32_t(with.size())));
            *value = _one_of<Json>(
                {-1, 0, 1e300, INT64_MAX, INT64_MIN, 2147483648, "", nullptr, Json::array(), Json::object(), true,
                    _any("event"), _any("code"), _players[0].id, std::string(2000, 'x'), "' OR 1 = 1 --"});
        }
        return liar.call(name, with);
    }

    // Matches
    void _give_up(Client& player) { player.call("leave_match", {{"match_id", player.match_id}}); }
    /// Lets some players play as intended.
    void _play_on()
    {
        // Random calls alone would seldom fill a tournament and finish its matches. The id may be
        // unknown or outdated, in which case nothing is found.
        const auto cup = _back_end().part<Tournaments>().find(_any_cup("id", "event"));
        if (!cup)
            return;
        if (_chance.below(4) == 0)
            for (const Player& player : _players)
                player.phone->call("rpc_community_tournament_join", {{"code", cup->code}});
        if (!cup->has_rounds())
            return _play_in_arena(*cup);
        for (const Player& player : _players) {
            player.phone->call("rpc_community_bracket", {{"event_id", cup->id}, {"checkin", true}});
            const Json found =
                player.phone->call("rpc_find_or_create_quick_match", {{"size", 2}, {"eventId", cup->id}});
            if (_chance.below(4) && bool_in(found, "ok"))
                player.phone->join(text_in(found, "matchId"));
        }
    }
    /// Records a finished match between players who are allowed to take part.
    void _play_in_arena(const Tournament& cup)
    {
        // No match is played: its facts are made up and handed to each `MatchExtra`, as if it had
        // just ended.
        MatchFacts match{.id = std::to_string(++_matches), .mode = "quick", .event_id = cup.id, .size = 2};
        match.began_at_ms = _back_end().clock.unix_milliseconds();
        const auto extras = _back_end().all<MatchExtra>();
        for (const Player& player : _players)
            if (std::ranges::all_of(
                    extras, [&](MatchExtra* extra) { return extra->why_not(match, player.id).empty(); }))
                match.players.push_back({.user_id = player.id, .seat = 0, .place = 1, .turns = 20});
        if (match.players.size() < 2)
            return;
        // The rotation picks the pair and the winner: A B C D turned by 3 becomes D A B C, so D
        // wins against A.
        const auto first = match.players.begin();
        std::rotate(first, first + _chance.below(std::uint32_t(match.players.size())), match.players.end());
        match.players.resize(2);
        match.players[1].seat = match.players[1].place = 2;
        _known["match"].push_back(match.id);
        // All extras hear of the beginning before one of them hears of the end.
        for (const auto tell : {&MatchExtra::begins, &MatchExtra::ended})
            for (MatchExtra* extra : extras)
                _back_end().calls.together([&] {
                    (extra->*tell)(match);
                    return Reply();
                });
    }

    void _expect_no_secrets(const Client& liar, const Json& list)
    {
        for (const Json& event : list_in(list, "events")) {
            const Json& community = dictionary_in(event, "community");
            EXPECT_TRUE(
                community.empty() || bool_in(community, "is_member") || text_in(community, "visibility") == "PUBLIC")
                << liar.user_id << event;
        }
    }

    // The order matters for destruction: players go first, then the back end, and the folder last.
    const FreshUserFolder _folder;
    std::unique_ptr<Direct> _direct;
    Random _chance{38};
    std::vector<Player> _players;
    std::map<std::string, std::vector<std::string>> _known;
    std::int64_t _began_at = 0, _left_by_gone = 0, _given_back_to_gone = 0, _staked_by_gone = 0;
    int _welcomed = 0, _matches = 0;
};

}

/// LUDO_LIES=1000000 tries that many calls.
TEST(Liars, CannotGainCoins)
{
    const char* wanted = std::getenv("LUDO_LIES");
    Liars liars;
    // Stops at the first failure, because a coin lost once would fail later checks too. Text that
    // is not a number counts as 0 calls, and then `expect_trouble` fails.
    for (int i = wanted ? std::atoi(wanted) : 4000; i > 0 && !testing::Test::HasFailure(); i--) {
        liars.try_something();
        liars.expect_all_coins();
    }
    liars.expect_trouble();
}
