#pragma once
#include "engine/base/json.h"

/// Returns what in `configuration.json` has no effect or another one than intended, each with its place and what to
/// write instead.
std::vector<std::string> mistakes_in(const Json& configuration);
/// Returns what is wrong with a text that is no JSON object.
std::string why_no_json(const std::string& text);
