#include "server/ads/countries_by_address.h"
#include "engine/base/text.h"
#include <algorithm>
#include <arpa/inet.h>
#include <cstring>
#include <fstream>

/// An IPv4 address may also be written as a single number.
std::optional<CountriesByAddress::Place> CountriesByAddress::_parse(const std::string& address)
{
    Place place{};
    if (inet_pton(AF_INET6, address.c_str(), place.data()) == 1)
        return place;
    in_addr ipv4{};
    if (inet_aton(address.c_str(), &ipv4) == 0)
        return {};
    place[10] = place[11] = 0xFF;
    std::memcpy(&place[12], &ipv4, sizeof ipv4);
    return place;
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
    std::ranges::sort(_ranges, {}, &Range::first);
}

std::string CountriesByAddress::country_of(const std::string& address) const
{
    const auto place = _parse(address);
    const auto next = place ? std::ranges::upper_bound(_ranges, *place, {}, &Range::first) : _ranges.begin();
    if (next == _ranges.begin() || std::prev(next)->last < *place)
        return "";
    const auto& country = std::prev(next)->country;
    return {country.begin(), country.end()};
}
