#pragma once
#include <string>

/// Returns a text for a player who can't join a match, or "" for an unknown code.
std::string join_refusal_text(std::string_view code);
