#pragma once
#include "engine/base/json.h"

/// Decides what the player has in place of the server, so that authors can try the game without one. Only the authors'
/// program has such an object.
class LocalAuthority {
public:
    /// Returns the reply that the server would give. `economy` contains the resulting state.
    virtual Json answer(const std::string& rpc, const Json& payload) = 0;

protected:
    ~LocalAuthority() = default;
};
