#pragma once
#include <cstdint>
#include <string>

/// Writes a number for people, with separators between thousands: "1 500" with a non-breaking space, or "1,500" in
/// English.
std::string amount_text(std::int64_t number);
/// Writes a number for people, with that many decimals: "0,90", or "0.90" in English.
std::string decimal_text(double number, int decimals);
