/*
 * Asks Facebook for a pair of codes, shows one to the player and polls with the other until a
 * token arrives, the player declines or the time runs out. `_ask` sends both kinds of request and
 * `_read` turns each reply into an `Outcome`, so the callers look only at its JSON, error text and
 * subcode. The state of a sign-in lives in its coroutines, not in members.
 */
#include "game/home/accounts/sign_in/facebook_device_login.h"
#include "engine/base/translation.h"
#include "engine/net/form.h"
#include "engine/net/network.h"
#include "engine/platform/device.h"
#include "engine/scene/timer.h"
#include "engine/scene/tree.h"

// Apart from 0, which means that no HTTP reply came, the status isn't looked at: an "error" object
// in the body decides. Its subcode is kept because `_poll` needs it to tell waiting from failure.
// Transport errors leave the subcode at 0, so they end the polling.
FacebookDeviceLogin::Outcome FacebookDeviceLogin::_read(const HttpReply& reply)
{
    if (reply.status == 0)
        switch (reply.error) {
        case EINVAL:
            return {.error = tr("Appel Facebook impossible (%d).", reply.error)};
        case ETIMEDOUT:
            return {.error = "Facebook n'a pas répondu à temps. Réessayez."};
        case EBADMSG:
            return {.error = tr("Échec de l'appel à Facebook (transport %d).", reply.error)};
        default:
            return {.error = "Facebook injoignable. Vérifiez votre connexion."};
        }
    auto json = parse_json(reply.body);
    if (!json || !json->is_object())
        return {.error = "Réponse Facebook illisible."};
    if (json->contains("error")) {
        const Json& error = dictionary_in(*json, "error");
        // The default text keeps `error` from being empty when the message is missing, since an
        // empty one means success.
        return {Json::object(), text_in(error, "message", "Erreur Facebook."), int32_in(error, "error_subcode")};
    }
    return {std::move(*json)};
}

// The path "device/login" gives an address that ends in "/v19.0/device/login". The player isn't
// known yet, so the request is authorized by the app's own token, which is its id and client token
// joined by "|".
Task<FacebookDeviceLogin::Outcome> FacebookDeviceLogin::_ask(std::string path, std::string name, std::string value)
{
    co_return _read(co_await service<Network>().fetch(
        {.address = fmt::format("{}/{}/{}", _config.graph_address, GRAPH_VERSION, path),
            .method = "POST",
            .headers = {{"Content-Type", "application/x-www-form-urlencoded"}},
            .body = encode_form({{"access_token", _config.app_id + "|" + _config.client_token}, {name, value}}),
            .patience = HTTP_TIMEOUT_SEC}));
}

/// A reply may name the page, but not one that is less safe than the address from which the reply came.
void FacebookDeviceLogin::_show(const Json& codes)
{
    const std::string safe = _config.graph_address.substr(0, _config.graph_address.find("://") + 3);
    const auto page_in = [&](const char* name, const std::string& usual) {
        const std::string page = text_in(codes, name);
        return page.starts_with(safe) ? page : usual;
    };
    const std::string user_code = text_in(codes, "user_code");
    const std::string page = page_in("verification_uri", _config.verification_page);
    // Without a usable complete address, the code is added to the page chosen above: "ABCD" gives
    // "?user_code=ABCD" at its end.
    const std::string complete =
        page_in("verification_uri_complete", page + "?" + encode_form({{"user_code", user_code}}));
    verification_ready.emit({user_code, page, complete});
    auto& device = service<Device>();
    // With the code on the clipboard, the player can paste it if the page asks for it.
    device.set_clipboard(user_code);
    device.open_address(complete);
}

Task<SignInResult> FacebookDeviceLogin::sign_in_async(std::string scope)
{
    constexpr double LEAST_INTERVAL = 5, USUAL_WINDOW = 600;
    if (!_config.has_credentials())
        co_return SignInResult{.error = "La connexion Facebook n'est pas configurée sur cette build."};
    const Outcome codes = co_await _ask("device/login", "scope", scope);
    if (!codes.error.empty())
        co_return SignInResult{.error = codes.error};
    const std::string code = text_in(codes.json, "code");
    // Both codes are needed: `code` identifies this request when polling, and `user_code` is what
    // the player enters.
    if (code.empty() || text_in(codes.json, "user_code").empty())
        co_return SignInResult{.error = "Réponse Facebook incomplète (device login)."};
    _show(codes.json);
    // The reply may only lengthen the interval and shorten the window. An interval of 2 and an
    // expiry of 420 give a question every 5 seconds for 300 seconds, and so do missing values.
    co_return co_await _poll(code, std::max(LEAST_INTERVAL, real_in(codes.json, "interval", LEAST_INTERVAL)),
        std::min(MAX_POLL_SEC, real_in(codes.json, "expires_in", USUAL_WINDOW)));
}

Task<SignInResult> FacebookDeviceLogin::_poll(std::string code, double interval, double window)
{
    constexpr int SUBCODE_PENDING = 1349174, SUBCODE_SLOW_DOWN = 1349172, SUBCODE_EXPIRED = 1349152,
                  SUBCODE_DECLINED = 1349175;
    constexpr double SLOWER_BY = 5;
    const Clock& clock = tree().clock();
    const auto deadline = clock.milliseconds() + std::int64_t(window * 1000);
    while (clock.milliseconds() < deadline) {
        // Waiting comes first, because the player can't have entered the code yet when the loop
        // starts.
        co_await seconds(interval, Pace::REAL);
        const Outcome status = co_await _ask("device/login_status", "code", code);
        if (const std::string token = text_in(status.json, "access_token"); !token.empty())
            co_return SignInResult{.ok = true, .access_token = token};
        if (status.error_subcode == SUBCODE_EXPIRED)
            co_return SignInResult{.error = "Le code a expiré. Réessayez."};
        if (status.error_subcode == SUBCODE_DECLINED)
            co_return SignInResult{.error = "Connexion Facebook refusée."};
        // Waiting and slowing down also arrive as errors, but both keep the loop going. Each
        // request to slow down counts for the rest of the sign-in: 5 seconds become 10, then 15.
        // Other errors end it with their own text.
        if (status.error_subcode == SUBCODE_SLOW_DOWN)
            interval += SLOWER_BY;
        else if (!status.error.empty() && status.error_subcode != SUBCODE_PENDING)
            co_return SignInResult{.error = status.error};
    }
    co_return SignInResult{.error = "Délai dépassé : le code n'a pas été validé à temps."};
}
