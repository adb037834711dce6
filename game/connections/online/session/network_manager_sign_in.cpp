/*
 * Turns a player's e-mail or provider token into a session, a link or an unlink, and turns
 * refusals into texts for the player. Provider methods pack their token or payload into a
 * Credential and pass it to _authenticate_social_async, _link or _unlink; a fault found while
 * packing travels in the credential and is returned before the token is sent. Guests who sign up
 * or use a provider first try to attach it to the account they have, which keeps their session.
 * Otherwise _call brings a new session, and _switch_to puts it in place of the former one.
 */
#include "engine/base/base64.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "game/connections/online/session/network_manager.h"

using Outcome = NetworkManager::Outcome;

static bool _holds(const std::string& text, std::string_view part)
{
    return text.find(part) != std::string::npos;
}

// The status decides before the wording does: a 400 whose message says "already in use" still
// gives INVALID, while a 500 with the same message gives TAKEN.
static Outcome _email_failure(const BackendAnswer& answer)
{
    constexpr const char *INVALID = "E-mail ou mot de passe invalide.", *WRONG = "E-mail ou mot de passe incorrect.",
                         *UNKNOWN = "Ce compte n'existe pas — vérifiez l'e-mail ou créez un compte.",
                         *TAKEN = "Cet e-mail est déjà utilisé.",
                         *TOO_MANY = "Trop d'essais. Attends une minute avant le suivant.";
    // In lower case, so that "Already" and "already" both match below.
    const std::string message = lower(answer.message);
    const char* text = "Une erreur est survenue. Réessayez plus tard.";
    if (answer.status == 400)
        text = INVALID;
    else if (answer.status == 401)
        text = WRONG;
    else if (answer.status == 404)
        text = UNKNOWN;
    else if (answer.status == 429)
        text = TOO_MANY; // even the right password is refused for now
    else if (answer.status == 409 || _holds(message, "already") || _holds(message, "in use"))
        text = TAKEN;
    else if (_holds(message, "invalid"))
        text = WRONG;
    else if (_holds(message, "not found"))
        text = UNKNOWN;
    return {false, tr(text)};
}

/// Returns the provider's name as players know it.
static const char* _service_name(NetworkManager::AccountType type)
{
    // Indexed by AccountType, so the order must follow the enum. Guests and e-mail accounts have
    // no provider to name.
    constexpr std::array<const char*, 6> NAMES = {"", "", "Google", "Apple", "Game Center", "Facebook"};
    return NAMES[std::size_t(type)];
}

// Serves both signing in and linking. Statuses below 500 without a case of their own end in the
// general text, which names the provider.
static Outcome _provider_failure(const BackendAnswer& answer, NetworkManager::AccountType type)
{
    const char* service = _service_name(type);
    if (answer.status == 401)
        return {false, tr("Connexion %s refusée : jeton invalide ou expiré. Réessayez.", service)};
    if (answer.status == 409)
        return {false, tr("Ce compte %s est déjà associé à un autre joueur.", service)};
    if (answer.status >= 500)
        return {false, tr("Serveur indisponible. Réessayez plus tard.")};
    return {false, tr("Impossible de se connecter avec %s. Réessayez.", service)};
}

// Here a 401 is put down to the player's session, whereas _provider_failure blames the provider's
// token. A 400 means that the account would be left without a way to sign in.
static Outcome _unlink_failure(const BackendAnswer& answer, NetworkManager::AccountType type)
{
    const char* service = _service_name(type);
    if (answer.status == 400)
        return {false,
            tr("Impossible de délier %s : c'est votre seul moyen de connexion. Ajoutez un e-mail d'abord.", service)};
    if (answer.status == 401)
        return {false, tr("Session expirée. Reconnectez-vous puis réessayez.")};
    if (answer.status >= 500)
        return {false, tr("Serveur indisponible. Réessayez plus tard.")};
    return {false, tr("Impossible de délier le compte %s. Réessayez.", service)};
}

// For e-mail calls that could not even be made because _ensure_client() failed.
static Outcome _unreachable()
{
    return _email_failure({});
}

/// Signs out the former player only now, so that nothing changes for players who mistype their password.
void NetworkManager::_switch_to(const Json& session, AccountType type, const std::string& email)
{
    // Read before the old session ends, so that the wish to be online carries over to the new
    // player.
    const bool wanted_line = _wants_line;
    // Emptied first, so that the former player's display name, for example, doesn't pass to the
    // new account.
    _saved = {};
    _end_session();
    _start_session(session, type);
    // Has to follow _start_session(), since the refresh token is read from the new session.
    _save_account_store(_session->refresh_token, email);
    if (wanted_line) // nobody else may ask for it: the player can leave the screen before the reply comes
        ensure_online_ready_async();
}

// ---------------------------------------------------------------------------------------------------------------------
// E-mail

Task<Outcome> NetworkManager::signup_email_async(std::string email, std::string password)
{
    if (!co_await _ensure_client())
        co_return _unreachable();
    // From here on, a player with a session can only be a guest.
    if (is_authenticated() && !is_guest())
        co_return Outcome{false, tr("Vous êtes déjà connecté.")};
    // Both branches below send these fields. The "create" flag is what sets this request apart
    // from the one in login_email_async.
    const Json with = {{"email", email}, {"password", password}, {"create", true}};
    if (is_authenticated()) {
        const BackendAnswer answer = co_await call_async("link_email", with);
        if (!answer.is_ok())
            co_return _email_failure(answer);
        // The guest becomes an e-mail player within the same session, so _switch_to isn't needed
        // and the identity stays the same.
        _account_type = EMAIL;
        _save_account_store(_session->refresh_token, email);
        co_await _renew_session(); // the account is saved here now, which the back end has to know
        co_return Outcome{true};
    }
    const BackendAnswer answer = co_await _call("sign_in_email", with);
    if (!answer.is_ok())
        co_return _email_failure(answer);
    _switch_to(answer.body, EMAIL, email);
    co_return Outcome{true};
}

// Unlike signing up, this doesn't give the e-mail to a guest's account but leaves that account for
// the one the e-mail names. Players who are already signed in may switch accounts this way too.
Task<Outcome> NetworkManager::login_email_async(std::string email, std::string password)
{
    if (!co_await _ensure_client())
        co_return _unreachable();
    const BackendAnswer answer = co_await _call("sign_in_email", {{"email", email}, {"password", password}});
    if (!answer.is_ok())
        co_return _email_failure(answer);
    _switch_to(answer.body, EMAIL, email);
    co_return Outcome{true};
}

// ---------------------------------------------------------------------------------------------------------------------
// Providers

/// Only for display, because nobody has verified the token yet.
static std::string _email_from_id_token(const std::string& token)
{
    // An ID token is a JWT: header, claims and signature, joined by dots. The claims in the middle
    // are Base64 in its URL-safe alphabet. A token such as "abc.def" has two parts and yields no
    // e-mail.
    const auto parts = split(token, ".");
    if (parts.size() != 3)
        return "";
    const std::string claims = from_base64(parts[1], Base64::IN_ADDRESSES);
    return text_in(parse_json(claims).value_or(Json()), "email");
}

NetworkManager::Credential NetworkManager::_token_credential(AccountType type, const std::string& token)
{
    // The type stays at its default, GOOGLE, whichever provider was asked for. Callers must
    // therefore look at the fault before they rely on the type.
    if (trimmed(token).empty())
        return {.fault = filled(tr("Jeton %s vide."), _service_name(type))};
    // Signing in, linking and unlinking share these fields. Facebook tokens aren't searched for an
    // e-mail, so that account is saved without one.
    return {type, {{"provider", PROVIDERS[type]}, {"token", token}, {"create", true}},
        type == FACEBOOK ? "" : _email_from_id_token(token)};
}

// Collects the names of the missing fields rather than stopping at the first. A payload without
// "salt" and "signature" gives the fault "Réponse Game Center incomplète (salt, signature).".
NetworkManager::Credential NetworkManager::_game_center_credential(const Json& payload)
{
    constexpr std::array<const char*, 6> GAME_CENTER_FIELDS = {
        "bundle_id", "player_id", "public_key_url", "salt", "signature", "timestamp"};
    Credential credential{GAME_CENTER, {{"provider", PROVIDER_GAME_CENTER}, {"create", true}}};
    std::string missing;
    for (const char* field : GAME_CENTER_FIELDS) {
        const std::string value = text_in(payload, field);
        // A value of nothing but spaces counts as missing.
        if (trimmed(value).empty())
            missing += (missing.empty() ? "" : ", ") + std::string(field);
        credential.with[field] = value;
    }
    if (!missing.empty())
        credential.fault = tr("Réponse Game Center incomplète (%s).", missing);
    return credential;
}

Task<Outcome> NetworkManager::_authenticate_social_async(Credential credential)
{
    // No answer came, so 503 stands in for one to select the text about the unavailable server.
    // That text names no provider, so the type doesn't matter even if the credential has a fault.
    if (!co_await _ensure_client())
        co_return _provider_failure({503}, credential.type);
    if (!credential.fault.empty())
        co_return Outcome{false, credential.fault};
    // Linking comes first because it lets guests keep their account and progress under the same
    // session.
    if (is_authenticated() && is_guest()) {
        const BackendAnswer answer = co_await call_async("link_provider", credential.with);
        if (answer.is_ok()) {
            _account_type = credential.type;
            _save_account_store(_session->refresh_token, credential.email);
            co_await _renew_session();
            co_return Outcome{true};
        }
        if (answer.status != 409) // 409: the account belongs to another player, so sign in as that one
            co_return _provider_failure(answer, credential.type);
    }
    // Reached without a session, with an account other than a guest's, or by a guest after a 409.
    // In that last case the guest's account is left behind.
    const BackendAnswer answer = co_await _call("sign_in_provider", credential.with);
    if (!answer.is_ok())
        co_return _provider_failure(answer, credential.type);
    _switch_to(answer.body, credential.type, credential.email);
    co_return Outcome{true};
}

// Adds a way to sign in without touching _account_type or the saved account. A 409 is a plain
// failure here, whereas _authenticate_social_async answers it by changing players.
Task<Outcome> NetworkManager::_link(Credential credential)
{
    if (!is_authenticated())
        co_return Outcome{false, tr("Connectez-vous d'abord.")};
    if (!credential.fault.empty())
        co_return Outcome{false, credential.fault};
    const BackendAnswer answer = co_await call_async("link_provider", credential.with);
    if (!answer.is_ok())
        co_return _provider_failure(answer, credential.type);
    // Set before the signal, so that listeners who ask is_google_linked(), for example, get the
    // new state.
    _linked[credential.type] = true;
    account_refreshed.emit();
    co_return Outcome{true};
}

// Needs the same proof from the provider as linking does, not just its name. The flag stays set if
// the back end refuses.
Task<Outcome> NetworkManager::_unlink(Credential credential)
{
    if (!is_authenticated())
        co_return Outcome{false, tr("Connectez-vous d'abord.")};
    if (!credential.fault.empty())
        co_return Outcome{false, credential.fault};
    const BackendAnswer answer = co_await call_async("unlink_provider", credential.with);
    if (!answer.is_ok())
        co_return _unlink_failure(answer, credential.type);
    _linked[credential.type] = false;
    account_refreshed.emit();
    co_return Outcome{true};
}

// Like the methods below, this is no coroutine: the credential is built at once and handed over by
// value, so the task doesn't depend on the argument afterwards.
Task<Outcome> NetworkManager::authenticate_google_async(std::string id_token)
{
    return _authenticate_social_async(_token_credential(GOOGLE, id_token));
}
Task<Outcome> NetworkManager::authenticate_apple_async(std::string token)
{
    return _authenticate_social_async(_token_credential(APPLE, token));
}
Task<Outcome> NetworkManager::authenticate_facebook_async(std::string token)
{
    return _authenticate_social_async(_token_credential(FACEBOOK, token));
}
Task<Outcome> NetworkManager::authenticate_game_center_async(Json payload)
{
    return _authenticate_social_async(_game_center_credential(payload));
}
Task<Outcome> NetworkManager::link_google_async(std::string id_token)
{
    return _link(_token_credential(GOOGLE, id_token));
}
Task<Outcome> NetworkManager::link_apple_async(std::string id_token)
{
    return _link(_token_credential(APPLE, id_token));
}
Task<Outcome> NetworkManager::link_facebook_async(std::string token)
{
    return _link(_token_credential(FACEBOOK, token));
}
Task<Outcome> NetworkManager::link_game_center_async(Json payload)
{
    return _link(_game_center_credential(payload));
}
Task<Outcome> NetworkManager::unlink_google_async(std::string id_token)
{
    return _unlink(_token_credential(GOOGLE, id_token));
}
Task<Outcome> NetworkManager::unlink_apple_async(std::string id_token)
{
    return _unlink(_token_credential(APPLE, id_token));
}
Task<Outcome> NetworkManager::unlink_facebook_async(std::string token)
{
    return _unlink(_token_credential(FACEBOOK, token));
}
// The payload must be as complete as for signing in, or the fault is returned without a call.
Task<Outcome> NetworkManager::unlink_game_center_async(Json payload)
{
    return _unlink(_game_center_credential(payload));
}
