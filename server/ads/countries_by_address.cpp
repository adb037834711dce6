/*
 * Finds countries by binary search. Lines of the lists become ranges of 16-byte addresses, and a
 * lookup converts its address in the same way, so one comparison serves both IPv4 and IPv6.
 */
#include "server/ads/countries_by_address.h"
#include "engine/base/text.h"
#include <algorithm>
#include <arpa/inet.h>
#include <cstring>
#include <fstream>

/// An IPv4 address may also be written as a single number.
std::optional<CountriesByAddress::Address> CountriesByAddress::_parse(const std::string& address)
{
    Address parsed{};
    if (inet_pton(AF_INET6, address.c_str(), parsed.data()) == 1)
        return parsed;
    in_addr ipv4{};
    if (inet_aton(address.c_str(), &ipv4) == 0)
        return {};
    parsed[10] = parsed[11] = 0xFF;
    std::memcpy(&parsed[12], &ipv4, sizeof ipv4);
    return parsed;
}

void CountriesByAddress::read(const std::filesystem::path& file)
{
    std::ifstream stream(file);
    for (std::string line; std::getline(stream, line);) {
        const auto parts = split(trimmed(line), ",");
        if (parts.size() != 3 || parts[2].size() != 2)
            continue;
        const auto first = _parse(parts[0]), last = _parse(parts[1]);
        if (first && last)
            _ranges.push_back({*first, *last, {parts[2][0], parts[2][1]}});
    }
    // Sorts everything again, so several files can be read one after another.
    std::ranges::sort(_ranges, {}, &Range::first);
}

std::string CountriesByAddress::country_of(const std::string& address) const
{
    const auto parsed = _parse(address);
    // The range before `next` is the last one that starts at or below the address. An unparsable
    // address gets begin(), which returns "" before `*parsed` is used.
    const auto next = parsed ? std::ranges::upper_bound(_ranges, *parsed, {}, &Range::first) : _ranges.begin();
    if (next == _ranges.begin() || std::prev(next)->last < *parsed)
        return "";
    const auto& country = std::prev(next)->country;
    return {country.begin(), country.end()};
}
