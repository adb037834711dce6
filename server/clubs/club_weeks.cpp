/*
 * Counts the points that clubs earn in a week and derives chests and a ranking from them. After a
 * match, `ended` picks the players whose match counts, and `_count` adds their points to the
 * club's week, to their own score and to the club's lifetime total. `_note_reached` then compares
 * the week with the goals and stores how many were reached, a number that only rises. Chests are
 * not stored until they are opened: `chests_of` and `chief_chest_of` build them from these tables,
 * and `open` pays one and records it.
 */
#include "server/clubs/club_weeks.h"
#include "server/clubs/recruits.h"

static constexpr std::int64_t DAY_MS = 24 * 3600 * std::int64_t(1000);
// 1970-01-01 is day 0: (0 + 3) / 7 gives week 0. Monday, 5 January, is day 4: (4 + 3) / 7 gives
// week 1.
static constexpr int MONDAY = 3; ///< days from the Monday before 1970 to the first day of that year, a Thursday

ClubWeeks::ClubWeeks(BackEnd& back_end)
    : _back_end(back_end),
      _database(back_end.database),
      _clubs(back_end.part<Clubs>())
{
    // `club_chests` names no club, so an opened chest stays on record when the player changes
    // clubs or the club is removed. The other two tables lose their rows together with the club.
    _database.lay_out("club weeks", {R"(
        CREATE TABLE club_weeks (
            club_id TEXT NOT NULL REFERENCES clubs (id) ON DELETE CASCADE,
            week BIGINT NOT NULL,
            points BIGINT NOT NULL,
            reached BIGINT NOT NULL DEFAULT 0,
            is_chief_paid BIGINT NOT NULL DEFAULT 0,
            PRIMARY KEY (club_id, week));
        CREATE INDEX club_weeks_by_points ON club_weeks (week, points, club_id);
        CREATE TABLE club_scores (
            club_id TEXT NOT NULL REFERENCES clubs (id) ON DELETE CASCADE,
            week BIGINT NOT NULL,
            user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            matches BIGINT NOT NULL,
            points BIGINT NOT NULL,
            PRIMARY KEY (club_id, week, user_id));
        CREATE INDEX club_scores_of_player ON club_scores (user_id);
        CREATE TABLE club_chests (
            user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            week BIGINT NOT NULL,
            tier TEXT NOT NULL,
            PRIMARY KEY (user_id, week, tier));)"});
    // Goals depend on the number of members, so a goal may be met without a match when somebody
    // leaves.
    _clubs.members_changed.connect([this](const std::string& club_id) { _note_reached(club_id); });
}

std::int64_t ClubWeeks::this_week() const
{
    return (_back_end.clock.unix_milliseconds() / DAY_MS + MONDAY) / 7;
}

std::int64_t ClubWeeks::end_of(std::int64_t week)
{
    // The inverse of `this_week`, giving the first moment of the next week: for week 0, 1 * 7 - 3
    // = 4 days, which is Monday, 5 January 1970, at midnight.
    return ((week + 1) * 7 - MONDAY) * DAY_MS;
}

// ---------------------------------------------------------------------------------------------------------------------
// Points

int ClubWeeks::points_of(const std::string& club_id, std::int64_t week) const
{
    return _database.first<int>("SELECT points FROM club_weeks WHERE club_id = $1 AND week = $2", club_id, week)
        .value_or(0);
}

int ClubWeeks::_reached(const std::string& club_id, std::int64_t week) const
{
    // This is the stored number, not one worked out from points and members, so a goal that rises
    // later takes no chest away. Without a row for the week it is 0.
    return _database.first<int>("SELECT reached FROM club_weeks WHERE club_id = $1 AND week = $2", club_id, week)
        .value_or(0);
}

ClubWeeks::Score ClubWeeks::score_of(const std::string& user_id, const std::string& club_id, std::int64_t week) const
{
    const auto row = _database.first<int, int>(
        "SELECT matches, points FROM club_scores WHERE club_id = $1 AND week = $2 AND user_id = $3", club_id, week,
        user_id);
    // A player without a counted match has no row and gets a score of zeros, which isn't active.
    return row ? Score{user_id, std::get<0>(*row), std::get<1>(*row)} : Score{user_id};
}

std::vector<ClubWeeks::Score> ClubWeeks::best_of(const std::string& club_id, std::int64_t week, int most) const
{
    std::vector<Score> scores;
    // With equal points, the player who needed fewer matches comes first; the id settles what is
    // left.
    for (auto& [user_id, matches, points] :
        _database.all<std::string, int, int>("SELECT user_id, matches, points FROM club_scores WHERE club_id = $1 "
                                             "AND week = $2 ORDER BY points DESC, matches, user_id LIMIT $3",
            club_id, week, most))
        scores.push_back({std::move(user_id), matches, points});
    return scores;
}

int ClubWeeks::active_count(const std::string& club_id, std::int64_t week) const
{
    // Scores remain when a player leaves the club, so former members who were active in this week
    // are counted too.
    return _database
        .first<int>("SELECT COUNT(*) FROM club_scores WHERE club_id = $1 AND week = $2 AND matches >= $3", club_id,
            week, ClubRules::ACTIVE_MIN_MATCHES)
        .value_or(0);
}

void ClubWeeks::ended(const MatchFacts& match)
{
    // Comes before the check for private matches and doesn't depend on coins or opponents, as
    // prestige follows the ratings and not the points of the week.
    if (match.mode == "ranked")
        for (const auto& player : match.players)
            if (const std::string club = _clubs.club_of(player.user_id); !club.empty())
                _clubs.update_prestige(club);
    if (match.mode == "private")
        return;
    std::vector<std::pair<std::string, std::string>> people; // with the club of each
    for (const auto& player : match.players)
        if (!player.is_computer)
            people.emplace_back(player.user_id, _clubs.club_of(player.user_id));
    // A player's match counts only if it paid them coins, so the winnings have to be booked before
    // this runs.
    for (const auto& player : match.players) {
        const std::string club = player.is_computer ? "" : _clubs.club_of(player.user_id);
        if (club.empty() || _back_end.part<Winnings>().coins_of(player.user_id, match.id) == 0)
            continue;
        std::vector<std::string> opponents;
        // Players without a club have "" here, which differs from `club`, so they count as
        // opponents. If everybody else at the table is a computer or a member of the same club,
        // the list is empty and the match is ignored.
        for (const auto& [other, others_club] : people)
            if (others_club != club)
                opponents.push_back(other);
        if (opponents.empty())
            continue;
        _count(player.user_id, club, player.place == 1);
        _back_end.part<Recruits>().count(player.user_id, club, opponents, player.place == 1);
    }
}

void ClubWeeks::_count(const std::string& user_id, const std::string& club_id, bool has_won)
{
    const std::int64_t week = this_week();
    // `has_won` is 0 or 1 in the product, so a winner gets `match + win` points and anybody else
    // `match`.
    const int points = ClubPay::shared().match + has_won * ClubPay::shared().win;
    _database.run("INSERT INTO club_weeks (club_id, week, points) VALUES ($1, $2, $3) "
                  "ON CONFLICT (club_id, week) DO UPDATE SET points = club_weeks.points + excluded.points",
        club_id, week, points);
    _database.run("INSERT INTO club_scores (club_id, week, user_id, matches, points) VALUES ($1, $2, $3, 1, $4) "
                  "ON CONFLICT (club_id, week, user_id) DO UPDATE SET matches = club_scores.matches + 1, "
                  "points = club_scores.points + excluded.points",
        club_id, week, user_id, points);
    // Only last week's data is still needed. More weeks are kept, as a clock that ran ahead for a while may have left
    // some future ones.
    const auto latest = _database.all<std::int64_t>(
        "SELECT week FROM club_weeks WHERE club_id = $1 ORDER BY week DESC LIMIT 6", club_id);
    // `latest` has at least the row written above, so `back()` is valid. It is the sixth newest
    // week, or the oldest if there are fewer: with weeks 100 to 106 it is 101, and only 100 is
    // deleted.
    for (const char* table : {"club_weeks", "club_scores"})
        _database.run(fmt::format("DELETE FROM {} WHERE club_id = $1 AND week < $2", table), club_id, latest.back());
    _clubs.add_points(club_id, points);
    // The equality holds just once a week, at the match that makes the player active, and tells
    // them of goals the club reached earlier. It has to come before `_note_reached`, which tells
    // active members of new goals; otherwise a first goal met by this very match would be
    // announced to the player twice.
    if (score_of(user_id, club_id, week).matches == ClubRules::ACTIVE_MIN_MATCHES && _reached(club_id, week) > 0)
        _tell_of_chest(user_id, club_id);
    _note_reached(club_id);
}

// ---------------------------------------------------------------------------------------------------------------------
// Chests

void ClubWeeks::_note_reached(const std::string& club_id)
{
    const std::int64_t week = this_week();
    const int points = points_of(club_id, week), members = _clubs.member_count(club_id);
    const ClubPay& pay = ClubPay::shared();
    // Counts goals from the first on and stops at one that isn't met, so `reached` is also the
    // index of the next chest.
    int reached = 0;
    while (reached < int(pay.chests.size()) && points >= pay.goal(std::size_t(reached), members))
        reached++;
    // `reached < $1` lets the number only rise, and no row changes if nothing new was reached, so
    // members aren't told again. A club without points in this week has no row and is skipped as
    // well.
    if (_database.run("UPDATE club_weeks SET reached = $1 WHERE club_id = $2 AND week = $3 AND reached < $1", reached,
            club_id, week))
        for (const std::string& user_id : _clubs.members(club_id))
            if (score_of(user_id, club_id, week).is_active())
                _tell_of_chest(user_id, club_id);
}

void ClubWeeks::_tell_of_chest(const std::string& user_id, const std::string& club_id)
{
    const auto club = _clubs.find(club_id);
    _clubs.tell(user_id, *club, "Un coffre t'attend dans « " + club->name + " »", "");
}

std::vector<ClubWeeks::Chest> ClubWeeks::chests_of(
    const std::string& user_id, const std::string& club_id, std::int64_t week) const
{
    // Looked up without the club, so a tier opened in one club counts as claimed in the player's
    // next club for the same week.
    const auto opened =
        _database.all<std::string>("SELECT tier FROM club_chests WHERE user_id = $1 AND week = $2", user_id, week);
    const int reached = _reached(club_id, week), points = points_of(club_id, week),
              members = _clubs.member_count(club_id);
    std::vector<Chest> chests;
    for (std::size_t i = 0; i < ClubPay::CHEST_TIERS.size(); i++) {
        const ClubPay::Chest& pay = ClubPay::shared().chests[i];
        const bool is_reached = int(i) < reached;
        const int goal = ClubPay::shared().goal(i, members);
        // A goal may rise above the points after it was reached, as new members join. Reached at
        // 100 points and since raised to 120, it is shown as 100, so a reached chest never asks
        // for more than the club has.
        chests.push_back({ClubPay::CHEST_TIERS[i], is_reached ? std::min(goal, points) : goal, is_reached,
            std::ranges::find(opened, ClubPay::CHEST_TIERS[i]) != opened.end(),
            {.coins = pay.coins, .gems = pay.gems}});
    }
    return chests;
}

ClubWeeks::Chest ClubWeeks::chief_chest_of(
    const std::string& user_id, const std::string& club_id, std::int64_t week) const
{
    // Shares goal and state with the last tier, so the chief's chest is reached together with it.
    // Only tier, reward and claim are replaced.
    Chest chest = chests_of(user_id, club_id, week).back();
    chest.tier = ClubRules::CHIEF_TIER;
    chest.reward = {.coins = std::int64_t(ClubPay::shared().chief_coins) * active_count(club_id, week)};
    // Claimed if this player has opened such a chest in any club, or if this club has paid one to
    // anybody. Handing the club over therefore doesn't bring a second one in the same week.
    chest.is_claimed = _database
                           .first<int>("SELECT 1 FROM club_chests WHERE user_id = $1 AND week = $2 AND tier = $3 "
                                       "UNION SELECT 1 FROM club_weeks WHERE club_id = $4 AND week = $2 "
                                       "AND is_chief_paid = 1",
                               user_id, week, chest.tier, club_id)
                           .has_value();
    return chest;
}

// Looks only at `is_claimed`. The caller must have made sure that the chest is reached and that
// the player is active, or is the chief for the chief's chest.
bool ClubWeeks::open(const std::string& user_id, const std::string& club_id, std::int64_t week, const Chest& chest)
{
    const std::string reference = fmt::format("{}:{}", week, chest.tier);
    // Payment comes first: if it isn't done, no row is written and the chest remains unopened.
    if (chest.is_claimed || _back_end.part<Economy>().pay(user_id, chest.reward, "club", reference) != Economy::DONE)
        return false;
    // Keeps the week before the opened one: opening a chest of week 2900 deletes the player's rows
    // up to 2898.
    _database.run("DELETE FROM club_chests WHERE user_id = $1 AND week < $2", user_id, week - 1);
    _database.run("INSERT INTO club_chests (user_id, week, tier) VALUES ($1, $2, $3)", user_id, week, chest.tier);
    if (chest.tier == ClubRules::CHIEF_TIER)
        _database.run("UPDATE club_weeks SET is_chief_paid = 1 WHERE club_id = $1 AND week = $2", club_id, week);
    return true;
}

// ---------------------------------------------------------------------------------------------------------------------
// Ranking

std::vector<ClubWeeks::Place> ClubWeeks::best_clubs(int most) const
{
    std::vector<Place> places;
    for (auto& [club_id, points] :
        _database.all<std::string, int>("SELECT club_id, points FROM club_weeks WHERE week = $1 "
                                        "ORDER BY points DESC, club_id DESC LIMIT $2",
            this_week(), most))
        places.push_back({std::move(club_id), points});
    return places;
}

int ClubWeeks::rank_of(const std::string& club_id) const
{
    const int points = points_of(club_id, this_week());
    // Clubs with equal points share a rank: 50, 40, 40 and 30 points give ranks 1, 2, 2 and 4.
    return points == 0 ? 0
                       : 1
            + _database
                  .first<int>("SELECT COUNT(*) FROM club_weeks WHERE week = $1 AND points > $2", this_week(), points)
                  .value_or(0);
}

// ---------------------------------------------------------------------------------------------------------------------
// In matches

void ClubWeeks::describe_lobby(const MatchFacts& match, Json& lobby_state)
{
    Json& clubs = lobby_state["clubs"] = Json::object();
    // For a player without a club, `club_of` returns "", `find` has no result, and the player gets
    // no entry. The keys are user ids here but seats in `describe_start`.
    for (const auto& player : match.players)
        if (const auto club = _clubs.find(_clubs.club_of(player.user_id)))
            clubs[player.user_id] = {{"tag", club->tag}};
}

void ClubWeeks::describe_start(const MatchFacts& match, Json& match_start)
{
    Json& clubs = match_start["clubs"] = Json::object();
    for (const auto& player : match.players)
        if (const auto club = _clubs.find(_clubs.club_of(player.user_id)))
            clubs[std::to_string(player.seat)] = {{"tag", club->tag}, {"emblem", club->emblem.to_json()}};
}
