/*
 * Plays the part of Google, Apple and Facebook, so that signing in can be tried with any name.
 * `settings` gives the game the addresses, and `answer` sends each request to its step. With
 * Google and Apple, `_authorize` asks for a name and stores a grant under a code, which the
 * browser carries to the game and `_exchange` turns into a token. With Facebook, `_begin_device`
 * hands out two codes: the player types the short one into the page of `_enter_device_code`, while
 * the game asks `_ask_device` with the long one.
 */
#include "server/providers/providers.h"
#include "engine/base/secrets.h"
#include "engine/base/text.h"
#include "engine/files/config_file.h"
#include "engine/net/form.h"
#include <charconv>

static constexpr char CLIENT[] = "ludo", APPLE_RETURN[] = "/providers/apple/return";
static constexpr int INTERVAL = 5; ///< between two requests of a device, in seconds

// A missing field counts as empty, so the checks below treat both alike.
static std::string _field(const std::map<std::string, std::string>& fields, const char* name)
{
    const auto found = fields.find(name);
    return found == fields.end() ? "" : found->second;
}

// ---------------------------------------------------------------------------------------------------------------------
// Pages

static Page _page(const std::string& title, const std::string& content, int status = 200)
{
    // The doubled braces are for `fmt`, which turns them into single ones. Only the title is
    // escaped here: `content` goes in as HTML, so callers must escape what comes from outside.
    static constexpr char FORM[] = R"(<!doctype html>
<html lang="fr"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>{0}</title>
<style>
body {{ font: 18px/1.5 sans-serif; max-width: 24em; margin: 10vh auto; padding: 0 1em }}
input, button {{ font: inherit; padding: .5em .8em; margin: .3em 0; width: 100%; box-sizing: border-box }}
</style>
<h1>{0}</h1>
{1}
</html>
)";
    return {status, fmt::format(FORM, escaped(title), content)};
}

static Page _refusal(const std::string& sentence)
{
    return _page("Rien à faire ici", "<p>" + escaped(sentence) + "</p>", 400);
}

/// A form that is sent to the address on which it is shown.
static Page _question(const std::string& title, const PageRequest& request, const std::string& fields)
{
    // The target still holds the query, so the request comes back as a POST with the same
    // parameters plus the answer.
    return _page(title,
        fmt::format(R"(<p>Pour essayer le jeu : prends le nom que tu veux.</p>
<form method="post" action="{}">{}
<label>Ton nom<input name="name" value="zoe" maxlength="40" autofocus></label>
<button name="answer" value="yes">Continuer</button>
<button name="answer" value="no">Refuser</button>
</form>)",
            escaped(request.target), fields));
}

static Page _redirect(const std::string& place)
{
    // 303 makes the browser follow with a GET even after the POST of a form.
    return {.status = 303, .moved_to = place};
}

static Page _json(const Json& content, int status = 200)
{
    return {status, to_text(content), "application/json"};
}

static std::string _title(const std::string& provider)
{
    return provider == "google" ? "Google (essai)" : provider == "apple" ? "Apple (essai)" : "Facebook (essai)";
}

// ---------------------------------------------------------------------------------------------------------------------

Providers::Providers(BackEnd& back_end) : _back_end(back_end), _tokens(back_end.part<IdentityTokens>()) { }

/// The same after each restart, so that the game's settings stay valid.
std::string Providers::_secret(const std::string& provider) const
{
    // Made from fixed values, with 0 as the time, so it isn't stored: whoever checks a secret
    // signs again and compares. The prefix sets it apart from what `_token` signs.
    return _tokens.sign_for_tests("client of " + provider, {CLIENT, ""}, 0);
}

std::string Providers::_token(const std::string& provider, const std::string& name) const
{
    constexpr std::int64_t HOUR = 3600;
    // Lasts as long as the `expires_in` of 3600 in the replies.
    return _tokens.sign_for_tests(provider, {name, name + "@example.com"}, _now() + HOUR);
}

std::string Providers::settings(const std::string& address) const
{
    // The paths built on this must match those in `answer`.
    const std::string base = address + "/providers/";
    return config_text({
        {"google",
            {{"auth_endpoint", base + "google/authorize"}, {"token_endpoint", base + "google/token"},
                {"desktop_client_id", CLIENT}, {"desktop_client_secret", _secret("google")}}},
        {"apple",
            {{"auth_endpoint", base + "apple/authorize"}, {"token_endpoint", base + "apple/token"},
                {"services_id", CLIENT}, {"redirect_uri", address + APPLE_RETURN},
                {"client_secret_jwt", _secret("apple")}}},
        {"facebook",
            {{"graph_address", base + "facebook"}, {"verification_page", base + "facebook/device"}, {"app_id", CLIENT},
                {"client_token", _secret("facebook")}}},
    });
}

/// The page to which Apple sends the browser if the game is registered. It redirects to the game, whose port is in
/// `state`.
static Page _return_to_game(const std::string& query)
{
    const std::string state = _field(decode_form(query), "state");
    // Takes what follows the last colon: "abc:50123" gives 50123. Without a colon, `rfind` gives
    // `npos`, which plus 1 is 0, so the whole state is tried. If there are no digits or too many,
    // `port` stays 0 and is refused.
    const std::string_view digits = std::string_view(state).substr(state.rfind(':') + 1);
    int port = 0;
    std::from_chars(digits.data(), digits.data() + digits.size(), port);
    if (port <= 0 || port > 65'535)
        return _refusal("Cette page ramène au jeu, mais aucun jeu ne l'a demandée.");
    // The query goes on as it came, still encoded, so the game finds the code or the error in it.
    return _redirect(fmt::format("http://127.0.0.1:{}/?{}", port, query));
}

Page Providers::answer(const PageRequest& request)
{
    // For "/a?b=1", the path is "/a" and the query "b=1". Without a question mark, `mark` is the
    // size, and the second `min` keeps `substr` from starting past the end, which would throw.
    const auto mark = std::min(request.target.find('?'), request.target.size());
    const std::string path = request.target.substr(0, mark);
    const std::string query = request.target.substr(std::min(mark + 1, request.target.size()));
    const Fields parameters = decode_form(query);
    // Must happen before decoding, or a real plus sign, sent as "%2B", would become a space too.
    const Fields form = decode_form(replaced(request.body, "+", " ")); // browsers write spaces as "+" in a form
    const bool is_post = request.method == "POST";
    // Done before any step, so `_exchange` needs no look at the time.
    std::erase_if(_grants, [&](const auto& grant) { return grant.second.ends_at <= _now(); });
    for (const std::string provider : {"google", "apple"}) {
        if (path == "/providers/" + provider + "/authorize")
            return _authorize(provider, request, parameters, form);
        if (path == "/providers/" + provider + "/token" && is_post)
            return _exchange(provider, form);
    }
    if (path == APPLE_RETURN)
        return _return_to_game(query);
    if (path == "/providers/facebook/device")
        return _enter_device_code(request, parameters, form);
    // Anything may stand between the two parts, and they may also share a slash, as in
    // "/providers/facebook/device/login".
    if (path.starts_with("/providers/facebook/") && path.ends_with("/device/login") && is_post)
        return _begin_device(form);
    if (path.starts_with("/providers/facebook/") && path.ends_with("/device/login_status") && is_post)
        return _ask_device(form);
    if (path.starts_with("/providers/facebook/") && path.ends_with("/debug_token"))
        return _tell_owner(parameters);
    return _page("Page inconnue", "<p>Il n'y a rien à cette adresse.</p>", 404);
}

// ---------------------------------------------------------------------------------------------------------------------
// Google and Apple: the browser brings the game a code

/// The browser is only redirected to a waiting game, or to the page of a registered one.
static bool _may_return_to(const std::string& provider, const std::string& redirect_uri)
{
    constexpr std::string_view HERE = "http://127.0.0.1:";
    // With Apple, the browser is redirected to the return page here and not to this address, but
    // `_exchange` still compares it.
    if (provider == "apple")
        return redirect_uri.ends_with(APPLE_RETURN);
    return redirect_uri.starts_with(HERE) && redirect_uri.size() > HERE.size()
        && redirect_uri.find_first_not_of("0123456789", HERE.size()) == std::string::npos;
}

Page Providers::_authorize(
    const std::string& provider, const PageRequest& request, const Fields& parameters, const Fields& form)
{
    constexpr int CODE_SECONDS = 60;
    constexpr std::size_t CHALLENGE_LENGTH = 43;
    const std::string redirect_uri = _field(parameters, "redirect_uri"),
                      challenge = _field(parameters, "code_challenge");
    // Apple's sign-in goes without a challenge here. Otherwise, 43 characters are the length of a
    // SHA-256 hash in base64url without padding.
    const bool is_proven = provider == "apple"
        || (_field(parameters, "code_challenge_method") == "S256" && challenge.size() == CHALLENGE_LENGTH);
    if (_field(parameters, "client_id") != CLIENT || _field(parameters, "response_type") != "code" || !is_proven
        || !_may_return_to(provider, redirect_uri))
        return _refusal("Le jeu n'a pas demandé comme il faut.");
    const std::string name = trimmed(_field(form, "name")), answer = _field(form, "answer");
    // A first visit has no answer and ends here, as does a "yes" with a blank name; a "no" needs
    // none.
    if (answer != "no" && (answer != "yes" || name.empty()))
        return _question(_title(provider), request, "");

    // Goes back with either answer, so the game can match the reply to its question; for Apple, it
    // also holds the port.
    std::vector<std::pair<std::string, std::string>> back = {{"state", _field(parameters, "state")}};
    if (answer == "no") {
        back.emplace_back("error", provider == "apple" ? "user_cancelled_authorize" : "access_denied");
    } else {
        const std::string code = "4/" + secrets::make(); // contains a character that must be escaped
        _grants[code] = {provider, name, challenge, redirect_uri, _now() + CODE_SECONDS};
        back.emplace_back("code", code);
    }
    return _redirect((provider == "apple" ? APPLE_RETURN : redirect_uri + "/") + "?" + encode_form(back));
}

/// The code can't be used again, whatever the outcome.
Page Providers::_exchange(const std::string& provider, const Fields& form)
{
    if (_field(form, "client_id") != CLIENT || _field(form, "client_secret") != _secret(provider))
        return _json({{"error", "invalid_client"}}, 401);
    // An unknown code leaves an empty grant, whose provider fits none, so it gets the same refusal
    // as a failed check.
    const auto found = _grants.extract(_field(form, "code"));
    const Grant grant = found ? found.mapped() : Grant();
    const bool is_proven =
        provider == "apple" || secrets::pkce_challenge_from_verifier(_field(form, "code_verifier")) == grant.challenge;
    if (grant.provider != provider || !is_proven || _field(form, "redirect_uri") != grant.redirect_uri
        || _field(form, "grant_type") != "authorization_code")
        return _json({{"error", "invalid_grant"}}, 400);
    return _json({{"id_token", _token(provider, grant.name)}, {"token_type", "Bearer"}, {"expires_in", 3600}});
}

// ---------------------------------------------------------------------------------------------------------------------
// Facebook: the player enters a short code on its page, while the game asks again and again

static Page _facebook_error(const char* message, int subcode = 0)
{
    return _json({{"error", {{"message", message}, {"code", 31}, {"error_subcode", subcode}}}}, 400);
}

Page Providers::_begin_device(const Fields& form)
{
    constexpr int CODE_SECONDS = 420;
    constexpr std::size_t USER_CODE_LENGTH = 8;
    if (_field(form, "access_token") != std::string(CLIENT) + "|" + _secret("facebook"))
        return _facebook_error("Invalid application token.");
    // Ended entries stay for another 420 seconds: one begun at 1000 ends at 1420 and can be
    // removed from 1840 on.
    std::erase_if(_devices, [&](const auto& entry) { return entry.second.ends_at + CODE_SECONDS <= _now(); });
    const std::string code = secrets::make(), user_code = upper(secrets::make_id().substr(0, USER_CODE_LENGTH));
    _devices[code] = {.user_code = user_code, .ends_at = _now() + CODE_SECONDS, .asked_at = _now()};
    return _json({{"code", code}, {"user_code", user_code}, {"expires_in", CODE_SECONDS}, {"interval", INTERVAL}});
}

Page Providers::_ask_device(const Fields& form)
{
    constexpr int PENDING = 1349174, SLOW_DOWN = 1349172, EXPIRED = 1349152, DECLINED = 1349175;
    const auto found = _devices.find(_field(form, "code"));
    if (found == _devices.end() || found->second.ends_at <= _now())
        return _facebook_error("The code has expired.", EXPIRED);
    Device& device = found->second;
    // The new time is stored even for a refusal, so asking too early starts the wait anew. One
    // second of the 5 is forgiven: requests 4 seconds apart pass, 3 seconds apart don't.
    if (_now() - std::exchange(device.asked_at, _now()) < INTERVAL - 1)
        return _facebook_error("Too many requests.", SLOW_DOWN);
    if (device.state == Device::WAITING)
        return _facebook_error("The player has not answered yet.", PENDING);
    // Moved out first, as `device` refers into the entry that is erased. The answer is given once;
    // asking again gets EXPIRED.
    const Device answered = std::move(device);
    _devices.erase(found);
    if (answered.state == Device::REFUSED)
        return _facebook_error("The player has declined.", DECLINED);
    return _json({{"access_token", _token("facebook", answered.name)}, {"expires_in", 3600}});
}

/// For a back end that has received this token from a game.
Page Providers::_tell_owner(const Fields& parameters)
{
    if (_field(parameters, "access_token") != std::string(CLIENT) + "|" + _secret("facebook"))
        return _facebook_error("Invalid application token.");
    const auto owner = _tokens.check("facebook", _field(parameters, "input_token"), _now());
    // A bad token isn't an error here but gives `is_valid` false and no user.
    return _json(
        {{"data", {{"app_id", CLIENT}, {"is_valid", owner.has_value()}, {"user_id", owner ? owner->subject : ""}}}});
}

Page Providers::_enter_device_code(const PageRequest& request, const Fields& parameters, const Fields& form)
{
    const std::string typed = _field(form, "user_code"), name = trimmed(_field(form, "name")),
                      answer = _field(form, "answer");
    // Only waiting devices are searched, so a code can't be answered again.
    const auto device = std::ranges::find_if(_devices, [&](const auto& entry) {
        return entry.second.state == Device::WAITING && entry.second.ends_at > _now()
            && entry.second.user_code == upper(trimmed(typed));
    });
    const bool is_answered = answer == "no" || (answer == "yes" && !name.empty());
    // The complaint about the code only shows after a full answer. On a first visit, the code can
    // come from the address and is then filled in already.
    if (!is_answered || device == _devices.end())
        return _question(_title("facebook"), request,
            fmt::format(R"({}<label>Le code que montre le jeu<input name="user_code" value="{}"></label>)",
                is_answered ? "<p>Ce code n'est pas le bon, ou il a expiré.</p>" : "",
                escaped(typed.empty() ? _field(parameters, "user_code") : typed)));
    device->second.state = answer == "yes" ? Device::GRANTED : Device::REFUSED;
    device->second.name = name;
    return _page("C'est noté", "<p>Tu peux fermer cet onglet et revenir au jeu.</p>");
}
