/*
 * Builds a searchable list of countries and saves the one whose row is pressed. _refresh() brings
 * the screen up to date: it works out _choices from the search text and resets the list, which
 * gets its rows by index from _make_row(). It runs when the search text, the language, the player
 * or their country changes. _choose() keeps _is_saving raised while the back end answers, so that
 * further presses are ignored meanwhile.
 */
#include "game/connections/countries/country_picker.h"
#include "engine/base/flow.h"
#include "engine/base/translation.h"
#include "engine/platform/device.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/long_list.h"
#include "engine/ui/widgets/scroll_view.h"
#include "engine/ui/widgets/text_field.h"
#include "game/connections/countries/player_country_manager.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/interface/widgets/kit/empty_state.h"
#include "game/interface/widgets/kit/list_row.h"
#include "game/interface/widgets/kit/narrow.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/kit/tray.h"
#include "game/shared/identity/country_catalog.h"

/// Where the lines between the rows start: right of the flags.
static constexpr float LINES_FROM = 40;

CountryPicker::CountryPicker()
    : Column(12),
      _search(add_part<TextField>(add<Narrow>(880.f), "CountrySearch", "Chercher un pays")),
      _status(add_part<Label>(*this, "CountryStatus", "", "BodyS")),
      _scroll(add_part<ScrollView>(*this, "CountryScroll")),
      _list(add_part<LongList>(
          _scroll.add<Narrow>(880.f).add<Tray>(LINES_FROM), "CountryList",
          [this](int index) { return _make_row(index); }, 0.f)),
      _offline(add_part<EmptyState>(*this, "CountryOffline", "Connexion requise", "", "id_card"))
{
    set_vertical(Align::FILL, 1);
    _search.set_clear_button(true);
    _search.changed.connect(this, [this] { _refresh(); });
    _status.set_wrap(true);
    // The texts shown here have already gone through tr(), and some contain what the player typed,
    // so the label must not translate them again.
    _status.set_translated(false);
    _status.set_text_align(HorizontalAlign::CENTER);
    _scroll.set_vertical(Align::FILL, 1);
    _offline.set_vertical(Align::FILL, 1);
}

void CountryPicker::ready()
{
    service<PlayerCountryManager>().my_country_changed.connect(this, &CountryPicker::_refresh);
    auto& transport = service<BackendTransport>();
    transport.player_changed.connect(this, &CountryPicker::_refresh);
    // A new connection only has to replace the offline notice. A list that is already on screen
    // isn't reset by it.
    transport.socket_connected.connect(this, [this] {
        if (_offline.is_visible())
            _refresh();
    });
    _refresh();
}

void CountryPicker::language_change()
{
    // Before the picker is in the tree there is nothing to redo, as ready() does the first
    // refresh.
    if (is_in_tree())
        _refresh();
}

void CountryPicker::_refresh()
{
    const auto& countries = service<PlayerCountryManager>();
    const bool is_online = countries.edit_block_reason().empty();
    // The parent is the Narrow that the constructor made around the field, so the whole frame is
    // hidden with it.
    _search.parent()->set_visible(is_online);
    _scroll.set_visible(is_online);
    _offline.set_visible(!is_online);
    const std::string mine = CountryCatalog::display_name(countries.my_country());
    _offline.set_message(mine.empty()
            ? tr("Ton pays s'enregistre sur ton compte : connecte-toi à Internet pour le choisir.")
            : tr("Ton pays : %s. Connecte-toi à Internet pour le changer.", mine));
    // Returns before _choices is touched, so the hidden list and _choices still match each other.
    if (!is_online)
        return set_optional_text(_status, "");

    const std::string wanted = trimmed(_search.text());
    // The suggestions appear only while nothing is searched for. The loop below doesn't leave them
    // out, so a suggested country can be listed a second time among the results.
    _choices = wanted.empty() ? _suggestions() : std::vector<Choice>();
    for (const std::string& code : CountryCatalog::search(wanted, true))
        _choices.push_back({code, CountryCatalog::display_name(code),
            code == CountryCatalog::INTERNATIONAL ? "Un globe, pour ne représenter aucun pays" : ""});
    // Only a search can end up here, because _suggestions() returns at least the row for no
    // country.
    if (_choices.empty())
        set_optional_text(_status, tr("Aucun pays ne correspond à « %s ».", wanted));
    else if (!_is_saving)
        set_optional_text(_status, "");
    _list.reset(int(_choices.size()));
}

/// Returns the choices that most players look for. They are listed before all others.
std::vector<CountryPicker::Choice> CountryPicker::_suggestions() const
{
    std::vector<Choice> choices;
    const std::string mine = service<PlayerCountryManager>().my_country();
    if (!mine.empty())
        choices.push_back({mine, CountryCatalog::display_name(mine), "Ton pays actuel"});
    const auto* device = find_service<Device>();
    const std::string locale_country = CountryCatalog::country_from_locale(device ? device->facts().locale : "");
    // With FR saved and a device set to BE, the list begins with FR, BE and the row for no
    // country. If both are FR, it is listed once.
    if (!locale_country.empty() && locale_country != mine)
        choices.push_back(
            {locale_country, CountryCatalog::display_name(locale_country), "Suggéré d'après ton appareil"});
    choices.push_back({"", "Aucun pays", "Aucun drapeau à côté de ton pseudo"});
    return choices;
}

std::unique_ptr<ListRow> CountryPicker::_make_row(int index)
{
    const auto& [code, title, subtitle] = _choices[std::size_t(index)];
    auto row = std::make_unique<ListRow>(title, subtitle);
    row->set_country_code(code);
    // If no country is saved, my_country() is empty, which equals the code of the "Aucun pays"
    // row, so that row gets the check.
    row->set_check(code == service<PlayerCountryManager>().my_country());
    // The handler keeps its own copy of the code, since the next _refresh() replaces the strings
    // in _choices.
    row->pressed.connect(this, [this, code] { _choose(code); });
    return row;
}

// Errors without a text of their own, such as "busy" and "network", get the last, general message.
static std::string _failure(const std::string& error)
{
    if (error == "not_authenticated")
        return tr("Connecte-toi à Internet pour choisir ton pays.");
    if (error == "rate_limited")
        return tr("Trop de changements d'affilée : réessaie dans quelques minutes.");
    if (error == "invalid_country")
        return tr("Ce pays n'est pas encore reconnu par le serveur. Mets le jeu à jour.");
    return tr("Impossible d'enregistrer ton pays. Vérifie ta connexion et réessaie.");
}

Task<> CountryPicker::_choose(std::string code)
{
    auto& countries = service<PlayerCountryManager>();
    if (_is_saving || code == countries.my_country())
        co_return;
    Raised saving(_is_saving);
    set_optional_text(_status, tr("Enregistrement…"));
    const CallResult saved = co_await countries.set_my_country_async(code);
    // Has to come before the _refresh() below, which clears the "Enregistrement…" text only if
    // nothing is being saved.
    saving.lower();
    if (!saved.ok)
        co_return set_optional_text(_status, _failure(saved.error));
    _search.set_text("");
    _refresh();
    // Goes back to the top, where a newly chosen country is now the first row.
    _scroll.set_offset({});
}
