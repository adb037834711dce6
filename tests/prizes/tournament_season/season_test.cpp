/*
 * Plays a long series of tournaments directly on the back end, with chance deciding sizes, fees,
 * absences, winners and restarts. Each batch is founded, checked in, played in passes of half an
 * hour until all its tournaments are over, and then checked for complete places. The coins and
 * pairings of the whole series are checked at the end, from the database. As a restart replaces
 * the back end, tests keep tournament ids between steps and look the tournaments up again.
 */
#include "engine/base/random.h"
#include "engine/files/folder.h"
#include "server/accounts/accounts.h"
#include "server/economy/winnings.h"
#include "server/tournaments/tournaments.h"
#include "tests/server/direct.h"

namespace {

/// Runs many tournaments at once, with players who are not always present. The back end is restarted several times.
class TournamentSeason {
public:
    // This is 2 to the power of 8, the largest size that _found can draw, so a tournament can't
    // need more players than there are.
    static constexpr int PLAYERS = 256;

    TournamentSeason()
    {
        _restart();
        auto& accounts = _direct->back_end.part<Accounts>();
        _back_end().calls.together([&] {
            for (int i = 0; i < PLAYERS; i++) {
                _players.push_back(accounts.create({"device", std::to_string(i)}));
                // Even a player who paid the highest fee of 1000 in each of the default 1000
                // tournaments could afford it: 1000 * 1000 = 1,000,000.
                _back_end().part<Economy>().pay(_players.back(), {.coins = 1'000'000}, "test", "");
            }
            return Reply();
        });
    }

    // Founds, plays and checks one batch. The steps must fit the times set in _found: a start
    // after 3600 seconds, and an end three hours later.
    void play(int count)
    {
        std::vector<std::string> ids;
        _back_end().calls.together([&] {
            // The kinds run 1, 2, 3 and are taken modulo 3, so 50 tournaments give 17
            // eliminations, 17 Swiss and 16 arenas.
            for (int i = 0; i < count; i++)
                ids.push_back(_found(1 + i % 3));
            return Reply();
        });
        // This leaves ten minutes before the start, in which the players check in. The next 700
        // seconds end 100 seconds after the start.
        _step(3600 - 600);
        _back_end().calls.together([&] {
            for (const std::string& id : ids)
                for (const auto& member : _tournaments().members(*_tournaments().find(id)))
                    if (_comes())
                        _tournaments().check_in(*_tournaments().find(id), member.user_id);
            return Reply();
        });
        _step(700);
        // Counts passes of 1800 seconds, so the limit of 24 is reached after 12 hours on the back
        // end's clock.
        for (int hours = 0; _are_under_way(ids); hours++) {
            ASSERT_LT(hours, 24) << "some tournaments never end";
            _back_end().calls.together([&] {
                for (const std::string& id : ids)
                    _play_once(*_tournaments().find(id));
                return Reply();
            });
            // A restart in about one of four passes, while tournaments are running, shows that
            // they can go on from what was stored.
            if (_chance.below(4) == 0)
                _restart();
            _step(1800);
        }
        for (const std::string& id : ids)
            _expect_podium(*_tournaments().find(id));
    }

    // Fees count as negative coins in the ledger and prizes as positive ones, so the negated sum
    // is what the game has kept. For example, 13 players with a fee of 50 make a pot of 650, of
    // which 65 stay and 585 are paid out.
    void expect_all_coins()
    {
        const auto count = [&](const char* sql) { return _back_end().database.first<std::int64_t>(sql).value_or(-1); };
        EXPECT_EQ(count("SELECT -SUM(coins) FROM ledger WHERE place = 'tournaments'"),
            count("SELECT SUM(pot / 10) FROM tournaments WHERE refund = ''"))
            << "except for the game's tenth, all fees go back to the players";
        // These two counts show that both paid and refunded tournaments occurred. Without them,
        // the sums could agree just because nothing had happened.
        EXPECT_GT(count("SELECT COUNT(*) FROM tournaments WHERE entry_fee > 0 AND refund = ''"), 0);
        EXPECT_GT(count("SELECT COUNT(*) FROM tournaments WHERE refund = 'too_few'"), 0);
        // Checks each tournament by itself, since too much in one and too little in another would
        // cancel out in the total above.
        EXPECT_EQ(count("SELECT COUNT(*) FROM tournaments t WHERE entry_fee > 0 AND refund = '' AND pot - pot / 10 <> "
                        "(SELECT SUM(prize) FROM tournament_members WHERE tournament_id = t.id)"),
            0);
    }
    void expect_no_match_twice()
    {
        // Seats without an opponent are left out, because GROUP BY would put a player's empty
        // seats together and count them as a repeated match.
        EXPECT_EQ(_back_end().database.first<int>(
                      "SELECT COUNT(*) FROM (SELECT 1 FROM tournament_seats WHERE opponent_id IS NOT NULL "
                      "GROUP BY tournament_id, user_id, opponent_id HAVING COUNT(*) > 1) repeated"),
            0);
    }

private:
    // Goes through _direct on each call. A reference kept across _restart would point into the
    // destroyed back end.
    BackEnd& _back_end() { return _direct->back_end; }
    Tournaments& _tournaments() { return _back_end().part<Tournaments>(); }
    // True in four of five cases.
    bool _comes() { return _chance.below(5) > 0; }

    void _restart()
    {
        // The new back end must continue at the old one's time, or running tournaments would jump
        // to another hour. On the first call there is no old one, and the clock is left alone.
        const std::int64_t now = _direct ? _back_end().clock.unix_milliseconds() : 0;
        // The old back end must be gone before the next one opens the same folder.
        _direct.reset();
        _direct = std::make_unique<Direct>(ServerSettings{.folder = user_folder().path_of("")});
        // SQLite keeps both settings per connection, so they are repeated after each restart. A
        // negative cache size is in KiB, here about 200 MB.
        for (const char* haste : {"PRAGMA cache_size = -200000", "PRAGMA synchronous = OFF"})
            _back_end().database.run(haste);
        if (now > 0)
            _back_end().clock.set_unix_milliseconds(now);
        _back_end().step(0);
    }
    void _step(double seconds) { _back_end().step(seconds); }

    std::string _found(int kind)
    {
        const char* formats[] = {Tournament::ARENA, Tournament::ELIMINATION, Tournament::SWISS};
        const int fees[] = {0, 50, 200, 1000};
        // Drawing the exponent makes each doubling equally likely: 1.0 gives 2 players, 4.5 gives
        // 23 and 8.0 gives 256. An even draw of the size itself would give few small tournaments.
        const int size = int(std::round(std::exp2(_chance.between(1.0, 8.0))));
        // Shuffles the whole list, so its first entries are a random group without duplicates.
        for (std::size_t i = _players.size() - 1; i > 0; i--)
            std::swap(_players[i], _players[_chance.below(std::uint32_t(i) + 1)]);
        const std::int64_t starts_at = _back_end().clock.unix_seconds() + 3600;
        const auto tournament = _tournaments().found({.organizer_id = _players[0],
                                                         .name = "Coupe",
                                                         .format = formats[kind % 3],
                                                         .max_players = PLAYERS,
                                                         .entry_fee = fees[_chance.below(4)],
                                                         .starts_at = starts_at,
                                                         .ends_at = starts_at + 3 * 3600},
            "");
        // Starts at 1 because player 0 is the organiser, who already takes part.
        for (int i = 1; i < size; i++)
            _tournaments().join(*tournament, _players[std::size_t(i)], "");
        return tournament->id;
    }
    bool _are_under_way(const std::vector<std::string>& ids)
    {
        return std::ranges::any_of(ids, [&](const std::string& id) { return !_tournaments().find(id)->is_over(); });
    }

    // Lets each member of one tournament try to play once. Absent players leave matches open for a
    // later pass.
    void _play_once(const Tournament& tournament)
    {
        if (tournament.is_over() || _back_end().clock.unix_seconds() > tournament.ends_at)
            return; // the tournament waits for running matches
        const auto members = _tournaments().members(tournament);
        for (std::size_t i = 0; i < members.size(); i++) {
            const std::string& user_id = members[i].user_id;
            if (!tournament.has_rounds()) {
                // In a format without rounds, each member who comes meets the next in the list,
                // and the last one meets the first.
                if (_comes())
                    _match(tournament, {user_id, members[(i + 1) % members.size()].user_id});
                continue;
            }
            const auto party = _tournaments().party_for(tournament.id, user_id);
            const auto seat = _tournaments().rounds().seat_of(tournament, user_id);
            // Both players of a pair come by in this loop, but only the first of the party goes
            // on, so the match isn't played twice. The seat is read last, when the party is known
            // not to be empty.
            if (party.empty() || party[0] != user_id || !seat->outcome.empty())
                continue;
            std::vector<std::string> players;
            std::ranges::copy_if(party, std::back_inserter(players), [&](const std::string&) { return _comes(); });
            _match(tournament, players);
        }
    }
    /// Plays a match. A player without an opponent only waits in the lobby.
    void _match(const Tournament& tournament, const std::vector<std::string>& people)
    {
        // The counter belongs to the test and survives restarts, so match ids aren't used again.
        MatchFacts match{.id = std::to_string(++_matches), .event_id = tournament.id, .size = 2};
        match.began_at_ms = _back_end().clock.unix_milliseconds();
        for (const std::string& id : people) {
            EXPECT_EQ(_tournaments().why_not(match, id), "");
            match.players.push_back({.user_id = id, .place = int(match.players.size()) + 1, .turns = 20});
        }
        Json description;
        _tournaments().describe_lobby(match, description);
        if (people.size() < 2)
            return;
        _tournaments().begins(match);
        if (_chance.below(10) == 0)
            return; // the back end ends before the match does, or the match takes too long
        // Swapping the ids but not the places lets the second player win half of the matches.
        if (_chance.below(2) == 0)
            std::swap(match.players[0].user_id, match.players[1].user_id);
        // The reward parts run before the match is reported as ended, with the description from
        // the lobby.
        for (auto* part : _back_end().all<MatchRewardPart>())
            for (const std::string& id : people)
                part->add(match, id, description);
        _tournaments().ended(match);
    }

    void _expect_podium(const Tournament& tournament)
    {
        EXPECT_EQ(tournament.state, Tournament::OVER);
        std::vector<int> places;
        for (const auto& member : _tournaments().members(tournament))
            places.push_back(member.place);
        // Sorted places must read 1, 2, 3 and so on. A tie such as 1, 1, 3 fails at the second
        // entry, a gap at the first place after it.
        std::ranges::sort(places);
        for (std::size_t i = 0; i < places.size(); i++)
            EXPECT_EQ(places[i], int(i) + 1) << tournament.format << " among " << places.size();
    }

    // Declared before _direct and therefore destroyed after it, so the folder outlives the back
    // end that uses it.
    const FreshUserFolder _folder;
    std::unique_ptr<Direct> _direct;
    // The fixed seed repeats the same season in each run, so a failure can be reproduced.
    Random _chance{7};
    std::vector<std::string> _players;
    int _matches = 0;
};

}

TEST(TournamentSeason, EveryTournamentHasOnePodiumAndBalancedAccounts)
{
    const char* wanted = std::getenv("LUDO_TOURNAMENTS");
    constexpr int AT_ONCE = 50;
    TournamentSeason season;
    // The environment variable replaces the default of 1000. A value of 120 is played as 50, 50
    // and 20.
    for (int left = wanted ? std::atoi(wanted) : 1000; left > 0; left -= AT_ONCE)
        season.play(std::min(left, AT_ONCE));
    season.expect_all_coins();
    season.expect_no_match_twice();
}
