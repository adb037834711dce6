/*
 * Turns clubs into JSON for clients, in layers. `club_card` holds the public basics; `club_record`
 * begins with it, adds a few more public facts and stops there for visitors. Members also get
 * their role, the people, the requests and, through `_progress`, two `_week` views with chests.
 * Nothing is stored here: the values are read from the parts of the back end, partly for the
 * player who asks.
 */
#include "server/clubs/club_view.h"
#include "server/accounts/accounts.h"
#include "server/clubs/club_weeks.h"
#include "server/clubs/recruits.h"

Json club_card(const BackEnd& back_end, const Clubs::Club& club)
{
    return {{"group_id", club.id}, {"tag", club.tag}, {"name", club.name}, {"motto", club.motto}, {"mode", club.mode},
        {"level", ClubPay::shared().level_at(club.points)},
        {"member_count", back_end.part<Clubs>().member_count(club.id)}, {"max_members", ClubRules::MAX_MEMBERS},
        {"emblem", club.emblem.to_json()}};
}

static Json _chest(const ClubWeeks::Chest& chest, bool is_active)
{
    // A reached chest is claimable only if the reader was active in that week. Others still see it
    // as reached.
    return {{"tier", chest.tier}, {"goal", chest.goal}, {"reached", chest.is_reached}, {"claimed", chest.is_claimed},
        {"claimable", chest.is_reached && !chest.is_claimed && is_active}, {"reward", as_json(chest.reward)}};
}

static Json _week(
    const BackEnd& back_end, const std::string& club_id, const std::string& reader_id, bool is_chief, std::int64_t week)
{
    const auto& weeks = back_end.part<ClubWeeks>();
    const auto score = weeks.score_of(reader_id, club_id, week);
    // `pool` belongs to the whole club, `my_counted` to the reader alone.
    Json view{{"week", std::to_string(week)}, {"pool", weeks.points_of(club_id, week)}, {"my_counted", score.matches},
        {"active_min", ClubRules::ACTIVE_MIN_MATCHES}, {"active", score.is_active()}, {"chests", Json::array()}};
    for (const auto& chest : weeks.chests_of(reader_id, club_id, week))
        view["chests"].push_back(_chest(chest, score.is_active()));
    // The chief's chest pays by the number of active members, so its view also carries that number
    // and what makes a member active.
    if (is_chief) {
        view["chief"] = _chest(weeks.chief_chest_of(reader_id, club_id, week), score.is_active());
        view["chief"]["active_count"] = weeks.active_count(club_id, week);
        view["chief"]["active_min"] = ClubRules::ACTIVE_MIN_MATCHES;
    }
    return view;
}

static Json _progress(const BackEnd& back_end, const Clubs::Club& club, const std::string& reader_id)
{
    constexpr int BEST_SHOWN = 5;
    const auto& weeks = back_end.part<ClubWeeks>();
    const auto& pay = ClubPay::shared();
    const std::int64_t week = weeks.this_week();
    const int level = pay.level_at(club.points);
    const bool is_chief = club.owner_id == reader_id;
    Json top = Json::array();
    for (const auto& [user_id, matches, points] : weeks.best_of(club.id, week, BEST_SHOWN))
        top.push_back({{"user_id", user_id}, {"points", points}});
    // The level lasts from `level_floor` up to `next_level_at`: 120 points between 100 and 200
    // would be a fifth of the way.
    return {{"level", level}, {"total", club.points}, {"level_floor", pay.beginning_of(level)},
        {"next_level_at", pay.beginning_of(level + 1)}, {"week_ends_at_ms", ClubWeeks::end_of(week)},
        {"week", _week(back_end, club.id, reader_id, is_chief, week)},
        {"prev_week", _week(back_end, club.id, reader_id, is_chief, week - 1)}, {"top", std::move(top)}};
}

Json club_record(const BackEnd& back_end, const Clubs::Club& club, const std::string& reader_id)
{
    const auto& clubs = back_end.part<Clubs>();
    Json record = club_card(back_end, club);
    record["leader_name"] = player_name(back_end, club.owner_id);
    record["full"] = clubs.is_full(club.id);
    record["prestige"] = club.prestige;
    record["rank_week"] = back_end.part<ClubWeeks>().rank_of(club.id);
    const auto role = clubs.role_of(reader_id, club.id);
    // Visitors leave here. Anything meant for members only has to be added below this line.
    if (role == Clubs::NOBODY)
        return record;

    record["role"] = Clubs::name_of(role);
    record["announcement"] = club.announcement;
    record["channel_id"] = back_end.part<Messages>().channel_of_circle(club.id);
    Json& members = record["members"] = Json::array();
    for (const std::string& id : clubs.members(club.id))
        members.push_back({{"user_id", id}, {"display_name", player_name(back_end, id)},
            {"role", Clubs::name_of(clubs.role_of(id, club.id))}});
    const auto requests = clubs.requests_to(club.id);
    record["pending_requests"] = requests.size();
    Json& asking = record["requests"] = Json::array();
    // Members of any role learn how many players ask, but who they are goes only to lieutenants
    // and the chief. For the others `requests` stays an empty array.
    if (role >= Clubs::ADMIN)
        for (const std::string& id : requests)
            asking.push_back({{"user_id", id}, {"display_name", player_name(back_end, id)}});
    auto& recruits = back_end.part<Recruits>();
    record["recruit_code"] = recruits.code_of(reader_id);
    record["my_recruit"] = recruits.recruitment_of(reader_id, club.id);
    record["progress"] = _progress(back_end, club, reader_id);
    return record;
}
