/*
 * Recognises videos by their first bytes, and ties a file to its address by comparing the hash of
 * its content with the one in its name. Both readings of an address go through _file_name, so they
 * agree on what the name is. A failed read yields an empty string, which the checks treat as a
 * mismatch.
 */
#include "game/shared/campaigns/house_ad_video_file.h"
#include "engine/base/text.h"
#include <algorithm>
#include <array>
#include <fmt/format.h>
#include <fstream>
#include <sodium.h>
#include <vector>

static constexpr std::string_view EXTENSION = ".ogv";

bool HouseAdVideoFile::looks_like_ogg_theora(std::string_view head)
{
    // The fixed part of an Ogg page header has 27 bytes, and a table of varying length follows.
    // The Theora mark is therefore searched for from there on instead of being expected at one
    // position.
    constexpr std::size_t PAGE_HEADER_BYTES = 27;
    constexpr std::string_view THEORA_ID = "\x80theora";
    return head.size() >= MIN_HEAD_BYTES && head.starts_with("OggS")
        && head.substr(0, HEAD_BYTES).find(THEORA_ID, PAGE_HEADER_BYTES) != head.npos;
}

std::string HouseAdVideoFile::read_head(const std::filesystem::path& file)
{
    std::string head(HEAD_BYTES, '\0');
    std::ifstream stream(file, std::ios::binary);
    stream.read(head.data(), std::streamsize(head.size()));
    // A file shorter than HEAD_BYTES makes the read fail but still delivers its bytes, so the
    // count decides and not the state of the stream.
    head.resize(std::size_t(std::max<std::streamsize>(stream.gcount(), 0)));
    return head;
}

/// Returns the last part of the address's path, in lower case.
static std::string _file_name(std::string_view address)
{
    std::string name = lower(trimmed(address));
    // The query goes first, because it may contain slashes: "v/Ab.OGV?from=/x" must give "ab.ogv"
    // and not "x". Without a query, npos is cut down to the size; without a slash, npos + 1 is 0
    // and the whole name stays.
    name.resize(std::min(name.find_first_of("?#"), name.size()));
    return name.substr(name.find_last_of("/\\") + 1);
}

bool HouseAdVideoFile::is_video_url(std::string_view address)
{
    return _file_name(address).ends_with(EXTENSION);
}

std::string HouseAdVideoFile::pinned_hash_of_url(std::string_view address)
{
    constexpr std::size_t HASH_LENGTH = 64;
    const std::string name = _file_name(address);
    // The first character that is not a hexadecimal digit must be the dot at position 64, which
    // proves that all 64 before it are digits.
    const bool is_hash = name.size() == HASH_LENGTH + EXTENSION.size() && name.ends_with(EXTENSION)
        && name.find_first_not_of("0123456789abcdef") == HASH_LENGTH;
    return is_hash ? name.substr(0, HASH_LENGTH) : "";
}

bool HouseAdVideoFile::file_matches_hash(const std::filesystem::path& file, std::string_view hash)
{
    // Without the first test, an empty hash would match a file that can't be read, as hash_of_file
    // returns "" for it.
    return !hash.empty() && hash_of_file(file) == lower(hash);
}

// ---------------------------------------------------------------------------------------------------------------------

static std::string _digits(const std::array<unsigned char, crypto_hash_sha256_BYTES>& hash)
{
    std::string digits;
    // Two digits for each byte keep leading zeros: 10 becomes "0a", and 32 bytes give 64 digits.
    for (const unsigned char byte : hash)
        digits += fmt::format("{:02x}", byte);
    return digits;
}

std::string HouseAdVideoFile::hash_of(std::string_view text)
{
    std::array<unsigned char, crypto_hash_sha256_BYTES> hash;
    crypto_hash_sha256(hash.data(), reinterpret_cast<const unsigned char*>(text.data()), text.size());
    return _digits(hash);
}

std::string HouseAdVideoFile::hash_of_file(const std::filesystem::path& file)
{
    std::ifstream stream(file, std::ios::binary);
    if (!stream)
        return "";
    crypto_hash_sha256_state state;
    crypto_hash_sha256_init(&state);
    std::vector<char> part(64 * 1024);
    // Goes by the number of bytes, since the last part is usually incomplete and sets the fail
    // state. A file of 100,000 bytes comes in parts of 65,536 and 34,464, then 0 ends the loop.
    while (stream.read(part.data(), std::streamsize(part.size())), stream.gcount() > 0)
        crypto_hash_sha256_update(
            &state, reinterpret_cast<const unsigned char*>(part.data()), std::size_t(stream.gcount()));
    std::array<unsigned char, crypto_hash_sha256_BYTES> hash;
    crypto_hash_sha256_final(&state, hash.data());
    // Reaching the end also sets the fail state, but only bad() tells of a real read error, after
    // which the hash would cover just a part of the file.
    return stream.bad() ? "" : _digits(hash);
}
