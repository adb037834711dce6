#pragma once
#include <array>
#include <string>
#include <string_view>
#include <vector>

/// The languages of the game. All texts are written in French, and translations are looked up by the French text.
class Localization {
public:
    struct Language {
        std::string_view code;
        std::string_view name; ///< in the language itself
    };
    static constexpr std::string_view SOURCE_LANGUAGE = "fr";
    static constexpr std::string_view DEVICE_FALLBACK_LANGUAGE = "en";
    static constexpr std::array<Language, 2> LANGUAGES = {{{"fr", "Français"}, {"en", "English"}}};

    static std::vector<std::string> codes();
    static bool is_supported(std::string_view code);
    /// Returns the language of a code such as "en-GB", or French if the game doesn't support it.
    static std::string normalize(std::string_view code);
    /// Returns the language for a device: its own, or English if the game doesn't support that.
    static std::string code_for_device(std::string_view device_language);
    /// Returns the language for this device, or French if it has no display, as in tests.
    static std::string default_code();
    static std::string native_name(std::string_view code);
    /// Switches all texts to that language.
    static void apply(std::string_view code);

    /// Translates a French text from the server. Names in it, given in `names` or between « and », stay as they are.
    static std::string server_text(const std::string& text, const std::vector<std::string>& names = {});
};
