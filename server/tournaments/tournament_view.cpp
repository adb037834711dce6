/*
 * Turns tournaments into the JSON that players and organisers see: events, brackets, profiles and
 * lists with payouts. `event` and `bracket` show one tournament, while `list` puts together
 * `_organized` and `_joined` for one player. Places, scores and money are read from the other
 * parts of the back end. Its own state is two short-lived caches, one for public offers and one
 * for standings, which are dropped early when the data behind them changes.
 */
#include "server/tournaments/tournament_view.h"
#include "game/shared/goods/tournament_pay.h"
#include "server/accounts/accounts.h"
#include "server/accounts/block_list.h"

TournamentView::TournamentView(BackEnd& back_end)
    : _back_end(back_end),
      _tournaments(back_end.part<Tournaments>()),
      _organizers(back_end.part<Organizers>()),
      _payouts(back_end.part<Payouts>()),
      _sponsors(back_end.part<Sponsors>()),
      _scores(back_end.part<EventScores>())
{
    // Both caches hold players' names, so they are emptied as soon as an account is deleted.
    back_end.part<Accounts>().deleted.connect([this] {
        _known_standings.clear();
        _offered_at = 0;
    });
    // Setting the time to 0 makes `_offers` build its list anew at the next call. Standings need
    // no such reset, as their key changes with the course of the tournament.
    _tournaments.changed.connect([this] { _offered_at = 0; });
}

// ---------------------------------------------------------------------------------------------------------------------
// Visibility

bool TournamentView::is_blocked(const Tournament& tournament, const std::string& user_id) const
{
    const auto* blocks = _back_end.find<BlockList>();
    // Once the organiser's account is gone, there is nobody left who could have blocked the
    // player.
    return blocks && !tournament.organizer_id.empty() && blocks->is_blocked(tournament.organizer_id, user_id);
}

bool TournamentView::is_hidden_from(const Tournament& tournament, const std::string& user_id) const
{
    // Membership outweighs everything else: a member still sees a private tournament, and also one
    // whose organiser has blocked them.
    return !_tournaments.member(tournament, user_id) && (!tournament.is_public || is_blocked(tournament, user_id));
}

/// Cached: the list is the same for everybody who isn't a member, and thousands look when a tournament begins.
const std::vector<TournamentView::Offer>& TournamentView::_offers()
{
    constexpr std::int64_t SECONDS_KEPT = 5;
    // The first comparison matters if the clock is set back; otherwise an old list would be kept
    // until the clock had caught up.
    if (_now() >= _offered_at && _now() < _offered_at + SECONDS_KEPT)
        return _known_offers;
    _offered_at = _now();
    _known_offers.clear();
    const auto open = _tournaments.open_to_all();
    // Two passes put the tournaments of partners first and keep the given order within both
    // groups.
    for (const bool is_of_partner : {true, false})
        for (const Tournament& tournament : open)
            if (_organizers.is_partner(tournament.organizer_id) == is_of_partner)
                _known_offers.push_back({tournament, event(tournament, "")});
    return _known_offers;
}

std::vector<Json> TournamentView::events_for(const std::string& user_id)
{
    constexpr std::int64_t SHOWN_AFTER = 7 * 24 * 3600;
    std::vector<Json> events;
    // Joined tournaments stay visible for a week after their end and are built for this player,
    // unlike the shared offers below.
    for (const Tournament& joined : _tournaments.joined_by(user_id))
        if (joined.ends_at + SHOWN_AFTER >= _now())
            events.push_back(event(joined, user_id));
    // The offers may be some seconds old, but membership and blocks are checked now, so somebody
    // who has just joined doesn't see the tournament twice.
    for (const auto& [tournament, event] : _offers())
        if (!_tournaments.member(tournament, user_id) && !is_blocked(tournament, user_id))
            events.push_back(event);
    return events;
}

// No value means that the id belongs to no tournament, which is different from a tournament that
// is hidden.
std::optional<bool> TournamentView::may_read(const std::string& event_id, const std::string& user_id)
{
    const auto tournament = _tournaments.find(event_id);
    return tournament ? std::optional(!is_hidden_from(*tournament, user_id)) : std::nullopt;
}

/// In the order of the podium. In an arena, only points count until the end.
std::vector<std::string> TournamentView::board_of(const std::string& event_id)
{
    const auto tournament = _tournaments.find(event_id);
    // An empty board tells the caller to go by points, as `_rank_of` does. Standings of rounds
    // exist from the first round on.
    const bool has_order =
        tournament && (tournament->state == Tournament::OVER || (tournament->has_rounds() && tournament->round > 0));
    return has_order ? _standings(*tournament).order : std::vector<std::string>();
}

std::optional<EventScoring> TournamentView::scoring_of(const std::string& event_id)
{
    const auto tournament = _tournaments.find(event_id);
    return tournament && !tournament->has_rounds() ? std::optional(tournament->scoring()) : std::nullopt;
}

// ---------------------------------------------------------------------------------------------------------------------
// A tournament

std::string TournamentView::_status_of(const Tournament& tournament) const
{
    // The clock alone can end it here: after `ends_at`, players see ENDED even if the final step
    // is still waiting for a match.
    if (tournament.is_over() || _now() > tournament.ends_at)
        return "ENDED";
    return _now() < tournament.starts_at ? "UPCOMING" : "ACTIVE";
}

Json TournamentView::event(const Tournament& tournament, const std::string& user_id)
{
    const auto& pay = TournamentPay::shared();
    return {{"id", tournament.id}, {"display_name", tournament.name}, {"description", tournament.description},
        {"event_type", "COMMUNITY"}, {"status", _status_of(tournament)}, {"starts_at", tournament.starts_at},
        {"ends_at", tournament.ends_at}, {"theme_color", tournament.theme_color}, {"arena_skin_id", pay.arena},
        {"match_party_size", tournament.party_size}, {"people", tournament.scoring().people},
        {"points_per_win", pay.win}, {"points_per_participation", pay.played},
        {"max_counted_matches_per_day", tournament.has_rounds() ? 0 : pay.counted_a_day},
        {"community", _community(tournament, user_id)}};
}

Json TournamentView::_community(const Tournament& tournament, const std::string& user_id)
{
    // The membership is needed for `is_organizer` as well: public offers are built for the user id
    // "", which would equal the `organizer_id` of a deleted account.
    const bool is_member = _tournaments.member(tournament, user_id).has_value();
    Json community{{"visibility", tournament.is_public ? "PUBLIC" : "PRIVATE"}, {"is_member", is_member},
        {"is_organizer", is_member && tournament.organizer_id == user_id}, {"invite_code", tournament.code},
        {"invite_link", "tamoludo://tournoi/?c=" + tournament.code},
        {"organizer_name", player_name(_back_end, tournament.organizer_id)},
        {"member_count", _tournaments.member_count(tournament)}, {"max_players", tournament.max_players},
        {"format", tournament.format}, {"delisted", tournament.state == Tournament::WITHDRAWN},
        {"delist_reason", tournament.reason}, {"podium", Json::array()}};
    // The keys for the stake and the sponsor are left out if they don't apply, and a sponsor is
    // shown only after being accepted.
    if (tournament.entry_fee > 0)
        community["stake"] = _stake(tournament, user_id);
    if (const auto sponsor = _sponsors.of_tournament(tournament.id); sponsor && sponsor->is_accepted())
        community["partner_sponsor"] = {{"name", sponsor->name}, {"banner_ref", sponsor->ref}, {"link", sponsor->link}};
    for (const auto& [member, title] : _podium(tournament))
        community["podium"].push_back({{"rank", member.place}, {"item_id", title}, {"user_id", member.user_id}});
    return community;
}

Json TournamentView::_stake(const Tournament& tournament, const std::string& user_id) const
{
    const auto member = _tournaments.member(tournament, user_id);
    // `settled` also covers tournaments that were called off; `mode` tells whether fees went back.
    // Somebody who isn't a member gets 0 as `my_prize`.
    return {{"entry_fee", tournament.entry_fee}, {"pot", tournament.pot}, {"prizes", tournament.prizes()},
        {"rake_percent", Tournament::RAKE_PERCENT}, {"min_qualified", Tournament::MIN_QUALIFIED},
        {"settled", tournament.is_over()}, {"mode", tournament.refund.empty() ? "" : "REFUND"},
        {"reason", tournament.refund}, {"my_prize", member ? member->prize : 0},
        {"has_paid", _tournaments.has_paid(tournament, user_id)}};
}

std::string TournamentView::_title_of(const Tournament& tournament, const Tournaments::Member& member) const
{
    const auto& titles = TournamentPay::shared().podium;
    // `_finish` gives places to members who never played too, so a place alone earns no title. If
    // only one player of an arena played, the second place exists but carries no title. This
    // matches `taken_part` there, which also asks for just one match.
    const bool has_taken_part = tournament.has_rounds() ? tournament.round > 0 && member.is_present
                                                        : _scores.score_of(member.user_id, tournament.id).played > 0;
    // Places start at 1, and 0 means none yet; checking this first keeps the index within the
    // list.
    return member.place > 0 && member.place <= int(titles.size()) && has_taken_part
        ? titles[std::size_t(member.place) - 1]
        : "";
}

// Empty until the tournament is regularly over. Places without a title are skipped, so it may hold
// fewer entries than there are titles.
std::vector<TournamentView::PodiumPlace> TournamentView::_podium(const Tournament& tournament) const
{
    std::vector<PodiumPlace> podium;
    if (tournament.state == Tournament::OVER)
        for (const auto& member : _tournaments.first_ones(tournament, int(TournamentPay::shared().podium.size())))
            if (std::string title = _title_of(tournament, member); !title.empty())
                podium.push_back({member, std::move(title)});
    return podium;
}

/// Cached: when a round begins, all its players look at once, and working out the standings of a thousand players takes
/// long.
const TournamentView::Standings& TournamentView::_standings(const Tournament& tournament)
{
    constexpr int MOST_SHOWN = 10;
    constexpr std::int64_t SECONDS_KEPT = 10;
    auto& rounds = _tournaments.rounds();
    // The key holds what changes the order: with each decided match, `decided_count` grows and new
    // standings are worked out at once. Points that change otherwise show after ten seconds at
    // most.
    const std::string stage = fmt::format(
        "{} {} {} {}", tournament.id, int(tournament.state), tournament.round, rounds.decided_count(tournament));
    const auto found = _known_standings.find(stage);
    if (found != _known_standings.end() && _now() < found->second.until)
        return found->second;
    // This has to come before the entry is taken below. An outdated entry under the same key would
    // otherwise be reused, and the players would be appended to its old lists. It also keeps the
    // map from growing with former stages.
    std::erase_if(_known_standings, [&](const auto& one) { return _now() >= one.second.until; });
    Standings& standings = _known_standings[stage];
    standings.until = _now() + SECONDS_KEPT;
    // After the end, the stored places count, so the board agrees with the podium and isn't worked
    // out again.
    if (tournament.state == Tournament::OVER)
        for (const auto& member : _tournaments.first_ones(tournament, INT_MAX))
            standings.order.push_back(member.user_id);
    else
        standings.order = rounds.standings(tournament);
    std::set<std::string> scorers; // the order of players without points is drawn by lot
    for (const auto& score : _scores.best_of(tournament.id, INT_MAX))
        if (score.points > 0)
            scorers.insert(score.user_id);
    // Only players with points remain, in unchanged order, so the list can be shorter than the
    // number of members.
    std::erase_if(standings.order, [&](const std::string& player) { return !scorers.contains(player); });
    // The rank is read before the entry is added: an empty list gives 1, and the last one shown is
    // 10 at most.
    for (const std::string& player : standings.order | std::views::take(MOST_SHOWN))
        standings.best.push_back(
            {{"rank", standings.best.size() + 1}, {"display_name", player_name(_back_end, player)}});
    // The reference points into the cache, from which a later call may erase the entry; callers
    // copy what they need at once.
    return standings;
}

Json TournamentView::bracket(const Tournament& tournament, const std::string& user_id)
{
    const std::int64_t opens_at = tournament.starts_at - Tournament::CHECK_IN_SECONDS;
    const auto member = _tournaments.member(tournament, user_id);
    // Somebody who isn't a member may look too and simply counts as not present.
    const bool is_open = tournament.state == Tournament::OPEN, is_present = member && member->is_present;
    auto& rounds = _tournaments.rounds();
    // With a start at 18:00, the phase is SCHEDULED until 17:45 and then CHECKIN. It becomes
    // RUNNING by the state and not by the clock, so a delayed start still shows CHECKIN.
    Json view{{"format", tournament.format}, {"round_minutes", tournament.round_minutes},
        {"phase",
            tournament.is_over()                          ? "FINISHED"
                : tournament.state == Tournament::RUNNING ? "RUNNING"
                : _now() >= opens_at                      ? "CHECKIN"
                                                          : "SCHEDULED"},
        {"checkin_opens_at", opens_at}, {"starts_at", tournament.starts_at}, {"checked_in", is_present},
        {"checked_in_count", _tournaments.present_count(tournament)}, {"round", tournament.round},
        {"total_rounds", tournament.rounds}, {"round_ends_at", tournament.next_at},
        {"in_bracket", !is_open && is_present}, {"eliminated", rounds.is_out(tournament, user_id)},
        {"my_points", _scores.score_of(user_id, tournament.id).points}, {"standings", Json::array()}};
    // Seats are only asked for once the tournament has left OPEN; without a seat, `my_match` is
    // missing.
    if (const auto seat = is_open ? std::nullopt : rounds.seat_of(tournament, user_id))
        view["my_match"] = {{"outcome", seat->outcome}, {"opponent_id", seat->opponent_id},
            {"opponent_name", player_name(_back_end, seat->opponent_id)}, {"ends_at", tournament.next_at}};
    if (!is_open)
        view["standings"] = _standings(tournament).best;
    return view;
}

// ---------------------------------------------------------------------------------------------------------------------
// A player's tournaments

Json TournamentView::profile(const std::string& user_id)
{
    using O = Organizers;
    // The level decides on formats, visibility and limits, while the record only explains which
    // conditions are met.
    const O::Level level = _organizers.level_of(user_id);
    const O::Limits limits = O::limits_of(level);
    const O::Record record = _organizers.record_of(user_id);
    const int active = _organizers.active_count(user_id);
    Json formats = Json::array(), organized = Json::array();
    // Formats that this level may not use are left out, so the client needn't know the rules.
    for (const char* format : {Tournament::ARENA, Tournament::ELIMINATION, Tournament::SWISS})
        if (O::may_have(level, format))
            formats.push_back(format);
    for (const Tournament& tournament : _tournaments.organized_by(user_id))
        organized.push_back(
            {{"event_id", tournament.id}, {"display_name", tournament.name}, {"status", _status_of(tournament)},
                {"member_count", _tournaments.member_count(tournament)}, {"qualified", tournament.qualified}});
    // `can_create` needs both a sufficient level and a free slot: with `max_active` at 2, a second
    // tournament is possible and a third isn't. Entry fees are offered only to levels that may
    // organise in public.
    return {{"level", O::name_of(level)},
        {"eligibility",
            {{"not_sanctioned", !record.is_sanctioned}, {"account_age_ok", record.age_days >= O::MIN_AGE_DAYS},
                {"account_age_days", record.age_days}, {"games_ok", record.matches >= O::MIN_MATCHES},
                {"games_played", record.matches}}},
        {"requirements",
            {{"min_account_age_days", O::MIN_AGE_DAYS}, {"min_games_played", O::MIN_MATCHES},
                {"promotion_tournaments", O::PROMOTION_TOURNAMENTS},
                {"promotion_min_qualified", O::PROMOTION_QUALIFIED}}},
        {"can_create", level >= O::FRIENDS && active < limits.max_active}, {"active_count", active},
        {"limits",
            {{"max_active", limits.max_active}, {"public_allowed", limits.is_public_allowed},
                {"max_players", limits.max_players}}},
        {"formats", std::move(formats)},
        {"entry_fees", limits.is_public_allowed ? Json(TournamentPay::shared().entry_fees) : Json::array()},
        {"stake_rules", {{"min_qualified", Tournament::MIN_QUALIFIED}}}, {"organized", std::move(organized)}};
}

int TournamentView::_qualified_so_far(const Tournament& tournament) const
{
    // Outside the running state the stored number counts, which is -1 as long as the tournament
    // hasn't finished.
    if (tournament.state != Tournament::RUNNING)
        return tournament.qualified;
    // While it runs, this is an estimate: newcomers and shared phones are still included. Of 12
    // shown live, 10 remain at the end if two of them are newcomers.
    if (tournament.has_rounds())
        return _tournaments.present_count(tournament);
    return int(std::ranges::count_if(_scores.best_of(tournament.id, INT_MAX),
        [](const auto& score) { return score.played >= TournamentPay::shared().matches_to_qualify; }));
}

// Gives the first reason that applies, or "" if a sponsor may be proposed. `_organized` uses the
// same answer for `can_propose_sponsor`, so both stay in agreement.
std::string TournamentView::why_no_sponsor(const Tournament& tournament, const std::string& user_id) const
{
    if (tournament.organizer_id != user_id)
        return "forbidden";
    if (_organizers.level_of(user_id) != Organizers::PARTNER)
        return "partner_only";
    const auto sponsor = _sponsors.of_tournament(tournament.id);
    // A refused sponsor leaves room for another proposal; one that is waiting or accepted doesn't.
    if (sponsor && sponsor->status != "REFUSED")
        return "already_pending";
    return tournament.is_over() ? "ended" : "";
}

Json TournamentView::_organized(const Tournament& tournament, const std::string& user_id)
{
    const int qualified = _qualified_so_far(tournament);
    int payout_tier = 0, next_tier = 0;
    // The rewards must be sorted by players, lowest first. With steps at 10, 20 and 50, 25
    // qualified players give 20 as `payout_tier` and 50 as `next_tier`. Below the first step
    // `payout_tier` stays 0, and above the last one `next_tier` does.
    for (const auto& reward : TournamentPay::shared().organizers)
        if (qualified >= reward.players)
            payout_tier = reward.players;
        else if (next_tier == 0)
            next_tier = reward.players;
    // `payout_at` is 0 unless the tournament came to its regular end, as one that was called off
    // has no date to announce.
    Json view{{"event_id", tournament.id}, {"display_name", tournament.name}, {"status", _status_of(tournament)},
        {"member_count", _tournaments.member_count(tournament)}, {"max_players", tournament.max_players},
        {"qualified", qualified}, {"qualified_live", tournament.state == Tournament::RUNNING},
        {"same_device", tournament.same_phone}, {"next_tier", next_tier}, {"payout_tier", payout_tier},
        {"payout_at", tournament.state == Tournament::OVER ? tournament.ends_at + Payouts::GEMS_DELAY : 0},
        {"payouts", Json::array()}, {"cash", Json::array()}, {"podium", Json::array()},
        {"delisted", tournament.state == Tournament::WITHDRAWN}};
    for (const auto& payout : _payouts.of_tournament(tournament.id)) {
        // The stored status stays PENDING when the delay has passed, so whether a payout is due is
        // worked out from the clock at each look.
        const bool is_due = payout.status == "PENDING" && payout.due_at <= _now();
        // Cash is listed from the beginning, with TO_PAY once it is due. The one field `note`
        // means different things: the transaction when PAID, the reason when REFUSED, or the mark
        // of a withdrawn tournament. The status therefore decides under which key it appears.
        if (payout.kind == Payouts::CASH)
            view["cash"].push_back(
                {{"tier", payout.tier}, {"amount_fcfa", payout.amount}, {"status", is_due ? "TO_PAY" : payout.status},
                    {"transaction_ref", payout.status == "PAID" ? payout.note : ""},
                    {"refuse_reason", payout.status == "REFUSED" ? payout.note : ""},
                    {"reason", payout.note == Payouts::WITHDRAWN ? payout.note : ""}, {"available_at", payout.due_at}});
        else if (payout.status != "PENDING" || is_due) {
            // Gems that are pending and not yet due are left out; until then, `payout_at` tells
            // when they come.
            const auto& rewards = TournamentPay::shared().organizers;
            // The step of an old payout may no longer be in the current rewards; its gems are then
            // shown without an item.
            const auto reward = std::ranges::find(rewards, payout.tier, &TournamentPay::OrganizerReward::players);
            view["payouts"].push_back({{"tier", payout.tier}, {"gems", payout.amount},
                {"item_id", reward == rewards.end() ? "" : reward->item}, {"status", payout.status}});
        }
    }
    for (const auto& [member, title] : _podium(tournament))
        view["podium"].push_back({{"rank", member.place}, {"display_name", player_name(_back_end, member.user_id)}});
    if (tournament.entry_fee > 0)
        view["stake"] = _stake(tournament, user_id);
    const auto sponsor = _sponsors.of_tournament(tournament.id);
    if (sponsor)
        view["sponsor"] = {{"name", sponsor->name}, {"status", sponsor->status}, {"reason", sponsor->reason}};
    view["can_propose_sponsor"] = why_no_sponsor(tournament, user_id).empty();
    return view;
}

int TournamentView::_rank_of(const Tournament& tournament, const std::string& user_id)
{
    const std::vector<std::string> board = board_of(tournament.id);
    // A position of 0 on the board is rank 1. Players who aren't on it, such as those without
    // points or in a running arena, get their rank by points.
    const auto own = std::ranges::find(board, user_id);
    return own != board.end() ? int(own - board.begin()) + 1 : _scores.rank_of(user_id, tournament.id);
}

Json TournamentView::_joined(const Tournament& tournament, const std::string& user_id)
{
    // The player must be a member, as the value is taken without a check; `list` only passes
    // tournaments from `joined_by`.
    const auto member = *_tournaments.member(tournament, user_id);
    const auto score = _scores.score_of(user_id, tournament.id);
    // The rank is 0 without a single match, even if a place was given at the end. Otherwise the
    // final place comes before the live rank, which also spares working out the standings.
    Json view{{"event_id", tournament.id}, {"display_name", tournament.name}, {"status", _status_of(tournament)},
        {"organizer_name", player_name(_back_end, tournament.organizer_id)},
        {"my_rank",
            score.played == 0      ? 0
                : member.place > 0 ? member.place
                                   : _rank_of(tournament, user_id)},
        {"my_score", score.points}, {"trophy_item_id", _title_of(tournament, member)}};
    if (tournament.entry_fee > 0)
        view["stake"] = _stake(tournament, user_id);
    return view;
}

Json TournamentView::_partner_application(const std::string& user_id) const
{
    const auto application = _organizers.application_of(user_id);
    const bool is_refused = application && application->status == "REFUSED";
    // Without a refusal this is 0, which lies in the past, so the comparison with the clock below
    // lets the player apply at once.
    const std::int64_t retry_at = is_refused ? application->decided_at + Organizers::RETRY_SECONDS : 0;
    // The level has to be exactly ORGANIZER: those below can't apply yet, and partners have no
    // need to.
    const bool is_organizer = _organizers.level_of(user_id) == Organizers::ORGANIZER;
    const bool waits = application && application->status == "PENDING";
    // A waiting application stays visible even if the level has changed since. A status other than
    // PENDING or REFUSED is shown as "", and the reason is given only with a refusal.
    return {{"visible", is_organizer || waits}, {"status", waits || is_refused ? application->status : ""},
        {"reason", is_refused ? application->reason : ""}, {"retry_at", retry_at},
        {"can_apply", is_organizer && !waits && _now() >= retry_at}};
}

Json TournamentView::_cash(const std::string& user_id) const
{
    Json cash{{"tiers", Json::object()}, {"delay_days", Payouts::CASH_DELAY_DAYS},
        {"monthly_cap_fcfa", Payouts::MONTHLY_CASH}};
    // The numbers of players become text, as keys of a JSON object have to be strings.
    for (const auto& [players, amount] : _payouts.cash_tiers())
        cash["tiers"][std::to_string(players)] = amount;
    // Without an account for payouts, `details` is missing. The phone number goes out only in its
    // masked form.
    if (const auto account = _payouts.account_of(user_id))
        cash["details"] = {
            {"name", account->name}, {"operator", account->provider}, {"phone_masked", account->masked_phone()}};
    return cash;
}

Json TournamentView::list(const std::string& user_id)
{
    Json view{{"organized", Json::array()}, {"joined", Json::array()}, {"payout_tiers", Json::array()},
        {"tier_rewards", Json::object()}, {"partner_application", _partner_application(user_id)}};
    for (const Tournament& tournament : _tournaments.organized_by(user_id))
        view["organized"].push_back(_organized(tournament, user_id));
    // Organisers may be members of their own tournaments, which are already in the first list and
    // would appear twice.
    for (const Tournament& tournament : _tournaments.joined_by(user_id))
        if (tournament.organizer_id != user_id)
            view["joined"].push_back(_joined(tournament, user_id));
    // `payout_tiers` keeps the order of the steps, and `tier_rewards` is looked up by the same
    // number written as text.
    for (const auto& reward : TournamentPay::shared().organizers) {
        view["payout_tiers"].push_back(reward.players);
        view["tier_rewards"][std::to_string(reward.players)] = {{"gems", reward.gems}, {"itemId", reward.item}};
    }
    // The key is missing if there are no steps for cash, so its presence tells whether cash can be
    // earned.
    if (!_payouts.cash_tiers().empty())
        view["cash_payouts"] = _cash(user_id);
    return view;
}
