#include "engine/base/log.h"
#include "engine/files/folder.h"
#include "engine/images/codec.h"
#include "engine/images/edit.h"
#include <gtest/gtest.h>

using namespace std::string_literals;

/// Returns a colour gradient. Unless `is_opaque`, half of it is half transparent.
static Image slope(int width, int height, bool is_opaque = true)
{
    Image image(width, height);
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            std::uint8_t* pixel = image.at(x, y);
            pixel[0] = std::uint8_t(x * 255 / width);
            pixel[1] = std::uint8_t(y * 255 / height);
            pixel[2] = 90;
            // `is_opaque` or the left half gives 255, so only the right half of a clear picture
            // gets 128.
            pixel[3] = is_opaque || x < width / 2 ? 255 : 128;
        }
    return image;
}

// Returns the largest difference between two bytes at the same place. 999 means that the sizes
// differ, which no real difference can reach, as bytes differ by 255 at most.
static int farthest_pixel(const Image& a, const Image& b)
{
    int distance = a.pixels.size() == b.pixels.size() ? 0 : 999;
    for (std::size_t i = 0; i < a.pixels.size() && distance < 999; i++)
        distance = std::max(distance, std::abs(a.pixels[i] - b.pixels[i]));
    return distance;
}

TEST(ImageCodec, EncodingAndDecodingKeepsThePicture)
{
    const Image opaque = slope(130, 70);
    const Image clear = slope(130, 70, false);
    // Lossless formats must return the exact bytes, while lossy ones may differ by up to 24 in
    // each. JPEG has no transparency, so it gets the opaque picture only.
    const struct {
        std::string file;
        const Image& image;
        ImageFormat format;
        int tolerance;
    } CASES[] = {
        {encode_png(clear), clear, ImageFormat::PNG, 0},
        {encode_webp_lossless(clear), clear, ImageFormat::WEBP, 0},
        {encode_webp(clear, 0.9), clear, ImageFormat::WEBP, 24},
        {encode_webp(opaque, 0.9), opaque, ImageFormat::WEBP, 24},
        {encode_jpeg(opaque), opaque, ImageFormat::JPEG, 24},
    };
    for (const auto& [file, image, format, tolerance] : CASES) {
        const ImageInfo info = measure_image(file);
        EXPECT_EQ(info.format, format);
        EXPECT_EQ(info.width, 130);
        EXPECT_EQ(info.height, 70);
        EXPECT_LE(farthest_pixel(decode_image(file), image), tolerance) << "format " << int(format);
    }
}

/// Returns the beginning of a PNG file whose header contains that size.
static std::string png_claiming(std::uint32_t width, std::uint32_t height)
{
    std::string file = encode_png(Image(1, 1));
    for (int i = 0; i < 4; i++) {
        // In a PNG file, the width is at byte 16 and the height at byte 20, highest byte first.
        // 60,000 is 0xEA60 and becomes 00 00 EA 60.
        file[std::size_t(16 + i)] = char(width >> (24 - 8 * i));
        file[std::size_t(20 + i)] = char(height >> (24 - 8 * i));
    }
    return file;
}

TEST(ImageCodec, RefusesOversizedPicturesBeforeDecodingThem)
{
    EXPECT_LT(png_claiming(60'000, 60'000).size(), 100u);
    EXPECT_EQ(measure_image(png_claiming(60'000, 60'000)).width, 60'000);
    // 12,001 is one more than the longest side allowed, and 12,000 × 4,167 has allowed sides but
    // 50,004,000 pixels. 300 × 300 is a modest size, but the file has the data of a single pixel.
    for (const auto& [width, height] : {std::pair(60'000u, 60'000u), {12'001u, 1u}, {12'000u, 4'167u},
             {0xFFFFFFFFu, 0xFFFFFFFFu}, {0u, 5u}, {300u, 300u}})
        EXPECT_TRUE(decode_image(png_claiming(width, height)).is_empty()) << width << " × " << height;
    // These two files are genuine, so the side alone decides which one is refused.
    EXPECT_TRUE(decode_image(encode_png(Image(12'001, 1))).is_empty());
    EXPECT_FALSE(decode_image(encode_png(Image(12'000, 1))).is_empty());
    const std::string file = encode_png(Image(20, 10));
    // Limits are inclusive: a picture of 20 × 10 passes with a side of 20 and 200 pixels, and
    // fails with one less of either.
    EXPECT_TRUE(decode_image(file, {.side = 19}).is_empty());
    EXPECT_TRUE(decode_image(file, {.pixels = 199}).is_empty());
    EXPECT_FALSE(decode_image(file, {.side = 20, .pixels = 200}).is_empty());
}

TEST(ImageCodec, CountsTheScansOfAJpeg)
{
    std::string photo = encode_jpeg(slope(40, 30));
    EXPECT_FALSE(decode_image(photo, {.scans = 1}).is_empty());
    EXPECT_TRUE(decode_image(photo, {.scans = 0}).is_empty());
    // FF DA starts a scan. The copy leaves out the last two bytes of the file, which mark its end,
    // so that the repeated scans stay in front of that mark.
    const std::size_t start = photo.find("\xFF\xDA");
    const std::string scan = photo.substr(start, photo.size() - 2 - start);
    for (int i = 0; i < 99; i++)
        photo.insert(start, scan);
    // Whatever follows the end mark must not count: 99 copies and the original make 100.
    photo += "\xFF\xDA behind the end, as in a photo that moves";
    EXPECT_EQ(jpeg_scans(photo), 100);
}

TEST(ImageCodec, SurvivesDamagedFiles)
{
    const Image image = slope(40, 30, false);
    std::uint32_t chance = 1;
    // A simple generator with a fixed start, so that each run damages the same bytes. The shift
    // drops the lowest bits, which repeat after a few numbers.
    const auto next = [&] { return chance = chance * 1664525 + 1013904223, chance >> 8; };
    for (const std::string& file :
        {encode_png(image), encode_jpeg(image), encode_webp(image), encode_webp_lossless(image)}) {
        // The results are ignored here. Decoding a file that breaks off only has to return.
        for (std::size_t length = 0; length < file.size(); length += 7)
            decode_image(file.substr(0, length));
        for (int round = 0; round < 300; round++) {
            std::string damaged = file;
            for (int i = 0; i < 4; i++)
                damaged[next() % damaged.size()] = char(next());
            // A changed header can claim a huge size. The lower limit keeps these rounds quick.
            const Image decoded = decode_image(damaged, {.pixels = 1'000'000});
            // Holds for refused files too: an empty image has no pixels and no size.
            EXPECT_EQ(decoded.pixels.size(), std::size_t(decoded.width) * std::size_t(decoded.height) * 4);
            read_jpeg_orientation(damaged);
        }
    }
    EXPECT_TRUE(decode_image("GIF89a, which is none of ours, whatever its name says").is_empty());
}

/// Returns a JPEG file whose Exif block only contains the orientation.
static std::string photo_held(int orientation, bool is_little)
{
    // The suffix `s` keeps the zero bytes, at which an ordinary literal would end. Both variants
    // are 22 bytes long and differ in byte order.
    const std::string little = "II*\0\x08\0\0\0\x01\0\x12\x01\x03\0\x01\0\0\0"s + char(orientation) + "\0\0\0"s;
    const std::string big = "MM\0*\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0"s + char(orientation) + "\0\0"s;
    // The length 0x1E is 30 and counts itself: 2 bytes for the length, 6 for the name and 22 for
    // the content.
    const std::string exif = "\xFF\xE1\0\x1E"s + "Exif\0\0"s + (is_little ? little : big);
    std::string file = encode_jpeg(slope(64, 32));
    // Goes in after the two bytes that start a JPEG file. A block with the same marker but other
    // content comes first, and the reader must skip it to find the orientation.
    return file.insert(2, "\xFF\xE1\0\x09nothing"s + exif);
}

TEST(ImageCodec, ReadsTheOrientation)
{
    for (int orientation = 1; orientation <= 8; orientation++)
        for (const bool is_little : {true, false})
            EXPECT_EQ(read_jpeg_orientation(photo_held(orientation, is_little)), orientation);
    // Only 1 to 8 are valid. Other values, like a photo without an Exif block, count as 1, which
    // means upright.
    EXPECT_EQ(read_jpeg_orientation(photo_held(9, true)), 1);
    EXPECT_EQ(read_jpeg_orientation(encode_jpeg(slope(9, 9))), 1);
    // Decoding doesn't turn the picture. Orientation 6 would swap the sides and give a width of
    // 32.
    EXPECT_EQ(decode_image(photo_held(6, true)).width, 64);
}

TEST(ImageCodec, WritesAndReadsFiles)
{
    const FreshUserFolder folder;
    const Image image = slope(20, 10);
    // `save_image` gets no format, only a path, so the ending of the name has to decide.
    for (const char* name : {"a.png", "b.jpg", "c.webp"}) {
        ASSERT_TRUE(save_image(image, user_folder().path_of(name)));
        EXPECT_EQ(decode_image(*user_folder().read(name)).width, 20);
    }
    std::string warnings;
    const LogCapture capture([&](LogLevel, const std::string& line) { warnings += line; });
    EXPECT_FALSE(save_image(image, user_folder().path_of("d.gif")));
    for (const char* asset : {"textures/missing.png", "translations/en.po"})
        EXPECT_EQ(load_image(asset).pixels, stand_in_image().pixels) << "a missing picture must be noticed";
    EXPECT_NE(warnings.find("d.gif"), std::string::npos);
    EXPECT_NE(warnings.find("missing.png"), std::string::npos);
    EXPECT_NE(warnings.find("en.po"), std::string::npos);
}
