#pragma once
#include <array>
#include <string>
#include <string_view>
#include <vector>

/// The languages of the game. Every text is French; the French text is what its translation is looked up by.
class Localization {
public:
    struct Language {
        std::string_view code;
        std::string_view name; ///< as those who speak it say
    };
    static constexpr std::string_view SOURCE_LANGUAGE = "fr";
    static constexpr std::string_view DEVICE_FALLBACK_LANGUAGE = "en";
    static constexpr std::array<Language, 2> LANGUAGES = {{{"fr", "Français"}, {"en", "English"}}};

    static std::vector<std::string> codes();
    static bool is_supported(std::string_view code);
    /// The language of a code such as "en-GB"; French when the game does not speak it.
    static std::string normalize(std::string_view code);
    /// The same for a device's language; English when the game does not speak it.
    static std::string code_for_device(std::string_view device_language);
    static std::string default_code();
    static std::string native_name(std::string_view code);
    /// Shows all texts in that language from now on.
    static void apply(std::string_view code);

    /// A French text that comes from the server. Names in it, given in `names` or between « and », stay as they are.
    static std::string server_text(const std::string& text, const std::vector<std::string>& names = {});
};
