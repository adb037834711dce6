#pragma once
#include "game/connections/online/calls/records.h"

// Tournaments that players organise, as the back end tells of them. What was missing has its usual value. Times are
// Unix time in seconds.

/// What is played for where coming in costs coins.
struct TournamentStake {
    int entry_fee = 0; ///< 0: none
    int pot = 0;
    std::vector<int> prizes; ///< of the first three
    int rake_percent = 10; ///< what the game keeps
    int min_qualified = 4; ///< with fewer players everybody has his coins back
    bool settled = false;
    std::string mode, reason; ///< once it is settled: "REFUND" and why, or anything else
    int my_prize = 0;
};

struct TournamentPodiumPlace {
    int rank = 0;
    std::string user_id, display_name;
    std::string item_id; ///< the title that he has won
};

struct TournamentSponsor {
    std::string name; ///< "" for none
    std::string banner_ref, link;
};

/// What an event holds more when a player has organised it.
struct CommunityTournament {
    bool is_public = false;
    bool is_member = false, is_organizer = false;
    std::string invite_code, invite_link;
    std::string organizer_name;
    int member_count = 0, max_players = 0;
    std::string format;
    TournamentStake stake;
    TournamentSponsor partner_sponsor;
    bool delisted = false; ///< the game's staff has withdrawn it
    std::string delist_reason;
    std::vector<TournamentPodiumPlace> podium;
};

/// How far a tournament with rounds is, and what the player has to do with it.
struct TournamentBracket {
    struct Match {
        std::string outcome; ///< "" while it is not played; "BYE" without an opponent
        std::string opponent_id, opponent_name;
        std::int64_t ends_at = 0;
    };
    struct Standing {
        int rank = 0;
        std::string display_name;
    };

    std::string format;
    int round_minutes = 30;
    std::string phase; ///< "SCHEDULED", "CHECKIN", "RUNNING" or "FINISHED"
    std::int64_t checkin_opens_at = 0, starts_at = 0;
    bool checked_in = false;
    int checked_in_count = 0;
    int round = 0, total_rounds = 0;
    std::int64_t round_ends_at = 0;
    bool in_bracket = false, eliminated = false;
    std::optional<Match> my_match; ///< of this round
    int my_points = 0;
    std::vector<Standing> standings;
};

// ---------------------------------------------------------------------------------------------------------------------
// What organisers have

/// What an organiser is given once this many players have qualified.
struct TierReward {
    int tier = 0; ///< qualified players
    int gems = 0;
    std::string item_id;
    std::string status; ///< "PAID", "REFUSED", "HELD"; anything else: under way
};

/// The same in real money.
struct CashReward {
    int tier = 0;
    std::int64_t amount_fcfa = 0;
    std::string status; ///< "TO_PAY", "PAID", "REFUSED"; anything else: it waits
    std::string transaction_ref, refuse_reason, reason;
    std::int64_t available_at = 0;
};

struct SponsorProposal {
    std::string name;
    std::string status; ///< "PENDING", "ACCEPTED" or "REFUSED"; "" for none
    std::string reason;
};

struct OrganizedTournament {
    std::string event_id, display_name;
    std::string status; ///< "ACTIVE", "UPCOMING"; anything else: over
    int member_count = 0, max_players = 0;
    int qualified = -1; ///< -1: not counted yet
    bool qualified_live = false; ///< they may still become more or fewer
    int same_device = 0; ///< accounts that do not count
    int next_tier = 0, payout_tier = 0;
    std::int64_t payout_at = 0;
    std::vector<TierReward> payouts;
    std::vector<CashReward> cash;
    SponsorProposal sponsor;
    TournamentStake stake;
    std::vector<TournamentPodiumPlace> podium;
    bool delisted = false;
    bool can_propose_sponsor = false;
};

struct JoinedTournament {
    std::string event_id, display_name, status, organizer_name;
    int my_rank = 0; ///< 0 before the first match
    int my_score = 0;
    std::string trophy_item_id;
    TournamentStake stake;
};

/// How organisers are paid in real money; only where that is done.
struct CashPayouts {
    struct Details {
        std::string name, phone_masked;
        std::string operator_id; ///< "FLOOZ" or "TMONEY"
    };
    std::int64_t for_1000 = 5'000, for_5000 = 25'000, monthly_cap_fcfa = 50'000; ///< FCFA, by qualified players
    int delay_days = 14;
    std::optional<Details> details; ///< nothing until the player has given them
};

struct PartnerApplication {
    bool visible = false, can_apply = false;
    std::string status; ///< "PENDING", "REFUSED" or ""
    std::string reason;
    std::int64_t retry_at = 0;
};

// ---------------------------------------------------------------------------------------------------------------------
// What is sent

struct NewTournament {
    std::string display_name, description;
    std::string visibility = "PRIVATE"; ///< or "PUBLIC"
    int starts_in_s = 0, duration_s = 0;
    int match_party_size = 2, max_players = 0;
    std::string theme_color;
    int entry_fee = 0;
    std::string format = "ARENA";
    std::optional<int> round_minutes; ///< only with rounds
    std::string reference; ///< one whose answer was lost is founded once, if each try bears the same
};

struct PartnerForm {
    std::string link, city, country, message;
    int followers = 0;
};

// ---------------------------------------------------------------------------------------------------------------------
// What is answered

/// What the player may organise.
struct OrganizerProfile : CallResult {
    std::string level; ///< "NONE", "BLOCKED", "FRIENDS", "ORGANIZER", "PARTNER"; "" when it was not told
    bool not_sanctioned = true, account_age_ok = false, games_ok = false;
    int account_age_days = 0, games_played = 0;
    int min_account_age_days = 7, min_games_played = 20; ///< what it takes
    int promotion_tournaments = 3, promotion_min_qualified = 16;
    bool can_create = false;
    int active_count = 0, max_active = 1;
    bool public_allowed = false;
    int max_players = 32;
    std::vector<std::string> formats{"ARENA"};
    std::vector<int> entry_fees;
    int min_qualified = 4;
    std::vector<OrganizedTournament> organized;
};

struct CreatedTournament : CallResult {
    std::string event_id, invite_code;
};

/// What whoever has a code sees before he comes in.
struct TournamentPreview : CallResult {
    std::string event_id, display_name, description, theme_color;
    int match_party_size = 4;
    std::string status; ///< "UPCOMING", "ACTIVE" or "ENDED"
    std::int64_t starts_at = 0, ends_at = 0;
    CommunityTournament community;
};

struct EnteredTournament : CallResult {
    std::string event_id;
    int entry_fee = 0;
    bool already = false; ///< he was in it before
};

struct LeftTournament : CallResult {
    bool refunded = false;
};

struct MyTournaments : CallResult {
    std::vector<OrganizedTournament> organized;
    std::vector<JoinedTournament> joined;
    std::vector<int> payout_tiers;
    std::vector<TierReward> tier_rewards; ///< the lowest tier first
    std::optional<CashPayouts> cash_payouts;
    PartnerApplication partner_application;
};

struct FetchedBracket : CallResult {
    std::optional<TournamentBracket> bracket;
};

CommunityTournament community_tournament_in(const Json& community);
void organizer_profile_in(const Json& reply, OrganizerProfile& profile);
void tournament_preview_in(const Json& reply, TournamentPreview& preview);
void my_tournaments_in(const Json& reply, MyTournaments& mine);
TournamentBracket tournament_bracket_in(const Json& bracket);
