/*
 * Gets the player online and keeps them there: it picks a back end, signs in, opens the socket and
 * renews the session before it expires. ensure_online_ready_async() leads through _authenticate(),
 * which restores the saved account or signs in a guest, and then to the socket. Successful
 * sign-ins and renewals end in _start_session(), which sets the session and its timer. Requests
 * pass through _call(), which needs the _endpoint that _ensure_client() sets and drops answers
 * that come after the player has changed. What is known of the account is held in _saved and the
 * _account fields, which are cleared together.
 */
#include "game/connections/online/session/network_manager.h"
#include "engine/base/log.h"
#include "engine/base/translation.h"
#include "engine/platform/device.h"
#include "engine/scene/tree.h"
#include "game/connections/online/calls/reading.h"
#include "game/connections/online/publication.h"
#include "game/connections/online/session/home_server.h"
#include "game/interface/display/notices.h"
#include "game/interface/settings/settings_manager.h"

// The position in PROVIDERS is the AccountType, which _save_account_store() uses the other way
// round. An unknown or empty name counts as EMAIL.
NetworkManager::AccountType NetworkManager::_type_of(const std::string& provider)
{
    const auto found = std::ranges::find(PROVIDERS, provider);
    return found == PROVIDERS.end() || provider.empty() ? EMAIL : AccountType(found - PROVIDERS.begin());
}

void NetworkManager::ready()
{
    _saved = SavedAccount::load();
    _account_country = _saved.country;
    auto& settings = service<SettingsManager>();
    settings.server_host_changed.connect(this, [this] { _on_server_host_changed(); });
    settings.pawn_motion_changed.connect(this, [this] { send_motion_style(); });
    _renewal.timeout.connect(this, [this] { _renew_session(); });
    _reconnection.timeout.connect(this, [this] { _reconnect(); });
    // The timer stops itself at its first tick without a match, so whoever ends a match needn't do
    // so.
    _next_line_check.timeout.connect(this, [this] {
        if (match_id.empty())
            _next_line_check.stop();
        else
            _check_line();
    });
    if (auto* device = find_service<Device>()) {
        _has_focus = true;
        for (Signal<>* signal : {&device->focus_gained, &device->resumed})
            signal->connect(this, [this] { _set_focus(true); });
        for (Signal<>* signal : {&device->focus_lost, &device->paused})
            signal->connect(this, [this] { _set_focus(false); });
    }
}

// ---------------------------------------------------------------------------------------------------------------------
// Choosing the back end

/// "host:port" is for tests and not encrypted. A host alone is a real server.
static Endpoint _endpoint_at(const std::string& host, std::string server_key)
{
    // "host:8080" gives port 8080 and http, "host" gives port 443 and https.
    const auto colon = host.find(':');
    if (colon == host.npos)
        return {host, 443, "https", std::move(server_key)};
    return {host.substr(0, colon), std::atoi(host.c_str() + colon + 1), "http", std::move(server_key)};
}

Task<bool> NetworkManager::_ensure_client()
{
    const auto published = Publication::load();
    const std::string& chosen = service<SettingsManager>().server_host();
    // The player's choice goes before the published host; if both are empty, the game's own back
    // end is used. This is a copy, because the setting may change during the wait below.
    const std::string server = chosen.empty() ? published.host : chosen;
    std::optional<Endpoint> endpoint;
    if (server.empty())
        endpoint = co_await service<HomeServer>().reach();
    else
        endpoint = _endpoint_at(server, published.server_key);
    // Nothing has been changed so far, so a failure leaves the former endpoint and session as they
    // were.
    if (!endpoint)
        co_return false;
    // A session is only valid at the server that gave it. It has to end before _server is
    // replaced, while the two still belong together.
    if (_endpoint && _server != server)
        _end_session();
    _server = server;
    _endpoint = endpoint;
    co_return true;
}

Task<BackendAnswer> NetworkManager::_call(std::string name, Json with, std::string token)
{
    const auto identity = _identity.now();
    // An empty token marks a sign-in. Besides sending the time zone, it makes the check below
    // stricter.
    const bool signs_in = token.empty();
    if (signs_in) // also send the time zone, by which the back end counts the player's days
        with["zone"] = _sent_zone = tree().clock().zone_minutes();
    BackendAnswer answer =
        co_await call_back_end(service<Network>(), *_endpoint, std::move(name), std::move(with), std::move(token));
    // Some other web server may answer with success too. An answer must be an object, and one to a
    // sign-in must contain a token, or _start_session() would begin a session without one.
    const bool is_back_end = answer.body.is_object() && (!signs_in || !text_in(answer.body, "token").empty());
    if (answer.is_ok() && !is_back_end)
        co_return BackendAnswer{0, "the reply isn't from a back end", nullptr};
    // Ignore an answer that was meant for another player, or that another server has sent.
    co_return identity.is_current() ? std::move(answer) : BackendAnswer{0, "the player has changed meanwhile", nullptr};
}

Task<> NetworkManager::_on_server_host_changed()
{
    // Nobody has tried to get online yet, and the first attempt will read the new setting by
    // itself.
    if (!_endpoint)
        co_return;
    // An attempt that is still running may be for the former host, and joining it would only share
    // its result. So it has to finish first.
    if (_getting_online.is_running())
        co_await online_ready;
    if (co_await _ensure_client())
        co_await ensure_online_ready_async();
}

// ---------------------------------------------------------------------------------------------------------------------
// Sessions

bool NetworkManager::is_authenticated() const
{
    return _session && tree().clock().milliseconds() < _session->expires_at;
}

Task<BackendAnswer> NetworkManager::call_async(std::string name, Json with)
{
    const std::string token = _session ? _session->token : "";
    BackendAnswer answer = co_await _call(std::move(name), std::move(with), token);
    // The token may have been renewed during the wait. A refusal of the former one says nothing
    // about the new session. Setting the expiry to 0 makes is_authenticated() false but keeps the
    // tokens and the user id.
    if (answer.is_signed_out() && _session && _session->token == token)
        _session->expires_at = 0;
    co_return answer;
}

void NetworkManager::_start_session(const Json& answer, AccountType type)
{
    const std::string former = get_user_id();
    constexpr std::int64_t MINUTE = 60, YEAR = 365 * 24 * 60 * MINUTE;
    // The life is kept between a minute and a year, and four fifths of it pass before renewal. For
    // 3600 s that is 2880 s; a life of 0 becomes 60 s, with renewal after 48 s.
    const std::int64_t life = std::clamp(int_in(answer, "expires_in"), MINUTE, YEAR);
    const std::int64_t until_renewal = life * 4 / 5;
    // The expiry is in milliseconds of the tree's clock, the renewal in Unix seconds, which
    // _hasten_renewal() compares with the timer.
    _session = Session{text_in(answer, "user_id"), text_in(answer, "token"), text_in(answer, "refresh_token"),
        tree().clock().milliseconds() + life * 1000, tree().clock().unix_seconds() + until_renewal};
    if (_socket)
        _socket->set_token(_session->token);
    _account_type = type;
    _renewal.start(double(until_renewal), false, Pace::REAL);
    // A renewal for the same player stays unnoticed. The signal comes last, so that listeners find
    // the new session, type and timer in place.
    if (former != get_user_id())
        player_changed.emit();
}

Task<bool> NetworkManager::authenticate_device_async()
{
    if (!co_await _ensure_client())
        co_return false;
    const BackendAnswer answer = co_await _call("sign_in_device", {{"device", device_identifier()}});
    if (!answer.is_ok()) {
        log_warning("NetworkManager: échec de l'authentification ({})", answer.fault());
        co_return false;
    }
    // Only the profile is cleared. The saved refresh token stays, so that the account can still be
    // restored later.
    if (has_saved_account()) // it belongs to another player
        _forget_account();
    _start_session(answer.body, GUEST);
    co_return true;
}

Task<bool> NetworkManager::ensure_authenticated_async()
{
    // Calls that overlap share one attempt, so that two callers can't sign in twice and replace
    // each other's session.
    co_return co_await _authenticating.join([this] { return _authenticate(); });
}

Task<bool> NetworkManager::_authenticate()
{
    if (!co_await _ensure_client())
        co_return false;
    if (is_authenticated())
        co_return true;
    // The saved token is only sent to the server it came from. With another server, the player
    // becomes a guest there, and the saved account stays for the way back.
    if (has_saved_account() && _saved.host == _server) {
        const Restored restored = co_await _try_restore_saved_session_async();
        if (is_authenticated()) // also if the player has signed in meanwhile
            co_return true;
        if (restored == Restored::NO_ANSWER)
            co_return false; // or a guest would play, earn and write in the player's place
        // Only a refusal gets here. The saved token is useless then, so it is deleted, the player
        // is told, and a guest signs in.
        _clear_account_store();
        Notices::account_refused();
    }
    // If the player signs in by other means during the wait, the guest's answer is dropped as
    // outdated, but there is a session all the same.
    co_return co_await authenticate_device_async() || is_authenticated();
}

Task<NetworkManager::Restored> NetworkManager::_try_restore_saved_session_async()
{
    const BackendAnswer answer =
        co_await _call("renew_session", {{"refresh_token", _saved.refresh_token}, {"device", device_identifier()}});
    if (!answer.is_ok()) {
        log_warning("NetworkManager: échec de la restauration de session ({})", answer.fault());
        // Only the back end's own refusal may cost players their account. Trouble at the back end says nothing about
        // the token, nor does a web server that answers in its place.
        const bool is_refused = !answer.message.empty()
            && (answer.status == 400 || answer.status == 401 || answer.status == 403 || answer.status == 404);
        co_return is_refused ? Restored::REFUSED : Restored::NO_ANSWER;
    }
    // Comes before the saving, which reads both the new refresh token and the account type that
    // are set here.
    _start_session(answer.body, _type_of(_saved.provider));
    _save_account_store(_session->refresh_token, _saved.email);
    co_return Restored::YES;
}

/// Renews the session earlier if the device has slept, which timers don't notice.
void NetworkManager::_hasten_renewal()
{
    // Needs a session. If the timer still shows 2780 s after a sleep, but only 780 s are left by
    // Unix time, it is restarted with 780. An overdue renewal starts at once, with 0.
    const auto left = double(std::max<std::int64_t>(0, _session->renewal_due - tree().clock().unix_seconds()));
    if (left < _renewal.time_left())
        _renewal.start(left, false, Pace::REAL);
}

/// Renews the session before it ends, so that nobody is signed out during a long evening.
Task<> NetworkManager::_renew_session()
{
    constexpr double PAUSE_SEC = 30; // if only the reply got lost, the former token is accepted for another minute
    const auto identity = _identity.now();
    bool is_renewed = false;
    if (is_authenticated()) {
        const std::string refresh_token = _session->refresh_token;
        // If the token is saved here, this device's id alone needn't open the account any more. Sending it removes that
        // way in.
        const std::string device = refresh_token == _saved.refresh_token ? device_identifier() : "";
        const BackendAnswer answer =
            co_await _call("renew_session", {{"refresh_token", refresh_token}, {"device", device}});
        // If another sign-in has replaced the session during the wait, this answer must not
        // overwrite it.
        is_renewed = answer.is_ok() && _session && _session->refresh_token == refresh_token;
        if (is_renewed)
            _start_session(answer.body, _account_type);
    } else {
        // An expired session isn't renewed directly. This goes the whole way, from the saved
        // account to a guest.
        is_renewed = co_await ensure_authenticated_async();
    }
    // A success has already set the timer in _start_session(). If the player has changed or signed
    // out, the retry is left out, or it would sign somebody in again.
    if (!is_renewed && identity.is_current())
        _renewal.start(PAUSE_SEC, false, Pace::REAL);
}

Task<bool> NetworkManager::ensure_online_ready_async()
{
    // While an attempt is running, the answer comes from that attempt, even if the session and the
    // socket are already there. This short way doesn't emit online_ready.
    if (!_getting_online.is_running() && is_authenticated() && is_socket_connected())
        co_return true;
    co_return co_await _getting_online.join([this] { return _get_online(); });
}

Task<bool> NetworkManager::_get_online()
{
    // Set before the first wait, and taken back by _end_session().
    _wants_line = true;
    const bool is_ready =
        co_await ensure_authenticated_async() && (is_socket_connected() || co_await connect_socket_async());
    online_ready.emit(is_ready);
    if (!is_ready)
        _schedule_reconnect();
    co_return is_ready;
}

// ---------------------------------------------------------------------------------------------------------------------
// The account as this device knows it

void NetworkManager::_save_account_store(const std::string& refresh_token, const std::string& email)
{
    _saved.refresh_token = refresh_token;
    _saved.email = email;
    // For a guest, the provider and host of the saved account stay as they are. The account type
    // must therefore be set before this is called.
    if (_account_type != GUEST) {
        _saved.provider = PROVIDERS[std::size_t(_account_type)];
        _saved.host = _server;
    }
    _saved.country = _account_country;
    _saved.save();
}

void NetworkManager::_forget_account()
{
    // This changes memory only, and leaves the refresh token alone. The empty name reaches the
    // disk with the next save.
    _saved.display_name.clear();
    _account_username.clear();
    _account_avatar_url.clear();
    _account_country.clear();
    _linked.fill(false);
}

void NetworkManager::_clear_account_store()
{
    _forget_account();
    _saved = {};
    _saved.save();
}

/// Ends the session on this device. The saved account stays.
void NetworkManager::_end_session()
{
    // The line is no longer wanted, and the identity has ended, before the socket closes. So
    // answers still on their way are ignored by _call(), and the closing doesn't look like a loss
    // to be repaired.
    _wants_line = false;
    _identity.end_all();
    disconnect_all();
    _renewal.stop();
    _account_type = GUEST;
    _forget_account();
    // Emitted last and only if there was a session, so that listeners see the account already
    // cleared.
    if (std::exchange(_session, {}))
        player_changed.emit();
}

Task<NetworkManager::FetchedAccount> NetworkManager::fetch_account_async()
{
    if (!is_authenticated())
        co_return FetchedAccount{.error = "unauthenticated"};
    const BackendAnswer answer = co_await call_async("read_account", Json::object());
    if (!answer.is_ok()) {
        log_warning("NetworkManager: échec de la lecture du compte ({})", answer.fault());
        co_return FetchedAccount{.error = "network"};
    }
    const Json& user = dictionary_in(answer.body, "user");
    if (user.empty())
        co_return FetchedAccount{.error = "no_user"};
    const std::string display_name = text_in(user, "display_name");
    _account_username = text_in(user, "username");
    _account_avatar_url = picture_in(user, "avatar_url");
    const std::string country = country_in(user, "location");
    // A display name that equals the username isn't taken as one the player has chosen. With both
    // "lion42", the saved name stays unchanged.
    const bool has_new_name =
        !display_name.empty() && display_name != _account_username && display_name != _saved.display_name;
    for (const AccountType type : {GOOGLE, APPLE, GAME_CENTER, FACEBOOK})
        _linked[type] = !text_in(user, std::string(PROVIDERS[type]) + "_id").empty();
    if (has_new_name)
        _saved.display_name = display_name;
    // The exchange stands first, so the new country is taken over in every case. The account is
    // only written if the country or the name has changed.
    if (std::exchange(_account_country, country) != country || has_new_name)
        save_account();
    account_refreshed.emit();
    co_return FetchedAccount{true, display_name, _account_username, ""};
}

Task<bool> NetworkManager::set_display_name_async(std::string display_name)
{
    if (!is_authenticated()) {
        log_warning("NetworkManager: set_display_name_async() appelé sans session valide");
        co_return false;
    }
    const BackendAnswer answer = co_await call_async("update_account", {{"display_name", display_name}});
    if (!answer.is_ok()) {
        log_warning("NetworkManager: échec de l'enregistrement du pseudo ({})", answer.fault());
        co_return false;
    }
    // Saved only once the back end has accepted the name, so a refused one doesn't stay on this
    // device.
    _saved.display_name = display_name;
    save_account();
    account_refreshed.emit();
    co_return true;
}

Task<> NetworkManager::logout_async()
{
    // Copied before the session is gone, as the back end needs it to sign out. The device forgets
    // the account first, so signing out works without a connection too.
    const std::string token = is_authenticated() ? _session->token : "";
    _clear_account_store();
    _end_session(); // first, so that the closed socket doesn't count as a lost connection
    if (!token.empty()) {
        // Goes through _call() with the copied token, since call_async() would find no session.
        // The request starts after the identity has ended, so its answer still counts as current.
        const BackendAnswer answer = co_await _call("sign_out", {{"device", device_identifier()}}, token);
        if (!answer.is_ok())
            log_warning("NetworkManager: échec de la déconnexion serveur ({})", answer.fault());
    }
    logged_out.emit();
}

Task<NetworkManager::Outcome> NetworkManager::delete_account_async()
{
    // If the player's account can't be reached, a guest stands in for it. Don't delete that one.
    if (!co_await ensure_authenticated_async() || (is_guest() && has_saved_account()))
        co_return Outcome{false, tr("Connexion au serveur impossible. Vérifie ta connexion et réessaie.")};
    disconnect_all(); // or the back end would close the socket before it answers, as if the connection were lost
    const BackendAnswer answer = co_await call_async("delete_account", Json::object());
    if (!answer.is_ok()) {
        // The account still exists and the session goes on, so the socket closed above has to come
        // back.
        _schedule_reconnect();
        log_warning("NetworkManager: échec de la suppression du compte ({})", answer.fault());
        co_return Outcome{false, tr("La suppression a échoué. Réessaie dans un instant.")};
    }
    _clear_account_store();
    _end_session();
    logged_out.emit();
    co_return Outcome{true};
}
