/*
 * Accepts a picture reference from JSON only if its whole text has the expected form, and turns
 * everything else, including values that aren't strings, into "".
 */
#include "game/identity/profile_picture_codec.h"

std::string ProfilePictureCodec::sanitize_ref(const Json& value)
{
    constexpr std::string_view BEGINNING = "tamo-pp://v1/", DIGITS = "0123456789", HEX_DIGITS = "0123456789abcdef";
    const std::string* text = value.is_string() ? &value.get_ref<const std::string&>() : nullptr;
    if (!text || !text->starts_with(BEGINNING))
        return "";
    const std::string_view rest = std::string_view(*text).substr(BEGINNING.size());
    const auto slash = rest.find('/');
    if (slash == rest.npos)
        return "";
    const std::string_view time = rest.substr(0, slash), hash = rest.substr(slash + 1);
    // An empty time has to be refused explicitly, because the search for a foreign character finds
    // none in it.
    const bool is_valid = !time.empty() && time.size() <= 15 && time.find_first_not_of(DIGITS) == time.npos
        && hash.size() == 16 && hash.find_first_not_of(HEX_DIGITS) == hash.npos;
    return is_valid ? *text : "";
}
