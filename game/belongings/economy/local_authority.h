#pragma once
#include "engine/base/json.h"

/// Decides in place of the back end what the player has, so that authors can try the game without one. Only their
/// program holds such a thing.
class LocalAuthority {
public:
    /// As the back end would answer, with all that he has by then as `economy`.
    virtual Json answer(const std::string& rpc, const Json& payload) = 0;

protected:
    ~LocalAuthority() = default;
};
