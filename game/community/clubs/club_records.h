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
    // Only for the chief's bonus: the number of active members, and the matches that make a member active
    int active_count = 0, active_min = ClubRules::ACTIVE_MIN_MATCHES;
};

struct ClubWeek {
    std::string week; ///< identifies the week when opening a chest
    int pool = 0; ///< points of all members
    int my_counted = 0; ///< the player's matches that count for the club
    int active_min = ClubRules::ACTIVE_MIN_MATCHES; ///< so many of them make the player active
    bool active = false; ///< only active players can open chests
    std::vector<ClubChest> chests; ///< lowest goal first
    std::optional<ClubChest> chief;
};

struct ClubContribution {
    std::string user_id;
    int points = 0;
};

struct ClubProgress {
    int level = 1;
    /// Points: now, and where this and the next level begin. The last two are equal at the highest level.
    int total = 0, level_floor = 0, next_level_at = 0;
    std::int64_t week_ends_at_ms = 0;
    ClubWeek week;
    std::optional<ClubWeek> prev_week;
    std::vector<ClubContribution> top; ///< of this week, best first
};

/// A player who was recruited by a member of the club.
struct ClubRecruit {
    std::string status; ///< "pending", "validated", "rejected" or "expired"
    std::string reason; ///< why the recruit was rejected, such as "shared_device"
    std::string prime_skipped; ///< why a validated recruit brings no reward: "weekly_cap", "not_eligible" or ""
    std::string kind; ///< "transfer" if the player came from another club, else ""
    std::string name, recruiter_name;
    int games = 0, games_needed = ClubRules::RECRUIT_GAMES_NEEDED;
    int opponents = 0, opponents_needed = ClubRules::RECRUIT_OPPONENTS_NEEDED;
    std::int64_t expires_at_ms = 0;
    ClubReward prime, gift; ///< for the recruiter, and for the new player
    bool prime_paid = false;
    bool star = false; ///< the new player has won so often that `prime` is higher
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
    int level = 1, members = 0;
    int score = 0; ///< points of the week, or prestige, depending on the leaderboard
    int rank = 0;
    ClubEmblem emblem = {};
};
struct ClubBoard : CallResult {
    std::vector<ClubBoardEntry> entries;
    ClubBoardEntry mine; ///< has no id if the player has no club, or the club no rank
    std::int64_t week_ends_at_ms = 0;
};

struct ClubRecruits : CallResult {
    std::string code, invite_link;
    int validated = 0; ///< recruits so far
    int week_paid = 0; ///< rewards that the player has received this week
    int weekly_cap = ClubRules::RECRUITER_WEEKLY_CAP; ///< the most rewards in a week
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
