#pragma once
#include <string>

/// The account that this device stays signed in to. Stored in `account.cfg`, which only the player can read.
struct SavedAccount {
    std::string refresh_token; ///< "" if there is none
    std::string email;
    std::string display_name; ///< once the player has confirmed it
    std::string provider; ///< "email", "google", "apple", "game_center" or "facebook"
    std::string country;
    std::string host; ///< the server that the token is for; no other gets to see it

    static SavedAccount load();
    void save() const;
};

/// Returns a secret of this device, by which a back end recognizes its guest. Signing out doesn't delete it.
std::string device_identifier();
