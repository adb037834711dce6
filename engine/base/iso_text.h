#pragma once
#include <cstdint>
#include <string>

/// "2026-01-31T12:00:00.25Z" as Unix time in milliseconds, whole seconds alone; 0 when it is no such time.
std::int64_t iso_to_unix_ms(const std::string& text);

/// As people write it: "2026-01-31", "2026-01-31 18:00" or all of it. In Unix seconds, and 0 when it is no such time.
std::int64_t written_time(std::string text);
