#pragma once
#include <string>

// Names and timestamps of the files that a player saves.

/// Returns at most 200 characters: letters without accents, digits, "_" and "-". Each run of other characters becomes
/// one "_".
std::string sanitize_filename(std::string_view name);
/// Returns the local time, such as "2026-12-24T18:30:00".
std::string timestamp_now();
