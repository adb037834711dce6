/*
 * Checks picture operations on tiny images whose results can be worked out by hand. greys() builds
 * an image from one level per pixel, and levels() turns a result back into such a list, so whole
 * pictures compare as numbers. The tests of colour and transparency fill pictures with flat
 * colours instead.
 */
#include "engine/images/edit.h"
#include <gtest/gtest.h>

/// Returns a grey image with these levels, row by row.
static Image greys(int width, std::initializer_list<int> levels)
{
    // The count must be a multiple of the width, as the loop below writes all levels: six levels
    // at width 3 give two rows.
    Image image(width, int(levels.size()) / width);
    std::size_t i = 0;
    for (const int level : levels) {
        for (int c = 0; c < 3; c++)
            image.pixels[i++] = std::uint8_t(level);
        image.pixels[i++] = 255;
    }
    return image;
}

static std::vector<int> levels(const Image& image)
{
    std::vector<int> found;
    for (std::size_t i = 0; i < image.pixels.size(); i += 4)
        found.push_back(image.pixels[i]);
    return found;
}

TEST(ImageEdit, RotatesAndMirrors)
{
    const Image image = greys(3, {1, 2, 3, 4, 5, 6});
    // The rows 1 2 3 and 4 5 6 turn clockwise into 4 1, 5 2 and 6 3.
    EXPECT_EQ(levels(turned(image, 1)), (std::vector{4, 1, 5, 2, 6, 3}));
    EXPECT_EQ(turned(image, 1).width, 2);
    EXPECT_EQ(levels(turned(image, -2)), (std::vector{6, 5, 4, 3, 2, 1}));
    EXPECT_EQ(levels(turned(image, 3)), (std::vector{3, 6, 2, 5, 1, 4}));
    EXPECT_EQ(levels(mirrored(image)), (std::vector{3, 2, 1, 6, 5, 4}));
    EXPECT_EQ(levels(flipped(image)), (std::vector{4, 5, 6, 1, 2, 3}));
    EXPECT_EQ(levels(apply_orientation(image, 5)), (std::vector{1, 4, 2, 5, 3, 6}));
    EXPECT_EQ(levels(apply_orientation(image, 7)), (std::vector{6, 3, 5, 2, 4, 1}));
}

TEST(ImageEdit, CropsWithinThePicture)
{
    const Image image = greys(3, {1, 2, 3, 4, 5, 6});
    EXPECT_EQ(levels(cropped(image, 1, 0, 2, 2)), (std::vector{2, 3, 5, 6}));
    // Columns -5 to 1 are asked for, of which 0 and 1 exist.
    EXPECT_EQ(levels(cropped(image, -5, 1, 7, 2'000'000'000)), (std::vector{4, 5}));
    EXPECT_TRUE(cropped(image, 3, 0, 5, 5).is_empty());
}

TEST(ImageEdit, ResamplesWithoutShiftingOrDarkening)
{
    Image image(48, 32);
    fill(image, {0.5f, 0.25f, 1, 1});
    for (const Filter filter : {Filter::BILINEAR, Filter::CUBIC, Filter::LANCZOS})
        for (const auto& [width, height] : {std::pair(7, 5), {48, 99}, {200, 1}}) {
            const Image other = resized(image, width, height, filter);
            ASSERT_EQ(other.pixels.size(), std::size_t(width * height * 4));
            for (std::size_t i = 0; i < other.pixels.size(); i++)
                ASSERT_NEAR(other.pixels[i], image.pixels[i % 4], 1);
        }
    // A bright column in the middle stays in the middle.
    const Image line = resized(greys(5, {0, 0, 255, 0, 0}), 15, 1, Filter::CUBIC);
    EXPECT_EQ(levels(line), levels(mirrored(line)));
    // Column 7 has its centre at 7.5 / 3 = 2.5, exactly the centre of the bright source column 2.
    EXPECT_EQ(line.at(7, 0)[0], 255);
}

TEST(ImageEdit, TransparentPixelsDoNotAffectColors)
{
    Image image(4, 4);
    fill(image, {0, 1, 0, 0});
    for (int y = 0; y < 4; y++)
        for (int x = 0; x < 2; x++)
            std::copy_n(std::array<std::uint8_t, 4>{255, 0, 0, 255}.begin(), 4, image.at(x, y));
    // Weighted by alpha, the mean of opaque red and transparent green stays pure red, while alpha
    // falls to about 255 / 2.
    const Image small = halved(halved(image));
    const Image same = resized(image, 1, 1, Filter::BILINEAR);
    for (const Image& result : {small, same}) {
        EXPECT_EQ(result.at(0, 0)[0], 255);
        EXPECT_EQ(result.at(0, 0)[1], 0);
        EXPECT_NEAR(result.at(0, 0)[3], 128, 1);
    }
}

TEST(ImageEdit, BlendsOverAnotherPicture)
{
    Image ground(2, 1);
    fill(ground, {1, 1, 1, 1});
    Image veil(2, 2);
    fill(veil, {0, 0, 0, 0.5f});
    // The veil covers columns 1 and 2 and rows -1 and 0, so one ground pixel lies below it: 255 *
    // (1 - 128 / 255) = 127.
    blend(ground, veil, 1, -1);
    EXPECT_EQ(levels(ground), (std::vector{255, 127}));
    EXPECT_TRUE(is_opaque(ground));

    Image glass(1, 1);
    blend(glass, veil);
    EXPECT_EQ(glass.at(0, 0)[3], 128);
    EXPECT_FALSE(is_opaque(glass));
}
