/*
 * Builds the privacy choices from a table and keeps them in step with the back end. _load() clears
 * _settings and fetches them anew; _render() turns them into check marks, or shows the account
 * demand, the loading view or an error view instead. A pressed row goes to _save(), which sends
 * one field and then draws what the back end answered, not what was pressed. friends_updated
 * merely redraws, while a change of player loads again.
 */
#include "game/connections/safety/privacy_screen.h"
#include "engine/base/flow.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/label.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/online/account_demand.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/connections/safety/blocked_screen.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/kit/list_row.h"
#include "game/interface/widgets/kit/tray.h"

namespace {

struct Answer {
    const char *label, *value;
};
// One section of the screen. `field` is the key in the settings, and each answer pairs the label
// on a row with the value to store.
struct Question {
    const char *field, *title, *hint;
    std::vector<Answer> answers;
};

}

// Handled apart from _questions(), because it is a boolean on a single row and not a choice among
// named values.
static constexpr char SEARCHABLE[] = "searchable";
static constexpr float INDENT = 16;

static std::vector<Question> _questions()
{
    return {
        {"friendRequests", "Demandes d'ami", "Qui peut vous envoyer une demande.",
            {{"Tout le monde", "EVERYONE"}, {"Personne", "NOBODY"}}},
        {"gameInvites", "Invitations à jouer", "Qui peut vous inviter dans une partie.",
            {{"Amis et adversaires récents", "FRIENDS_AND_RECENT"}, {"Amis seulement", "FRIENDS"},
                {"Personne", "NOBODY"}}},
        {"groupInvites", "Invitations de groupe", "Qui peut vous ajouter à un groupe.",
            {{"Amis seulement", "FRIENDS"}, {"Personne", "NOBODY"}}},
        {"spectators", "Regarder mes parties", "Qui peut suivre vos parties en direct. Un inconnu ne le peut jamais.",
            {{"Mes amis", "FRIENDS"}, {"Personne", "NOBODY"}}},
        {"stats", "Mes statistiques", "Qui peut voir vos parties et votre taux de victoire.",
            {{"Tout le monde", "EVERYONE"}, {"Amis seulement", "FRIENDS"}, {"Personne", "NOBODY"}}},
    };
}

PrivacyScreen::PrivacyScreen() : ListPage("Confidentialité"), _status(add_part<Label>(deck, "StatusLabel", "", "BodyS"))
{
    _status.set_wrap(true);
    _status.set_text_align(HorizontalAlign::CENTER);
    for (const auto& [field, title, hint, answers] : _questions()) {
        auto& tray = list.add<Section>(title).add<Tray>(INDENT);
        for (const auto& [label, value] : answers) {
            // The children are counted before the row is added, so the hint goes under the first
            // answer alone.
            auto& row = tray.add<ListRow>(label, tray.child_count() == 0 ? hint : "");
            // `field` and `value` point to string literals, so the lambda may keep them after the
            // list from _questions() is gone.
            row.pressed.connect(this, [this, field, value] { _save(field, value); });
            _choices.push_back({field, value, &row});
        }
    }
    _searchable =
        &list.add<Section>("Recherche")
             .add<Tray>(INDENT)
             .add<ListRow>("Apparaître dans la recherche", "Les autres joueurs peuvent vous trouver par votre pseudo.");
    // Sends the opposite of the current value. A missing value counts as true, as in _render(), so
    // the first press then sends false.
    _searchable->pressed.connect(this, [this] { _save(SEARCHABLE, !bool_in(_settings, SEARCHABLE, true)); });
    _blocked = &list.add<Section>("Blocages").add<Tray>().add<ListRow>("Joueurs bloqués");
    _blocked->set_icon_name("block");
    _blocked->pressed.connect(this, [] { service<NavStack>().push(std::string(BlockedScreen::SCENE)); });
    empty.action_pressed.connect(this, [this] { AccountDemand::answer(empty); });
}

void PrivacyScreen::ready()
{
    service<SocialManager>().friends_updated.connect(this, &PrivacyScreen::_render);
    service<BackendTransport>().player_changed.connect(this, &PrivacyScreen::_load);
    // A new connection retries the load if the empty view is showing. Settings that are already on
    // screen are left alone.
    service<BackendTransport>().socket_connected.connect(this, [this] {
        if (empty.is_visible())
            _load();
    });
    _load();
}

static std::string _text_of(const std::string& error, bool was_saving)
{
    if (error == "not_authenticated")
        return "Connexion perdue.";
    if (error == "invalid_value")
        return "Réglage refusé par le serveur.";
    // These two codes tell of a failed save only if a save was under way. After a load they get
    // the general text.
    const bool is_unsaved = was_saving && (error == "write_failed" || error == "rpc_failed");
    return is_unsaved ? "Enregistrement impossible. Réessayez." : "Réglages indisponibles.";
}

Task<> PrivacyScreen::_load()
{
    _is_loaded = false;
    // Emptied before the request, so that the choices of a previous player don't linger while the
    // new ones are on their way.
    _settings = Json::object();
    _show_status("");
    _render();
    if (!service<SocialManager>().is_available())
        co_return;
    const PrivacySettings read = co_await service<BackendTransport>().get_privacy_settings_async();
    // Also set after a failure. _settings is still empty then, so _render() shows the error view
    // instead of loading without end.
    _is_loaded = true;
    if (read.ok)
        _settings = read.settings;
    _show_status(read.ok ? "" : _text_of(read.error, false));
    _render();
}

void PrivacyScreen::_render()
{
    if (!service<SocialManager>().is_available())
        return show_empty(AccountDemand::words(
            "Créez un compte pour choisir qui peut vous écrire, vous inviter et voir vos statistiques.",
            "Créer un compte"));
    if (!_is_loaded)
        return show_loading();
    if (_settings.empty())
        return show_empty(
            "antenna", "Réglages indisponibles", "Vos réglages n'ont pas pu être chargés. Réessayez plus tard.");
    // A stored value that matches none of the answers leaves its section without a check mark.
    for (const auto& [field, value, row] : _choices)
        row->set_check(text_in(_settings, field) == value);
    _searchable->set_check(bool_in(_settings, SEARCHABLE, true));
    const int blocked = int(service<SocialManager>().get_blocked().size());
    _blocked->set_subtitle(blocked == 0 ? "Aucun joueur bloqué" : tr("%d joueur%s", blocked, blocked > 1 ? "s" : ""));
    show_list();
}

Task<> PrivacyScreen::_save(std::string field, Json value)
{
    // A press during a save is dropped, not queued.
    if (_is_saving)
        co_return;
    // Holds the flag up across both calls below and lowers it when the coroutine ends.
    const Raised saving(_is_saving);
    auto& transport = service<BackendTransport>();
    _show_status("Enregistrement…");
    PrivacySettings stored = co_await transport.set_privacy_settings_async({{field, value}});
    _show_status(stored.ok ? "Enregistré." : _text_of(stored.error, true));
    if (!stored.ok)
        stored = co_await transport.get_privacy_settings_async(); // the settings that still apply
    // If the second call fails too, the last known settings stay in place.
    if (stored.ok)
        _settings = stored.settings;
    _render();
}

void PrivacyScreen::_show_status(const std::string& text)
{
    _status.set_text(text);
    deck.set_visible(!text.empty());
}
