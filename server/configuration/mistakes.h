#pragma once
#include "engine/base/json.h"

/// What in `configuration.json` counts for nothing or for something else than was meant: where it stands, and what to
/// write instead.
std::vector<std::string> mistakes_in(const Json& configuration);
/// Where that text, which is no JSON object, goes wrong.
std::string why_no_json(const std::string& text);
