#pragma once
#include <string>

/// The groups that the player belongs to. Provided by the module for groups; without it, players have none.
class PlayerGroups {
public:
    virtual int count() const = 0;
    /// Returns the id of the group whose ranking the player sees, or "".
    virtual std::string first_group_id() const = 0;

protected:
    ~PlayerGroups() = default;
};
