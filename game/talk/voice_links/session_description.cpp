/*
 * Reads and writes the text with which two devices agree on a data channel connection, and reads
 * the addresses of STUN and TURN servers. Both parsers cut views off the front of the input with
 * `_take_until()`, copy the pieces into a result and check them at the end, so a caller gets
 * either a complete result or nothing. `text()` writes the same fields that
 * `SessionDescription::parse()` reads, and both share the constants for the protocol and the
 * fingerprint's prefix.
 */
#include "game/talk/voice_links/session_description.h"
#include <algorithm>
#include <charconv>
#include <fmt/format.h>

static constexpr std::string_view PROTOCOL = " UDP/DTLS/SCTP ", FINGERPRINT = "sha-256 ";

// The whole text must be a number from 1 to 65535: "3478x" fails because reading ends before the
// text does, and an empty text fails too. `port` may already be changed when this returns false,
// as with 70000, so callers drop their result then.
static bool _read_port(std::string_view text, int& port)
{
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), port);
    return error == std::errc() && end == text.data() + text.size() && port > 0 && port < 65'536;
}

/// Removes and returns the text before `separator`, or all of it if there is none.
static std::string_view _take_until(std::string_view& text, char separator)
{
    // Without a separator, `find` returns `npos`, which becomes the text's size here. The whole
    // text is then the part, and nothing is left.
    const std::size_t end = std::min(text.find(separator), text.size());
    const std::string_view part = text.substr(0, end);
    text.remove_prefix(std::min(end + 1, text.size()));
    return part;
}

/// True if the text only has letters, digits and `others`, and a valid length.
static bool _is_token(std::string_view text, std::size_t least, std::size_t most, std::string_view others = "+/-_")
{
    // `std::isalnum` is undefined for negative values, which a plain `char` above 127 can have, so
    // the cast must stay.
    return text.size() >= least && text.size() <= most && std::ranges::all_of(text, [&](char c) {
        return std::isalnum(std::uint8_t(c)) || others.find(c) != others.npos;
    });
}

static bool _is_fingerprint(std::string_view text)
{
    // 32 pairs of digits with 31 colons between them make 95 characters. In each group of three,
    // the last one is the colon.
    if (text.size() != 32 * 3 - 1)
        return false;
    for (std::size_t i = 0; i < text.size(); i++)
        if (i % 3 == 2 ? text[i] != ':' : !std::isxdigit(std::uint8_t(text[i])))
            return false;
    return true;
}

std::optional<SessionDescription> SessionDescription::parse(std::string_view sdp)
{
    constexpr std::size_t LONGEST = 16 * 1024;
    if (sdp.size() > LONGEST)
        return {};
    SessionDescription read;
    int media_count = 0;
    bool is_whole = true;
    while (!sdp.empty()) {
        std::string_view line = _take_until(sdp, '\n');
        if (line.ends_with('\r'))
            line.remove_suffix(1);
        // Media lines are counted, so that a description that has audio or video beside the data
        // channels is refused below.
        if (line.starts_with("m=")) {
            media_count++;
            is_whole = is_whole && line.starts_with("m=application ") && line.find(PROTOCOL) != line.npos;
        }
        if (!line.starts_with("a="))
            continue;
        line.remove_prefix(2);
        const std::string_view name = _take_until(line, ':');
        // If an attribute occurs twice, the later one wins. Without "mid" or "sctp-port", the
        // defaults "0" and 5000 stay.
        if (name == "ice-ufrag")
            read.user = line;
        else if (name == "ice-pwd")
            read.password = line;
        else if (name == "fingerprint" && line.starts_with(FINGERPRINT))
            read.fingerprint = line.substr(FINGERPRINT.size());
        else if (name == "setup")
            read.setup = line;
        else if (name == "mid")
            read.media_id = line;
        else if (name == "sctp-port")
            is_whole = is_whole && _read_port(line, read.port);
    }
    // Hexadecimal digits may come in either case. With one spelling, equal fingerprints are also
    // equal as text.
    std::ranges::transform(read.fingerprint, read.fingerprint.begin(), [](char c) { return char(std::toupper(c)); });
    const bool may_begin = read.setup == "active" || read.setup == "passive" || read.setup == "actpass";
    if (!is_whole || media_count != 1 || !_is_token(read.user, 4, 256) || !_is_token(read.password, 22, 256)
        || !_is_fingerprint(read.fingerprint) || !may_begin || !_is_token(read.media_id, 1, 32))
        return {};
    return read;
}

std::string SessionDescription::text() const
{
    return fmt::format("v=0\r\n"
                       "o=- 1 1 IN IP4 127.0.0.1\r\n"
                       "s=-\r\n"
                       "t=0 0\r\n"
                       "a=group:BUNDLE {0}\r\n"
                       "m=application 9{1}webrtc-datachannel\r\n"
                       "c=IN IP4 0.0.0.0\r\n"
                       "a=ice-ufrag:{2}\r\n"
                       "a=ice-pwd:{3}\r\n"
                       "a=ice-options:trickle\r\n"
                       "a=fingerprint:{4}{5}\r\n"
                       "a=setup:{6}\r\n"
                       "a=mid:{0}\r\n"
                       "a=sctp-port:{7}\r\n"
                       "a=max-message-size:65536\r\n",
        media_id, PROTOCOL, user, password, FINGERPRINT, fingerprint, setup, port);
}

std::optional<IceServer> IceServer::parse(std::string_view url)
{
    IceServer server;
    const std::string_view scheme = _take_until(url, ':');
    server.is_relay = scheme == "turn";
    std::string_view address = _take_until(url, '?');
    // By now, `url` only has what followed the question mark.
    server.uses_tcp = url == "transport=tcp";
    if (!server.is_relay && scheme != "stun")
        return {};
    // An IPv6 address has colons itself, so the brackets mark its end. In "[2001:db8::1]:3478",
    // ":3478" is left after the bracket, and dropping the colon leaves the port.
    if (address.starts_with('[')) { // IPv6
        address.remove_prefix(1);
        server.host = _take_until(address, ']');
        _take_until(address, ':');
    } else
        server.host = _take_until(address, ':');
    // An empty rest means that no port was given, which keeps the default of 3478.
    if (!_is_token(server.host, 1, 255, ".-:") || (!address.empty() && !_read_port(address, server.port)))
        return {};
    return server;
}
