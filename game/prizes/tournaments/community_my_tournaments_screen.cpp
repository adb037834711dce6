/*
 * Builds the page of the player's tournaments from a single reply. `load_async` fetches it, and
 * `render` clears the page and adds the tournaments, then the requests for payment and
 * partnership. Each tournament first becomes a list of facts, which feeds both its row and its
 * plain text version. Sending a form loads the page again. `_gold` follows the main action from
 * button to button.
 */
#include "game/prizes/tournaments/community_my_tournaments_screen.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/kit/card_grid.h"
#include "game/interface/widgets/kit/tray.h"
#include "game/prizes/events/event_card.h"
#include "game/prizes/events/event_manager.h"
#include "game/prizes/tournaments/community_tournaments.h"
#include "game/prizes/tournaments/organizer_forms.h"

using namespace tournament_page;
using Tournaments = CommunityTournaments;

CommunityMyTournamentsScreen::CommunityMyTournamentsScreen() : ListPage("Mes tournois"), _page(list.add<Column>(24)) { }

void CommunityMyTournamentsScreen::ready()
{
    // A new connection loads the page only if the last load failed or none has finished. Otherwise
    // a reconnection would rebuild the page and discard a form that the player is filling in.
    service<BackendTransport>().socket_connected.connect(this, [this] {
        if (!_is_loaded)
            load_async();
    });
    empty.action_pressed.connect([] { service<NavStack>().push(std::string(TournamentCreateDoor::SCENE)); });
    show_loading();
    load_async();
}

Task<> CommunityMyTournamentsScreen::load_async()
{
    const MyTournaments mine = co_await service<Tournaments>().fetch_mine_async();
    // A failed reload clears the flag again, so the next connection makes another attempt.
    _is_loaded = mine.ok;
    if (mine.ok)
        co_return render(mine);
    show_empty("alert", Tournaments::error_text(mine.error), "");
}

// ---------------------------------------------------------------------------------------------------------------------
// Descriptions of a tournament

using Facts = std::vector<Fact>;

static std::string _in_lines(std::vector<std::string> lines)
{
    // Facts that don't apply have an empty text. Without this step they would leave blank lines:
    // {"a", "", "b"} becomes two lines.
    std::erase(lines, "");
    return fmt::format("{}", fmt::join(lines, "\n"));
}

static std::string _text_of(const Facts& facts)
{
    std::vector<std::string> lines;
    for (const Fact& fact : facts)
        lines.push_back(fact.text);
    return _in_lines(std::move(lines));
}

static std::string _head(const std::string& name, const std::string& status)
{
    return fmt::format("{} — {}", name, Tournaments::status_text(status));
}

static std::string _stake_text(const TournamentStake& stake)
{
    const std::string summary = Tournaments::stake_summary_text(stake), result = Tournaments::stake_result_text(stake);
    // Without a summary there is no stake to describe. Once there is a result, it replaces the
    // list of prizes.
    return summary.empty() ? "" : _in_lines({summary, result.empty() ? Tournaments::stake_prizes_text(stake) : result});
}

static std::string _podium_text(const std::vector<TournamentPodiumPlace>& podium)
{
    std::vector<std::string> places;
    for (const TournamentPodiumPlace& place : podium) {
        const std::string name = trimmed(place.display_name);
        // A player whose name is blank still keeps their place, such as "2. un joueur".
        places.push_back(fmt::format("{}. {}", place.rank, name.empty() ? tr("un joueur") : name));
    }
    return places.empty() ? "" : tr("Podium : %s", fmt::format("{}", fmt::join(places, "  ")));
}

static Facts _facts(const OrganizedTournament& tournament)
{
    // A maximum of 0 means that no limit is shown: 12 members give "12 inscrit(s)", but "12 / 32
    // inscrits" with a maximum of 32.
    const std::string members = tournament.max_players > 0
        ? tr("%d / %d inscrits", tournament.member_count, tournament.max_players)
        : tr("%d inscrit(s)", tournament.member_count);
    const std::string progress =
        Tournaments::tier_progress_text(tournament.qualified, tournament.next_tier, tournament.payout_tier);
    // The progress value is given only while players can still join. The test of the maximum also
    // guards the division below: 8 members of 32 give 0.25.
    const bool can_grow =
        tournament.max_players > 0 && (tournament.status == "ACTIVE" || tournament.status == "UPCOMING");
    // The heading must stay the first fact, because `_add_tournaments` removes that one when a
    // card already shows the name.
    return {{"", _head(tournament.display_name, tournament.status)},
        {"group", members + " · " + progress, can_grow ? double(tournament.member_count) / tournament.max_players : 0},
        {"timer",
            tournament.qualified_live ? tr("Compte du moment : le chiffre final est fixé à la fin du tournoi.") : ""},
        {"cellphone",
            tournament.same_device > 0
                ? tr("%d compte(s) non compté(s) : même téléphone qu'un autre joueur.", tournament.same_device)
                : ""},
        {"gift",
            _in_lines(Tournaments::payout_lines(
                tournament.payouts, tournament.payout_tier, tournament.payout_at, tournament.delisted))},
        {"cash", _in_lines(Tournaments::cash_lines(tournament.cash))},
        {"megaphone", Tournaments::sponsor_status_text(tournament.sponsor)}, {"coin", _stake_text(tournament.stake)},
        {"leaderboard", _podium_text(tournament.podium)},
        {"block", tournament.delisted ? tr("Retiré par Tamo Ludo.") : ""}};
}

static Facts _facts(const JoinedTournament& tournament)
{
    const std::string organizer = trimmed(tournament.organizer_name),
                      trophy = Tournaments::podium_label(tournament.trophy_item_id);
    // The heading comes first here too, for the same reason as with organised tournaments. A rank
    // of 0 means that the player has no result yet.
    return {{"", _head(tournament.display_name, tournament.status)},
        {"human", organizer.empty() ? "" : tr("Organisé par %s", organizer)},
        {"leaderboard",
            tournament.my_rank > 0 ? tr("Ton rang : n° %d (%d pts)", tournament.my_rank, tournament.my_score)
                                   : tr("Pas encore de partie jouée")},
        {"medal", trophy.empty() ? "" : tr("Trophée gagné : %s (à réclamer dans Récompenses)", trophy)},
        {"coin", _stake_text(tournament.stake)}};
}

std::string CommunityMyTournamentsScreen::organized_row_text(const OrganizedTournament& tournament)
{
    return _text_of(_facts(tournament));
}

std::string CommunityMyTournamentsScreen::joined_row_text(const JoinedTournament& tournament)
{
    return _text_of(_facts(tournament));
}

std::string CommunityMyTournamentsScreen::tier_rewards_text(const std::vector<TierReward>& rewards)
{
    std::vector<std::string> parts;
    for (const TierReward& reward : rewards)
        parts.push_back(tr("%d : %s", reward.tier, Tournaments::tier_reward_text(reward.gems, reward.item_id)));
    // Without rewards the text is empty, and `_add_organized` then leaves out the paragraph.
    return parts.empty() ? ""
                         : tr("Récompenses versées 48 h après la fin : %s. Au-delà, Tamo Ludo décide.",
                               fmt::format("{}", fmt::join(parts, " · ")));
}

// ---------------------------------------------------------------------------------------------------------------------
// The page

void CommunityMyTournamentsScreen::render(const MyTournaments& mine)
{
    // The old cards must go before the new sections are built: `_add_featured_card` looks for a
    // card on the page and would otherwise feature nothing.
    _page.free_children();
    if (mine.organized.empty() && mine.joined.empty()) {
        // The full empty state replaces the list, so it is used only if there is no partner
        // application to show. Otherwise a paragraph says the same and the page goes on.
        if (!mine.partner_application.visible)
            return show_empty("trophy", "Tu n'as encore aucun tournoi.", "Crée le tien ou rejoins-en un avec un code.",
                "Créer un tournoi");
        _page.add<Paragraph>("Tu n'as encore aucun tournoi. Crée le tien ou rejoins-en un avec un code.", "BodyM");
    }
    // Organised tournaments come before joined ones, which gives them the first claim to the
    // featured card.
    if (!mine.organized.empty())
        _add_organized(mine);
    if (!mine.joined.empty())
        _add_tournaments(_add_section(_page, "J'ai rejoint"), "JoinedRow", mine.joined);
    auto& requests = _page.add<CardGrid>(300.f, 24.f);
    if (!mine.organized.empty() && mine.cash_payouts)
        _add_cash(requests, *mine.cash_payouts);
    _add_partner(requests, mine.partner_application);
    show_list();
}

Column& CommunityMyTournamentsScreen::_add_section(Node& parent, std::string title)
{
    auto& section = parent.add<Column>(12);
    section.add<Paragraph>(std::move(title), "TitleM").set_draw_order(1); // above the light
    return section;
}

static Column& _add_actions(Tray& tray)
{
    return tray.add<Margin>(Sides{16, 12, 16, 16}).add<Column>(10);
}

/// Adds the tournaments. If one is running now, it comes first.
template <class Tournament>
void CommunityMyTournamentsScreen::_add_tournaments(
    Column& section, const char* name, std::vector<Tournament> tournaments)
{
    // Moves the first running tournament to the front and keeps the others in order: A, B,
    // running, C becomes running, A, B, C. The list is a copy, so the caller's order doesn't
    // change.
    if (const auto running = std::ranges::find(tournaments, "ACTIVE", &Tournament::status);
        running != tournaments.end())
        std::rotate(tournaments.begin(), running, std::next(running));
    for (const Tournament& tournament : tournaments) {
        Facts facts = _facts(tournament);
        Tray* lit = _add_featured_card(section, tournament.event_id);
        if (lit)
            facts.erase(facts.begin()); // the card shows the name
        // The featured tournament uses the tray beside its picture; each of the others gets a tray
        // of its own.
        Tray& tray = lit ? *lit : section.add<Tray>();
        add_row(tray, name, facts, tournament.event_id);
        // The branch is compiled for organised tournaments only, so `JoinedTournament` doesn't
        // need the member `can_propose_sponsor`.
        if constexpr (std::is_same_v<Tournament, OrganizedTournament>)
            if (tournament.can_propose_sponsor) {
                auto& actions = _add_actions(tray);
                auto& form = actions.add<SponsorProposalForm>(tournament.event_id);
                _offer(actions, "SponsorButton", "Proposer un sponsor", form);
            }
    }
}

/// The first tournament that isn't over is at the top, with its picture. Returns the tray beside the picture, or null
/// for all other tournaments.
Tray* CommunityMyTournamentsScreen::_add_featured_card(Column& section, const std::string& event_id)
{
    auto& events = service<EventManager>();
    const EventDefinition* event = events.get_event(event_id);
    // The search covers the whole page, not just this section, so there is one card at most. A
    // joined tournament gets it only if no organised one did. Unknown and ended events are passed
    // over.
    if (!event || events.get_status(event_id) == EventDefinition::ENDED || !_page.all<EventCard>().empty())
        return nullptr;
    // The whole section moves, with its title. If the card belongs to a joined tournament, the
    // joined section therefore ends up above the organised one.
    _page.move_child(section, 0);
    auto& place = section.add<CardGrid>(240.f);
    auto& card = place.add<EventCard>(event_id);
    add_lamp(card, event->theme_color, {-90, -70, 90, 70});
    card.set_vertical(Align::START);
    auto& tray = place.add<Tray>(0.f);
    const std::string code = text_in(event->community, "invite_code");
    // The code is offered only to the organiser. Inviting players then becomes the main action of
    // the page.
    if (event->is_community_organizer() && !code.empty()) {
        auto& actions = _add_actions(tray);
        add_own_text(actions, tr("Code d'invitation : %s", code), "TitleS");
        _make_gold(add_invitation(actions, event_id, "CtaPrimary", CTA));
    }
    return &tray;
}

void CommunityMyTournamentsScreen::_add_organized(const MyTournaments& mine)
{
    auto& section = _add_section(_page, "J'organise");
    _add_tournaments(section, "OrganizedRow", mine.organized);
    if (!mine.payout_tiers.empty())
        section.add<Paragraph>(tr("Tamo Ludo récompense les grands tournois : paliers de %s joueurs qualifiés.",
                                   fmt::format("{}", fmt::join(mine.payout_tiers, " / "))),
            "Caption");
    if (const std::string rewards = tier_rewards_text(mine.tier_rewards); !rewards.empty())
        add_part<Paragraph>(section, "TierRewards", rewards, "Caption");
}

void CommunityMyTournamentsScreen::_add_cash(Node& requests, const CashPayouts& payouts)
{
    auto& group = add_group(_add_section(requests, "Paiements en argent"));
    add_part<Paragraph>(group, "CashRules", Tournaments::cash_rules_text(payouts), "Caption");
    add_part<Paragraph>(group, "CashDetails", Tournaments::payment_details_text(payouts.details), "BodyM");
    auto& form = group.add<PaymentDetailsForm>(payouts);
    // The button that opens the form borrows its text from the form's own send button, so the two
    // agree.
    _offer(group, "CashButton", form.send_button().text(), form);
}

void CommunityMyTournamentsScreen::_add_partner(Node& requests, const PartnerApplication& application)
{
    const std::string status = Tournaments::partner_status_text(application);
    if (!application.visible || status.empty())
        return;
    auto& group = add_group(_add_section(requests, "Partenaire Tamo Ludo"));
    add_part<Paragraph>(group, "PartnerStatus", status, "BodyM");
    // The status stays visible to a player who can't apply now; only the button and the form are
    // left out.
    if (!application.can_apply)
        return;
    // The form is an argument, so it joins the group before `_offer` adds the button. It is hidden
    // until the button is pressed.
    auto& button = _offer(group, "PartnerButton", "Devenir partenaire", group.add<PartnerApplicationForm>());
    // An invitation button in the featured card keeps the gold; the partner button gets it only if
    // nobody has it.
    if (!_gold)
        _make_gold(button);
}

Button& CommunityMyTournamentsScreen::_offer(Node& home, std::string name, std::string text, OrganizerForm& form)
{
    auto& button = add_button(home, std::move(name), std::move(text), "CtaSecondary");
    form.hide();
    // Sending changes what the server knows, so the page is loaded again instead of being patched.
    // Rendering then replaces the form with whatever the new reply allows.
    form.sent.connect(this, &CommunityMyTournamentsScreen::load_async);
    button.pressed.connect(this, [this, &button, &form] {
        // The button gives its place to the form, and the form's send button becomes the main
        // action.
        button.hide();
        form.show();
        _make_gold(form.send_button());
    });
    return button;
}

void CommunityMyTournamentsScreen::_make_gold(Button& button)
{
    // The former button goes back to the secondary style, which keeps a single gold one. The
    // reference is weak because `render` can destroy that button; it is then empty and there is
    // nothing to change back.
    if (_gold)
        _gold->set_variation("CtaSecondary");
    button.set_variation("CtaPrimary");
    _gold = button;
}
