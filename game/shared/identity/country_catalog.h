#pragma once
#include <string>
#include <string_view>
#include <vector>

/// The countries that a player may show beside his name, by code: "FR".
struct CountryCatalog {
    /// A globe, for no country in particular.
    static constexpr std::string_view INTERNATIONAL = "INTL";

    static bool is_iso(std::string_view code);
    static bool is_valid(std::string_view code);
    /// Whatever comes from outside passes here: a code of the catalogue, or "".
    static std::string normalize(std::string_view text);

    /// In the player's language; "" for what is no code.
    static std::string display_name(std::string_view code);
    /// The codes that a player may mean by `query`, the likeliest first: it may be part of a name in either language, a
    /// nickname or the code. All of them, by name, when it is empty. The globe counts only when it is asked for.
    static std::vector<std::string> search(std::string_view query, bool include_international = false);
    /// A name as it is ordered and found: "Côte d'Ivoire" becomes "cote divoire".
    static std::string fold(std::string_view text);
    /// Where a device is at home, from "fr_FR" or "zh-Hans-CN"; "" when that names no country.
    static std::string country_from_locale(std::string_view locale);
};
