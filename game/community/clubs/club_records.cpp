/*
 * Turns JSON replies from the back end into records of clubs, recruits and leaderboard entries.
 * club_record_in() starts from club_card_in(), fills in the rest and passes nested dictionaries
 * down to _progress(), _week() and _chest(). The smaller records are built from braced lists, so
 * the values must keep the field order of the structs; two swapped strings would still compile.
 * Optional parts stay nullopt when their dictionary is empty. The functions share no state.
 */
#include "game/community/clubs/club_records.h"
#include "game/connections/online/calls/reading.h"
#include "game/connections/online/player_identity.h"

ClubReward club_reward_in(const Json& reward)
{
    return {int32_in(reward, "coins"), int32_in(reward, "gems"), int32_in(reward, "fragments")};
}

ClubCard club_card_in(const Json& club)
{
    // A club without a level counts as level 1, not 0, and one without a member limit gets
    // MAX_MEMBERS. The emblem passes through sanitize() here, so views receive its result instead
    // of the raw dictionary.
    return {text_in(club, "group_id"), text_in(club, "tag"), text_in(club, "name"), text_in(club, "motto"),
        text_in(club, "mode"), int32_in(club, "level", 1), int32_in(club, "member_count"),
        int32_in(club, "max_members", ClubRules::MAX_MEMBERS), ClubEmblem::sanitize(dictionary_in(club, "emblem"))};
}

static std::string _player_in(const Json& entry, const char* key)
{
    // Names of members, leaders, recruits and recruiters all go through here, so that they are
    // treated alike.
    return PlayerIdentity::translated(text_in(entry, key));
}

static ClubMember _member(const Json& entry)
{
    return {
        text_in(entry, "user_id"), _player_in(entry, "display_name"), text_in(entry, "role", ClubRules::ROLE_MEMBER)};
}

static ClubChest _chest(const Json& chest)
{
    return {text_in(chest, "tier"), int32_in(chest, "goal"), bool_in(chest, "reached"), bool_in(chest, "claimed"),
        bool_in(chest, "claimable"), club_reward_in(dictionary_in(chest, "reward")), int32_in(chest, "active_count"),
        int32_in(chest, "active_min", ClubRules::ACTIVE_MIN_MATCHES)};
}

static ClubWeek _week(const Json& week)
{
    ClubWeek read{text_in(week, "week"), int32_in(week, "pool"), int32_in(week, "my_counted"),
        int32_in(week, "active_min", ClubRules::ACTIVE_MIN_MATCHES), bool_in(week, "active"),
        records_in(week, "chests", _chest), {}};
    if (const Json& chief = dictionary_in(week, "chief"); !chief.empty()) {
        read.chief = _chest(chief);
        // Set after parsing, whatever tier the reply names, so that the bonus can be recognised by
        // CHIEF_TIER.
        read.chief->tier = ClubRules::CHIEF_TIER;
    }
    return read;
}

static ClubProgress _progress(const Json& progress)
{
    // The current week is read even from an empty dictionary and then holds defaults, while
    // prev_week stays nullopt in that case.
    ClubProgress read{int32_in(progress, "level", 1), int32_in(progress, "total"), int32_in(progress, "level_floor"),
        int32_in(progress, "next_level_at"), int_in(progress, "week_ends_at_ms"),
        _week(dictionary_in(progress, "week")), {}, {}};
    if (const Json& former = dictionary_in(progress, "prev_week"); !former.empty())
        read.prev_week = _week(former);
    read.top = records_in<ClubContribution>(progress, "top",
        [](const Json& entry) { return ClubContribution{text_in(entry, "user_id"), int32_in(entry, "points")}; });
    return read;
}

ClubRecruit club_recruit_in(const Json& recruit)
{
    return {text_in(recruit, "status"), text_in(recruit, "reason"), text_in(recruit, "prime_skipped"),
        text_in(recruit, "kind"), _player_in(recruit, "name"), _player_in(recruit, "recruiter_name"),
        int32_in(recruit, "games"), int32_in(recruit, "games_needed", ClubRules::RECRUIT_GAMES_NEEDED),
        int32_in(recruit, "opponents"), int32_in(recruit, "opponents_needed", ClubRules::RECRUIT_OPPONENTS_NEEDED),
        int_in(recruit, "expires_at_ms"), club_reward_in(dictionary_in(recruit, "prime")),
        club_reward_in(dictionary_in(recruit, "gift")), bool_in(recruit, "prime_paid"), bool_in(recruit, "star")};
}

ClubRecord club_record_in(const Json& club)
{
    // Fills the ClubCard base. The other fields start with their initializers and are assigned
    // below by name.
    ClubRecord record{club_card_in(club)};
    record.leader_name = _player_in(club, "leader_name");
    record.full = bool_in(club, "full");
    // Keeps a club without prestige apart from one with 0: ClubScreen shows a line for 0 and
    // leaves it out for nullopt.
    if (club.contains("prestige"))
        record.prestige = int32_in(club, "prestige");
    record.rank_week = int32_in(club, "rank_week");
    record.role = text_in(club, "role", ClubRules::ROLE_MEMBER);
    record.announcement = text_in(club, "announcement");
    record.channel_id = text_in(club, "channel_id");
    record.members = records_in(club, "members", _member);
    record.requests = records_in(club, "requests", _member);
    record.pending_requests = int32_in(club, "pending_requests");
    record.recruit_code = text_in(club, "recruit_code");
    if (const Json& recruit = dictionary_in(club, "my_recruit"); !recruit.empty())
        record.my_recruit = club_recruit_in(recruit);
    if (const Json& progress = dictionary_in(club, "progress"); !progress.empty())
        record.progress = _progress(progress);
    return record;
}

ClubBoardEntry club_board_entry_in(const Json& entry)
{
    // An entry with the tag ABC and no name is listed as ABC.
    return {text_in(entry, "group_id"), text_in(entry, "tag"), text_in(entry, "name", text_in(entry, "tag")),
        int32_in(entry, "level", 1), int32_in(entry, "members"), int32_in(entry, "score"), int32_in(entry, "rank"),
        ClubEmblem::sanitize(dictionary_in(entry, "emblem"))};
}
