#pragma once
#include "engine/base/json.h"
#include "engine/images/image.h"

/// Converts a photo to the two pictures of a player, reads the pictures of others, and handles the references that
/// identify pictures: "tamo-pp://v1/1700000000000/0123456789abcdef". All functions can be called from any thread.
struct ProfilePictureCodec {
    enum Format { UNKNOWN, PNG, JPEG, WEBP, GIF, HEIC, BMP };

    static constexpr std::size_t MAX_INPUT_BYTES = 20 * 1024 * 1024;
    static constexpr int MAX_INPUT_PIXELS = 50'000'000, MAX_INPUT_SIDE = 12'000, MIN_INPUT_SIDE = 96;
    static constexpr int WORK_MAX_SIDE = 1024, FULL_SIDE = 320, THUMB_SIDE = 128;
    static constexpr std::size_t FULL_TARGET_BYTES = 48 * 1024, FULL_MAX_BYTES = 96 * 1024;
    static constexpr std::size_t THUMB_TARGET_BYTES = 12 * 1024, THUMB_MAX_BYTES = 24 * 1024;

    // Error codes
    static constexpr char ERR_EMPTY[] = "empty", ERR_FILE_TOO_LARGE[] = "file_too_large",
                          ERR_UNSUPPORTED[] = "unsupported_format", ERR_HEIC[] = "heic_unsupported",
                          ERR_CORRUPT[] = "corrupt", ERR_TOO_SMALL[] = "too_small",
                          ERR_TOO_BIG[] = "dimensions_too_large", ERR_ENCODE[] = "encode_failed";
    /// Returns the message for the player. Also accepts the error codes of the server and of the device.
    static std::string error_message(std::string_view code);

    // From a photo to two pictures
    static Format sniff_format(std::string_view file);
    struct Source {
        bool ok = false;
        Image image; ///< upright, opaque, its longer side 1024 pixels at most
        std::string error;
        Format format = UNKNOWN;
        std::pair<int, int> source_size; ///< width and height of the photo, upright
    };
    static Source load_source(std::string_view file);
    /// In pixels. Empty if the side is 0.
    struct Square {
        int x = 0, y = 0, side = 0;
        bool operator==(const Square&) const = default;
    };
    static Square centered_square(const Image& image);
    /// A square that is partly outside of the picture is moved into it.
    static Image crop_square(const Image& image, Square square);
    struct Upload {
        bool ok = false;
        std::string full, thumb;
        std::string error;
    };
    static Upload build_upload(const Image& square);
    /// Returns the file with the best quality that fits into `target` bytes. If none does, returns the smallest, or ""
    /// if it exceeds `hard_max`.
    static std::string encode_webp(const Image& image, std::size_t target, std::size_t hard_max);

    // Pictures that are stored
    static Image decode_webp(std::string_view file);
    /// Decodes one of the two pictures that each player has. Any other file is not decoded and returns an empty image.
    static Image decode_stored(std::string_view file, int side);

    // References
    struct Reference {
        bool valid = false;
        std::int64_t ms = 0; ///< newer pictures have larger values
        std::string hash;
    };
    static Reference parse_ref(std::string_view ref);
    static bool is_valid_ref(std::string_view ref) { return parse_ref(ref).valid; }
    /// Returns the reference, or "" if it is invalid. Use it for everything that comes from outside.
    static std::string sanitize_ref(const Json& value);
    static bool is_newer_ref(std::string_view candidate, std::string_view current);
    /// Used by the server, which assigns the references. `hash` consists of 16 hexadecimal digits.
    static std::string make_ref(std::int64_t ms, std::string_view hash);
};
