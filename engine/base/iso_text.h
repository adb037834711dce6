#pragma once
#include <cstdint>
#include <string>

/// Converts a time such as "2026-01-31T12:00:00.25Z" to Unix time in milliseconds, without fractions of a second.
/// The time is read as UTC, even if a time zone follows. Returns 0 if `text` isn't such a time.
std::int64_t iso_to_unix_ms(const std::string& text);

/// Converts a time as people write it ("2026-01-31", "2026-01-31 18:00" or the full form) to Unix time in seconds.
/// The time is read as UTC, too. Returns 0 if `text` isn't such a time.
std::int64_t written_time(std::string text);
