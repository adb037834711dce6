/*
 * Reads the values of a call one by one into the caller's variables and keeps the first reason to
 * refuse them. The public methods look a value up through `_find`, which checks its JSON type, and
 * then apply their own limits. An invalid value doesn't stop the reading, so the caller has to
 * look at `refusal` after the last value. Without a given value, `id`, `lines`, `number`, `choice`
 * and the `text` for plain strings check what the variable already holds: a default outside the
 * limits makes the value mandatory.
 */
#include "server/base/given.h"
#include "engine/base/text.h"
#include <set>

// Returns null both for a missing value and for one of the wrong type, but only the latter refuses
// the call. A JSON null is present, so it counts as the wrong type.
const Json* Given::_find(const char* name, bool (Json::*is_right)() const noexcept)
{
    const auto found = _values.find(name);
    if (found == _values.end())
        return nullptr;
    if ((*found.*is_right)())
        return &*found;
    refuse(std::string("invalid_") + name);
    return nullptr;
}

void Given::refuse(std::string reason)
{
    if (_refusal.empty())
        _refusal = std::move(reason);
}

/// Returns false if the text contains line breaks, characters that change the direction of writing or other control
/// characters, except for those in `allowed`.
static bool _is_clean(std::string_view text, std::string_view allowed)
{
    // The check of the size matters for a text that breaks off within a character. Both sides of
    // each comparison are `char`, so the range holds even where `char` is signed.
    const auto follows = [&](std::size_t place, char from, char to) {
        return place < text.size() && text[place] >= from && text[place] <= to;
    };
    for (std::size_t i = 0; i < text.size(); i++) {
        // As a signed `char`, each byte from 0x80 would be less than a space, and "é" would be
        // refused.
        const auto byte = static_cast<unsigned char>(text[i]);
        if ((byte < ' ' || byte == 127) && allowed.find(text[i]) == allowed.npos)
            return false;
        // The second byte decides: "£" is C2 A3 and passes, while C2 85 is a control character.
        if (byte == 0xC2 && follows(i + 1, '\x80', '\x9F')) // U+0080 to U+009F
            return false;
        if (byte == 0xE2 && follows(i + 1, '\x80', '\x80') && follows(i + 2, '\xA8', '\xAE')) // U+2028 to U+202E
            return false;
        if (byte == 0xE2 && follows(i + 1, '\x81', '\x81') && follows(i + 2, '\xA6', '\xA9')) // U+2066 to U+2069
            return false;
    }
    return true;
}

void Given::_text(const char* name, std::string& value, int least, int most, std::string_view allowed)
{
    if (const Json* found = _find(name, &Json::is_string))
        value = found->get_ref<const std::string&>();
    // The value itself is not trimmed: "  ab " counts as 2 characters here, but as 5 for `most`,
    // and is stored with its spaces.
    const bool is_short = least > 0 && text_length(trimmed(value)) < least;
    if (is_short || text_length(value) > most || !_is_clean(value, allowed))
        refuse(std::string("invalid_") + name);
}

void Given::text(const char* name, std::string& value, int least, int most)
{
    _text(name, value, least, most, "");
}

void Given::text(const char* name, std::optional<std::string>& value, int least, int most)
{
    // `emplace` starts from an empty text, so the limits apply to what was given and not to an
    // earlier value.
    if (_values.contains(name))
        _text(name, value.emplace(), least, most, "");
}

void Given::lines(const char* name, std::string& value, int least, int most)
{
    _text(name, value, least, most, "\n\t");
}

static bool _is_id(std::string_view text)
{
    return !text.empty() && text.size() <= 64 && std::ranges::all_of(text, [](char c) {
        return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '-' || c == '_'
            || c == '.' || c == ':';
    });
}

void Given::id(const char* name, std::string& value)
{
    if (const Json* found = _find(name, &Json::is_string))
        value = found->get_ref<const std::string&>();
    // This also refuses a missing id if `value` was empty before.
    if (!_is_id(value))
        refuse(std::string("invalid_") + name);
}

void Given::_list(const char* name, std::vector<std::string>& values, int most,
    const std::function<bool(const std::string&)>& is_right)
{
    const Json* found = _find(name, &Json::is_array);
    if (!found)
        return;
    const auto is_text = [&](const Json& text) {
        return text.is_string() && is_right(text.get_ref<const std::string&>());
    };
    // All elements are checked before the first is copied, so a refused list leaves `values`
    // untouched.
    if (int(found->size()) > most || !std::ranges::all_of(*found, is_text))
        return refuse(std::string("invalid_") + name);
    values.insert(values.end(), found->begin(), found->end());
}

void Given::ids(const char* name, std::vector<std::string>& values, int most)
{
    _list(name, values, most, _is_id);
    std::set<std::string> unique_ids;
    // The first of several equal ids stays, and the order is kept. Repeated ids have already
    // counted towards `most`: with a limit of 2, "a", "a", "b" is refused.
    std::erase_if(values, [&unique_ids](const std::string& id) { return !unique_ids.insert(id).second; });
}

void Given::texts(const char* name, std::vector<std::string>& values, int most, int longest)
{
    _list(name, values, most,
        [longest](const std::string& text) { return text_length(text) <= longest && _is_clean(text, ""); });
}

std::int64_t Given::_whole(const char* name, std::int64_t value, std::int64_t least, std::int64_t most)
{
    const Json* found = _find(name, &Json::is_number);
    // `number` is empty if the JSON number can't be given as a whole one.
    const auto number = found ? whole_number(*found) : value;
    if (number && *number >= least && *number <= most)
        return *number;
    refuse(std::string("invalid_") + name);
    // The old value came from the type T in `number`, so the cast back to T can't change it.
    return value;
}

void Given::flag(const char* name, bool& value)
{
    if (const Json* found = _find(name, &Json::is_boolean))
        value = found->get<bool>();
}

void Given::flag(const char* name, std::optional<bool>& value)
{
    if (_values.contains(name))
        flag(name, value.emplace());
}

void Given::dictionary(const char* name, Json& value)
{
    if (const Json* found = _find(name, &Json::is_object))
        value = *found;
}

void Given::list(const char* name, Json& values, int most)
{
    const Json* found = _find(name, &Json::is_array);
    if (found && int(found->size()) > most)
        return refuse(std::string("invalid_") + name);
    if (found)
        values = *found;
}

void Given::choice(const char* name, std::string& value, std::initializer_list<std::string_view> choices)
{
    if (const Json* found = _find(name, &Json::is_string))
        value = found->get_ref<const std::string&>();
    if (std::ranges::find(choices, std::string_view(value)) == choices.end())
        refuse(std::string("invalid_") + name);
}
