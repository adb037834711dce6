#pragma once
#include "engine/base/json.h"

/// Adds something to the reply of the call `health`, which monitors the back end.
class HealthSign {
public:
    virtual void add_to(Json& health) = 0;

protected:
    ~HealthSign() = default;
};
