/*
 * Loads the organiser's profile and then shows either a form for a new tournament or the reasons
 * why they can't create one. The form's choices depend on that profile. Submitting turns the
 * widgets into a request, checks it, sends it and opens the new event. Tabs know only an index, so
 * the code that builds them and `build_request` must use the same lists in the same order. Loading
 * and creating share the flag `_is_busy`.
 */
#include "game/prizes/tournaments/community_tournament_create_screen.h"
#include "engine/base/flow.h"
#include "engine/base/secrets.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/number_field.h"
#include "engine/ui/widgets/scroll_view.h"
#include "engine/ui/widgets/text_field.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/interface/widgets/kit/segmented_tabs.h"
#include "game/interface/widgets/kit/tray.h"
#include "game/prizes/tournaments/color_swatches.h"
#include "game/prizes/tournaments/community_tournaments.h"
#include "game/prizes/tournaments/tournament_page.h"

using namespace tournament_page;
using Tournaments = CommunityTournaments;

static constexpr int SHORTEST_NAME = 3, LONGEST_NAME = 40, LEAST_PLAYERS = 4, USUAL_PLAYERS = 32;

// The reference is made once for each screen, so another attempt after a failure carries the same
// one. The create button joins the column of the error label and stands below it.
CommunityTournamentCreateScreen::CommunityTournamentCreateScreen()
    : ListPage("Créer un tournoi"),
      _reference(secrets::make_id()),
      _form(list.add<Narrow>(FORM_WIDTH).add<Column>(16)),
      _error(add_error(deck.add<Narrow>(FORM_WIDTH).add<Column>(8), "ErrorLabel")),
      _submit(add_button(*_error.parent(), "CreateButton", "CRÉER LE TOURNOI", "CtaPrimary", CTA))
{
    _submit.pressed.connect(this, [this] { _submit_form(); });
}

void CommunityTournamentCreateScreen::ready()
{
    // Only a screen without a profile loads again. `_load` adds to the form without clearing it,
    // so a second success would show everything twice.
    service<BackendTransport>().socket_connected.connect(this, [this] {
        if (!_profile.ok)
            _load();
    });
    _load();
}

Task<> CommunityTournamentCreateScreen::_load()
{
    if (_is_busy)
        co_return;
    // The flag stays up during the wait, so a connection that comes in meanwhile doesn't start a
    // second load.
    Raised loading(_is_busy);
    show_loading();
    _profile = co_await service<Tournaments>().fetch_profile_async();
    loading.lower();
    if (!_profile.ok)
        co_return show_empty("alert", Tournaments::error_text(_profile.error), "");
    // No reasons means that the player may create a tournament. Their existing tournaments follow
    // in both cases.
    const auto reasons = Tournaments::blocking_reasons(_profile);
    if (reasons.empty())
        _build_form();
    else
        _explain_lock(reasons);
    _add_organized();
    // The deck holds the error label and the create button, which are of no use while creation is
    // locked.
    deck.set_visible(reasons.empty());
    show_list();
}

// ---------------------------------------------------------------------------------------------------------------------
// Requirements

void CommunityTournamentCreateScreen::_explain_lock(const std::vector<std::string>& reasons)
{
    auto& why = _form.add<Column>(8);
    why.add<Paragraph>(Tournaments::level_label(_profile.level), "TitleM");
    why.add<Paragraph>("Pour créer un tournoi :", "BodyM");
    for (const std::string& reason : reasons)
        why.add<Paragraph>("• " + reason);
    auto& levels = _add_section("Les niveaux d'organisateur");
    levels.add<Paragraph>("Tournois entre amis : privés, jusqu'à 32 joueurs, un à la fois.");
    // The two thresholds come from the profile, so the text follows what the server sent.
    levels.add<Paragraph>(
        tr("Organisateur : tournois publics jusqu'à 256 joueurs. Se débloque après %d tournois réussis "
           "d'au moins %d vrais joueurs.",
            _profile.promotion_tournaments, _profile.promotion_min_qualified));
    levels.add<Paragraph>("Partenaire Tamo Ludo : pour les grands tournois (100 joueurs et plus). Tamo Ludo récompense "
                          "ses partenaires.");
}

void CommunityTournamentCreateScreen::_add_organized()
{
    if (_profile.organized.empty())
        return;
    auto& rows = _add_section("Mes tournois").add<Tray>(16.f);
    for (const OrganizedTournament& tournament : _profile.organized) {
        std::string facts = tr("%d inscrit(s)", tournament.member_count);
        // A negative number leaves out the qualified players, whereas 0 is shown.
        if (tournament.qualified >= 0)
            facts += " · " + tr("%d joueur(s) qualifié(s)", tournament.qualified);
        add_row(rows, "OrganizedRow",
            {{"", fmt::format("{} — {}", tournament.display_name, Tournaments::status_text(tournament.status))},
                {"group", facts}},
            tournament.event_id);
    }
}

// ---------------------------------------------------------------------------------------------------------------------
// The form

Column& CommunityTournamentCreateScreen::_add_section(std::string title)
{
    auto& section = _form.add<Column>(6);
    section.add<Paragraph>(std::move(title), "TitleS");
    return section;
}

SegmentedTabs& CommunityTournamentCreateScreen::_add_choice(
    Node& section, std::string name, std::vector<std::string> labels, int selected)
{
    auto& tabs = add_part<SegmentedTabs>(section, std::move(name), std::move(labels), selected);
    tabs.set_fill(true);
    return tabs;
}

// Takes a list of pairs whose first part is the label. The order is kept, so a tab's index is also
// the index of its choice.
template <class Choices> static std::vector<std::string> _labels(const Choices& choices)
{
    std::vector<std::string> labels;
    for (const auto& choice : choices)
        labels.push_back(tr(choice.first));
    return labels;
}

void CommunityTournamentCreateScreen::_build_form()
{
    // A profile without a level is labelled as the friends level.
    _form.add<Paragraph>(Tournaments::level_label(_profile.level.empty() ? "FRIENDS" : _profile.level), "Caption");
    auto& name = _add_section("Nom du tournoi");
    _light = &add_lamp(name, Lamp::COOL, {-40, -90, 40, 90});
    _name = &add_part<TextField>(name, "NameEdit", "Ex. : Coupe du quartier");
    _name->set_most_characters(LONGEST_NAME);
    _name->set_minimum_size({0, TOUCH});
    auto& description = _add_section("Description (facultatif)");
    _description =
        &add_part<TextArea>(description, "DescriptionEdit", "Le mot de l'organisateur, les règles de la maison…");
    _description->set_minimum_size({0, 96});
    _add_visibility();
    _add_formats();
    _add_times();
    _add_sizes();
    _add_fees();
    _colors = &add_part<ColorSwatches>(_add_section("Couleur"), "ColorSwatches");
    // The lamp behind the name takes the colour of the pressed swatch. Until then it keeps its
    // cool light, because the initial choice emits nothing.
    _colors->changed.connect(
        this, [this](int index) { _light->set_light(Color::hex(Tournaments::THEME_COLORS[std::size_t(index)])); });
    _form.add<Paragraph>(
        "Points : victoire 3, participation 1, au plus 10 parties comptées par jour. Mêmes règles pour "
        "tous les tournois.",
        "Caption");
}

void CommunityTournamentCreateScreen::_add_visibility()
{
    auto& section = _add_section("Qui peut participer ?");
    // `build_request` reads index 1 as public. Without that right there is only the first tab, so
    // the tournament stays private.
    std::vector<std::string> choices{tr("Sur invitation")};
    if (_profile.public_allowed)
        choices.push_back(tr("Tout le monde"));
    _visibility = &_add_choice(section, "VisibilityTabs", choices);
    if (!_profile.public_allowed)
        section.add<Paragraph>("Les tournois ouverts à tous se débloquent au niveau Organisateur.", "Caption");
}

void CommunityTournamentCreateScreen::_add_formats()
{
    const auto formats = Tournaments::format_choices(_profile);
    // With fewer than two formats there is nothing to choose. `_formats` then stays unset, and
    // `selected_format` falls back to "ARENA".
    if (formats.size() < 2)
        return;
    auto& section = _add_section("Format");
    _formats = &_add_choice(section, "FormatTabs", _labels(formats));
    for (const auto& format : formats)
        section.add<Paragraph>(Tournaments::format_explanation(format.second), "Caption");
    auto& rounds = _add_section("Durée d'un tour (élimination et suisse)");
    std::vector<std::string> minutes;
    for (const int length : Tournaments::ROUND_MINUTE_CHOICES)
        minutes.push_back(tr("%d min", length));
    // The last argument selects the second length at the start.
    _rounds = &_add_choice(rounds, "RoundTabs", minutes, 1);
    rounds.add<Paragraph>(
        "Élimination et suisse : tables de 2, début dans 1 heure au plus tôt, la durée suit le nombre "
        "de tours.",
        "Caption");
}

void CommunityTournamentCreateScreen::_add_times()
{
    _start = &_add_choice(_add_section("Début"), "StartTabs", _labels(Tournaments::START_CHOICES));
    // Short labels must follow the order of the full ones, since both stand for the same index.
    _start->set_short_tabs({tr("Maintenant"), tr("1 heure"), tr("Demain")});
    // Index 2 is the third duration, which has the short label "1 j".
    _duration = &_add_choice(_add_section("Durée"), "DurationTabs", _labels(Tournaments::DURATION_CHOICES), 2);
    _duration->set_short_tabs({tr("1 h"), tr("3 h"), tr("1 j"), tr("3 j"), tr("7 j")});
}

void CommunityTournamentCreateScreen::_add_sizes()
{
    // Index 0 stands for two players and index 1 for four, as `build_request` expects.
    _party = &_add_choice(_add_section("Joueurs par partie"), "PartyTabs", {tr("%d joueurs", 2), tr("%d joueurs", 4)});
    // A limit of 256 gives a range from 4 to 256 that starts at 32. A limit of 0 is raised to 2,
    // and the range is then just 2.
    const int most = std::max(2, _profile.max_players);
    auto& section = _add_section(tr("Nombre maximum d'inscrits (jusqu'à %d)", most));
    _most_players = &add_part<NumberField>(section, "MostPlayersField", std::min(LEAST_PLAYERS, most), most);
    _most_players->set_value(std::min(USUAL_PLAYERS, most));
}

void CommunityTournamentCreateScreen::_add_fees()
{
    const auto fees = Tournaments::fee_choices(_profile);
    // Without a real choice of fees there are no tabs, and the request has a fee of 0.
    if (fees.size() < 2)
        return;
    auto& section = _add_section("Droit d'entrée");
    std::vector<std::string> labels, figures;
    for (const auto& [label, fee] : fees) {
        labels.push_back(label);
        // The short tabs show the bare number, but the free choice keeps its label instead of "0".
        figures.push_back(fee > 0 ? std::to_string(fee) : label);
    }
    _fees = &_add_choice(section, "FeeTabs", labels);
    _fees->set_short_tabs(figures);
    section.add<Paragraph>(
        Tournaments::stake_rules_text(_profile.min_qualified) + " " + tr("Tu paies toi aussi le droit d'entrée."),
        "Caption");
}

// ---------------------------------------------------------------------------------------------------------------------
// Creating the tournament

std::string CommunityTournamentCreateScreen::selected_format() const
{
    const auto formats = Tournaments::format_choices(_profile);
    const int chosen = _formats ? _formats->selected() : -1;
    // Without tabs or a valid selection, the index fails the test and the format is "ARENA".
    return std::string(chosen >= 0 && chosen < int(formats.size()) ? formats[std::size_t(chosen)].second : "ARENA");
}

NewTournament CommunityTournamentCreateScreen::build_request() const
{
    // A control without a selection counts as its first choice, so a negative index never reaches
    // the lists.
    const auto chosen = [](const SegmentedTabs* tabs) { return std::size_t(std::max(0, tabs->selected())); };
    NewTournament wish{.display_name = trimmed(_name->text()),
        .description = trimmed(_description->text()),
        .visibility = chosen(_visibility) == 1 ? "PUBLIC" : "PRIVATE",
        .starts_in_s = Tournaments::START_CHOICES[chosen(_start)].second,
        .duration_s = Tournaments::DURATION_CHOICES[chosen(_duration)].second,
        .match_party_size = chosen(_party) == 1 ? 4 : 2,
        .theme_color = Tournaments::THEME_COLORS[std::size_t(_colors->chosen())],
        .entry_fee = _fees ? Tournaments::fee_choices(_profile)[chosen(_fees)].second : 0,
        .format = selected_format(),
        .round_minutes = {},
        .reference = _reference};
    // These formats are played by two, whatever the party tabs say, and only they send a round
    // length. They can be chosen only in the format tabs, which are built together with `_rounds`.
    if (Tournaments::is_bracket_format(wish.format)) {
        wish.match_party_size = 2;
        wish.round_minutes = Tournaments::ROUND_MINUTE_CHOICES[chosen(_rounds)];
    }
    // There must be room for one full match. This comes after the step above, which can lower the
    // party size to 2.
    wish.max_players = std::max(wish.match_party_size, _most_players->value());
    return wish;
}

void CommunityTournamentCreateScreen::_show_error(const std::string& error)
{
    // The checks on this page and the server's failures use the same kind of code, so both get
    // their text here.
    set_optional_text(_error, Tournaments::error_text(error));
}

Task<> CommunityTournamentCreateScreen::_submit_form()
{
    // A second press while a request is under way is ignored, as is one during a load.
    if (_is_busy)
        co_return;
    const NewTournament wish = build_request();
    // The name is already trimmed, so " ab " counts as 2 characters and is refused.
    if (text_length(wish.display_name) < SHORTEST_NAME) {
        // The name field is at the top of the form and may be out of view, so the page scrolls
        // back before the field gets the focus.
        find<ScrollView>("ListScroll")->set_offset({0, 0});
        _name->grab_focus();
        co_return _show_error("invalid_name");
    }
    // This combination is refused before anything is sent, because the tabs let the player pick
    // any start with any format.
    if (Tournaments::is_bracket_format(wish.format) && wish.starts_in_s < Tournaments::BRACKET_MIN_START_S)
        co_return _show_error("bracket_start_too_soon");
    Raised creating(_is_busy);
    _submit.set_disabled(true);
    _submit.set_text("Création…");
    const CreatedTournament created = co_await service<Tournaments>().create_async(wish);
    // The flag and the button are restored before the result is examined, so the player can try
    // again after a failure.
    creating.lower();
    _submit.set_disabled(false);
    _submit.set_text("CRÉER LE TOURNOI");
    if (!created.ok)
        co_return _show_error(created.error);
    notify("Tournoi créé", tr("Invite tes amis avec le code %s.", created.invite_code), "REWARD");
    open_event(created.event_id, true);
}
