/*
 * Builds the links and the text that carry an invitation code, and finds the code in a text that
 * is pasted or typed. Codes go out only after `_code_in` has tidied and checked them.
 * `extract_code` first takes the whole text for a code, then looks into the first link. Failure is
 * an empty string throughout. `web_host` must be set beforehand: while it is empty, web links are
 * neither built nor recognised, and `share_text` falls back on the app's own link.
 */
#include "game/invitations/invite_link.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include <charconv>

std::string InviteLink::web_host;

bool InviteLink::is_valid_code(std::string_view code)
{
    return code.size() == CODE_LENGTH && code.find_first_not_of(CODE_ALPHABET) == code.npos;
}

/// "" when it is no code. Some write it in halves, as it is shown to be read out.
static std::string _code_in(std::string_view text)
{
    std::string code = trimmed(text);
    std::erase_if(code, [](char sign) { return sign == ' ' || sign == '-'; });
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

static char _small(char letter)
{
    return letter >= 'A' && letter <= 'Z' ? char(letter + 'a' - 'A') : letter;
}

/// Whatever the case of its letters.
static bool _take(std::string_view& text, std::string_view beginning)
{
    // A text shorter than `beginning` differs in length and fails. `text` is shortened only on
    // success, so callers can try one beginning after another on it.
    if (!std::ranges::equal(text.substr(0, beginning.size()), beginning, {}, _small, _small))
        return false;
    text.remove_prefix(beginning.size());
    return true;
}

static bool _begins_with_link(std::string_view text)
{
    if (_take(text, InviteLink::APP_SCHEME))
        return _take(text, "://");
    if (InviteLink::web_host.empty() || !(_take(text, "https://") || _take(text, "http://")))
        return false;
    const std::string page = InviteLink::web_host + "/join";
    return _take(text, page) || (_take(text, "www.") && _take(text, page));
}

static std::string_view _up_to(std::string_view text, const char* signs)
{
    return text.substr(0, text.find_first_of(signs));
}

/// The first one, up to the next blank; empty when there is none.
static std::string_view _find_link(std::string_view text)
{
    // Tries every position, so a link is also found right after a bracket or a quotation mark.
    for (std::size_t i = 0; i < text.size(); i++)
        if (_begins_with_link(text.substr(i)))
            return _up_to(text.substr(i), " \t\r\n\v\f");
    return {};
}

/// "%41" is "A".
static std::string _decoded(std::string_view text)
{
    std::string decoded;
    while (!text.empty()) {
        const std::string_view code = text.substr(0, 3);
        unsigned sign = 0;
        // Both digits must be hexadecimal: "%4z", or "%4" at the end, stays as it is written.
        const bool is_coded =
            code.size() == 3 && code[0] == '%' && std::from_chars(&code[1], code.end(), sign, 16).ptr == code.end();
        decoded += is_coded ? char(sign) : text[0];
        text.remove_prefix(is_coded ? 3 : 1);
    }
    return decoded;
}

/// The value of "c" in "…?a=1&c=2#place".
static std::string _code_parameter(std::string_view link)
{
    // Without a "?", `find` returns the largest number, and the minimum makes it the last index,
    // so that `substr` below gives an empty text instead of throwing. `link` must not be empty, or
    // `size() - 1` would wrap round.
    const std::size_t question = std::min(link.find('?'), link.size() - 1);
    for (const std::string& part : split(_up_to(link.substr(question + 1), "#"), "&")) {
        std::string_view value = part;
        if (_take(value, "c="))
            return _decoded(value);
    }
    return "";
}

static std::string_view _last_segment(std::string_view link)
{
    link = _up_to(link, "?#");
    while (link.ends_with('/'))
        link.remove_suffix(1);
    // Without a slash, `npos + 1` is 0 and the whole rest is returned.
    return link.substr(link.rfind('/') + 1);
}

std::string InviteLink::extract_code(std::string_view text)
{
    if (const std::string code = _code_in(text); !code.empty())
        return code;
    const std::string_view link = _find_link(text);
    if (link.empty())
        return "";
    // `web_url` puts the code into "c", `app_url` into the last segment. Both are tried for either
    // kind of link, "c" first.
    for (const std::string& code : {upper(_code_parameter(link)), upper(_last_segment(link))})
        if (is_valid_code(code))
            return code;
    return "";
}

bool InviteLink::looks_like_link(std::string_view text)
{
    return !_find_link(text).empty();
}
