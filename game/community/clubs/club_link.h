#pragma once
#include <string>

/// Links that name a club by its tag, and may bear the code of whoever shares them; and what players type or paste
/// instead. Everything is "" when there is no such thing.
class ClubLink {
public:
    static constexpr std::string_view WEB_PATH = "/club/", APP_HOST = "club";

    /// On the game's web site; also "" while it has none.
    static std::string web_url(std::string_view tag, std::string_view code = "");
    /// Only a device with the game knows what to do with it.
    static std::string app_url(std::string_view tag, std::string_view code = "");

    /// The code as the back end writes it: "ab-c2 3" is "ABC23".
    static std::string normalize_ref(std::string_view text);

    // Of the first link to a club in the text
    static std::string extract_tag(std::string_view text);
    static std::string extract_ref(std::string_view text);
    /// Whether there is one, whatever its tag.
    static bool looks_like_link(std::string_view text);
};
