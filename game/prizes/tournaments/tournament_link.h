#pragma once
#include <string>

/// The code by which players find a tournament, and links that contain it. The back end creates the codes.
class TournamentLink {
public:
    static constexpr std::string_view WEB_PATH = "/tournoi/", APP_HOST = "tournoi";

    static bool is_valid_code(std::string_view code);

    // The links are "" if the code is invalid. Its case doesn't matter.
    /// A link to the game's website; also "" if the game has none.
    static std::string web_url(std::string_view code);
    /// A link that only works on devices with the game.
    static std::string app_url(std::string_view code);

    // These look at the first link to a tournament in the text.
    /// Returns "" if there is no link or its code is invalid.
    static std::string extract_code(std::string_view text);
    /// True if there is one, even if its code is invalid.
    static bool looks_like_link(std::string_view text);
};
