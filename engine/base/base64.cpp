/*
 * Converts between bytes and Base64 text with sodium, in the alphabet that the form selects.
 */
#include "engine/base/base64.h"
#include <sodium.h>

static int _variant(Base64 form)
{
    return form == Base64::PLAIN ? sodium_base64_VARIANT_ORIGINAL : sodium_base64_VARIANT_URLSAFE_NO_PADDING;
}

std::string to_base64(std::string_view bytes, Base64 form)
{
    std::string text(sodium_base64_encoded_len(bytes.size(), _variant(form)), '\0');
    sodium_bin2base64(
        text.data(), text.size(), reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size(), _variant(form));
    text.pop_back(); // the terminating null
    return text;
}

std::string from_base64(std::string_view text, Base64 form)
{
    // Decoding never yields more bytes than there are characters, so this is room enough.
    std::string bytes(text.size(), '\0');
    std::size_t size = 0;
    const bool is_right = sodium_base642bin(reinterpret_cast<unsigned char*>(bytes.data()), bytes.size(), text.data(),
                              text.size(), nullptr, &size, nullptr, _variant(form))
        == 0;
    // Without an end pointer, sodium also fails on leftover characters; a failure returns nothing,
    // not the part decoded so far.
    bytes.resize(is_right ? size : 0);
    return bytes;
}
