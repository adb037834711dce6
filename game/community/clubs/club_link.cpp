/*
 * Builds links to a club and reads them back from text that players paste. Both directions put the
 * tag and the code through the same checks, so a link made here carries only values that the
 * reading side accepts. A link can't do without a valid tag, but an invalid code is merely left
 * out.
 */
#include "game/community/clubs/club_link.h"
#include "engine/base/text.h"
#include "game/connections/invitations/invite_link.h"
#include "game/connections/invitations/link_reader.h"
#include "game/shared/identity/club_rules.h"

static std::string _tag_in(std::string_view text)
{
    const std::string tag = upper(text);
    return ClubRules::is_valid_tag(tag) ? tag : "";
}

static std::string _with_code(std::string link, std::string_view separator, std::string_view text)
{
    // The separator depends on what the link already holds: the web link has its tag in "?c=", so
    // the code follows as "&r=", while in the app link the code is the first parameter and needs
    // "?".
    const std::string code = ClubLink::normalize_ref(text);
    return code.empty() ? link : fmt::format("{}{}r={}", link, separator, code);
}

std::string ClubLink::web_url(std::string_view tag, std::string_view code)
{
    const std::string valid = _tag_in(trimmed(tag));
    return valid.empty() || InviteLink::web_host.empty()
        ? ""
        : _with_code(fmt::format("https://{}{}?c={}", InviteLink::web_host, WEB_PATH, valid), "&", code);
}

std::string ClubLink::app_url(std::string_view tag, std::string_view code)
{
    const std::string valid = _tag_in(trimmed(tag));
    return valid.empty() ? ""
                         : _with_code(fmt::format("{}://{}/{}", InviteLink::APP_SCHEME, APP_HOST, valid), "?", code);
}

std::string ClubLink::normalize_ref(std::string_view text)
{
    constexpr int LONGEST = 16, LENGTH = ClubRules::REF_LENGTH;
    std::string code = upper(text);
    std::erase_if(code, [](char sign) { return std::string_view(" -_.\t").find(sign) != std::string_view::npos; });
    // Measured after the separators are gone, so "Code: ab-c23" counts as the 10 characters of
    // "CODE:ABC23" and yields "ABC23". Anything above 16 is taken for ordinary text.
    const int length = text_length(code);
    if (length < LENGTH || length > LONGEST)
        return "";
    code = text_part(code, length - LENGTH); // people also copy the text before the code
    // Only the part that is kept has to fit the alphabet, so the colon in that example does no
    // harm. This checks the form alone; whether the code exists is for the back end to say.
    return code.find_first_not_of(ClubRules::REF_ALPHABET) == code.npos ? code : "";
}

// ---------------------------------------------------------------------------------------------------------------------
// Reading links

static std::string_view _find_link(std::string_view text)
{
    return link_reader::find(text, "/club", ClubLink::APP_HOST);
}

std::string ClubLink::extract_tag(std::string_view text)
{
    const std::string_view link = _find_link(text);
    if (link.empty())
        return "";
    const std::string tag = _tag_in(link_reader::parameter(link, "c"));
    // Web links carry the tag as a parameter, app links as the segment after the host. An invalid
    // parameter also falls back to the segment.
    return tag.empty() ? _tag_in(link_reader::segment_after(link, APP_HOST)) : tag;
}

std::string ClubLink::extract_ref(std::string_view text)
{
    const std::string_view link = _find_link(text);
    return link.empty() ? "" : normalize_ref(link_reader::parameter(link, "r"));
}

bool ClubLink::looks_like_link(std::string_view text)
{
    return !_find_link(text).empty();
}
