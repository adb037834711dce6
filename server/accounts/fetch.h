#pragma once
#include "engine/base/json.h"

/// Returns the JSON document at this address, or null if none comes in time. Waits for the reply, so call it in the
/// background.
///
/// An "https://…" address needs a valid certificate, and redirections to other hosts aren't followed.
Json fetch_json(const std::string& address);
