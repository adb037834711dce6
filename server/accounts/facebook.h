#pragma once
#include "engine/base/json.h"

/// Its access tokens say nothing by themselves: Facebook tells whose one is, and whether it was given to this game.
/// Gives that player's id there, or "". This waits for the answer: have it done aside.
///
/// `game`: {"address": "https://…", "app_id": …, "app_secret": …}
std::string owner_at_facebook(const Json& game, const std::string& access_token);
