#pragma once
#include "engine/scene/node.h"
#include "game/connections/online/calls/records.h"
#include <unordered_map>

/// The players' names, as far as the game has received them; it never asks for more. Also keeps the player's own
/// account up to date.
class PlayerIdentity : public Node {
public:
    static constexpr const char* UNKNOWN_NAME = "Joueur"; ///< in French

    // Names
    /// Returns the player's name, or a generic one if it isn't known. `hint` is a name that came with the id, for
    /// players who aren't known yet.
    std::string resolve(const std::string& user_id, const std::string& hint = "") const;
    /// Returns and remembers the name of a player that the back end has sent.
    std::string resolve_entry(const std::string& user_id, const std::string& username, const std::string& display_name);
    std::string resolve_entry(const FriendRecord& entry)
    {
        return resolve_entry(entry.id, entry.username, entry.display_name);
    }
    /// Returns the name of a player who has no other, such as "Joueur 3F9C".
    static std::string generic_name(const std::string& user_id);
    /// Translates a name that the back end has made up, and returns others unchanged. For names that come without an
    /// id.
    static std::string translated(const std::string& name);
    /// Ignores names that are empty or made up.
    void remember(const std::string& user_id, const std::string& display_name);
    /// Returns a text such as "@zoe" to show under the name, or "" if it would repeat the name.
    static std::string handle_for(const std::string& display_name, const std::string& username);

    // The player's own name
    bool is_me(const std::string& user_id) const;
    std::string my_display_name() const;
    /// True if the player already has a name of their own.
    bool has_identity() const;
    Task<> refresh_async();
    /// The name of the player's own account may have changed.
    Signal<> identity_changed;

private:
    void ready() override;
    void _learn_from_match_start();

    std::unordered_map<std::string, std::string> _names;
    bool _is_refreshing = false;
};
