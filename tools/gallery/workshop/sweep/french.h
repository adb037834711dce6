#pragma once
#include <string_view>

/// It has an accent of French, or one of its everyday words: perhaps it was never translated.
bool looks_french(std::string_view text);
