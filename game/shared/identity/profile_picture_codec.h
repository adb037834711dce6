#pragma once
#include "engine/base/json.h"
#include "engine/images/image.h"

/// Makes a player's two pictures out of a photo, reads those of others, and knows the references by which pictures are
/// named: "tamo-pp://v1/1700000000000/0123456789abcdef". All of it can be called on any thread.
struct ProfilePictureCodec {
    enum Format { UNKNOWN, PNG, JPEG, WEBP, GIF, HEIC, BMP };

    static constexpr std::size_t MAX_INPUT_BYTES = 20 * 1024 * 1024;
    static constexpr int MAX_INPUT_PIXELS = 50'000'000, MAX_INPUT_SIDE = 12'000, MIN_INPUT_SIDE = 96;
    static constexpr int WORK_MAX_SIDE = 1024, FULL_SIDE = 320, THUMB_SIDE = 128;
    static constexpr std::size_t FULL_TARGET_BYTES = 48 * 1024, FULL_MAX_BYTES = 96 * 1024;
    static constexpr std::size_t THUMB_TARGET_BYTES = 12 * 1024, THUMB_MAX_BYTES = 24 * 1024;

    // Why something failed
    static constexpr char ERR_EMPTY[] = "empty", ERR_FILE_TOO_LARGE[] = "file_too_large",
                          ERR_UNSUPPORTED[] = "unsupported_format", ERR_HEIC[] = "heic_unsupported",
                          ERR_CORRUPT[] = "corrupt", ERR_TOO_SMALL[] = "too_small",
                          ERR_TOO_BIG[] = "dimensions_too_large", ERR_ENCODE[] = "encode_failed";
    /// What the player is told, for a reason of the back end or the device, too.
    static std::string error_message(std::string_view code);

    // From a photo to two pictures
    static Format sniff_format(std::string_view file);
    struct Source {
        bool ok = false;
        Image image; ///< upright, opaque, its longer side 1024 pixels at most
        std::string error;
        Format format = UNKNOWN;
        int width = 0, height = 0; ///< of the photo, upright
    };
    static Source load_source(std::string_view file);
    /// In pixels; empty with a side of 0.
    struct Square {
        int x = 0, y = 0, side = 0;
        bool operator==(const Square&) const = default;
    };
    static Square centered_square(const Image& image);
    /// What lies outside the picture is moved into it.
    static Image crop_square(const Image& image, Square square);
    struct Upload {
        bool ok = false;
        std::string full, thumb;
        std::string error;
    };
    static Upload build_upload(const Image& square);
    /// The best that takes `target` bytes; when none does, the smallest, if it takes `hard_max` at most; else "".
    static std::string encode_webp(const Image& image, std::size_t target, std::size_t hard_max);

    // Pictures that are stored
    static Image decode_webp(std::string_view file);
    /// One of the two that each player has; empty when it is anything else, of which nothing is decoded.
    static Image decode_stored(std::string_view file, int side);

    // References
    struct Reference {
        bool valid = false;
        std::int64_t ms = 0; ///< the newer picture has the larger one
        std::string hash;
    };
    static Reference parse_ref(std::string_view ref);
    static bool is_valid_ref(std::string_view ref) { return parse_ref(ref).valid; }
    /// The reference itself when it is one, else "". Whatever comes from outside passes here.
    static std::string sanitize_ref(const Json& value);
    static bool is_newer_ref(std::string_view candidate, std::string_view current);
    /// For the back end, which names each picture when it takes it; `hash` is a text of 16 hexadecimal digits.
    static std::string make_ref(std::int64_t ms, std::string_view hash);
};
