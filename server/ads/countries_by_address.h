#pragma once
#include <array>
#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

/// Finds the country of an IP address in lists of ranges. Each has a line "FIRST,LAST,CC": its first and last address,
/// and the two letters of the country.
class CountriesByAddress {
public:
    void read(const std::filesystem::path& file);
    /// Returns "" if the address is in no range.
    std::string country_of(const std::string& address) const;

private:
    using Address = std::array<std::uint8_t, 16>; ///< IPv4 addresses are mapped to IPv6
    struct Range {
        Address first, last;
        std::array<char, 2> country;
    };
    static std::optional<Address> _parse(const std::string& address);

    std::vector<Range> _ranges; ///< sorted by their first address
};
