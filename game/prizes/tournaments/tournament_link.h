#pragma once
#include <string>

/// The code by which players find a tournament, and the links that carry it. The back end makes the codes.
class TournamentLink {
public:
    static constexpr std::string_view WEB_PATH = "/tournoi/", APP_HOST = "tournoi";

    static bool is_valid_code(std::string_view code);

    // All of them are "" when that is no code, whose case does not matter.
    /// On the game's web site; also "" while it has none.
    static std::string web_url(std::string_view code);
    /// Only a device with the game knows what to do with it.
    static std::string app_url(std::string_view code);

    // Of the first link to a tournament in the text
    static std::string extract_code(std::string_view text);
    /// Whether there is one, whatever its code.
    static bool looks_like_link(std::string_view text);
};
