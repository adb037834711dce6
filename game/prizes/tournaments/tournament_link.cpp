/*
 * Builds and reads the links by which players share a tournament's code. Both directions put the
 * code in upper case and check it with the rule for `InviteLink` codes, so a link is never built
 * around an invalid one.
 */
#include "game/prizes/tournaments/tournament_link.h"
#include "engine/base/text.h"
#include "game/connections/invitations/invite_link.h"
#include "game/connections/invitations/link_reader.h"

static std::string _code_in(std::string_view text)
{
    const std::string code = upper(trimmed(text));
    return TournamentLink::is_valid_code(code) ? code : "";
}

bool TournamentLink::is_valid_code(std::string_view code)
{
    return InviteLink::is_valid_code(code);
}

std::string TournamentLink::web_url(std::string_view code)
{
    const std::string valid = _code_in(code);
    return valid.empty() || InviteLink::web_host.empty()
        ? ""
        : fmt::format("https://{}{}?c={}", InviteLink::web_host, WEB_PATH, valid);
}

std::string TournamentLink::app_url(std::string_view code)
{
    const std::string valid = _code_in(code);
    return valid.empty() ? "" : fmt::format("{}://{}/{}", InviteLink::APP_SCHEME, APP_HOST, valid);
}

static std::string_view _find_link(std::string_view text)
{
    return link_reader::find(text, "/tournoi", TournamentLink::APP_HOST);
}

std::string TournamentLink::extract_code(std::string_view text)
{
    const std::string_view link = _find_link(text);
    if (link.empty())
        return "";
    // Web links carry the code as the parameter `c`, links to the game as the segment after the
    // host. The first valid one wins, so an invalid `c` still leaves the second form a chance.
    for (const std::string& found : {link_reader::parameter(link, "c"), link_reader::segment_after(link, APP_HOST)})
        if (const std::string code = upper(found); is_valid_code(code))
            return code;
    return "";
}

bool TournamentLink::looks_like_link(std::string_view text)
{
    return !_find_link(text).empty();
}
