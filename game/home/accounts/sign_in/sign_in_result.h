#pragma once
#include "engine/base/json.h"

/// The provider's proof that the player has an account there, or an error message.
struct SignInResult {
    bool ok = false;
    std::string error = ""; ///< text for the player, in French or already translated
    std::string id_token = ""; ///< of Google and Apple
    std::string access_token = ""; ///< of Facebook
    Json payload = Json::object(); ///< of Game Center
    bool superseded = false; ///< a newer call has taken over and returns its own result
};
