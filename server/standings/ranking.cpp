/*
 * Rates the people in ranked matches and works out their ranks. When a match ends, the winner
 * takes points from each of the others, and _rate stores the new ratings while keeping
 * rating_counts in step. The leaderboard queries each pick some ratings, sort them strongest first
 * and pass them to _with_ranks, which depends on that order. Ranks aren't stored but summed up
 * from the number of players at each higher rating.
 */
#include "server/standings/ranking.h"
#include <cmath>

int points_taken(int winner, int loser, int player_count)
{
    constexpr double AT_STAKE = 64, TEN_TIMES_AS_STRONG = 400;
    // The Elo formula for the loser's chance of winning. Between two players with 1000 each it is
    // 0.5 and 16 points move. A winner with 1400 takes 3 from one with 1000, while the reverse
    // brings 29.
    const double chance_of_loser = 1 / (1 + std::pow(10, (winner - loser) / TEN_TIMES_AS_STRONG));
    // Dividing the stake by the number of players limits what one match can bring the winner.
    // Nobody loses more than they have, so no rating falls below 0.
    return std::min(loser, int(std::lround(AT_STAKE / player_count * chance_of_loser)));
}

Ranking::Ranking(BackEnd& back_end) : _database(back_end.database)
{
    // The number of players with each rating is enough to find a rank, without counting all players above.
    _database.lay_out("ranking", {R"(
        CREATE TABLE ratings (
            user_id TEXT UNIQUE REFERENCES users (id) ON DELETE SET NULL,
            rating BIGINT NOT NULL);
        CREATE INDEX ratings_by_height ON ratings (rating, user_id);
        CREATE TABLE rating_counts (
            rating BIGINT PRIMARY KEY,
            players BIGINT NOT NULL);)"});
    // A deleted account leaves its rating behind with user_id NULL, so that _forget_deleted can
    // still see which count to lower.
    back_end.part<Accounts>().deleted.connect([this](const std::string&) { _forget_deleted(); });
}

// ---------------------------------------------------------------------------------------------------------------------
// Ratings

std::optional<int> Ranking::_rating_of(const std::string& user_id) const
{
    return _database.first<int>("SELECT rating FROM ratings WHERE user_id = $1", user_id);
}

int Ranking::strength_of(const std::string& user_id)
{
    // Players without a ranked match count as FIRST_RATING, but nothing is stored for them here,
    // so they stay off the leaderboard.
    return _rating_of(user_id).value_or(FIRST_RATING);
}

void Ranking::_count(int rating, int change)
{
    // A count that falls to 0 keeps its row, which does no harm: it adds nothing to a rank.
    _database.run("INSERT INTO rating_counts (rating, players) VALUES ($1, $2) "
                  "ON CONFLICT (rating) DO UPDATE SET players = rating_counts.players + excluded.players",
        rating, change);
}

void Ranking::_rate(const std::string& user_id, int rating)
{
    // The former rating has to be read before it is overwritten below, or its count would never go
    // down. If the rating stays the same, the two changes cancel out.
    if (const auto former = _rating_of(user_id))
        _count(*former, -1);
    _count(rating, 1);
    _database.run("INSERT INTO ratings (user_id, rating) VALUES ($1, $2) "
                  "ON CONFLICT (user_id) DO UPDATE SET rating = excluded.rating",
        user_id, rating);
}

void Ranking::_forget_deleted()
{
    // The counts go down first, as the ratings are lost with the rows.
    for (const int rating : _database.all<int>("SELECT rating FROM ratings WHERE user_id IS NULL"))
        _count(rating, -1);
    _database.run("DELETE FROM ratings WHERE user_id IS NULL");
}

/// Only people win points, and only from people: the winner gets some from each of the others, including those who
/// left.
void Ranking::ended(const MatchFacts& match)
{
    if (match.mode != "ranked")
        return;
    std::vector<Place> people;
    for (const auto& player : match.players)
        if (!player.is_computer)
            people.push_back({player.user_id, strength_of(player.user_id)});
    const bool has_winner = std::ranges::count(match.players, 1, &MatchFacts::Player::place) == 1;
    // The first player in the list is taken for the winner, so match.players has to be sorted by
    // place. As that player isn't a computer, people[0] is the same one.
    if (has_winner && !match.players[0].is_computer) {
        // All points are worked out from the rating before the match, so the order of the losers
        // doesn't matter. Among three people with 1000 each, both losers give 11, which leaves
        // 1022, 989 and 989.
        const int winner = people[0].rating;
        for (std::size_t i = 1; i < people.size(); i++) {
            const int points = points_taken(winner, people[i].rating, int(people.size()));
            people[0].rating += points;
            people[i].rating -= points;
        }
    }
    // Also runs after a draw or a computer's win. Ratings then stay as they were, but newcomers
    // are stored with FIRST_RATING and so become ranked.
    for (const Place& one : people)
        _rate(one.user_id, one.rating);
}

// ---------------------------------------------------------------------------------------------------------------------
// The leaderboard

std::vector<Ranking::Place> Ranking::_with_ranks(const Ratings& ratings) const
{
    std::vector<Place> places;
    if (ratings.empty())
        return places;
    // Only ratings above the lowest one asked for can affect a rank. This takes the last element,
    // hence the check for an empty list above.
    const auto counts =
        _database.all<int, int>("SELECT rating, players FROM rating_counts WHERE rating > $1 ORDER BY rating DESC",
            std::get<1>(ratings.back()));
    auto higher = counts.begin();
    int rank = 1;
    for (const auto& [user_id, rating] : ratings) {
        // The position in counts only moves forward, which requires ratings in falling order. With
        // one player at 1200, two at 1100 and one at 1000 the ranks are 1, 2, 2 and 4.
        for (; higher != counts.end() && std::get<0>(*higher) > rating; ++higher)
            rank += std::get<1>(*higher);
        places.push_back({user_id, rating, rank});
    }
    return places;
}

std::vector<Ranking::Place> Ranking::top(int limit) const
{
    // The user_id settles the order among equal ratings, in the same way as in around, so both
    // show tied players in the same sequence.
    return _with_ranks(_database.all<std::string, int>(
        "SELECT user_id, rating FROM ratings ORDER BY rating DESC, user_id DESC LIMIT $1", limit));
}

std::vector<Ranking::Place> Ranking::around(const std::string& user_id, int limit) const
{
    const auto own = _rating_of(user_id);
    if (!own)
        return {};
    // The nearest stronger players come first, so that the resize below drops those farthest away.
    Ratings ratings = _database.all<std::string, int>(
        "SELECT user_id, rating FROM ratings WHERE (rating, user_id) > ($1, $2) ORDER BY rating, user_id LIMIT $3",
        *own, user_id, limit - 1);
    const Ratings from_player =
        _database.all<std::string, int>("SELECT user_id, rating FROM ratings WHERE (rating, user_id) <= ($1, $2) "
                                        "ORDER BY rating DESC, user_id DESC LIMIT $3",
            *own, user_id, limit);
    // Half of the places go to stronger players, and more if there are too few from the player
    // downwards. With a limit of 10 and only 3 from the player down, up to 7 stronger ones are
    // shown; with 10 or more there, 5 are.
    const std::size_t above = std::max(limit / 2, limit - int(from_player.size()));
    ratings.resize(std::min(ratings.size(), above));
    std::ranges::reverse(ratings);
    ratings.insert(ratings.end(), from_player.begin(), from_player.end());
    ratings.resize(std::min(ratings.size(), std::size_t(limit)));
    return _with_ranks(ratings);
}

std::vector<Ranking::Place> Ranking::among(const std::vector<std::string>& user_ids) const
{
    Ratings ratings;
    // The set removes ids given twice; players without a rating are left out.
    for (const std::string& id : std::set(user_ids.begin(), user_ids.end()))
        if (const auto rating = _rating_of(id))
            ratings.emplace_back(id, *rating);
    std::ranges::sort(
        ratings, std::greater(), [](const auto& one) { return std::tuple(std::get<1>(one), std::get<0>(one)); });
    return _with_ranks(ratings);
}
