#pragma once
#include <cstdint>
#include <string>

// Texts for days and times, in the player's time zone. Times are Unix time in milliseconds.

/// Returns a number that is the same during a whole day and grows by 1 every day. Returns 0 for 0.
std::int64_t day_number(std::int64_t at_ms);
/// Returns "Aujourd'hui", "Hier", "Dimanche", "24 décembre" or "24 décembre 2025", or "" for 0.
std::string day_label(std::int64_t at_ms);
/// Returns a time such as "20:41", or "" for 0.
std::string clock_label(std::int64_t at_ms);
/// 1 is January.
std::string month_name(int month);
/// Returns a date such as "1er mars" or "2 mars".
std::string date_label(int day, int month);
