#pragma once
#include <filesystem>
#include <string>
#include <string_view>

/// Checks the videos of campaigns. A video is an Ogg Theora file named after the hash of its content, "<SHA-256>.ogv".
/// Nobody can therefore replace it without changing the list of campaigns.
class HouseAdVideoFile {
public:
    static constexpr std::size_t HEAD_BYTES = 1024, MIN_HEAD_BYTES = 42;

    static bool looks_like_ogg_theora(std::string_view head);
    /// Returns the first bytes of the file, or "" if it can't be read.
    static std::string read_head(const std::filesystem::path& file);
    static bool has_theora_signature(const std::filesystem::path& file)
    {
        return looks_like_ogg_theora(read_head(file));
    }

    /// True if the address is that of a video. Ignores "?…" and "#…" after the path.
    static bool is_video_url(std::string_view address);
    /// Returns the hash in the address, in lower case, or "" if there is none.
    static std::string pinned_hash_of_url(std::string_view address);
    static bool file_matches_hash(const std::filesystem::path& file, std::string_view hash);

    // SHA-256 as 64 hexadecimal digits, or "" for a file that can't be read
    static std::string hash_of(std::string_view text);
    static std::string hash_of_file(const std::filesystem::path& file);
};
