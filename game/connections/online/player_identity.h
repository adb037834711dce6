#pragma once
#include "engine/scene/node.h"
#include "game/connections/online/calls/records.h"
#include <unordered_map>

/// What players go by. It knows the names that have passed through the game, asks nobody for more, and keeps the
/// player's own account up to date.
class PlayerIdentity : public Node {
public:
    // Names; none is ever empty
    /// `hint` is a name that came with the question.
    std::string resolve(const std::string& user_id, const std::string& hint = "") const;
    /// Of somebody whom the back end has told about; remembers it.
    std::string resolve_entry(const std::string& user_id, const std::string& username, const std::string& display_name);
    std::string resolve_entry(const FriendRecord& entry)
    {
        return resolve_entry(entry.id, entry.username, entry.display_name);
    }
    /// For whoever has no other name: "Joueur 3F9C".
    static std::string generic_name(const std::string& user_id);
    /// A name that came without its player's id. Those that the back end made up are in its language.
    static std::string translated(const std::string& name);
    /// Empty ones are ignored.
    void remember(const std::string& user_id, const std::string& display_name);
    /// "@zoe", to stand under a name; "" when it would say the same.
    static std::string handle_for(const std::string& display_name, const std::string& username);

    // The player himself
    bool is_me(const std::string& user_id) const;
    std::string my_display_name() const;
    /// He has a name of his own already.
    bool has_identity() const;
    Task<> refresh_async();
    /// His own account may have another name now.
    Signal<> identity_changed;

private:
    void ready() override;
    void _learn_from_match_start();

    std::unordered_map<std::string, std::string> _names;
    bool _is_refreshing = false;
};
