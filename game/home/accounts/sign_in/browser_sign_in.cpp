/*
 * Carries a provider's sign-in through the system browser and back to a port that the game opens
 * on this device. A derived class first calls `_listen`, because its redirect address contains the
 * port, then awaits `_await_redirect_async` and passes the code it gets to `_exchange_code_async`.
 * The waits poll the listener between short sleeps instead of blocking the game. Failures come
 * back as an error text for the player.
 */
#include "game/home/accounts/sign_in/browser_sign_in.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/net/form.h"
#include "engine/net/network.h"
#include "engine/platform/device.h"
#include "engine/scene/timer.h"
#include "engine/scene/tree.h"

// For "GET /?code=abc&state=x HTTP/1.1" the second piece is "/?code=abc&state=x", and what follows
// its first '?' is decoded. A line with fewer than two pieces, or a target without '?', gives an
// empty query, which `_read_redirect` turns into an error.
BrowserSignIn::Query BrowserSignIn::parse_redirect_query(std::string_view request_line)
{
    auto pieces = split(request_line, " ");
    // Empty pieces, as from doubled spaces, would shift the target away from index 1.
    std::erase(pieces, "");
    const auto mark = pieces.size() < 2 ? std::string::npos : pieces[1].find('?');
    return mark == std::string::npos ? Query() : decode_form(std::string_view(pieces[1]).substr(mark + 1));
}

std::string BrowserSignIn::_listen()
{
    const int error = _server.open();
    return error == 0 ? "" : tr("Impossible d'ouvrir le port local de redirection (%d).", error);
}

Task<BrowserSignIn::Redirect> BrowserSignIn::_await_redirect_async(std::string address)
{
    if (!service<Device>().open_address(address))
        co_return Redirect{.error = "Impossible d'ouvrir le navigateur."};
    const Clock& clock = tree().clock();
    const auto deadline = clock.milliseconds() + std::int64_t(CONSENT_TIMEOUT_SEC * 1000);
    while (clock.milliseconds() < deadline) {
        // The flag is read only between polls, so a cancellation takes effect after about 0.1
        // seconds, and not at all once a connection has been accepted.
        if (_cancelled)
            co_return Redirect{.error = tr("Connexion %s relancée.", _service), .superseded = true};
        if (!_server.accept()) {
            co_await seconds(0.1, Pace::REAL);
            continue;
        }
        const std::string line = co_await _read_request_line_async();
        const Redirect redirect = _read_redirect(parse_redirect_query(line));
        // The browser gets its page before the code is exchanged, so its success text only means
        // that the redirect was accepted. The exchange can still fail.
        co_await _send_browser_response(redirect.error.empty());
        co_return redirect;
    }
    co_return Redirect{.error = "Délai dépassé : aucune réponse du navigateur."};
}

// A reply that carries an `error` never yields a code, whatever its state. A code is returned only
// after the state has matched.
BrowserSignIn::Redirect BrowserSignIn::_read_redirect(const Query& query) const
{
    constexpr int LONGEST_REASON = 40;
    // A missing field reads as "", so the tests below treat it like an empty one.
    const auto value = [&](const char* name) {
        const auto found = query.find(name);
        return found == query.end() ? "" : found->second;
    };
    const std::string error = value("error"), code = value("code");
    if (error == _refusal_code())
        return {.error = tr("Connexion %s annulée.", _service)};
    if (!error.empty())
        return {.error = tr("%s a refusé la demande (%s).", _service, text_part(readable(error), 0, LONGEST_REASON))};
    if (!_is_own_state(value("state")))
        return {.error = "Réponse de redirection invalide (state)."};
    if (code.empty())
        return {.error = "Réponse de redirection sans code d'autorisation."};
    return {.code = code};
}

// Stops at the first line break, after 3 seconds, at 16 KiB or when `receive` returns false.
// Without a line break, `find` gives npos and the whole text counts as the line. Trimming removes
// the '\r' before the '\n'.
Task<std::string> BrowserSignIn::_read_request_line_async()
{
    constexpr std::size_t LONGEST = 16 * 1024;
    const Clock& clock = tree().clock();
    const auto deadline = clock.milliseconds() + std::int64_t(REQUEST_READ_TIMEOUT_SEC * 1000);
    std::string request;
    while (clock.milliseconds() < deadline && _server.receive(request) && request.find('\n') == request.npos
        && request.size() < LONGEST)
        co_await seconds(0.05, Pace::REAL);
    co_return trimmed(request.substr(0, request.find('\n')));
}

/// Reads the rest of the request after replying. Closing a connection with unread data may discard the reply.
Task<> BrowserSignIn::_send_browser_response(bool is_accepted)
{
    // This is a format string: the doubled braces of the style sheet come out as single ones, and
    // the three "{}" take the language, the heading and the sentence, in this order.
    static constexpr char PAGE[] = R"(<!DOCTYPE html>
<html lang="{}"><head><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>Tamo Ludo</title>
<style>body {{ font-family: sans-serif; min-height: 100vh; margin: 0; display: grid; place-content: center;
text-align: center; background: #070c2a; color: #fff }}</style></head>
<body><h1>{}</h1><p>{}</p></body></html>
)";
    const std::string body = is_accepted
        ? fmt::format(PAGE, locale(), tr("Connexion réussie"), tr("Vous pouvez fermer cet onglet et revenir au jeu."))
        : fmt::format(PAGE, locale(), tr("Connexion interrompue"),
              tr("Vous pouvez fermer cet onglet ; réessayez depuis le jeu."));
    std::string unread;
    _server.receive(unread);
    // Content-Length counts bytes, as `size()` does. An "é" counts as two in UTF-8, so a count of
    // characters would cut the page short.
    _server.send(fmt::format("HTTP/1.1 200 OK\r\nContent-Type: text/html; charset=utf-8\r\nContent-Length: {}\r\n"
                             "Connection: close\r\n\r\n{}",
        body.size(), body));
    // Ten looks 0.05 seconds apart limit this to about half a second, even if the browser keeps
    // the connection open.
    constexpr int MOST_LOOKS = 10;
    for (int looks = 0; looks < MOST_LOOKS && _server.receive(unread); looks++)
        co_await seconds(0.05, Pace::REAL);
}

Task<SignInResult> BrowserSignIn::_exchange_code_async(std::string endpoint, Fields fields)
{
    const HttpReply reply = co_await service<Network>().fetch({.address = std::move(endpoint),
        .method = "POST",
        .headers = {{"Content-Type", "application/x-www-form-urlencoded"}},
        .body = encode_form(fields),
        .patience = HTTP_TIMEOUT_SEC});
    // EINVAL gets a message that doesn't suggest trying again, so it is tested before the general
    // case of a missing reply.
    if (reply.error == EINVAL)
        co_return _fail(tr("Échec de l'appel au serveur de jetons %s (%d).", _service, reply.error));
    if (reply.status == 0)
        co_return _fail(tr("Serveur de jetons %s injoignable (%d). Réessayez.", _service, reply.error));
    // An unreadable body becomes a null value, which is no object and so counts as a refusal, like
    // any status but 200. Status 400 with {"error": "invalid_grant"} adds " (invalid_grant)" to
    // the message.
    const Json answer = parse_json(reply.body).value_or(Json());
    if (reply.status != 200 || !answer.is_object()) {
        const std::string reason = answer.is_object() ? " (" + text_in(answer, "error") + ")" : "";
        co_return _fail(tr("%s a refusé l'échange du code%s.", _service, reason));
    }
    const std::string id_token = text_in(answer, "id_token");
    if (id_token.empty())
        co_return _fail(tr("Réponse %s sans id_token.", _service));
    co_return SignInResult{.ok = true, .id_token = id_token};
}
