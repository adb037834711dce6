#pragma once
#include "engine/images/image.h"
#include <filesystem>
#include <string>
#include <string_view>

// Picture files: PNG, JPEG and WebP. All functions here can be called on any thread. Whatever the bytes are, the worst
// result is an empty picture.

enum class ImageFormat { UNKNOWN, PNG, JPEG, WEBP };

/// What a file states about its picture, without decoding it. The size is 0 × 0 if the file can't be read.
struct ImageInfo {
    ImageFormat format = ImageFormat::UNKNOWN;
    int width = 0;
    int height = 0;
};
ImageInfo measure_image(std::string_view file);

/// Larger pictures are not decoded: a small file can expand to gigabytes, or keep a processor busy for minutes. Code
/// that expects small pictures should set lower limits.
struct ImageLimits {
    int side = 12'000;
    std::int64_t pixels = 50'000'000;
    int scans = 50; ///< passes over the picture in a JPEG file; 1 to 18 are usual
    /// The length that the longer side must have. A JPEG file is decoded at a half, a quarter or an eighth of its size
    /// if that is sufficient, so that a photo of 50 million pixels doesn't take more memory than necessary. 0: full
    /// size.
    int enough = 0;
};

/// Returns the picture as it is stored, or an empty one if the file is no picture, is damaged or exceeds `limits`.
Image decode_image(std::string_view file, const ImageLimits& limits = {});

/// Returns how the camera was held, from the Exif data of a JPEG file: 1 (upright) to 8. Returns 1 if there is none.
int read_jpeg_orientation(std::string_view file);
/// Returns in how many passes a JPEG file stores its picture, each of which makes it sharper.
int jpeg_scans(std::string_view file);

/// `quality` is from 0 to 1. The result is only empty if the picture is empty or too large for the format.
std::string encode_png(const Image& image);
std::string encode_jpeg(const Image& image, double quality = 0.92);
std::string encode_webp(const Image& image, double quality = 0.82);
std::string encode_webp_lossless(const Image& image);

/// Loads a picture of `assets`. If it is missing or damaged, logs a warning with its name and returns `stand_in_image`.
Image load_image(std::string_view asset);
/// Writes a file in the format of the path's extension (.png, .jpg, .webp). Logs a warning and returns false on
/// failure.
bool save_image(const Image& image, const std::filesystem::path& path);
