#pragma once
#include <cstdint>
#include <string>

// Days as people speak of them, by the calendar on the player's wall. Times are Unix time in milliseconds.

/// The same for all moments of one day, and one more for the next; 0 for 0.
std::int64_t day_number(std::int64_t at_ms);
/// "Aujourd'hui", "Hier", "Dimanche", "24 décembre", "24 décembre 2025"; "" for 0.
std::string day_label(std::int64_t at_ms);
/// "20:41"; "" for 0.
std::string clock_label(std::int64_t at_ms);
/// 1 is January.
std::string month_name(int month);
/// "1er mars", "2 mars".
std::string date_label(int day, int month);
