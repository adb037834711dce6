#pragma once
#include "engine/base/json_object.h"
#include <cstdint>
#include <nlohmann/json.hpp>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// A JSON value, for data that crosses the program's boundaries: files, messages and free-form event records. Keys keep
/// the order in which they were added, and integers of up to 64 bits stay integers.
using Json = nlohmann::basic_json<JsonObject>;

/// Returns nullopt if `text` isn't JSON or is nested too deeply.
std::optional<Json> parse_json(std::string_view text);

/// Writes the value on one line, for files and other programs. Invalid UTF-8 is replaced.
std::string to_text(const Json& value);

/// Compares without regard to the order of keys; 2 equals 2.0.
bool same_value(const Json& a, const Json& b);

/// Lenient readers for data from outside. They return the fallback if the key is missing, the value has another type or
/// the number is out of range. Fractions are cut off.
std::int64_t int_in(const Json& object, std::string_view key, std::int64_t fallback = 0);
/// Like `int_in`, but for an int: for numbers that are always small, such as an id, a seat or a count.
int int32_in(const Json& object, std::string_view key, int fallback = 0);
/// Returns the numbers of a list that fit an int. Everything else in the list is skipped.
std::vector<int> ints_in(const Json& object, std::string_view key);
double real_in(const Json& object, std::string_view key, double fallback = 0);
bool bool_in(const Json& object, std::string_view key, bool fallback = false);
std::string text_in(const Json& object, std::string_view key, std::string_view fallback = "");
/// Returns the list or dictionary under `key`, or an empty one that lives forever.
const Json& list_in(const Json& object, std::string_view key);
const Json& dictionary_in(const Json& object, std::string_view key);

/// Converts a number of any type to an integer. Returns nullopt if the value isn't a number or doesn't fit.
std::optional<std::int64_t> whole_number(const Json& value);
