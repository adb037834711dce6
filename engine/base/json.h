#pragma once
#include "engine/base/json_object.h"
#include <cstdint>
#include <nlohmann/json.hpp>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// Values at the edges: files, messages and open event records. Keys keep the order in which they were added; whole
/// numbers stay whole, to 64 bits.
using Json = nlohmann::basic_json<JsonObject>;

/// Nothing when `text` is not JSON.
std::optional<Json> parse_json(std::string_view text);

/// On one line, for files and other machines. Bytes that are no text are replaced.
std::string to_text(const Json& value);

/// Equal whatever the order of keys, and 2 equals 2.0.
bool same_value(const Json& a, const Json& b);

/// Lenient readers for what comes from outside: an absent key, a value of another kind or a number out of range gives
/// the fallback; reals are cut towards zero.
std::int64_t int_in(const Json& object, std::string_view key, std::int64_t fallback = 0);
/// The same for an int, for numbers that are small by nature: an id, a seat, a count.
int int32_in(const Json& object, std::string_view key, int fallback = 0);
/// The whole numbers of a list that fit an int; whatever else it holds is left out.
std::vector<int> ints_in(const Json& object, std::string_view key);
double real_in(const Json& object, std::string_view key, double fallback = 0);
bool bool_in(const Json& object, std::string_view key, bool fallback = false);
std::string text_in(const Json& object, std::string_view key, std::string_view fallback = "");
/// The list or dictionary under `key`, or an empty one that stays valid.
const Json& list_in(const Json& object, std::string_view key);
const Json& dictionary_in(const Json& object, std::string_view key);

/// A number of any kind as a whole one; nothing when it is no number or does not fit.
std::optional<std::int64_t> whole_number(const Json& value);
