#pragma once
#include "engine/base/json.h"

/// Asks Facebook whose access token this is, as the token itself doesn't tell, and whether it was issued for this game.
/// Returns the player's id at Facebook, or "". Waits for the reply, so call it in the background.
///
/// `game`: {"address": "https://…", "app_id": …, "app_secret": …}
std::string owner_at_facebook(const Json& game, const std::string& access_token);
