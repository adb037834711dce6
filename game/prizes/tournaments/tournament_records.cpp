/*
 * Turns replies of the back end into the records that the tournament pages use. Small readers for
 * a stake, a podium place or a reward are shared by the larger ones, so a part is read the same
 * way wherever it occurs. The functions that return a record start from a fresh one. Those that
 * take a reference write into the caller's record, where some values survive if the reply lacks
 * them.
 */
#include "game/prizes/tournaments/tournament_records.h"
#include "game/connections/online/calls/reading.h"
#include <charconv>

// Takes the object that contains "stake", not the stake itself, so community, organised and joined
// tournaments can all use it. The values are given by position: their order has to follow the
// members of `TournamentStake`. The last argument of a reader is its fallback, so a stake without
// a "rake_percent" counts as 10.
static TournamentStake _stake(const Json& from)
{
    const Json& stake = dictionary_in(from, "stake");
    return {int32_in(stake, "entry_fee"), int32_in(stake, "pot"), ints_in(stake, "prizes"),
        int32_in(stake, "rake_percent", 10), int32_in(stake, "min_qualified", 4), bool_in(stake, "settled"),
        text_in(stake, "mode"), text_in(stake, "reason"), int32_in(stake, "my_prize"), bool_in(stake, "has_paid")};
}

// Names of players go through `player_in()`, while ids and the titles of tournaments use
// `text_in()`. Keep that distinction when adding a field.
static TournamentPodiumPlace _podium_place(const Json& entry)
{
    return {int32_in(entry, "rank"), text_in(entry, "user_id"), player_in(entry, "display_name"),
        text_in(entry, "item_id")};
}

// Also serves the preview and the text of invitations. Anything but exactly "PUBLIC" counts as not
// public, including a missing visibility.
CommunityTournament community_tournament_in(const Json& community)
{
    const Json& sponsor = dictionary_in(community, "partner_sponsor");
    return {.is_public = text_in(community, "visibility") == "PUBLIC",
        .is_member = bool_in(community, "is_member"),
        .is_organizer = bool_in(community, "is_organizer"),
        .invite_code = text_in(community, "invite_code"),
        .invite_link = text_in(community, "invite_link"),
        .organizer_name = player_in(community, "organizer_name"),
        .member_count = int32_in(community, "member_count"),
        .max_players = int32_in(community, "max_players"),
        .format = text_in(community, "format"),
        .stake = _stake(community),
        .partner_sponsor = {text_in(sponsor, "name"), text_in(sponsor, "banner_ref"), text_in(sponsor, "link")},
        .delisted = bool_in(community, "delisted"),
        .delist_reason = text_in(community, "delist_reason"),
        .podium = records_in(community, "podium", _podium_place)};
}

// Points in time are read with `int_in()`, counts and durations with `int32_in()`. A round without
// a given length lasts 30 minutes.
TournamentBracket tournament_bracket_in(const Json& bracket)
{
    TournamentBracket read{.format = text_in(bracket, "format"),
        .round_minutes = int32_in(bracket, "round_minutes", 30),
        .phase = text_in(bracket, "phase"),
        .checkin_opens_at = int_in(bracket, "checkin_opens_at"),
        .starts_at = int_in(bracket, "starts_at"),
        .checked_in = bool_in(bracket, "checked_in"),
        .checked_in_count = int32_in(bracket, "checked_in_count"),
        .round = int32_in(bracket, "round"),
        .total_rounds = int32_in(bracket, "total_rounds"),
        .round_ends_at = int_in(bracket, "round_ends_at"),
        .in_bracket = bool_in(bracket, "in_bracket"),
        .eliminated = bool_in(bracket, "eliminated"),
        .my_points = int32_in(bracket, "my_points")};
    // A player without a match may get null or no entry at all. In both cases `my_match` keeps its
    // default.
    if (const auto match = bracket.find("my_match"); match != bracket.end() && match->is_object())
        read.my_match = {text_in(*match, "outcome"), text_in(*match, "opponent_id"), player_in(*match, "opponent_name"),
            int_in(*match, "ends_at")};
    read.standings = records_in<TournamentBracket::Standing>(bracket, "standings", [](const Json& line) {
        // A line whose name is missing shows "?", so the ranks stay readable without a gap.
        return TournamentBracket::Standing{int32_in(line, "rank"), player_in(line, "display_name", "?")};
    });
    return read;
}

// ---------------------------------------------------------------------------------------------------------------------
// For organisers

static TierReward _tier_reward(const Json& entry)
{
    return {int32_in(entry, "tier"), int32_in(entry, "gems"), text_in(entry, "item_id"), text_in(entry, "status")};
}

// Given by position, and four of the values are texts, so the compiler wouldn't notice if
// "refuse_reason" and "reason" were swapped.
static CashReward _cash_reward(const Json& entry)
{
    return {int32_in(entry, "tier"), int_in(entry, "amount_fcfa"), text_in(entry, "status"),
        text_in(entry, "transaction_ref"), text_in(entry, "refuse_reason"), text_in(entry, "reason"),
        int_in(entry, "available_at")};
}

// `qualified` falls back to -1, which keeps "not known" apart from a real 0. The stake and the
// podium lie directly in the entry here, whereas a community event has them in its "community"
// object.
static OrganizedTournament _organized(const Json& entry)
{
    const Json& sponsor = dictionary_in(entry, "sponsor");
    return {.event_id = text_in(entry, "event_id"),
        .display_name = text_in(entry, "display_name"),
        .status = text_in(entry, "status"),
        .member_count = int32_in(entry, "member_count"),
        .max_players = int32_in(entry, "max_players"),
        .qualified = int32_in(entry, "qualified", -1),
        .qualified_live = bool_in(entry, "qualified_live"),
        .same_device = int32_in(entry, "same_device"),
        .next_tier = int32_in(entry, "next_tier"),
        .payout_tier = int32_in(entry, "payout_tier"),
        .payout_at = int_in(entry, "payout_at"),
        .payouts = records_in(entry, "payouts", _tier_reward),
        .cash = records_in(entry, "cash", _cash_reward),
        .sponsor = {text_in(sponsor, "name"), text_in(sponsor, "status"), text_in(sponsor, "reason")},
        .stake = _stake(entry),
        .podium = records_in(entry, "podium", _podium_place),
        .delisted = bool_in(entry, "delisted"),
        .can_propose_sponsor = bool_in(entry, "can_propose_sponsor")};
}

static JoinedTournament _joined(const Json& entry)
{
    return {text_in(entry, "event_id"), text_in(entry, "display_name"), text_in(entry, "status"),
        player_in(entry, "organizer_name"), int32_in(entry, "my_rank"), int32_in(entry, "my_score"),
        text_in(entry, "trophy_item_id"), _stake(entry)};
}

/// The rewards are sent by tier: {"100": {"gems": 50, "itemId": "…"}}.
static std::vector<TierReward> _rewards_by_tier(const Json& rewards)
{
    std::vector<TierReward> read;
    for (const auto& [key, reward] : rewards.items()) {
        int tier = 0;
        // A key without leading digits leaves the tier at 0. The key needn't end in a zero byte,
        // as the range is given by its length.
        std::from_chars(key.data(), key.data() + key.size(), tier);
        // The item's key is "itemId" here, not "item_id" as in the other records. The status stays
        // "" because this table describes what a tier pays, not a reward that someone has earned.
        if (reward.is_object())
            read.push_back({tier, int32_in(reward, "gems"), text_in(reward, "itemId"), ""});
    }
    // Keys are texts, and as texts "1000" comes before "200". Sorting by number puts 200 first.
    std::ranges::sort(read, {}, &TierReward::tier);
    return read;
}

// Starts from the defaults of `CashPayouts` and passes each as its own fallback, so a reply with
// only the tier "1000" changes just `for_1000`.
static CashPayouts _cash_payouts(const Json& payouts)
{
    CashPayouts read;
    const Json& tiers = dictionary_in(payouts, "tiers");
    read.for_1000 = int_in(tiers, "1000", read.for_1000);
    read.for_5000 = int_in(tiers, "5000", read.for_5000);
    read.monthly_cap_fcfa = int_in(payouts, "monthly_cap_fcfa", read.monthly_cap_fcfa);
    read.delay_days = int32_in(payouts, "delay_days", read.delay_days);
    // `details` is set only if there is something in it. `PaymentDetailsForm` depends on that: it
    // tests for details to choose between saving and changing an account.
    if (const Json& details = dictionary_in(payouts, "details"); !details.empty())
        read.details = {text_in(details, "name"), text_in(details, "phone_masked"), text_in(details, "operator")};
    return read;
}

// The lists and the partner application are replaced at each call, even if the reply lacks them.
// Only `cash_payouts` keeps its earlier value when the reply has no such object.
void my_tournaments_in(const Json& reply, MyTournaments& mine)
{
    mine.organized = records_in(reply, "organized", _organized);
    mine.joined = records_in(reply, "joined", _joined);
    mine.payout_tiers = ints_in(reply, "payout_tiers");
    mine.tier_rewards = _rewards_by_tier(dictionary_in(reply, "tier_rewards"));
    if (const auto cash = reply.find("cash_payouts"); cash != reply.end() && cash->is_object())
        mine.cash_payouts = _cash_payouts(*cash);
    const Json& partner = dictionary_in(reply, "partner_application");
    mine.partner_application = {bool_in(partner, "visible"), bool_in(partner, "can_apply"), text_in(partner, "status"),
        text_in(partner, "reason"), int_in(partner, "retry_at")};
}

// Numbers with a default pass their current value as the fallback. A missing limit therefore keeps
// what the profile held before, be it the default or the value of an earlier reply.
void organizer_profile_in(const Json& reply, OrganizerProfile& profile)
{
    const Json &eligibility = dictionary_in(reply, "eligibility"), &limits = dictionary_in(reply, "limits"),
               &requirements = dictionary_in(reply, "requirements");
    profile.level = text_in(reply, "level");
    // The fallback is true, so a reply without this entry doesn't make the player appear
    // sanctioned.
    profile.not_sanctioned = bool_in(eligibility, "not_sanctioned", true);
    profile.account_age_ok = bool_in(eligibility, "account_age_ok");
    profile.account_age_days = int32_in(eligibility, "account_age_days");
    profile.games_ok = bool_in(eligibility, "games_ok");
    profile.games_played = int32_in(eligibility, "games_played");
    // Pairs each key with the address of its number, so that the same member serves as fallback
    // and target. The first entry spells out `std::pair` because the type of the list is deduced
    // from it; the others are converted to that type.
    for (const auto& [key, number] : {std::pair("min_account_age_days", &profile.min_account_age_days),
             {"min_games_played", &profile.min_games_played}, {"promotion_tournaments", &profile.promotion_tournaments},
             {"promotion_min_qualified", &profile.promotion_min_qualified}})
        *number = int32_in(requirements, key, *number);
    profile.can_create = bool_in(reply, "can_create");
    profile.active_count = int32_in(reply, "active_count");
    profile.max_active = int32_in(limits, "max_active", profile.max_active);
    profile.public_allowed = bool_in(limits, "public_allowed");
    profile.max_players = int32_in(limits, "max_players", profile.max_players);
    // Without this check, a reply that lacks "formats" would replace the known formats. The entry
    // fees below have no such check and are replaced each time.
    if (reply.contains("formats"))
        profile.formats = texts_in(reply, "formats");
    profile.entry_fees = ints_in(reply, "entry_fees");
    profile.min_qualified = int32_in(dictionary_in(reply, "stake_rules"), "min_qualified", profile.min_qualified);
    profile.organized = records_in(reply, "organized", _organized);
}

// Everything is read from the nested "tournament" object, and its "community" goes through the
// same reader as that of a full event, so a preview and the event agree. The party size falls back
// to 4.
void tournament_preview_in(const Json& reply, TournamentPreview& preview)
{
    const Json& tournament = dictionary_in(reply, "tournament");
    preview.event_id = text_in(tournament, "event_id");
    preview.display_name = text_in(tournament, "display_name");
    preview.description = text_in(tournament, "description");
    preview.theme_color = text_in(tournament, "theme_color");
    preview.match_party_size = int32_in(tournament, "match_party_size", 4);
    preview.status = text_in(tournament, "status");
    preview.starts_at = int_in(tournament, "starts_at");
    preview.ends_at = int_in(tournament, "ends_at");
    preview.community = community_tournament_in(dictionary_in(tournament, "community"));
}
