#pragma once
#include <array>
#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

/// Tells the country of an address, from lists of ranges: "FIRST,LAST,SN" a line.
class CountriesByAddress {
public:
    void read(const std::filesystem::path& file);
    /// "" when no range holds it.
    std::string country_of(const std::string& address) const;

private:
    using Place = std::array<std::uint8_t, 16>; ///< short addresses stand among the long ones
    struct Range {
        Place first, last;
        std::array<char, 2> country;
    };
    static std::optional<Place> _place_of(const std::string& address);

    std::vector<Range> _ranges; ///< by their first address
};
