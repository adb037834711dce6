#pragma once
#include "game/connections/online/calls/records.h"
#include "game/shared/identity/club_emblem.h"
#include "game/shared/identity/club_rules.h"

// Clubs as the back end describes them. Missing values have their defaults. Times are Unix times in milliseconds.

struct ClubReward {
    int coins = 0, gems = 0, fragments = 0;
};

/// The part of a club that everybody can see.
struct ClubCard {
    std::string group_id; ///< "" if there is no club
    std::string tag, name, motto;
    std::string mode = ClubRules::MODE_REQUEST;
    int level = 1, member_count = 0, max_members = ClubRules::MAX_MEMBERS;
    ClubEmblem emblem = {};
};

struct ClubMember {
    std::string user_id, display_name;
    std::string role = ClubRules::ROLE_MEMBER;
};

/// A reward for what the members reach together in a week. Each member can open it once.
struct ClubChest {
    std::string tier; ///< "bronze", "silver", "gold", or `CHIEF_TIER`
    int goal = 0; ///< in points
    bool reached = false, claimed = false, claimable = false;
    ClubReward reward;
    // Only for the chief's bonus
    int active_count = 0, active_min = ClubRules::ACTIVE_MIN_MATCHES;
};

struct ClubWeek {
    std::string week; ///< identifies the week when opening a chest
    int pool = 0; ///< points of all members
    int my_counted = 0, active_min = ClubRules::ACTIVE_MIN_MATCHES; ///< matches
    bool active = false;
    std::vector<ClubChest> chests; ///< lowest goal first
    std::optional<ClubChest> chief;
};

struct ClubContribution {
    std::string user_id;
    int points = 0;
};

struct ClubProgress {
    int level = 1, total = 0, level_floor = 0, next_level_at = 0; ///< in points
    std::int64_t week_ends_at_ms = 0;
    ClubWeek week;
    std::optional<ClubWeek> prev_week;
    std::vector<ClubContribution> top; ///< of this week, best first
};

/// A player who was recruited by a member of the club.
struct ClubRecruit {
    std::string status; ///< "pending", "validated", "rejected" or "expired"
    std::string reason, prime_skipped, kind;
    std::string name, recruiter_name;
    int games = 0, games_needed = ClubRules::RECRUIT_GAMES_NEEDED;
    int opponents = 0, opponents_needed = ClubRules::RECRUIT_OPPONENTS_NEEDED;
    std::int64_t expires_at_ms = 0;
    ClubReward prime, gift; ///< for the recruiter, and for the new player
    bool prime_paid = false, star = false;
};

/// The data of a club for visitors and, if the player is a member, everything else.
struct ClubRecord : ClubCard {
    // For visitors
    std::string leader_name;
    bool full = false;
    std::optional<int> prestige; ///< the mean of its five best ratings
    int rank_week = 0; ///< 0 if it has none

    // For members
    std::string role = ClubRules::ROLE_MEMBER; ///< the player's own
    std::string announcement, channel_id;
    std::vector<ClubMember> members, requests;
    int pending_requests = 0;
    std::string recruit_code; ///< the player's own
    std::optional<ClubRecruit> my_recruit; ///< set if somebody has recruited the player
    std::optional<ClubProgress> progress;
};

// ---------------------------------------------------------------------------------------------------------------------
// Requests

struct NewClub {
    std::string tag, name, motto;
    ClubEmblem emblem;
    std::string mode = ClubRules::MODE_REQUEST;
};

/// Values that are nullopt stay as they are.
struct ClubChanges {
    std::optional<std::string> name, motto, announcement, mode;
    std::optional<ClubEmblem> emblem;
};

// ---------------------------------------------------------------------------------------------------------------------
// Replies

struct FoundClub : CallResult {
    bool member = false; ///< the player is a member
    ClubRecord club;
};
struct FoundClubs : CallResult {
    std::vector<ClubCard> clubs;
};
struct JoinedClub : CallResult {
    bool joined = false; ///< the player is a member now
    bool requested = false; ///< the club has to accept the player first
};
struct OpenedChest : CallResult {
    ClubReward reward;
};

struct ClubBoardEntry {
    std::string group_id, tag, name;
    int level = 1, members = 0, score = 0, rank = 0;
    ClubEmblem emblem = {};
};
struct ClubBoard : CallResult {
    std::vector<ClubBoardEntry> entries;
    ClubBoardEntry mine; ///< has no id if the player has no club, or the club no rank
    std::int64_t week_ends_at_ms = 0;
};

struct ClubRecruits : CallResult {
    std::string code, invite_link;
    int validated = 0, week_paid = 0;
    int weekly_cap = ClubRules::RECRUITER_WEEKLY_CAP;
    ClubReward prime{150, 15}, gift{100, 5}; ///< for the recruiter, and for the new player
    std::vector<ClubRecruit> recruits;
};
struct ResolvedClubCode : CallResult {
    std::string code, group_id, tag, name, recruiter_name;
};

ClubCard club_card_in(const Json& club);
ClubRecord club_record_in(const Json& club);
ClubBoardEntry club_board_entry_in(const Json& entry);
ClubReward club_reward_in(const Json& reward);
ClubRecruit club_recruit_in(const Json& recruit);
