#pragma once
#include <string>

// How what the player saves is named on his device.

/// Letters without accents, digits, "_" and "-", at most 200; a single "_" for whatever stands between them.
std::string plain_file_name(std::string_view name);
/// "2026-12-24T18:30:00", by the player's clock.
std::string timestamp_now();
