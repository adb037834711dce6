#pragma once
#include "engine/scene/node.h"
#include "game/prizes/tournaments/tournament_records.h"
#include <map>

class Texture;

/// Tournaments organised by players: all requests to the back end, which decides everything, and the texts about them.
///
/// When a request that changes something has ended, `EventManager` already has the new state of the tournament.
class CommunityTournaments : public Node {
public:
    // Choices: a French label, and the value to send. Times are in seconds.
    template <class Value> using Choice = std::pair<const char*, Value>;
    static constexpr Choice<std::string_view> FORMAT_CHOICES[] = {
        {"Arène", "ARENA"}, {"Élimination", "ELIMINATION"}, {"Suisse", "SWISS"}};
    static constexpr int ROUND_MINUTE_CHOICES[] = {20, 30, 45};
    static constexpr Choice<int> START_CHOICES[] = {{"Maintenant", 0}, {"Dans 1 heure", 3600}, {"Demain", 86400}};
    static constexpr Choice<int> DURATION_CHOICES[] = {
        {"1 heure", 3600}, {"3 heures", 10800}, {"1 jour", 86400}, {"3 jours", 259200}, {"7 jours", 604800}};
    static constexpr const char* THEME_COLORS[] = {"#ffc72b", "#2bd9c6", "#ff5c8a", "#7c5cff", "#4cd964", "#ff8a3d"};
    static constexpr Choice<std::string_view> REPORT_CHOICES[] = {
        {"Nom ou description injurieux", "INAPPROPRIATE_NAME"}, {"Arnaque ou publicité", "SPAM"}, {"Autre", "OTHER"}};
    static constexpr Choice<std::string_view> CASH_OPERATOR_CHOICES[] = {{"Flooz", "FLOOZ"}, {"T-Money", "TMONEY"}};
    /// The titles for the first three ranks.
    static constexpr std::string_view PODIUM_ITEMS[] = {
        "id_title_tournament_champion", "id_title_tournament_runner_up", "id_title_tournament_podium"};
    /// A tournament with rounds starts at least this long after its creation, as players have to check in before.
    static constexpr int BRACKET_MIN_START_S = 900;

    /// True for tournaments with rounds at fixed times, which are played one against one.
    static bool is_bracket_format(std::string_view format) { return format == "ELIMINATION" || format == "SWISS"; }
    /// Returns the code in a player's input or in a link to the website, or "" if there is none.
    static std::string normalize_code(std::string_view text);

    // Joining and leaving
    Task<TournamentPreview> resolve_code_async(std::string code);
    /// Joins by code or, if `code` is "", by event.
    Task<EnteredTournament> join_async(std::string code, std::string event_id = "");
    Task<LeftTournament> leave_async(std::string event_id);
    Task<MyTournaments> fetch_mine_async();
    /// With `checks_in`, also confirms that the player is present.
    Task<FetchedBracket> fetch_bracket_async(std::string event_id, bool checks_in = false);
    /// `reason` is one of `REPORT_CHOICES`.
    Task<CallResult> report_async(std::string event_id, std::string reason, std::string details = "");

    // Organising
    Task<OrganizerProfile> fetch_profile_async();
    Task<CreatedTournament> create_async(NewTournament tournament);
    Task<CallResult> cancel_async(std::string event_id);
    Task<CallResult> apply_partner_async(PartnerForm form);
    Task<CallResult> set_payment_details_async(std::string holder, std::string phone, std::string operator_id);

    // Sponsors proposed by organisers
    static constexpr int BANNER_MAX_WIDTH = 1200, BANNER_MAX_HEIGHT = 600, BANNER_MIN_WIDTH = 300,
                         BANNER_MIN_HEIGHT = 100;
    static constexpr std::size_t BANNER_TARGET_BYTES = 90 * 1024, BANNER_MAX_BYTES = 120 * 1024;
    struct PreparedBanner {
        bool ok = false;
        std::string webp;
        int width = 0, height = 0;
        std::string error;
    };
    /// Converts any picture, and crops it if it doesn't fit. Can be called from any thread.
    static PreparedBanner prepare_sponsor_banner(std::string_view file);
    Task<CallResult> propose_sponsor_async(std::string event_id, std::string name, std::string link, std::string webp);
    /// Returns null until the banner has been fetched.
    std::shared_ptr<Texture> cached_sponsor_banner(const std::string& banner_ref) const;
    /// Returns null if there is no banner, or if the sponsor has changed.
    Task<std::shared_ptr<Texture>> fetch_sponsor_banner_async(std::string event_id, std::string banner_ref);

    // Texts for the player: why something failed, and why they can't organise tournaments
    static std::string error_text(std::string_view code);
    static std::vector<std::string> blocking_reasons(const OrganizerProfile& profile);

    // Texts about a tournament
    static std::string status_text(std::string_view status);
    static std::string format_label(std::string_view format);
    static std::string format_explanation(std::string_view format);
    static std::string podium_label(std::string_view item_id);
    static std::vector<std::string> bracket_lines(const TournamentBracket& bracket);
    static bool can_check_in(const TournamentBracket& bracket);
    /// Returns why the player has no match in the current round, or "" if they have one or no round is running.
    static std::string why_no_match(const TournamentBracket& bracket);
    /// Returns an invitation to send to friends.
    static std::string share_text(std::string_view name, std::string_view code, std::string_view link);

    // Texts about the stake; "" if there is none
    static std::string stake_summary_text(const TournamentStake& stake);
    static std::string stake_prizes_text(const TournamentStake& stake);
    static std::string stake_rules_text(int min_qualified = 4);
    static std::string stake_result_text(const TournamentStake& stake);
    static std::string join_button_text(const TournamentStake& stake);

    // Texts for organisers
    static std::string level_label(std::string_view level);
    /// Returns the possible entry fees with their labels.
    static std::vector<std::pair<std::string, int>> fee_choices(const OrganizerProfile& profile);
    static std::vector<Choice<std::string_view>> format_choices(const OrganizerProfile& profile);
    static std::string tier_progress_text(int qualified, int next_tier, int payout_tier);
    static std::string tier_reward_text(int gems, std::string_view item_id);
    static std::vector<std::string> payout_lines(
        const std::vector<TierReward>& entries, int payout_tier, std::int64_t payout_at, bool delisted);
    static std::string sponsor_status_text(const SponsorProposal& sponsor);
    static std::string partner_status_text(const PartnerApplication& application);
    static std::string fcfa_text(std::int64_t amount);
    static std::string cash_rules_text(const CashPayouts& payouts);
    static std::string payment_details_text(const std::optional<CashPayouts::Details>& details);
    static std::vector<std::string> cash_lines(const std::vector<CashReward>& entries);

    /// Returns the device's id. Players who share a device count only once towards the organiser's reward.
    std::function<std::string()> device_id_provider;

private:
    void ready() override;
    Json _with_device(Json payload) const;
    template <class Result>
    Task<Result> _ask(std::string rpc, Json payload, void (*read)(const Json& reply, Result& result));
    Task<CallResult> _call(std::string rpc, Json payload);
    /// Makes sure that the list of events is up to date before the caller continues.
    template <class Result> Task<Result> _then_refresh(Task<Result> call);

    std::map<std::string, std::shared_ptr<Texture>> _banners; ///< by their references
};
