#pragma once
#include <string>

/// With whom the player has written. Provided by the room for messages; without it, with nobody.
class Correspondence {
public:
    virtual bool has_conversation(const std::string& user_id) const = 0;

protected:
    ~Correspondence() = default;
};
