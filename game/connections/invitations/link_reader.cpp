#include "game/connections/invitations/link_reader.h"
#include "engine/base/text.h"
#include "game/connections/invitations/invite_link.h"
#include <charconv>

static char _lower(char letter)
{
    return letter >= 'A' && letter <= 'Z' ? char(letter + 'a' - 'A') : letter;
}

static bool _remove_start(std::string_view& text, std::string_view beginning)
{
    // A text shorter than the beginning is unequal. `text` changes only on success, so callers can
    // try alternatives with `||`.
    if (!std::ranges::equal(text.substr(0, beginning.size()), beginning, {}, _lower, _lower))
        return false;
    text.remove_prefix(beginning.size());
    return true;
}

static bool _begins_with_link(std::string_view text, std::string_view page, std::string_view app_host)
{
    if (_remove_start(text, InviteLink::APP_SCHEME))
        return _remove_start(text, "://") && _remove_start(text, app_host);
    if (InviteLink::web_host.empty() || !(_remove_start(text, "https://") || _remove_start(text, "http://")))
        return false;
    const std::string address = fmt::format("{}{}", InviteLink::web_host, page);
    return _remove_start(text, address) || (_remove_start(text, "www.") && _remove_start(text, address));
}

std::string_view link_reader::up_to(std::string_view text, const char* characters)
{
    return text.substr(0, text.find_first_of(characters));
}

std::string_view link_reader::find(std::string_view text, std::string_view page, std::string_view app_host)
{
    for (std::size_t i = 0; i < text.size(); i++)
        if (_begins_with_link(text.substr(i), page, app_host))
            return up_to(text.substr(i), " \t\r\n\v\f");
    return {};
}

/// Decodes the escapes of a link, such as "%41" for "A".
static std::string _decoded(std::string_view text)
{
    std::string decoded;
    while (!text.empty()) {
        const std::string_view escape = text.substr(0, 3);
        unsigned byte = 0;
        // Both digits must be read: "%41" gives byte 65, "A", while "%4G" or a "%" near the end is
        // copied as it stands.
        const bool is_escape = escape.size() == 3 && escape[0] == '%'
            && std::from_chars(&escape[1], escape.end(), byte, 16).ptr == escape.end();
        decoded += is_escape ? char(byte) : text[0];
        text.remove_prefix(is_escape ? 3 : 1);
    }
    return decoded;
}

std::string link_reader::parameter(std::string_view link, std::string_view name)
{
    // Without a "?", the minimum is the last index, so nothing is left to split. For an empty
    // link, size() - 1 wraps to npos and the 1 added below wraps it back to 0.
    const std::size_t question = std::min(link.find('?'), link.size() - 1);
    for (const std::string& part : split(up_to(link.substr(question + 1), "#"), "&")) {
        std::string_view value = part;
        // Requiring "=" right after the name keeps "c" from matching "code=5". Decoding comes
        // after the split, so an escaped "&" stays in the value.
        if (_remove_start(value, name) && _remove_start(value, "="))
            return _decoded(value);
    }
    return "";
}

std::string link_reader::segment_after(std::string_view link, std::string_view place)
{
    const auto segments = split(up_to(link, "?#"), "/");
    // Only the segment is put in lower case, so `place` must be given that way.
    const auto found = std::ranges::find(segments, place, [](const std::string& segment) { return lower(segment); });
    // The distance is 0 if nothing was found and 1 if `place` comes last; neither has a next
    // segment.
    return segments.end() - found > 1 ? found[1] : "";
}
