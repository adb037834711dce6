#include "engine/base/iso_text.h"
#include <algorithm>
#include <ctime>

std::int64_t iso_to_unix_ms(const std::string& text)
{
    std::tm time{};
    if (!strptime(text.c_str(), "%Y-%m-%dT%H:%M:%S", &time))
        return 0;
    return std::max<std::int64_t>(0, timegm(&time)) * 1000;
}
