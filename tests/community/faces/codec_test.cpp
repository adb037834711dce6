/*
 * Tests the steps between a file from the player's device and the pictures kept by the back end. A
 * source is checked, decoded, turned upright and reduced, then a square is cut out and encoded as
 * a full picture and a thumbnail. References, which contain a time, decide which picture is the
 * latest. The photos are painted so that three points reveal a wrong orientation.
 */
#include "game/shared/identity/profile_picture_codec.h"
#include "tests/community/faces/photos.h"
#include <gtest/gtest.h>

using Codec = ProfilePictureCodec;
using namespace std::string_literals;

/// Returns the beginning of a PNG file whose header contains that size.
static std::string png_of(int width, int height)
{
    // Starts from a real PNG, in which the width is at byte 16 and the height at byte 20, highest
    // byte first. 12,000 becomes 00 00 2E E0. The header's checksum is not updated, so the file
    // passes as a PNG but cannot be decoded.
    std::string file = encode_png(Image(1, 1));
    for (std::size_t i = 0; i < 4; i++) {
        file[16 + i] = char(width >> (24 - 8 * i));
        file[20 + i] = char(height >> (24 - 8 * i));
    }
    return file;
}

TEST(PictureCodec, RefusesInvalidPhotosBeforeDecodingThem)
{
    // 96 is the smallest side accepted, so this photo is just large enough.
    const std::string photo = encode_png(scene(100, 96));
    // The cases sit on both sides of each limit. Spaces after the picture do no harm up to the
    // exact maximum of bytes. 12,000 x 4,167 is 50,004,000 pixels and refused, while 12,000 x
    // 4,166 is 49,992,000 and gets as far as the decoder, which reports "corrupt". At 20,000 x 50
    // both sides are wrong, and the upper limit is reported first.
    const struct {
        std::string file;
        const char* error;
    } CASES[] = {
        {"", "empty"},
        {photo + std::string(Codec::MAX_INPUT_BYTES - photo.size(), ' '), ""},
        {photo + std::string(Codec::MAX_INPUT_BYTES + 1 - photo.size(), ' '), "file_too_large"},
        {"GIF89a, a film", "unsupported_format"},
        {"BM, a bitmap", "unsupported_format"},
        {"a letter", "unsupported_format"},
        {"\0\0\0\x18"s + "ftypavif, a picture", "heic_unsupported"},
        {"\0\0\0\x18"s + "ftypmif1, a picture", "heic_unsupported"},
        {"\0\0\0\x18"s + "ftypmp42, a film", "unsupported_format"},
        {png_of(12'001, 100), "dimensions_too_large"},
        {png_of(20'000, 50), "dimensions_too_large"},
        {png_of(12'000, 4'167), "dimensions_too_large"},
        {png_of(12'000, 4'166), "corrupt"},
        {png_of(95, 4'000), "too_small"},
        {png_of(0, 0), "corrupt"},
        {photo.substr(0, photo.size() / 2), "corrupt"},
    };
    for (const auto& [file, error] : CASES) {
        const auto source = Codec::load_source(file);
        // The message shows just the beginning, since some of the files are as large as the limit.
        EXPECT_EQ(source.error, error) << file.substr(0, 24);
        EXPECT_EQ(source.ok, source.error.empty());
        EXPECT_EQ(source.image.is_empty(), !source.ok);
    }
    EXPECT_EQ(Codec::error_message("too_small"), "Cette image est trop petite (96 px minimum de côté).");
    EXPECT_EQ(Codec::error_message("whatever"), "Une erreur est survenue. Réessaie.");
}

TEST(PictureCodec, AppliesTheOrientationOfPhotos)
{
    const Image upright_scene = scene(1500, 2000);
    // What the sensor sees, for each orientation.
    const std::pair<int, Image> HELD[] = {{1, upright_scene}, {2, mirrored(upright_scene)},
        {3, turned(upright_scene, 2)}, {4, flipped(upright_scene)}, {5, turned(mirrored(upright_scene), -1)},
        {6, turned(upright_scene, -1)}, {7, turned(mirrored(upright_scene), 1)}, {8, turned(upright_scene, 1)},
        {9, upright_scene}};
    for (const auto& [orientation, image] : HELD) {
        const auto source = Codec::load_source(phone_photo(image, orientation));
        ASSERT_TRUE(source.ok) << orientation;
        // The size is that of the upright photo before it is reduced, even where the file stores
        // 2000 x 1500 pixels. The longer side then becomes 1024, and 1500 * 1024 / 2000 = 768.
        EXPECT_EQ(source.source_size, std::pair(1500, 2000)) << orientation;
        EXPECT_EQ(std::pair(source.image.width, source.image.height), std::pair(768, 1024)) << orientation;
        // Red above and blue below exclude a photo that is turned or upside down, and green on the
        // left excludes a mirrored one.
        EXPECT_EQ(colour_at(source.image, 0.5, 0.2), 'r') << orientation;
        EXPECT_EQ(colour_at(source.image, 0.5, 0.8), 'b') << orientation;
        EXPECT_EQ(colour_at(source.image, 0.05, 0.5), 'g') << orientation;
    }
}

TEST(PictureCodec, AcceptsPhotosOfEveryFormat)
{
    const Image image = scene(2048, 2048);
    // The upper half is red but entirely transparent. If transparency were simply dropped, the red
    // would show.
    Image half_clear = scene(400, 300);
    for (int y = 0; y < 150; y++)
        for (int x = 0; x < 400; x++)
            half_clear.at(x, y)[3] = 0;
    // Photos with a side above 1024 are reduced, whereas the small one keeps its 400 x 300 pixels.
    // The first one has 49,994,295 pixels, just below the limit.
    const struct {
        std::string file;
        int width, height;
        char above;
    } CASES[] = {
        {phone_photo(scene(8165, 6123), 1), 1024, 768, 'r'}, // 50 megapixels
        {encode_webp(image), 1024, 1024, 'r'}, {encode_png(scene(2047, 2047)), 1024, 1024, 'r'},
        {print_photo(image), 1024, 1024, 'r'},
        {encode_png(half_clear), 400, 300, 'b'}, // light grey, with blue as the strongest channel
    };
    for (const auto& [file, width, height, above] : CASES) {
        const auto source = Codec::load_source(file);
        ASSERT_TRUE(source.ok) << source.error;
        EXPECT_EQ(std::pair(source.image.width, source.image.height), std::pair(width, height));
        EXPECT_EQ(colour_at(source.image, 0.5, 0.2), above) << width;
        EXPECT_EQ(colour_at(source.image, 0.5, 0.8), 'b') << width;
        EXPECT_TRUE(is_opaque(source.image));
    }
    const Image grey = Codec::load_source(grey_photo(image)).image;
    // Equal channels prove that the result is grey. Red and blue differ in brightness, so the
    // halves must still differ from each other.
    EXPECT_EQ(grey.at(500, 100)[0], grey.at(500, 100)[2]);
    EXPECT_NE(grey.at(500, 100)[0], grey.at(500, 900)[0]);
}

TEST(PictureCodec, EncodesAFullPictureAndAThumbnail)
{
    const Image photo = scene(300, 200);
    // The side is the shorter one, 200, and x is (300 - 200) / 2 = 50.
    EXPECT_EQ(Codec::centered_square(photo), (Codec::Square{50, 0, 200}));
    // x may be at most 300 - 100 = 200, and y at least 0.
    const Image cut = Codec::crop_square(photo, {250, -9, 100});
    EXPECT_EQ(cut.pixels, cropped(photo, 200, 0, 100, 100).pixels) << "the square is moved into the photo";
    EXPECT_EQ(Codec::build_upload({}).error, "empty");
    Image noise(96, 96);
    // A fixed start gives the same noise in each run. Noise compresses badly and so puts the size
    // limit to the test.
    std::uint32_t chance = 1;
    // The last term is 255 at each fourth byte, the alpha, and 0 elsewhere: offset 3 gives 3 / 3 *
    // 255, offset 2 gives 2 / 3 = 0.
    for (std::uint8_t& byte : noise.pixels)
        byte =
            std::uint8_t((chance = chance * 1664525 + 1013904223) >> 24) | (&byte - noise.pixels.data()) % 4 / 3 * 255;
    for (const Image& image : {cut, noise}) {
        const auto upload = Codec::build_upload(image);
        ASSERT_TRUE(upload.ok);
        EXPECT_EQ(Codec::decode_stored(upload.full, Codec::FULL_SIDE).width, 320);
        EXPECT_EQ(Codec::decode_stored(upload.thumb, Codec::THUMB_SIDE).width, 128);
        // A stored picture is accepted only at the side that is asked for.
        EXPECT_TRUE(Codec::decode_stored(upload.full, Codec::THUMB_SIDE).is_empty());
        EXPECT_LE(upload.full.size(), Codec::FULL_TARGET_BYTES);
    }
    EXPECT_EQ(Codec::encode_webp(cut, 1, 10), "") << "no quality makes a picture that small";
    // The second number is a size to aim for, the last one a firm limit. Aiming at 1 byte gives
    // the smallest file available instead of none.
    EXPECT_LT(Codec::encode_webp(noise, 1, 99'999).size(), Codec::encode_webp(noise, 99'999, 99'999).size());
    EXPECT_TRUE(Codec::decode_webp(encode_png(cut)).is_empty());
}

TEST(PictureCodec, ReadsReferences)
{
    // After this beginning come a whole number, a slash and 16 characters. A sign is accepted in
    // either part, and in the second it counts as one of the 16.
    const std::string beginning = "tamo-pp://v1/";
    for (const char* good : {"1700000000000/0123456789abcdef", "-5/0123456789abcdef", "1/+123456789abcdef"})
        EXPECT_EQ(Codec::sanitize_ref(beginning + good), beginning + good);
    // Each case breaks one rule, such as a missing number, too many digits, a capital letter, or
    // 15 or 17 characters.
    for (const char* bad :
        {"", "1", "/0123456789abcdef", "1234567890123456/0123456789abcdef", "1/0123456789abcdeF", "1/0123456789abcde",
            "1/0123456789abcdef0", "1/0123456789abcdef/", "1x/0123456789abcdef", "-/0123456789abcdef"})
        EXPECT_EQ(Codec::sanitize_ref(beginning + bad), "") << bad;
    for (const Json& other : {Json(7), Json(), Json("http://elsewhere/1/0123456789abcdef")})
        EXPECT_EQ(Codec::sanitize_ref(other), "");
    // The times are compared as numbers. As text, "9" would come after "10".
    const std::string older = Codec::make_ref(9, "0000000000000000"), newer = Codec::make_ref(10, "ffffffffffffffff");
    EXPECT_TRUE(Codec::is_newer_ref(newer, older));
    EXPECT_FALSE(Codec::is_newer_ref(older, newer) || Codec::is_newer_ref(older, older)
        || Codec::is_newer_ref(newer, "") || Codec::is_newer_ref("", older));
}
