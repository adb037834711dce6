#pragma once
#include <string>

/// Knows with whom the player has exchanged messages. The messages module provides it as a service; without it, the
/// player has written to nobody.
class Correspondence {
public:
    virtual bool has_conversation(const std::string& user_id) const = 0;

protected:
    ~Correspondence() = default;
};
