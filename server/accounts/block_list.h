#pragma once
#include <string>

/// Who wants nothing to do with whom. Provided by the room for friends; without it nobody minds anybody.
class BlockList {
public:
    /// One of them has blocked the other.
    virtual bool is_blocked(const std::string& one, const std::string& other) const = 0;

protected:
    ~BlockList() = default;
};
