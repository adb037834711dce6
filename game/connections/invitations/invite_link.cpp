/*
 * Builds the links and the message that carry a room code, and finds the code again in text that
 * comes back. The builders and extract_code() pass their input through _code_in(), which yields
 * the code in upper case or "". `web_host` is shared state: it decides whether share_text() uses a
 * web or an app link, and which web links are recognized, so choose_web_host() has to run before
 * web links can work.
 */
#include "game/connections/invitations/invite_link.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "game/connections/invitations/link_reader.h"
#include "game/connections/online/public_site.h"
#include "game/connections/online/publication.h"

std::string InviteLink::web_host;

void InviteLink::choose_web_host(const std::string& chosen_server)
{
    const std::string server = chosen_server.empty() ? Publication::load().host : chosen_server;
    web_host = PublicSite::load().host();
    // With a port in the server's address, the host stays empty and share_text() falls back to the
    // app link.
    if (web_host.empty() && server.find(':') == server.npos)
        web_host = server;
}

bool InviteLink::is_valid_code(std::string_view code)
{
    return code.size() == CODE_LENGTH && code.find_first_not_of(CODE_ALPHABET) == code.npos;
}

/// Returns "" if the text is not a code. Players may write it in two halves, as the game shows it for reading it aloud.
static std::string _code_in(std::string_view text)
{
    // "abc-d2e" becomes "abcd2e", which has 6 characters, and is returned as "ABCD2E".
    std::string code = trimmed(text);
    std::erase_if(code, [](char c) { return c == ' ' || c == '-'; });
    return code.size() == InviteLink::CODE_LENGTH && InviteLink::is_valid_code(upper(code)) ? upper(code) : "";
}

std::string InviteLink::web_url(std::string_view code)
{
    const std::string valid = _code_in(code);
    return valid.empty() || web_host.empty() ? "" : fmt::format("https://{}{}?c={}", web_host, WEB_PATH, valid);
}

std::string InviteLink::app_url(std::string_view code)
{
    const std::string valid = _code_in(code);
    return valid.empty() ? "" : fmt::format("{}://{}/{}", APP_SCHEME, APP_HOST, valid);
}

std::string InviteLink::share_text(std::string_view code)
{
    const std::string valid = _code_in(code);
    if (valid.empty())
        return "";
    return tr("Rejoins ma partie de Tamo Ludo 3D ! Touche le lien : %s\nOu entre le code %s dans « Rejoindre ».",
        web_host.empty() ? app_url(valid) : web_url(valid), valid);
}

// ---------------------------------------------------------------------------------------------------------------------
// Links in a text

static std::string_view _find_link(std::string_view text)
{
    // The empty app host lets any text follow the scheme, and the page has no final slash, so
    // "/join?c=" matches as well as "/join/?c=".
    return link_reader::find(text, "/join", "");
}

static std::string_view _last_segment(std::string_view link)
{
    link = link_reader::up_to(link, "?#");
    while (link.ends_with('/'))
        link.remove_suffix(1);
    // Without a slash, rfind() gives npos, and adding 1 wraps to 0, so the whole text is returned.
    return link.substr(link.rfind('/') + 1);
}

std::string InviteLink::extract_code(std::string_view text)
{
    if (const std::string code = _code_in(text); !code.empty())
        return code;
    const std::string_view link = _find_link(text);
    if (link.empty())
        return "";
    // The parameter goes first, as in web links; app links have the code as last segment. For
    // "/join/?c=ABCD2E" that segment is "JOIN", too short to pass as a code.
    for (const std::string& code : {upper(link_reader::parameter(link, "c")), upper(_last_segment(link))})
        if (is_valid_code(code))
            return code;
    return "";
}

bool InviteLink::looks_like_link(std::string_view text)
{
    return !_find_link(text).empty();
}
