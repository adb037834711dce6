#pragma once
#include "game/connections/online/calls/records.h"

// Tournaments organised by players, as the back end describes them. Missing values have their defaults. Times are Unix
// times in seconds.

/// The prizes of a tournament with an entry fee.
struct TournamentStake {
    int entry_fee = 0; ///< 0 if there is none
    int pot = 0;
    std::vector<int> prizes; ///< for the first three ranks
    int rake_percent = 10; ///< the game's share
    int min_qualified = 4; ///< with fewer players, all entry fees are returned
    bool settled = false;
    std::string mode, reason; ///< only if `settled`: "REFUND" and the reason for it, or any other mode
    int my_prize = 0;
    bool has_paid = false; ///< also if the player has left since: coming back costs nothing
};

struct TournamentPodiumPlace {
    int rank = 0;
    std::string user_id, display_name;
    std::string item_id; ///< the title that this player has won
};

struct TournamentSponsor {
    std::string name; ///< "" for none
    std::string banner_ref, link;
};

/// The additional data of an event that a player has organised.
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

/// The state of a tournament with rounds, and the player's part in it.
struct TournamentBracket {
    struct Match {
        std::string outcome; ///< "" until the match has been played; "BYE" if there is no opponent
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
    std::optional<Match> my_match; ///< in the current round
    int my_points = 0;
    std::vector<Standing> standings;
};

// ---------------------------------------------------------------------------------------------------------------------
// For organisers

/// An organiser's reward for reaching this number of qualified players.
struct TierReward {
    int tier = 0; ///< qualified players
    int gems = 0;
    std::string item_id;
    std::string status; ///< "PAID", "REFUSED", "HELD"; any other is in progress
};

/// The same as a cash prize.
struct CashReward {
    int tier = 0;
    std::int64_t amount_fcfa = 0;
    std::string status; ///< "TO_PAY", "PAID", "REFUSED"; any other is waiting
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
    std::string status; ///< "ACTIVE", "UPCOMING"; any other is over
    int member_count = 0, max_players = 0;
    int qualified = -1; ///< -1 if they haven't been counted yet
    bool qualified_live = false; ///< `qualified` can still change
    int same_device = 0; ///< accounts that don't count, as they share a device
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

/// How organisers get cash prizes. Only used where these exist.
struct CashPayouts {
    struct Details {
        std::string name, phone_masked;
        std::string operator_id; ///< "FLOOZ" or "TMONEY"
    };
    std::int64_t for_1000 = 5'000, for_5000 = 25'000, monthly_cap_fcfa = 50'000; ///< FCFA, by qualified players
    int delay_days = 14;
    std::optional<Details> details; ///< nullopt until the player has entered them
};

struct PartnerApplication {
    bool visible = false, can_apply = false;
    std::string status; ///< "PENDING", "REFUSED" or ""
    std::string reason;
    std::int64_t retry_at = 0;
};

// ---------------------------------------------------------------------------------------------------------------------
// Requests

struct NewTournament {
    std::string display_name, description;
    std::string visibility = "PRIVATE"; ///< or "PUBLIC"
    int starts_in_s = 0, duration_s = 0;
    int match_party_size = 2, max_players = 0;
    std::string theme_color;
    int entry_fee = 0;
    std::string format = "ARENA";
    std::optional<int> round_minutes; ///< only for formats with rounds
    std::string reference; ///< the same for all attempts, so that a lost reply doesn't lead to a second tournament
};

struct PartnerForm {
    std::string link, city, country, message;
    int followers = 0;
};

// ---------------------------------------------------------------------------------------------------------------------
// Replies

/// What kind of tournaments the player can organise.
struct OrganizerProfile : CallResult {
    std::string level; ///< "NONE", "BLOCKED", "FRIENDS", "ORGANIZER", "PARTNER"; "" if unknown
    bool not_sanctioned = true, account_age_ok = false, games_ok = false;
    int account_age_days = 0, games_played = 0;
    int min_account_age_days = 7, min_games_played = 20; ///< what is required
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

/// What players with a code see before they join.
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
    bool already = false; ///< the player had already joined
};

struct LeftTournament : CallResult {
    bool refunded = false;
};

struct MyTournaments : CallResult {
    std::vector<OrganizedTournament> organized;
    std::vector<JoinedTournament> joined;
    std::vector<int> payout_tiers;
    std::vector<TierReward> tier_rewards; ///< lowest tier first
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
