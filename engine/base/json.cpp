/*
 * Parses, writes and compares JSON, and reads single values leniently. Text passes a nesting check
 * before it is parsed. The readers look their key up through `_find` and fall back if it is
 * missing or the type doesn't fit, so callers needn't check the shape of the data first.
 */
#include "engine/base/json.h"
#include <cmath>

/// Functions that walk a value are recursive: unlimited nesting would exhaust the stack.
static bool _is_too_deep(std::string_view text)
{
    constexpr int MOST = 200;
    int depth = 0;
    bool is_quoted = false;
    for (std::size_t i = 0; i < text.size() && depth <= MOST; i++) {
        const char c = text[i];
        // Skips the character after a backslash, so that an escaped quote doesn't end the string.
        // Brackets inside strings don't count towards the depth.
        if (is_quoted)
            i += c == '\\';
        if (c == '"')
            is_quoted = !is_quoted;
        else if (!is_quoted)
            depth += (c == '{' || c == '[') - (c == '}' || c == ']');
    }
    return depth > MOST;
}

std::optional<Json> parse_json(std::string_view text)
{
    if (_is_too_deep(text))
        return {};
    // The arguments mean no callback and no exceptions: a syntax error yields a discarded value
    // instead.
    Json value = Json::parse(text, nullptr, false);
    if (value.is_discarded())
        return {};
    return value;
}

std::string to_text(const Json& value)
{
    // -1 puts everything on one line. Without the replacing handler, invalid UTF-8 would throw.
    return value.dump(-1, ' ', false, Json::error_handler_t::replace);
}

bool same_value(const Json& a, const Json& b)
{
    if (a.is_object() && b.is_object()) {
        if (a.size() != b.size())
            return false;
        // The keys are looked up by name because the object type's own comparison depends on their
        // order. Keys are unique, so equal sizes and a match for each key of `a` are enough.
        for (const auto& [key, value] : a.items()) {
            const auto other = b.find(key);
            if (other == b.end() || !same_value(value, *other))
                return false;
        }
        return true;
    }
    // The order of a list does matter, but objects inside it are again compared without regard to
    // key order.
    if (a.is_array() && b.is_array())
        return a.size() == b.size() && std::equal(a.begin(), a.end(), b.begin(), same_value);
    return a == b;
}

static const Json* _find(const Json& object, std::string_view key)
{
    // A value that isn't an object counts as one without the key, so the readers accept any JSON
    // value.
    if (!object.is_object())
        return nullptr;
    const auto found = object.find(key);
    return found == object.end() ? nullptr : &*found;
}

std::optional<std::int64_t> whole_number(const Json& value)
{
    // This must come before the next check, which is true for unsigned numbers too and would let
    // those above INT64_MAX turn negative.
    if (value.is_number_unsigned()) {
        const auto number = value.get<std::uint64_t>();
        return number <= std::uint64_t(INT64_MAX) ? std::optional(std::int64_t(number)) : std::nullopt;
    }
    if (value.is_number_integer())
        return value.get<std::int64_t>();
    if (value.is_number_float()) {
        const double number = value.get<double>();
        // The limit lies just below 2^63, about 9.223e18, beyond which the conversion would be
        // undefined. NaN fails the comparison too. -2.9 becomes -2.
        if (std::abs(number) < 9.2e18)
            return std::int64_t(number);
    }
    return {};
}

std::int64_t int_in(const Json& object, std::string_view key, std::int64_t fallback)
{
    const Json* value = _find(object, key);
    return value ? whole_number(*value).value_or(fallback) : fallback;
}

static std::optional<int> _int32(const Json& value)
{
    const auto number = whole_number(value);
    // The number must survive the round trip: 3,000,000,000 would come back as -1,294,967,296, so
    // it gives nullopt.
    return number && *number == int(*number) ? std::optional(int(*number)) : std::nullopt;
}

int int32_in(const Json& object, std::string_view key, int fallback)
{
    const Json* value = _find(object, key);
    return value ? _int32(*value).value_or(fallback) : fallback;
}

std::vector<int> ints_in(const Json& object, std::string_view key)
{
    std::vector<int> numbers;
    for (const Json& value : list_in(object, key))
        if (const auto number = _int32(value))
            numbers.push_back(*number);
    return numbers;
}

double real_in(const Json& object, std::string_view key, double fallback)
{
    const Json* value = _find(object, key);
    return value && value->is_number() ? value->get<double>() : fallback;
}

bool bool_in(const Json& object, std::string_view key, bool fallback)
{
    const Json* value = _find(object, key);
    return value && value->is_boolean() ? value->get<bool>() : fallback;
}

std::string text_in(const Json& object, std::string_view key, std::string_view fallback)
{
    const Json* value = _find(object, key);
    return value && value->is_string() ? value->get<std::string>() : std::string(fallback);
}

const Json& list_in(const Json& object, std::string_view key)
{
    // Static, because the function returns a reference. A list that is found belongs to `object`
    // and lives no longer than it does.
    static const Json EMPTY = Json::array();
    const Json* value = _find(object, key);
    return value && value->is_array() ? *value : EMPTY;
}

const Json& dictionary_in(const Json& object, std::string_view key)
{
    static const Json EMPTY = Json::object();
    const Json* value = _find(object, key);
    return value && value->is_object() ? *value : EMPTY;
}
