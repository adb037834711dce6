#pragma once
#include "server/base/back_end.h"

/// What whoever runs the game decides about tournaments of players, beside the back end that serves them or without it:
/// "list", "withdraw ABC234 Publicité", as calls.md tells. What came of it, as a text; nothing when that makes no sense
/// or is about nothing that there is.
std::optional<std::string> decide_on_tournaments(BackEnd& back_end, const std::string& words);
