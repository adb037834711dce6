#pragma once
#include <cstdint>
#include <string>

/// A number as it is written for people, whatever it counts: "1 500" with a blank that does not break, "1,500" in
/// English.
std::string amount_text(std::int64_t number);
