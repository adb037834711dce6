/*
 * Turns PNG, JPEG and WebP files into RGBA pictures and back, with libpng, TurboJPEG and libwebp.
 * Decoding begins with the size that `measure_image` reads from the header: `decode_image` tests
 * it against the limits, allocates the picture and hands it to the decoder of that format. The
 * decoder compares the size that its library reports with the measured one before any pixel is
 * written, because the buffer was allocated from the latter. The encoders return an empty string
 * on failure.
 */
#include "engine/images/codec.h"
#include <png.h>
#include <turbojpeg.h>
#include <webp/decode.h>
#include <webp/encode.h>

static const std::uint8_t* _start(std::string_view file)
{
    return reinterpret_cast<const std::uint8_t*>(file.data());
}

// Copies the bytes, so that the caller can free the encoder's buffer afterwards. `bytes` is null
// if the encoder was not called.
static std::string _text(const std::uint8_t* bytes, std::size_t size)
{
    return {reinterpret_cast<const char*>(bytes), bytes ? size : 0};
}

// Each decoder fills a picture that already has its size. It returns false if the file is damaged, or doesn't have the
// size that was measured.

static bool _decode_png(std::string_view file, Image& image)
{
    png_image png{.version = PNG_IMAGE_VERSION};
    if (!png_image_begin_read_from_memory(&png, file.data(), file.size()))
        return false;
    png.format = PNG_FORMAT_RGBA;
    // libpng isn't told how large the vector is, so a picture of another size must stop here.
    const bool fits = int(png.width) == image.width && int(png.height) == image.height;
    const bool is_read = fits && png_image_finish_read(&png, nullptr, image.pixels.data(), 0, nullptr);
    // Needed if the size doesn't fit: `png_image_finish_read`, which releases the state itself, is
    // then skipped.
    png_image_free(&png);
    return is_read;
}

/// Converts CMYK to RGBA. The file's four inks are in the places of red, green, blue and opacity.
static void _convert_cmyk(Image& image)
{
    for (std::size_t i = 0; i < image.pixels.size(); i += 4) {
        std::uint8_t* pixel = &image.pixels[i];
        // 255 counts as no ink here: a colour of 200 with a black of 128 becomes 200 * 128 / 255 =
        // 100, and with a black of 255 it stays 200.
        for (int c = 0; c < 3; c++)
            pixel[c] = std::uint8_t(pixel[c] * pixel[3] / 255);
        pixel[3] = 255;
    }
}

/// `image` may be smaller than the picture in the file.
static bool _decode_jpeg(std::string_view file, const ImageInfo& info, Image& image)
{
    const std::unique_ptr<void, int (*)(tjhandle)> decoder(tjInitDecompress(), tjDestroy);
    int width = 0, height = 0, sampling = 0, colours = 0;
    // The size is compared with `info`, not with `image`, which may be reduced.
    if (!decoder
        || tjDecompressHeader3(decoder.get(), _start(file), file.size(), &width, &height, &sampling, &colours) != 0
        || width != info.width || height != info.height)
        return false;
    const bool is_cmyk = colours == TJCS_CMYK || colours == TJCS_YCCK;
    // TurboJPEG chooses the scale itself: the largest one whose result fits into the width and
    // height of `image`. A pitch of 0 means rows without padding.
    const int result = tjDecompress2(decoder.get(), _start(file), file.size(), image.pixels.data(), image.width, 0,
        image.height, is_cmyk ? TJPF_CMYK : TJPF_RGBA, TJFLAG_LIMITSCANS);
    // Many cameras write files that cause warnings, so only fatal errors count.
    if (result != 0 && tjGetErrorCode(decoder.get()) == TJERR_FATAL)
        return false;
    if (is_cmyk)
        _convert_cmyk(image);
    return true;
}

static bool _decode_webp(std::string_view file, Image& image)
{
    int width = 0, height = 0;
    return WebPGetInfo(_start(file), file.size(), &width, &height) && width == image.width && height == image.height
        && WebPDecodeRGBAInto(_start(file), file.size(), image.pixels.data(), image.pixels.size(), image.width * 4);
}

Image decode_image(std::string_view file, const ImageLimits& limits)
{
    const ImageInfo info = measure_image(file);
    // `measure_image` sets both sides to 0 if one of them is, so testing the width is enough. The
    // product needs 64 bits because a caller may raise `side`: 50,000 × 50,000 exceeds an int. The
    // scans come last, as counting them walks through the file.
    if (info.width == 0 || info.width > limits.side || info.height > limits.side
        || std::int64_t(info.width) * info.height > limits.pixels
        || (info.format == ImageFormat::JPEG && jpeg_scans(file) > limits.scans))
        return {};
    int parts = 1;
    // Halves as long as the longer side keeps at least `enough`. With 6000 × 4000 and `enough`
    // 1000, 3000 and 1500 suffice but 750 doesn't, so `parts` ends as 4.
    while (info.format == ImageFormat::JPEG && limits.enough > 0 && parts < 8
        && std::max(info.width, info.height) / (2 * parts) >= limits.enough)
        parts *= 2;
    // Rounded up like TurboJPEG's own scaled sizes. Half of 1001 is 501 there; with room for only
    // 500 it would choose a smaller scale.
    Image image((info.width + parts - 1) / parts, (info.height + parts - 1) / parts);
    // An unknown format has a width of 0 and has returned above, so the last case is WebP.
    const bool is_whole = info.format == ImageFormat::PNG ? _decode_png(file, image)
        : info.format == ImageFormat::JPEG                ? _decode_jpeg(file, info, image)
                                                          : _decode_webp(file, image);
    return is_whole ? std::move(image) : Image();
}

std::string encode_png(const Image& image)
{
    if (image.is_empty())
        return "";
    png_image png{.version = PNG_IMAGE_VERSION};
    png.width = png_uint_32(image.width);
    png.height = png_uint_32(image.height);
    png.format = PNG_FORMAT_RGBA;
    png.flags = PNG_IMAGE_FLAG_FAST;
    // Room for the worst case. The call replaces `size` with the length it has used, and the
    // string is cut to that.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(png);
    std::string file(size, 0);
    const bool is_written = png_image_write_to_memory(&png, file.data(), &size, false, image.pixels.data(), 0, nullptr);
    file.resize(is_written ? size : 0);
    file.shrink_to_fit();
    return file;
}

std::string encode_jpeg(const Image& image, double quality)
{
    const std::unique_ptr<void, int (*)(tjhandle)> encoder(tjInitCompress(), tjDestroy);
    if (!encoder || image.is_empty())
        return "";
    std::uint8_t* bytes = nullptr;
    unsigned long size = 0;
    // Rounding matters: 0.29 * 100 is slightly below 29 and would be truncated to 28.
    const int percent = std::clamp(int(std::lround(quality * 100)), 1, 100);
    // TurboJPEG allocates the buffer because `bytes` is null. It ignores the opacity, so
    // transparent pixels appear in their stored colour.
    const bool is_written = tjCompress2(encoder.get(), image.pixels.data(), image.width, 0, image.height, TJPF_RGBA,
                                &bytes, &size, TJSAMP_420, percent, 0)
        == 0;
    const std::string file = _text(bytes, is_written ? size : 0);
    tjFree(bytes);
    return file;
}

std::string encode_webp(const Image& image, double quality)
{
    std::uint8_t* bytes = nullptr;
    // libwebp returns 0 on failure, which gives an empty string just as an empty picture does.
    const std::size_t size = image.is_empty()
        ? 0
        : WebPEncodeRGBA(image.pixels.data(), image.width, image.height, image.width * 4, float(quality * 100), &bytes);
    const std::string file = _text(bytes, size);
    WebPFree(bytes);
    return file;
}

std::string encode_webp_lossless(const Image& image)
{
    std::uint8_t* bytes = nullptr;
    const std::size_t size = image.is_empty()
        ? 0
        : WebPEncodeLosslessRGBA(image.pixels.data(), image.width, image.height, image.width * 4, &bytes);
    const std::string file = _text(bytes, size);
    WebPFree(bytes);
    return file;
}
