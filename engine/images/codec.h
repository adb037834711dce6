#pragma once
#include "engine/images/image.h"
#include <filesystem>
#include <string>
#include <string_view>

// Picture files: PNG, JPEG and WebP. Everything here can be called on any thread, and whatever the bytes are, the worst
// that happens is an empty picture.

enum class ImageFormat { UNKNOWN, PNG, JPEG, WEBP };

/// What a file says of its picture before it is decoded; a size of 0 × 0 when it cannot be read.
struct ImageInfo {
    ImageFormat format = ImageFormat::UNKNOWN;
    int width = 0;
    int height = 0;
};
ImageInfo measure_image(std::string_view file);

/// What is decoded at all: a small file can unfold to gigabytes, or keep a processor busy for minutes. Whoever expects
/// small pictures does well to allow no others.
struct ImageLimits {
    int side = 12'000;
    std::int64_t pixels = 50'000'000;
    int scans = 50; ///< how often a JPEG file goes over its picture; usual are 1 to 18
    /// How long the longer side need be. A JPEG file is read at a half, a quarter or an eighth of its size while that
    /// is enough: a photo of 50 million pixels then takes no more room than it must. 0: all of it.
    int enough = 0;
};

/// The picture as it is stored; empty when the file is no picture, is damaged or claims more than `limits`.
Image decode_image(std::string_view file, const ImageLimits& limits = {});

/// How the camera was held, from 1 (upright) to 8, as a JPEG file's Exif data tells it; 1 when it does not.
int jpeg_orientation(std::string_view file);
/// How often a JPEG file goes over its picture, to show it sharper each time.
int jpeg_scans(std::string_view file);

/// Qualities run from 0 to 1. What comes back is empty only for an empty picture or one too large for the format.
std::string encode_png(const Image& image);
std::string encode_jpeg(const Image& image, double quality = 0.92);
std::string encode_webp(const Image& image, double quality = 0.82);
std::string encode_webp_lossless(const Image& image);

/// A picture of `assets`; one that nobody overlooks, and a warning with its name, when it is missing or damaged.
Image load_image(std::string_view asset);
/// Writes a file of the kind that the path ends in (.png, .jpg, .webp); false, and a warning, when that fails.
bool save_image(const Image& image, const std::filesystem::path& path);
