/*
 * Builds the part of an event's page that is about a player's tournament, and sends the requests
 * behind its buttons. _render() frees the children and adds them again from the event's community
 * data, the last loaded bracket and the flags kept here, so handlers change that state and then
 * render. Joining, reporting, leaving and cancelling share one busy flag through _while_busy(),
 * while loading the bracket and making the share card have their own. One timer refreshes the
 * events, which leads back to _render() by a signal. The other reloads the bracket when its next
 * phase is due.
 */
#include "game/prizes/tournaments/tournament_section.h"
#include "engine/base/amount.h"
#include "engine/base/flow.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/gpu/texture.h"
#include "engine/platform/device.h"
#include "engine/platform/show_folder.h"
#include "engine/scene/tree.h"
#include "engine/scene/worker.h"
#include "engine/ui/widgets/picture.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/interface/display/notices.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/kit/tray.h"
#include "game/interface/widgets/motion/hasty_tap.h"
#include "game/prizes/events/event_manager.h"
#include "game/prizes/tournaments/community_tournaments.h"
#include "game/prizes/tournaments/tournament_page.h"

using namespace tournament_page;
using Tournaments = CommunityTournaments;

static Tournaments& _tournaments()
{
    return service<Tournaments>();
}

static const EventDefinition* _event(const std::string& id)
{
    return service<EventManager>().get_event(id);
}

static void _tell_failure(std::string title, const std::string& error)
{
    notify(std::move(title), Tournaments::error_text(error), Notices::ERROR);
}

TournamentSection::TournamentSection(std::string event_id) : Column(8), _event_id(std::move(event_id))
{
    set_name("CommunityBox");
}

// Connects both timers but starts neither: _render() starts the refresh, and the end of a bracket
// load starts the wait for the next phase.
void TournamentSection::ready()
{
    service<EventManager>().events_updated.connect(this, &TournamentSection::_render);
    _next_phase.timeout.connect(this, [this] { _load_bracket(false); });
    _next_refresh.timeout.connect(this, [] { service<EventManager>().refresh_remote_async(); });
    _render();
}

// Widgets live only until the next render, so nothing may keep a reference to one across a call of
// this method. Whatever has to survive, such as an open list or a question that awaits an answer,
// is a member of this class.
void TournamentSection::_render()
{
    free_children();
    const EventDefinition* event = _event(_event_id);
    set_visible(event && event->is_community());
    // The section is visible only if there is an event, so `event` can't be null below this line.
    // Without a community event there is nothing to wait for either, and the timer stops.
    if (!is_visible())
        return _next_refresh.stop();
    const CommunityTournament tournament = community_tournament_in(event->community);
    const bool has_ended = service<EventManager>().get_status(_event_id) == EventDefinition::ENDED;
    // Goes on after the end until the podium has arrived, as the back end may fill it in later
    // than the moment at which the event ends.
    _refresh_regularly(!has_ended || tournament.podium.empty());
    _add_head(tournament);
    if (Tournaments::is_bracket_format(tournament.format))
        _add_bracket(tournament);
    _add_stake(tournament.stake);
    if (!tournament.partner_sponsor.name.empty())
        _add_sponsor(tournament.partner_sponsor);
    if (!tournament.invite_code.empty() && !has_ended)
        _add_invitation(tournament);
    if (!tournament.podium.empty())
        _add_podium(tournament.podium);
    if (!tournament.is_organizer)
        _add_reports();
    // An organiser need not be a member, and still gets the button, which then cancels the
    // tournament.
    if (!has_ended && (tournament.is_organizer || tournament.is_member))
        _add_leave_button(tournament);
}

/// Refreshes the page regularly, for players who wait for those that they have invited, or for the podium.
void TournamentSection::_refresh_regularly(bool is_wanted)
{
    constexpr double OFTEN = 20;
    // Each refresh can cause a render, and so can the buttons. A timer that is already running is
    // therefore left alone: starting it again would postpone the refresh each time.
    if (!is_wanted)
        _next_refresh.stop();
    else if (!_next_refresh.is_running())
        _next_refresh.start(OFTEN, true, Pace::REAL);
}

void TournamentSection::_add_head(const CommunityTournament& tournament)
{
    if (tournament.delisted) {
        // Trimmed first, so that a reason of blanks doesn't add an empty "Motif" line.
        const std::string reason = trimmed(tournament.delist_reason);
        add_own_text(*this,
            tr("Ce tournoi a été retiré par Tamo Ludo.") + (reason.empty() ? "" : "\n" + tr("Motif : %s", reason)),
            "TitleS")
            .set_text_align(HorizontalAlign::CENTER);
    }
    const std::string organizer = trimmed(tournament.organizer_name);
    add_own_text(*this, tr("Organisé par %s", organizer.empty() ? tr("un joueur") : organizer), "BodyM")
        .set_text_align(HorizontalAlign::CENTER);
    add_own_text(*this,
        tr("%d / %d inscrits · %s", tournament.member_count, tournament.max_players,
            tournament.is_public ? tr("ouvert à tous") : tr("sur invitation")),
        "Caption")
        .set_text_align(HorizontalAlign::CENTER);
}

// ---------------------------------------------------------------------------------------------------------------------
// Rounds

void TournamentSection::_add_bracket(const CommunityTournament& tournament)
{
    // True only at the first render with a bracket format; later loads come from the timer or the
    // button. The load is deferred because it ends with a render, which must not free the children
    // while this one is still adding them.
    if (!std::exchange(_has_asked_for_bracket, true))
        tree().defer(*this, [this] { _load_bracket(false); });
    if (!_bracket) {
        add_own_text(*this, tr("%s · chargement du tableau…", Tournaments::format_label(tournament.format)), "Caption");
        return;
    }
    auto& group = add_group(*this, "Surface2");
    for (const std::string& line : Tournaments::bracket_lines(*_bracket))
        add_own_text(group, line, "BodyM");
    // Everybody can read the bracket, but only participants and the organiser can check in, and
    // only while the bracket allows it.
    if (!(tournament.is_member || tournament.is_organizer) || !Tournaments::can_check_in(*_bracket))
        return;
    auto& button = add_button(group, "CheckInButton", "Je suis là", "CtaPrimary");
    // A load that the timer has started doesn't render first, so the button can still be enabled
    // during it. _load_bracket() remembers such a press.
    button.set_disabled(_is_loading_bracket);
    button.pressed.connect(this, [this] { _load_bracket(true); });
}

// Fetches the bracket and, with `checks_in`, also tells the back end that the player is present.
// Only one load runs at a time. It ends by setting the timer for the next one, so the chain keeps
// itself going until the tournament is finished.
Task<> TournamentSection::_load_bracket(bool checks_in)
{
    constexpr double SECONDS_TO_NEXT_TRY = 30;
    if (_is_loading_bracket) {
        // The press is kept for the end of the running load. Because of the |=, a plain reload
        // that comes after it can't erase it.
        _wants_to_check_in |= checks_in;
        co_return;
    }
    Raised loading(_is_loading_bracket);
    if (checks_in)
        _render(); // disables the button
    const FetchedBracket fetched = co_await _tournaments().fetch_bracket_async(_event_id, checks_in);
    // Must come before the render below, which would otherwise leave the button disabled, and
    // before the repeated call at the end, which would otherwise only note the wish again and
    // return.
    loading.lower();
    // After a failure the last known bracket stays on the page.
    if (fetched.ok && fetched.bracket)
        _bracket = fetched.bracket;
    // Without a bracket there is no phase whose end could be awaited, so the next attempt comes
    // after a fixed time.
    if (_bracket)
        _await_next_phase();
    else
        _next_phase.start(SECONDS_TO_NEXT_TRY, false, Pace::REAL);
    if (checks_in && fetched.ok)
        notify("C'est noté !", "Tu joues ce tournoi. Reviens à l'heure du premier tour.", "INFO");
    else if (checks_in)
        _tell_failure("Check-in impossible", fetched.error);
    _render();
    changed.emit();
    // Cleared before the call, so that one press leads to one further request.
    if (std::exchange(_wants_to_check_in, false))
        _load_bracket(true);
}

/// Reloads the bracket when the next phase begins, so that players who wait on the page don't miss a round. Also
/// reloads it once a minute, as timers stop while a phone sleeps.
void TournamentSection::_await_next_phase()
{
    constexpr std::int64_t AGAIN = 60; // a round lasts until its last match is over
    // Any phase but the first two counts as a running round here; "FINISHED" is sorted out below.
    const std::int64_t next = _bracket->phase == "SCHEDULED" ? _bracket->checkin_opens_at
        : _bracket->phase == "CHECKIN"                       ? _bracket->starts_at
                                                             : _bracket->round_ends_at;
    const std::int64_t left = next - tree().clock().unix_seconds();
    // The extra second makes the request arrive after the change rather than just before it. With
    // 45 seconds left, the timer runs for 46; with 300 left, for 60; and if the time passed 10
    // seconds ago, also for 60, so that a late round isn't asked for without pause. A time of 0 is
    // unknown and starts no timer.
    if (next > 0 && _bracket->phase != "FINISHED")
        _next_phase.start(double(left >= 0 ? std::min(left + 1, AGAIN) : AGAIN), false, Pace::REAL);
}

// ---------------------------------------------------------------------------------------------------------------------
// Stake, sponsor, podium

void TournamentSection::_add_stake(const TournamentStake& stake)
{
    const std::string summary = Tournaments::stake_summary_text(stake), result = Tournaments::stake_result_text(stake);
    if (summary.empty())
        return;
    auto& group = add_group(*this);
    add_own_text(group, summary, "TitleS");
    // A result takes the place of both the prizes and the rules, which are only shown as long as
    // there is none.
    add_own_text(group, result.empty() ? Tournaments::stake_prizes_text(stake) : result, "BodyM");
    if (result.empty())
        add_own_text(group, Tournaments::stake_rules_text(stake.min_qualified), "Caption");
}

void TournamentSection::_add_sponsor(const TournamentSponsor& sponsor)
{
    auto& box = add_part<Column>(*this, "PartnerSponsor", 6.f);
    add_own_text(box, tr("Sponsor du tournoi : %s", sponsor.name), "Caption");
    if (auto banner = _tournaments().cached_sponsor_banner(sponsor.banner_ref))
        add_part<Picture>(box, "PartnerSponsorBanner", std::move(banner)).set_minimum_size({0, 110});
    else if (!sponsor.banner_ref.empty() && _asked_banners.insert(sponsor.banner_ref).second)
        tree().defer(*this, [this, ref = sponsor.banner_ref] { _fetch_banner(ref); });
    // A link with any other scheme, or none, gets no button.
    if (sponsor.link.starts_with("https://"))
        add_button(box, "PartnerSponsorLink", tr("Voir %s", sponsor.name), "CtaTertiary", 44)
            .pressed.connect(this, [link = sponsor.link] { service<Device>().open_address(link); });
}

// Takes the reference by value, as the task can outlast the call that started it. The banner
// itself isn't passed on here: the new render finds it in the cache.
Task<> TournamentSection::_fetch_banner(std::string banner_ref)
{
    if (co_await _tournaments().fetch_sponsor_banner_async(_event_id, banner_ref))
        _render();
}

void TournamentSection::_add_podium(const std::vector<TournamentPodiumPlace>& podium)
{
    const std::string me = service<BackendTransport>().get_user_id();
    auto& group = add_group(*this, "Surface2");
    group.add<Paragraph>("Podium", "TitleS");
    for (const TournamentPodiumPlace& place : podium) {
        add_own_text(group, fmt::format("{}. {}", place.rank, Tournaments::podium_label(place.item_id)), "BodyM");
        // Without the first check, a player whose id isn't known would be congratulated for a
        // place that has no user id.
        if (!me.empty() && place.user_id == me)
            group.add<Paragraph>("Bravo ! Ton titre t'attend dans Récompenses.", "Caption");
    }
}

// ---------------------------------------------------------------------------------------------------------------------
// Invitations

void TournamentSection::_add_invitation(const CommunityTournament& tournament)
{
    auto& group = add_group(*this);
    add_own_text(group, tr("Code d'invitation : %s", tournament.invite_code), "TitleS");
    auto& card = add_button(
        group, "ShareCardButton", _is_making_card ? "Création de l'image…" : "Inviter avec une image", "CtaSecondary");
    card.set_disabled(_is_making_card);
    card.pressed.connect(this, [this] { _make_card(); });
    add_invitation(group, _event_id, "CtaTertiary", 44);
    // The preview and its path are set together after a card has been saved, so _card alone tells
    // whether both exist.
    if (!_card)
        return;
    add_part<Picture>(group, "ShareCardPreview", _card).set_minimum_size({0, 320});
    add_own_text(group, tr("Image enregistrée : %s", _card_path.filename().string()), "Caption");
}

// Names only the folder if the path contains the game's own pictures folder, which players can
// find in their gallery. Otherwise, as with the fallback folder, it gives the whole path.
std::string TournamentSection::share_saved_text(const std::filesystem::path& path)
{
    constexpr const char* OWN = TournamentShareCard::PICTURES_SUBDIR;
    return path.string().find(OWN) == std::string::npos ? tr("Le lien est copié. Image : %s", path.string())
                                                        : tr("Elle est dans tes Images, dossier « %s ». Le lien est "
                                                             "copié : ajoute l'image dans WhatsApp ou TikTok, puis "
                                                             "colle le texte.",
                                                              OWN);
}

// Draws the share card, saves it and copies the invitation to the clipboard. The button is
// disabled meanwhile through _is_making_card, independently of _is_busy.
Task<> TournamentSection::_make_card()
{
    const EventDefinition* event = _event(_event_id);
    const auto data = event ? TournamentShareCard::data_from_event(*event) : std::nullopt;
    // `data` is also empty if there is no event, so this check covers the use of `event` below.
    if (_is_making_card || !data)
        co_return;
    Raised making(_is_making_card);
    // Made before the first co_await: the events can be refreshed while this task waits, so
    // `event` must not be used after that.
    const std::string invitation = invitation_to(*event);
    _render();
    const Image picture = co_await TournamentShareCard::render_async(*data, this);
    // Encoding and writing the file are left to the worker. The lambda has its own copies of the
    // picture and the code, and so doesn't depend on this object.
    const std::filesystem::path path = co_await service<Worker>().finish(
        [picture, code = data->code] { return TournamentShareCard::save(picture, code); });
    making.lower();
    // Done whether or not the file could be saved, since both messages below say that the link has
    // been copied.
    service<Device>().set_clipboard(invitation);
    // Empty if saving failed, but also if the section was hidden before the card could be drawn,
    // as there is no picture then.
    if (path.empty()) {
        notify("Image impossible", "Le lien est copié : colle-le dans WhatsApp, TikTok ou un message.", Notices::ERROR);
        co_return _render();
    }
    // The preview is much smaller than the card; mipmaps keep its small text from flickering or
    // breaking up.
    _card = std::make_shared<Texture>(picture, TextureOptions{.has_mipmaps = true});
    _card_path = path;
    notify("Image enregistrée", share_saved_text(path));
    // With an overridden folder, no window of the system is opened.
    if (TournamentShareCard::output_dir_override.empty())
        show_folder(path.parent_path());
    _render();
}

// ---------------------------------------------------------------------------------------------------------------------
// Joining, reporting, leaving

void TournamentSection::_set_busy(bool is_busy)
{
    _is_busy = is_busy;
    changed.emit();
    _render();
}

// Doesn't check whether another request is running: callers must test _is_busy before. The flag is
// lowered before the answer is returned, so callers can handle a failure with the buttons already
// enabled.
template <class Result> Task<Result> TournamentSection::_while_busy(Task<Result> call)
{
    _set_busy(true);
    Result answer = co_await std::move(call);
    _set_busy(false);
    co_return answer;
}

// Without an event, an empty object yields the default stake, which has no entry fee.
std::string TournamentSection::join_button_text() const
{
    const EventDefinition* event = _event(_event_id);
    return Tournaments::join_button_text(community_tournament_in(event ? event->community : Json::object()).stake);
}

std::string TournamentSection::why_no_match() const
{
    return _bracket ? Tournaments::why_no_match(*_bracket) : "";
}

Task<> TournamentSection::join_async()
{
    if (_is_busy)
        co_return;
    const EnteredTournament entered = co_await _while_busy(_tournaments().join_async("", _event_id));
    if (!entered.ok)
        _tell_failure("Inscription impossible", entered.error);
    else if (entered.entry_fee > 0 && !entered.already)
        notify("Inscrit !",
            tr("%d pièces de droit d'entrée sont gardées jusqu'à la fin du tournoi.", amount_text(entered.entry_fee)),
            "INFO");
}

void TournamentSection::_add_reports()
{
    auto& toggle = add_button(
        *this, "ReportTournamentButton", _shows_reasons ? "Fermer" : "Signaler ce tournoi", "CtaTertiary", 40);
    toggle.set_disabled(_is_busy);
    toggle.pressed.connect(this, [this] {
        _shows_reasons = !_shows_reasons;
        _render();
    });
    if (!_shows_reasons)
        return;
    add<Paragraph>("Pourquoi signales-tu ce tournoi ?", "Caption");
    auto& reasons = add<Tray>(16.f);
    for (const auto& [label, reason] : Tournaments::REPORT_CHOICES) {
        auto& button = add_button(reasons, "ReasonButton", label, "ListRowButton");
        button.set_disabled(_is_busy);
        button.pressed.connect(this, [this, reason] { _report(std::string(reason)); });
    }
}

Task<> TournamentSection::_report(std::string reason)
{
    if (_is_busy)
        co_return;
    const CallResult reported = co_await _while_busy(_tournaments().report_async(_event_id, reason));
    // The list closes after a failure too, so a new attempt starts with the toggle. _while_busy()
    // has already rendered with the list open, hence the second render.
    _shows_reasons = false;
    _render();
    if (reported.ok)
        notify("Signalement envoyé", "Merci. L'équipe Tamo Ludo va regarder ce tournoi.");
    else
        _tell_failure("Signalement", reported.error);
}

// Adds one button with two stages, whose text depends on _asks_to_confirm. For example, with a fee
// of 100, a member who presses it before the start is asked "Confirmer le départ ?", but once the
// event is active "Partir sans remboursement ?". For the organiser the fee plays no part.
void TournamentSection::_add_leave_button(const CommunityTournament& tournament)
{
    const bool is_organizer = tournament.is_organizer;
    const bool has_begun = service<EventManager>().get_status(_event_id) == EventDefinition::ACTIVE;
    const bool loses_fee = has_begun && tournament.stake.entry_fee > 0;
    const char* text = is_organizer ? (_asks_to_confirm ? "Confirmer l'annulation ?" : "Annuler le tournoi")
        : !_asks_to_confirm         ? "Quitter le tournoi"
        : loses_fee                 ? "Partir sans remboursement ?"
                                    : "Confirmer le départ ?";
    auto& button = add_button(*this, is_organizer ? "CancelButton" : "LeaveButton", text,
        is_organizer ? "CtaDestructive" : "CtaTertiary", 44);
    button.set_disabled(_is_busy);
    button.pressed.connect(this, [this, is_organizer] { is_organizer ? _cancel() : _leave(); });
}

/// Returns true if the player has to confirm: the first press only asks, and so does the second one if it comes too
/// fast.
bool TournamentSection::_ask_first()
{
    // Going from false to true asks; going back to false lets the request through. As the flag is
    // down again by then, a player whose request fails is asked anew at the next attempt.
    _asks_to_confirm = !_asks_to_confirm;
    if (!_asks_to_confirm)
        return false;
    // This replaces the button that was pressed, so the new one has to be found by its name. Only
    // one of the two names exists at a time.
    _render();
    for (const char* name : {"CancelButton", "LeaveButton"})
        if (auto* button = find<Button>(name))
            ignore_hasty_taps(*button);
    return true;
}

Task<> TournamentSection::_leave()
{
    // _is_busy must be tested first: _ask_first() changes the flag, which a press during a request
    // must not do.
    if (_is_busy || _ask_first()) // without the code, there is no way back
        co_return;
    const LeftTournament left = co_await _while_busy(_tournaments().leave_async(_event_id));
    // If the player is no longer a member, they have left: only the first reply got lost.
    if (const auto* event = _event(_event_id); !left.ok && event && event->is_community_member())
        co_return _tell_failure("Impossible", left.error);
    // If the reply was lost, `refunded` keeps its default, and the player leaves without this
    // message.
    if (left.refunded)
        notify("Désinscrit", "Ton droit d'entrée t'est rendu.", "INFO");
    // Once the player is out, the event may no longer be known, and the page would have nothing to
    // show.
    if (!_event(_event_id))
        service<NavStack>().back();
}

// Asks first like _leave(), but stays on the page afterwards, where the ranking can still be read.
Task<> TournamentSection::_cancel()
{
    if (_is_busy || _ask_first())
        co_return;
    const CallResult cancelled = co_await _while_busy(_tournaments().cancel_async(_event_id));
    if (cancelled.ok)
        notify("Tournoi annulé", "Le classement reste visible quelques jours.");
    else
        _tell_failure("Impossible", cancelled.error);
}
