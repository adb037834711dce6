#pragma once
#include "engine/base/json.h"

/// What a provider has given to prove that the player has an account there, or why it has not.
struct SignInResult {
    bool ok = false;
    std::string error = ""; ///< a French text for the player
    std::string id_token = ""; ///< of Google and Apple
    std::string access_token = ""; ///< of Facebook
    Json payload = Json::object(); ///< of Game Center
    bool superseded = false; ///< a newer call has taken over and will tell by itself
};
