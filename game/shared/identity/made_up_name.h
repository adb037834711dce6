#pragma once
#include <string>

/// What a player goes by who has chosen no name yet.
struct MadeUpName {
    /// "joueur-3f9c0de1a2", by which his account can be found.
    static std::string username(const std::string& user_id);
    /// "Joueur 3F9C", as others read it.
    static std::string shown(const std::string& user_id);
};
