#pragma once
#include <string>

/// Knows who has blocked whom. Provided by the module for friends; without it nobody has blocked anybody.
class BlockList {
public:
    /// True if one of the two players has blocked the other.
    virtual bool is_blocked(const std::string& one, const std::string& other) const = 0;

protected:
    ~BlockList() = default;
};
