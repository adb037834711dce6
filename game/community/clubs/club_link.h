#pragma once
#include <string>

/// Links to a club by its tag, which may contain the code of the player who shares them. Also reads what players type
/// or paste instead. All functions return "" if there is no such link or code.
class ClubLink {
public:
    static constexpr std::string_view WEB_PATH = "/club/", APP_HOST = "club";

    /// A link to the game's website; also "" if the game has none.
    static std::string web_url(std::string_view tag, std::string_view code = "");
    /// A link that only works on devices with the game.
    static std::string app_url(std::string_view tag, std::string_view code = "");

    /// Returns the code in the form that the back end uses: "ABC23" for "ab-c2 3".
    static std::string normalize_ref(std::string_view text);

    // These look at the first link to a club in the text
    static std::string extract_tag(std::string_view text);
    static std::string extract_ref(std::string_view text);
    /// True if there is one, even if its tag is invalid.
    static bool looks_like_link(std::string_view text);
};
