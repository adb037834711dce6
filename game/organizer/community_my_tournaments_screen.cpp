/*
 * Shows the tournaments that the player organises and those he has joined, along with cash
 * payments and the partner application. ready starts load_async, which fetches everything in one
 * go and hands it to render, or shows the error. The text methods turn each tournament into the
 * lines of one row, and render builds the page anew from them. A form that has been sent leads
 * back to load_async, so its effect is seen through fresh data.
 */
#include "game/organizer/community_my_tournaments_screen.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/online/calls/backend_transport.h"
#include "game/organizer/organizer_forms.h"
#include "game/tournaments/community_tournaments.h"
#include "game/widgets/kit/tray.h"

using namespace tournament_page;
using Tournaments = CommunityTournaments;

CommunityMyTournamentsScreen::CommunityMyTournamentsScreen()
    : ListPage("Mes tournois"),
      _page(list.add<Narrow>(FORM_WIDTH).add<Column>(20))
{
}

void CommunityMyTournamentsScreen::ready()
{
    service<BackendTransport>().socket_connected.connect(this, [this] {
        // Until a load has succeeded, each new connection tries again. Afterwards a reconnection
        // leaves the page alone, and with it any form that is being filled in.
        if (!_is_loaded)
            load_async();
    });
    show_loading();
    load_async();
}

Task<> CommunityMyTournamentsScreen::load_async()
{
    const MyTournaments mine = co_await service<Tournaments>().fetch_mine_async();
    // A reload that fails clears the flag again, so the next connection makes another attempt.
    _is_loaded = mine.ok;
    if (mine.ok)
        co_return render(mine);
    show_empty("alert", Tournaments::error_text(mine.error), "");
}

// ---------------------------------------------------------------------------------------------------------------------
// What is said of a tournament

static std::string _head(const std::string& name, const std::string& status)
{
    return fmt::format("{} — {}", name, Tournaments::status_text(status));
}

static void _add_stake(std::vector<std::string>& lines, const TournamentStake& stake)
{
    const std::string summary = Tournaments::stake_summary_text(stake), result = Tournaments::stake_result_text(stake);
    // Without a summary there is nothing to tell of a stake. Otherwise it takes two lines: the
    // summary, then the result or, as long as there is none, the prizes.
    if (summary.empty())
        return;
    lines.push_back(summary);
    lines.push_back(result.empty() ? Tournaments::stake_prizes_text(stake) : result);
}

static std::string _in_lines(std::vector<std::string> lines)
{
    // Callers add texts without looking whether they are empty, such as the podium of a tournament
    // that has none; dropped here, they leave no blank lines in the row.
    std::erase(lines, "");
    return fmt::format("{}", fmt::join(lines, "\n"));
}

static std::string _podium_text(const std::vector<TournamentPodiumPlace>& podium)
{
    std::vector<std::string> places;
    for (const TournamentPodiumPlace& place : podium) {
        // A name made of blanks counts as none, so rank 2 then reads "2. un joueur".
        const std::string name = trimmed(place.display_name);
        places.push_back(fmt::format("{}. {}", place.rank, name.empty() ? tr("un joueur") : name));
    }
    return places.empty() ? "" : tr("Podium : %s", fmt::format("{}", fmt::join(places, "  ")));
}

std::string CommunityMyTournamentsScreen::organized_row_text(const OrganizedTournament& tournament)
{
    // Only a maximum above 0 is shown: 12 members with a maximum of 50 give "12 / 50 inscrits",
    // with a maximum of 0 "12 inscrit(s)".
    const std::string members = tournament.max_players > 0
        ? tr("%d / %d inscrits", tournament.member_count, tournament.max_players)
        : tr("%d inscrit(s)", tournament.member_count);
    std::vector<std::string> lines{_head(tournament.display_name, tournament.status),
        fmt::format("{} · {}", members,
            Tournaments::tier_progress_text(tournament.qualified, tournament.next_tier, tournament.payout_tier))};
    if (tournament.qualified_live)
        lines.push_back(tr("Compte du moment : le chiffre final est fixé à la fin du tournoi."));
    if (tournament.same_device > 0)
        lines.push_back(tr("%d compte(s) non compté(s) : même téléphone qu'un autre joueur.", tournament.same_device));
    // The payout lines go in before the cash lines. Either list may be empty and then adds
    // nothing.
    for (const auto& more : {Tournaments::payout_lines(
                                 tournament.payouts, tournament.payout_tier, tournament.payout_at, tournament.delisted),
             Tournaments::cash_lines(tournament.cash)})
        lines.insert(lines.end(), more.begin(), more.end());
    lines.push_back(Tournaments::sponsor_status_text(tournament.sponsor));
    _add_stake(lines, tournament.stake);
    lines.push_back(_podium_text(tournament.podium));
    if (tournament.delisted)
        lines.push_back(tr("Retiré par Tamo Ludo."));
    return _in_lines(std::move(lines));
}

std::string CommunityMyTournamentsScreen::joined_row_text(const JoinedTournament& tournament)
{
    std::vector<std::string> lines{_head(tournament.display_name, tournament.status)};
    if (const std::string organizer = trimmed(tournament.organizer_name); !organizer.empty())
        lines.push_back(tr("Organisé par %s", organizer));
    // A rank starts at 1; 0 or less is told as no match played yet, and the score is left out.
    lines.push_back(tournament.my_rank > 0 ? tr("Ton rang : n° %d (%d pts)", tournament.my_rank, tournament.my_score)
                                           : tr("Pas encore de partie jouée"));
    // The label decides: an item for which podium_label has no text gets no line.
    if (const std::string trophy = Tournaments::podium_label(tournament.trophy_item_id); !trophy.empty())
        lines.push_back(tr("Trophée gagné : %s (à réclamer dans Récompenses)", trophy));
    _add_stake(lines, tournament.stake);
    return _in_lines(std::move(lines));
}

std::string CommunityMyTournamentsScreen::tier_rewards_text(const std::vector<TierReward>& rewards)
{
    std::vector<std::string> parts;
    // Each reward becomes "tier : reward", in the order received; tiers 50 and 100 stand in one
    // sentence, parted by a dot. Without rewards the whole sentence is left out.
    for (const TierReward& reward : rewards)
        parts.push_back(tr("%d : %s", reward.tier, Tournaments::tier_reward_text(reward.gems, reward.item_id)));
    return parts.empty() ? ""
                         : tr("Récompenses versées 48 h après la fin : %s. Au-delà, Tamo Ludo décide.",
                               fmt::format("{}", fmt::join(parts, " · ")));
}

// ---------------------------------------------------------------------------------------------------------------------
// The page

void CommunityMyTournamentsScreen::render(const MyTournaments& mine)
{
    // render runs again after each successful load, so the former rows, buttons and forms have to
    // go first.
    _page.free_children();
    // The empty page is for a player with nothing to see at all. If only the partner application
    // is visible, the same words become a paragraph above it, since show_empty would return before
    // that section is added.
    if (mine.organized.empty() && mine.joined.empty() && !mine.partner_application.visible)
        return show_empty("trophy", "Tu n'as encore aucun tournoi.", "Crée le tien ou rejoins-en un avec un code.");
    if (mine.organized.empty() && mine.joined.empty())
        _page.add<Paragraph>("Tu n'as encore aucun tournoi. Crée le tien ou rejoins-en un avec un code.", "BodyM");
    if (!mine.organized.empty())
        _add_organized(mine);
    _add_partner(mine.partner_application);
    if (!mine.joined.empty()) {
        auto& rows = _add_section("J'ai rejoint").add<Tray>(16.f);
        for (const JoinedTournament& tournament : mine.joined)
            add_row(rows, "JoinedRow", joined_row_text(tournament), tournament.event_id);
    }
    show_list();
}

Column& CommunityMyTournamentsScreen::_add_section(std::string title)
{
    auto& section = _page.add<Column>(8);
    section.add<Paragraph>(std::move(title), "TitleM");
    return section;
}

void CommunityMyTournamentsScreen::_add_organized(const MyTournaments& mine)
{
    // Cash payments are added at the end of this section, so they appear only for a player who
    // organises at least one tournament.
    auto& section = _add_section("J'organise");
    if (!mine.payout_tiers.empty())
        section.add<Paragraph>(tr("Tamo Ludo récompense les grands tournois : paliers de %s joueurs qualifiés.",
                                   fmt::format("{}", fmt::join(mine.payout_tiers, " / "))),
            "Caption");
    if (const std::string rewards = tier_rewards_text(mine.tier_rewards); !rewards.empty())
        add_part<Paragraph>(section, "TierRewards", rewards, "Caption");
    auto& tournaments = section.add<Column>(20);
    for (const OrganizedTournament& tournament : mine.organized) {
        // Each tournament has a column of its own, so that the sponsor button, and the form that
        // takes its place, stay right beneath its row.
        auto& one = tournaments.add<Column>(8);
        add_row(one.add<Tray>(), "OrganizedRow", organized_row_text(tournament), tournament.event_id);
        // The lambda keeps a copy of the id, as `mine` is gone by the time the button is pressed.
        if (tournament.can_propose_sponsor)
            _offer(one.add<Column>(0), "SponsorButton", "Proposer un sponsor", "CtaSecondary",
                [id = tournament.event_id] { return std::make_unique<SponsorProposalForm>(id); });
    }
    // Dereferenced only when set; without payouts there is no such section.
    if (mine.cash_payouts)
        _add_cash(*mine.cash_payouts);
}

void CommunityMyTournamentsScreen::_add_cash(const CashPayouts& payouts)
{
    auto& section = _add_section("Paiements en argent");
    add_part<Paragraph>(section, "CashRules", Tournaments::cash_rules_text(payouts), "Caption");
    add_part<Paragraph>(section, "CashDetails", Tournaments::payment_details_text(payouts.details), "BodyM");
    // This form stands open from the start, so it is tied to the reload here and not through
    // _offer.
    _reload_after(section.add<PaymentDetailsForm>(payouts));
}

void CommunityMyTournamentsScreen::_add_partner(const PartnerApplication& application)
{
    const std::string status = Tournaments::partner_status_text(application);
    // Checked before the section is added, or its title would stand there with nothing beneath.
    if (!application.visible || status.empty())
        return;
    auto& section = _add_section("Partenaire Tamo Ludo");
    add_part<Paragraph>(section, "PartnerStatus", status, "BodyM");
    if (application.can_apply)
        _offer(section, "PartnerButton", "Devenir partenaire", "CtaPrimary",
            [] { return std::make_unique<PartnerApplicationForm>(); });
}

// Adds a button to `home` that gives way to a form when pressed. The form is made only then, by
// make_form, so an offer that nobody takes up costs no more than its button.
void CommunityMyTournamentsScreen::_offer(Node& home, std::string name, std::string text, std::string variation,
    std::function<std::unique_ptr<OrganizerForm>()> make_form)
{
    auto& button =
        add_button(home, std::move(name), std::move(text), variation, variation == "CtaPrimary" ? CTA : TOUCH);
    // `home` and `button` are captured by reference: the button sits inside `home` and its own
    // signal holds the lambda, so a press finds both still there. make_form is moved in, since the
    // parameter ends with this call.
    button.pressed.connect(this, [this, &home, &button, make_form = std::move(make_form)] {
        button.hide();
        auto form = make_form();
        // Connected before the form is handed over, because the move leaves `form` null.
        _reload_after(*form);
        home.add_child(std::move(form));
    });
}

void CommunityMyTournamentsScreen::_reload_after(OrganizerForm& form)
{
    // A successful reload rebuilds the whole page, so the sent form disappears and its button
    // returns only if the new data still allow it.
    form.sent.connect(this, &CommunityMyTournamentsScreen::load_async);
}
