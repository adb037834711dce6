#pragma once
#include <string>

/// The names of players who have not chosen one yet.
struct MadeUpName {
    /// Returns a name such as "joueur-3f9c0de1a2", by which the account can be found.
    static std::string username(const std::string& user_id);
    /// Returns the name that other players see, such as "Joueur 3F9C".
    static std::string shown(const std::string& user_id);
};
