#pragma once
#include "engine/base/json.h"

/// Profile pictures on their way to the back end and from there.
struct ProfilePictureCodec {
    /// The reference itself when it is one, such as "tamo-pp://v1/1700000000000/0123456789abcdef"; else "".
    static std::string sanitize_ref(const Json& value);
};
