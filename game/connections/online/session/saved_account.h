#pragma once
#include <string>

/// The names of the ways to sign in, as they are stored and sent.
inline constexpr char PROVIDER_EMAIL[] = "email", PROVIDER_GOOGLE[] = "google", PROVIDER_APPLE[] = "apple",
                      PROVIDER_GAME_CENTER[] = "game_center", PROVIDER_FACEBOOK[] = "facebook";

/// The account that this device stays signed in to. Stored in `account.cfg`, which only the player can read.
struct SavedAccount {
    std::string refresh_token; ///< "" if there is none
    std::string email;
    std::string display_name; ///< once the player has confirmed it
    std::string provider; ///< one of PROVIDER_…
    std::string country;
    std::string host; ///< the server that the token is for; no other gets to see it

    static SavedAccount load();
    void save() const;
};

/// Returns a secret of this device, by which a back end recognizes its guest. Signing out doesn't delete it.
std::string device_identifier();
