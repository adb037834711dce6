#pragma once
#include <filesystem>
#include <string>
#include <string_view>

/// A film is an Ogg Theora file whose name tells its content: "<SHA-256>.ogv". So nobody can change it behind the list
/// that names it.
class HouseAdVideoFile {
public:
    static constexpr std::size_t HEAD_BYTES = 1024, MIN_HEAD_BYTES = 42;

    static bool looks_like_ogg_theora(std::string_view head);
    /// The first bytes of that file; empty when it cannot be read.
    static std::string read_head(const std::filesystem::path& file);
    static bool has_theora_signature(const std::filesystem::path& file)
    {
        return looks_like_ogg_theora(read_head(file));
    }

    /// Whether an address is that of a film; what follows its path, "?…" or "#…", counts for nothing.
    static bool is_video_url(std::string_view address);
    /// The print that an address names, in lower case; empty when it names none.
    static std::string pinned_hash_of_url(std::string_view address);
    static bool file_matches_hash(const std::filesystem::path& file, std::string_view hash);

    // SHA-256 in 64 digits; "" of a file that cannot be read
    static std::string hash_of(std::string_view text);
    static std::string hash_of_file(const std::filesystem::path& file);
};
