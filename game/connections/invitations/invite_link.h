#pragma once
#include <string>

/// The codes with which other players join a private room, and the links that contain them. The back end creates the
/// codes.
class InviteLink {
public:
    /// The host of the web pages that open the game, such as "example.com". If it is empty, links use the game's own
    /// scheme.
    static std::string web_host;
    /// Sets `web_host` to the public website or, if there is none, to the back end: `chosen_server`, or the published
    /// one. A back end with a port in its address is only for tests and has no such pages.
    static void choose_web_host(const std::string& chosen_server);
    static constexpr std::string_view APP_SCHEME = "tamoludo", APP_HOST = "join", WEB_PATH = "/join/";
    /// Without characters that look alike.
    static constexpr std::string_view CODE_ALPHABET = "ABCDEFGHJKMNPQRSTUVWXYZ23456789";
    static constexpr std::size_t CODE_LENGTH = 6;

    static bool is_valid_code(std::string_view code);

    // All of these return "" if the code isn't valid. Its case doesn't matter.
    static std::string web_url(std::string_view code);
    static std::string app_url(std::string_view code);
    /// Returns the text that a host sends to friends. It contains the link, and the code for those who type it.
    static std::string share_text(std::string_view code);

    /// Finds the code in a text that a player has typed or pasted. Returns "" if there is none.
    static std::string extract_code(std::string_view text);
    static bool looks_like_link(std::string_view text);
};
