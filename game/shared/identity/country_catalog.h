#pragma once
#include <string>
#include <string_view>
#include <vector>

/// The countries that players can show next to their names, as codes such as "FR".
struct CountryCatalog {
    /// A globe, for no country in particular.
    static constexpr std::string_view INTERNATIONAL = "INTL";

    static bool is_iso(std::string_view code);
    static bool is_valid(std::string_view code);
    /// Returns the code in capitals and without spaces, or "" if it is invalid. Use it for everything that comes from
    /// outside.
    static std::string normalize(std::string_view raw);

    /// Returns the translated name, or "" for an unknown code.
    static std::string display_name(std::string_view code);
    /// Returns the codes that match the query, the best matches first. The query can be part of a French or English
    /// name or of a nickname, or the code. An empty query matches all countries, sorted by name. INTERNATIONAL is only
    /// included if `include_international` is set.
    static std::vector<std::string> search(std::string_view query, bool include_international = false);
    /// Simplifies a name for sorting and searching: "Côte d'Ivoire" becomes "cote divoire".
    static std::string fold(std::string_view text);
    /// Returns the country of a locale such as "fr_FR" or "zh-Hans-CN", or "" if it names none.
    static std::string country_from_locale(std::string_view locale);
};
