#pragma once
#include <string>

/// The code by which others find a private room, and the links that carry it. The back end makes the codes.
class InviteLink {
public:
    /// Whose pages lead into the game: "example.com". Without one, links are the game's own.
    static std::string web_host;
    /// To those of the public web site, or else of the back end: the published one, or `chosen_server`. One that is
    /// found by a port is there to try things out, and has none.
    static void lead_to_pages(const std::string& chosen_server);
    static constexpr std::string_view APP_SCHEME = "tamoludo", APP_HOST = "join", WEB_PATH = "/join/";
    /// Without signs that look alike.
    static constexpr std::string_view CODE_ALPHABET = "ABCDEFGHJKMNPQRSTUVWXYZ23456789";
    static constexpr std::size_t CODE_LENGTH = 6;

    static bool is_valid_code(std::string_view code);

    // All of them are "" when that is no code, whose case does not matter.
    static std::string web_url(std::string_view code);
    static std::string app_url(std::string_view code);
    /// What a host sends to his friends: the link, and the code for those who type it.
    static std::string share_text(std::string_view code);

    /// The code in whatever a player types or pastes; "" when there is none.
    static std::string extract_code(std::string_view text);
    static bool looks_like_link(std::string_view text);
};
