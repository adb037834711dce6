#pragma once
#include "engine/base/json.h"

/// The JSON that stands at that address; null when none comes in time. This waits for it: have it done aside.
///
/// An "https://…" is asked only when its certificate is right, and leads to no other machine.
Json fetch_json(const std::string& address);
