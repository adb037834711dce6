/*
 * Keeps the signing keys of providers current. An alarm starts a round of fetches, and a token
 * with an unknown key can start one for its provider in between. Each fetch runs in the background
 * and ends in `_take`, which either passes the keys on to IdentityTokens or brings the next round
 * forward. Warnings are rationed, as anybody can cause them by sending tokens.
 */
#include "server/accounts/issuer_keys.h"
#include "engine/base/log.h"
#include "server/accounts/fetch.h"

static constexpr double FIRST_FETCH = 1, HOUR = 3600, SECONDS_BETWEEN_TRIES = 300;

IssuerKeys::IssuerKeys(BackEnd& back_end) : _back_end(back_end), _tokens(back_end.part<IdentityTokens>())
{
    _tokens.missed_key.connect([this](const std::string& provider) { _note_missing_key(provider); });
    _tokens.meant_for_others.connect([this](const std::string& provider) {
        // The suffix gives this warning an allowance of its own, so that the warnings about keys,
        // counted under the bare name, don't use it up.
        if (_warnings.take(provider + ".json", _back_end.clock.milliseconds()))
            log_warning("IssuerKeys: a sign-in with {0} was refused, as issuers/{0}.json is missing or has another "
                        "\"issuer\" or \"audience\" than the player's token.",
                provider);
    });
    _next_fetch.set(FIRST_FETCH);
}

void IssuerKeys::_fetch_all()
{
    // Set before the loop, because an address that is refused at once makes `_take` choose an
    // earlier time, which this would otherwise overwrite.
    _next_fetch.set(HOUR);
    for (const char* provider : {"google", "apple"})
        _fetch(provider);
}

/// Returns only the keys that can check tokens, as providers may also publish other kinds.
static Json _keys_in(const Json& document)
{
    Json keys = Json::array();
    for (const Json& key : list_in(document, "keys"))
        if (!text_in(key, "kid").empty() && !text_in(key, "n").empty() && !text_in(key, "e").empty())
            keys.push_back(key);
    // A document without usable keys gives an empty list, which `_take` treats as a failed fetch.
    return keys;
}

void IssuerKeys::_fetch(const std::string& provider)
{
    const std::string address = text_in(_tokens.issuer(provider), "keys_address");
    if (address.empty())
        return;
    // Noted before the reply arrives, so that tokens with unknown keys don't start more fetches
    // meanwhile.
    _asked_at[provider] = _back_end.clock.milliseconds();
    if (!address.starts_with("https://")) // otherwise anybody on the way could replace the keys by their own
        return _take(provider, address, Json::array());
    // Shared by both functions below, as they run after this method has returned: the first fills
    // it, the second reads it.
    const auto keys = std::make_shared<Json>();
    _back_end.background().run(
        Background::REMOTE, [address, keys] { *keys = _keys_in(fetch_json(address)); },
        [this, provider, address, keys] { _take(provider, address, *keys); });
}

void IssuerKeys::_take(const std::string& provider, const std::string& address, const Json& keys)
{
    if (!keys.empty())
        return _tokens.renew_keys(provider, address, keys);
    _next_fetch.set(SECONDS_BETWEEN_TRIES);
    if (_warnings.take(provider, _back_end.clock.milliseconds()))
        log_warning("IssuerKeys: cannot fetch keys from {}, the \"keys_address\" in issuers/{}.json; the previous keys "
                    "stay in use. The address must begin with https://, and its certificate must be valid.",
            address, provider);
}

void IssuerKeys::_note_missing_key(const std::string& provider)
{
    const bool has_address = !text_in(_tokens.issuer(provider), "keys_address").empty();
    const auto last_try = _asked_at.find(provider);
    // Anybody can name an unknown key, so this waits for more than 300,000 milliseconds since the
    // last try.
    if (has_address
        && (last_try == _asked_at.end()
            || _back_end.clock.milliseconds() - last_try->second > std::int64_t(SECONDS_BETWEEN_TRIES * 1000)))
        _fetch(provider);
    if (!has_address && _warnings.take(provider, _back_end.clock.milliseconds()))
        log_warning(
            "IssuerKeys: a sign-in with {0} was refused, as issuers/{0}.json lacks the key of the player's token. Add "
            "the provider's current keys, or a \"keys_address\" from which this server can fetch them.",
            provider);
}
