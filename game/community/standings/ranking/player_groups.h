#pragma once
#include <string>

/// The groups that the player belongs to. Provided by the room for groups; without it he is in none.
class PlayerGroups {
public:
    virtual int count() const = 0;
    /// Of the one that he compares himself with; "" when there is none.
    virtual std::string first_group_id() const = 0;

protected:
    ~PlayerGroups() = default;
};
