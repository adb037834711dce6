/*
 * Decides which name the game shows for a user id. Names from match starts and received entries
 * pass through `remember`, which keeps those that a player has chosen. `resolve` then tries the
 * player's own account, the remembered names, the caller's hint and lastly a generic name. Signals
 * of the network manager refresh the account, clear the memory when the player changes, and lead
 * to `identity_changed`.
 */
#include "game/connections/online/player_identity.h"
#include "engine/base/flow.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/connections/online/session/network_manager.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/rules/match_op.h"
#include "game/shared/identity/made_up_name.h"

static NetworkManager& _network()
{
    return service<NetworkManager>();
}

void PlayerIdentity::ready()
{
    _network().socket_connected.connect(this, [this] { refresh_async(); });
    _network().account_refreshed.connect(this, [this] { identity_changed.emit(); });
    _network().player_changed.connect(this, [this] {
        // Cleared before the signal, so that listeners who ask for names at once don't get those
        // learnt under the previous player.
        _names.clear();
        identity_changed.emit();
    });
    service<GameEvents>().net_match_started.connect(this, &PlayerIdentity::_learn_from_match_start);
}

/// Returns false for names that the back end has made up. The game shows these in the player's language.
static bool _is_chosen(const std::string& user_id, const std::string& name)
{
    return !name.empty() && name != MadeUpName::username(user_id) && name != MadeUpName::shown(user_id)
        && name != PlayerIdentity::generic_name(user_id);
}

std::string PlayerIdentity::resolve(const std::string& user_id, const std::string& hint) const
{
    // Tested first, so that an older remembered name can't hide the one in the player's account.
    if (is_me(user_id))
        return my_display_name();
    if (const auto found = _names.find(user_id); found != _names.end())
        return found->second;
    return _is_chosen(user_id, hint) ? hint : generic_name(user_id);
}

std::string PlayerIdentity::resolve_entry(
    const std::string& user_id, const std::string& username, const std::string& display_name)
{
    const std::string& name = display_name.empty() ? username : display_name;
    remember(user_id, name);
    if (is_me(user_id))
        return my_display_name();
    return _is_chosen(user_id, name) ? name : generic_name(user_id);
}

std::string PlayerIdentity::generic_name(const std::string& user_id)
{
    constexpr int SHORT_ID_LENGTH = 4;
    // Tested before the general case, so that computer players don't get an id in their name.
    if (user_id.starts_with(COMPUTER_USER_ID))
        return tr("Ordinateur");
    // The start of the id tells unknown players apart: "3f9c12ab" gives "Joueur 3F9C" in French.
    // An empty id gives the word alone.
    return user_id.empty() ? tr(UNKNOWN_NAME) : tr(UNKNOWN_NAME) + " " + upper(text_part(user_id, 0, SHORT_ID_LENGTH));
}

std::string PlayerIdentity::translated(const std::string& name)
{
    // An empty id yields the part that made-up names share. Exactly four upper-case hexadecimal
    // digits must follow it: "3F9C" fits, but "3f9c" and "3F9" don't, and such names stay as they
    // are.
    const std::string made_up = MadeUpName::shown("");
    const bool is_made_up = name.size() == made_up.size() + 4 && name.starts_with(made_up)
        && name.find_first_not_of("0123456789ABCDEF", made_up.size()) == name.npos;
    return is_made_up ? tr(UNKNOWN_NAME) + " " + name.substr(made_up.size()) : name;
}

void PlayerIdentity::remember(const std::string& user_id, const std::string& display_name)
{
    // A rejected name doesn't erase an earlier one, so a chosen name survives a later entry that
    // brings just a made-up one.
    if (!user_id.empty() && _is_chosen(user_id, display_name))
        _names[user_id] = display_name;
}

std::string PlayerIdentity::handle_for(const std::string& display_name, const std::string& username)
{
    // "Zoé" with the username "zoe" gives "@zoe", but "zoe" with "zoe" gives "".
    return username.empty() || username == display_name ? "" : "@" + username;
}

void PlayerIdentity::_learn_from_match_start()
{
    const Json start = _network().last_match_start();
    const Json& names = dictionary_in(start, "displayNames");
    // `dump` turns the seat number 2 into "2", the form of the keys in "displayNames".
    for (const auto& [user_id, seat] : dictionary_in(start, "seatOfUser").items())
        remember(user_id, text_in(names, seat.dump()));
}

// ---------------------------------------------------------------------------------------------------------------------
// The player's own name

bool PlayerIdentity::is_me(const std::string& user_id) const
{
    // Without the first test, an empty id would count as the player whenever their own id is empty
    // too.
    return !user_id.empty() && user_id == _network().get_user_id();
}

std::string PlayerIdentity::my_display_name() const
{
    const NetworkManager& network = _network();
    // A confirmed name is shown as it is. The username has to pass the test for made-up names
    // first.
    if (network.has_confirmed_display_name())
        return network.get_display_name();
    const std::string id = network.get_user_id(), &username = network.get_account_username();
    return _is_chosen(id, username) ? username : generic_name(id);
}

bool PlayerIdentity::has_identity() const
{
    return _network().has_confirmed_display_name() || !_network().get_account_username().empty();
}

Task<> PlayerIdentity::refresh_async()
{
    if (_is_refreshing || !_network().is_authenticated())
        co_return;
    // Lives until the coroutine ends, so the flag stays up during the wait and a second call
    // returns at once.
    const Raised refreshing(_is_refreshing);
    co_await _network().fetch_account_async();
}
