#pragma once
#include <string>

/// Why the back end lets somebody into no match, in the player's words; "" for a code that it has no text for.
std::string join_refusal_text(std::string_view code);
