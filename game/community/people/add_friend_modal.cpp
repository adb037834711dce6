/*
 * Looks up players by name and turns the answer into rows from which friend requests can be sent.
 * The text field and the primary button both start _search(), which awaits SocialManager and hands
 * the players it finds to _show(). A row's button leads to _send_request(), which awaits a second
 * call and then updates that row. The dialog may have moved on by the time either coroutine
 * resumes, so _search() checks its place in `_searches`, and _send_request() holds its row weakly.
 * Both report errors through _show_error().
 */
#include "game/community/people/add_friend_modal.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/text_field.h"
#include "game/community/people/friend_row.h"
#include "game/connections/countries/player_country_manager.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/online/player_identity.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/kit/profile_pictures.h"
#include "game/interface/widgets/kit/tray.h"

AddFriendModal::AddFriendModal()
    : _query(add_part<TextField>(lay_out(440), "QueryEdit", "Son pseudo")),
      _error(add_part<Label>(*content_box(), "ErrorLabel", "", "BodyS")),
      _nobody(add_part<Label>(*content_box(), "EmptyLabel", "Personne de ce nom.", "BodyM")),
      _results(add_part<Tray>(*content_box(), "ResultsList"))
{
    hide();
    set_header("Ajouter un ami");
    set_actions("Rechercher", "Fermer", "search");
    _error.set_wrap(true);
    _error.override_theme("text", Tokens::color("accent_danger"));
    _query.submitted.connect(this, &AddFriendModal::_search);
    primary_pressed.connect(this, &AddFriendModal::_search);
}

void AddFriendModal::open()
{
    // A search still running from the last time must not fill the fresh dialog. Once ended, it
    // returns without enabling the button again, so the next line does that.
    _searches.end_all();
    primary_button()->set_disabled(false);
    _query.set_text("");
    _show_error("");
    _nobody.hide();
    _results.free_children();
    _results.hide();
    show();
    _query.grab_focus();
}

void AddFriendModal::_show_error(std::string error)
{
    set_optional_text(_error, std::move(error));
    _clamp_panel();
}

static std::string _explained(const std::string& error)
{
    if (error == "account_required")
        return "Un compte est requis pour rechercher des joueurs.";
    return error == "rate_limited" ? "Trop de recherches — réessayez dans une minute."
                                   : "Recherche indisponible pour le moment.";
}

Task<> AddFriendModal::_search()
{
    const std::string query = trimmed(_query.text());
    // Spaces at the ends don't count: " a " is trimmed to "a", whose length of 1 is below 2, so
    // the hint appears and no request is sent.
    if (text_length(query) < MIN_QUERY_LENGTH)
        co_return _show_error(tr("Tapez au moins %d caractères.", MIN_QUERY_LENGTH));
    _show_error("");
    primary_button()->set_disabled(true);
    const auto search = _searches.begin();
    const FoundPlayers found = co_await service<SocialManager>().search_players_async(query);
    if (!search.is_current())
        co_return;
    primary_button()->set_disabled(false);
    _results.free_children();
    for (const FoundPlayer& player : found.results)
        _show(player);
    _results.set_visible(!found.results.empty());
    // A failed search doesn't prove that nobody has this name, so it shows an error instead.
    _nobody.set_visible(found.ok && found.results.empty());
    // Comes last since it also clamps the panel, whose rows are in place by now.
    _show_error(found.ok ? "" : _explained(found.error));
}

void AddFriendModal::_show(const FoundPlayer& player)
{
    service<PlayerCountryManager>().learn(player.id, player.country);
    if (auto* pictures = find_service<ProfilePictures>())
        pictures->learn_ref(player.id, player.avatar_url);
    const std::string name = service<PlayerIdentity>().resolve_entry(player.id, player.username, player.display_name);
    const std::string handle = PlayerIdentity::handle_for(name, player.username);
    const bool is_known = service<SocialManager>().existing_relation_state(player.id) >= 0;
    auto& row = _results.add<FriendRow>();
    // For a known player, setup() drops the reason, so "En attente" wins over "Indisponible".
    row.setup(player.id, name, FriendRow::SEARCH_RESULT, PresenceManager::OFFLINE, is_known, handle,
        player.accepts_friend_requests ? "" : "Ce joueur n'accepte pas les demandes d'ami.");
    row.action_pressed.connect(this, [this, &row, handle](const std::string& id) { _send_request(&row, id, handle); });
}

// The parameters are held by value since the coroutine goes on after the signal's references are
// gone. `row` is weak because open() or a new search may free the rows during the wait.
Task<> AddFriendModal::_send_request(Weak<FriendRow> row, std::string user_id, std::string handle)
{
    const CallResult sent = co_await service<SocialManager>().send_friend_request_async(user_id);
    if (!row)
        co_return;
    if (sent.ok) // the player's lists may not have been refreshed yet
        row->setup(user_id, row->get_display_name(), FriendRow::SEARCH_RESULT, PresenceManager::OFFLINE, true, handle);
    else
        row->set_busy(false);
    _show_error(explain(sent));
}

std::string AddFriendModal::explain(const CallResult& request)
{
    if (request.ok)
        return "";
    return request.error == "account_required" ? "Un compte est requis pour ajouter des amis."
                                               : "Impossible d'envoyer la demande pour le moment.";
}
