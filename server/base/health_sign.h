#pragma once
#include "engine/base/json.h"

/// Adds something to what `health` tells whoever looks after the back end.
class HealthSign {
public:
    virtual void tell(Json& health) = 0;

protected:
    ~HealthSign() = default;
};
