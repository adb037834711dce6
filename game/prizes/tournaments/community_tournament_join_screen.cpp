/*
 * Runs the flow from a code to a joined tournament. A code that is typed, pasted or left in
 * `pending_code` goes through `_search()`, which keeps it in `_code`, asks the service for a
 * preview and builds a card below the form. The button on that card leads to `_join()`, which
 * sends the kept `_code`, whatever the field holds by then. Both coroutines share `_is_busy`, so a
 * search and a join don't overlap.
 */
#include "game/prizes/tournaments/community_tournament_join_screen.h"
#include "engine/base/flow.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/scroll_view.h"
#include "engine/ui/widgets/text_field.h"
#include "game/prizes/tournaments/community_tournaments.h"
#include "game/prizes/tournaments/tournament_link.h"
#include "game/prizes/tournaments/tournament_page.h"

using namespace tournament_page;

static CommunityTournaments& _tournaments()
{
    return service<CommunityTournaments>();
}

static void _show_status(Label& status, std::string text, bool is_fault = true)
{
    // The override outlives the call, so neutral text has to clear it. Otherwise "Recherche…"
    // would keep the fault colour of an earlier failure.
    if (is_fault)
        status.override_theme("text", FAULT);
    else
        status.clear_override<Color>("text");
    set_optional_text(status, std::move(text));
}

// Used in the constructor's initialiser list, where the later parts are added to the returned
// column. This works because `_form` is declared before them in the class, and members are
// initialised in that order.
static Column& _add_form(Column& list)
{
    auto& form = list.add<Narrow>(FORM_WIDTH).add<Column>(12);
    form.add<Paragraph>("Tape le code à 6 caractères, ou colle le lien reçu.", "BodyM");
    return form;
}

CommunityTournamentJoinScreen::CommunityTournamentJoinScreen()
    : ListPage("Rejoindre un tournoi"),
      _form(_add_form(list)),
      _field(add_part<TextField>(_form, "CodeEdit", "ABC234")),
      _submit(add_button(_form, "SearchButton", "Chercher le tournoi", "CtaSecondary", 52)),
      _status(add_part<Paragraph>(_form, "StatusLabel", "", "Caption")),
      _found(add_part<Column>(_form, "Preview", 10.f))
{
    _field.set_minimum_size({0, CTA});
    _field.set_text_align(HorizontalAlign::CENTER);
    _field.submitted.connect(this, [this] { _search(); });
    _submit.pressed.connect(this, [this] { _search(); });
    _status.hide();
    show_list();
}

void CommunityTournamentJoinScreen::ready()
{
    // Taking the code also empties `pending_code`, so that opening the screen again later doesn't
    // repeat the search of an old link.
    if (const std::string code = std::exchange(pending_code, ""); !code.empty()) {
        _field.set_text(code);
        _search();
    } else {
        _field.grab_focus();
    }
}

Task<> CommunityTournamentJoinScreen::_search()
{
    // Has to come before the card is cleared: `_join()` still uses the card's button after its
    // wait.
    if (_is_busy)
        co_return;
    // The old card goes even if the new input turns out to be invalid, as its button would
    // otherwise join with a changed `_code`.
    _found.free_children();
    _code = TournamentLink::extract_code(_field.text()); // players also paste the whole invitation
    // Catches a bare code in loose spelling: "abc-234" is tried as "ABC234".
    if (_code.empty())
        _code = CommunityTournaments::normalize_code(_field.text());
    if (_code.empty())
        co_return _show_status(_status, "Ce code n'est pas valide : 6 caractères, lettres et chiffres.");
    Raised searching(_is_busy);
    _show_status(_status, "Recherche…", false);
    const TournamentPreview found = co_await _tournaments().resolve_code_async(_code);
    // Lowered before the card is built, because `_join()` does nothing while the flag is up.
    searching.lower();
    _show_status(_status, found.ok ? "" : CommunityTournaments::error_text(found.error));
    if (!found.ok)
        co_return;
    _preview(found);
    // Gives the new card a frame to be laid out before the list scrolls to it.
    co_await next_frame();
    find<ScrollView>("ListScroll")->reveal(_found, 16);
}

// ---------------------------------------------------------------------------------------------------------------------
// The tournament that was found

static std::string _period(const TournamentPreview& found)
{
    // Shows Unix seconds in the local time of the tree's clock, padded with zeros: 5 March, 9:05
    // becomes "05/03 à 09h05".
    const auto moment = [](std::int64_t unix_seconds) {
        const LocalTime at = Tree::current().clock().local_at(unix_seconds);
        return tr("%02d/%02d à %02dh%02d", at.day, at.month, at.hour, at.minute);
    };
    if (found.status == "UPCOMING")
        return tr("Commence le %s", moment(found.starts_at));
    return found.status == "ACTIVE" ? tr("En cours jusqu'au %s", moment(found.ends_at)) : tr("Terminé");
}

void CommunityTournamentJoinScreen::_preview(const TournamentPreview& found)
{
    // Without a readable colour, the lamp falls back to `COOL` and the title keeps the colour of
    // its style.
    const std::optional<Color> color = Color::parse(found.theme_color);
    add_lamp(_found, color.value_or(Lamp::COOL), {-90, -12, 90, 70});
    auto& card = add_group(_found, "Surface2");
    auto& title = add_own_text(card, found.display_name, "TitleM");
    if (color)
        title.override_theme("text", *color);
    const std::string organizer = trimmed(found.community.organizer_name); // "" if the account was deleted
    add_own_text(card, tr("Organisé par %s", organizer.empty() ? tr("un joueur") : organizer));
    if (!found.description.empty())
        add_own_text(card, found.description);
    add_own_text(card,
        tr("%d / %d inscrits · parties à %d joueurs", found.community.member_count, found.community.max_players,
            found.match_party_size),
        "Caption");
    add_own_text(card, _period(found), "Caption");
    _add_join_button(card, found);
}

void CommunityTournamentJoinScreen::_add_join_button(Node& card, const TournamentPreview& found)
{
    const CommunityTournament& community = found.community;
    // A maximum of 0 means no limit: 40 members of 0 isn't full, 32 of 32 is.
    const bool is_full = community.max_players > 0 && community.member_count >= community.max_players;
    // Membership is tested first, so that members and the organiser can still open a tournament
    // that is full or has ended.
    if (community.is_member || community.is_organizer) {
        // The id is copied into the handler, as `found` belongs to `_search()` and is gone when
        // the player presses the button.
        add_button(card, "OpenButton", "VOIR LE TOURNOI", "CtaPrimary", CTA)
            .pressed.connect(this, [id = found.event_id] { open_event(id, true); });
    } else if (found.status == "ENDED" || is_full) {
        add_button(card, "JoinButton", found.status == "ENDED" ? "Terminé" : "Complet", "CtaPrimary", CTA)
            .set_disabled(true);
    } else {
        const std::string text = upper(CommunityTournaments::join_button_text(community.stake));
        auto& button = add_button(card, "JoinButton", text, "CtaPrimary", CTA);
        button.pressed.connect(this, [this, &button] { _join(button); });
    }
}

/// No other search can run in the meantime, so the button isn't destroyed.
Task<> CommunityTournamentJoinScreen::_join(Weak<Button> button)
{
    if (_is_busy)
        co_return;
    Raised joining(_is_busy);
    // The label depends on the stake, so it is kept to be put back after a refusal.
    const std::string text = button->text();
    button->set_disabled(true);
    button->set_text("Inscription…");
    const EnteredTournament entered = co_await _tournaments().join_async(_code);
    joining.lower();
    // On success the button stays disabled while the tournament opens; only a failure makes it
    // usable again for another try.
    if (entered.ok) {
        notify("Inscription confirmée", "Bonne chance dans le tournoi !", "REWARD");
        co_return open_event(entered.event_id, true);
    }
    button->set_disabled(false);
    button->set_text(text);
    _show_status(_status, CommunityTournaments::error_text(entered.error));
}
