#pragma once
#include <string>
#include <string_view>

/// The countries that a player may show beside his name, by code: "FR".
struct CountryCatalog {
    /// A globe, for no country in particular.
    static constexpr std::string_view INTERNATIONAL = "INTL";

    static bool is_iso(std::string_view code);
    static bool is_valid(std::string_view code);
    /// Whatever comes from outside passes here: a code of the catalogue, or "".
    static std::string normalize(std::string_view text);
};
