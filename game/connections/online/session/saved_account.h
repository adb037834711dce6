#pragma once
#include <string>

/// The account that this device stays signed in to, kept in `account.cfg`. Only the player can read that file.
struct SavedAccount {
    std::string refresh_token; ///< empty: there is none
    std::string email;
    std::string display_name; ///< once the player has confirmed it
    std::string provider; ///< "email", "google", "apple", "game_center" or "facebook"
    std::string country;
    std::string host; ///< whose token it is: no other server gets to see it

    static SavedAccount load();
    void save() const;
};

/// A text that this device alone knows, and by which a back end knows its guest again. A logout leaves it.
std::string device_identifier();
