/*
 * Crops, turns, mirrors, fills and overlays pictures, working directly on their bytes. Turning and
 * mirroring share `_rearranged`, which asks a formula for each new pixel where it comes from;
 * `apply_orientation` combines these operations. `Image::at` doesn't check its arguments, so
 * `cropped` and `blend` first cut their rectangles to what exists. `fill` and `blend` change a
 * picture in place, while the others that edit return a new one.
 */
#include "engine/images/edit.h"
#include <cstring>

Image cropped(const Image& image, int x, int y, int width, int height)
{
    // The far edges must be found before x and y are clamped. With x = -10 and a width of 30, the
    // part ends at 20 and is 20 wide, not 30. The sum is in 64 bits because a huge width, meaning
    // "up to the edge", could overflow an int.
    const int right = int(std::min<std::int64_t>(std::int64_t(x) + width, image.width));
    const int bottom = int(std::min<std::int64_t>(std::int64_t(y) + height, image.height));
    x = std::max(x, 0);
    y = std::max(y, 0);
    if (right <= x || bottom <= y)
        return {};
    Image part(right - x, bottom - y);
    for (int row = 0; row < part.height; row++)
        std::memcpy(part.at(0, row), image.at(x, y + row), std::size_t(part.width) * 4);
    return part;
}

/// Returns a picture of that size, whose pixel at x, y is the one of `image` at `source(x, y)`.
template <class Source> static Image _rearranged(const Image& image, int width, int height, Source source)
{
    Image result(width, height);
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            const auto [from_x, from_y] = source(x, y);
            std::memcpy(result.at(x, y), image.at(from_x, from_y), 4);
        }
    return result;
}

Image turned(const Image& image, int quarters)
{
    const int right = image.width - 1;
    const int bottom = image.height - 1;
    // `& 3` also brings negative turns into range: -1 becomes 3, and 5 becomes 1.
    switch (quarters & 3) {
    case 1:
        // The formulas lead from the new position back to the old one. Here the new upper left
        // corner (0, 0) takes the pixel at (0, bottom), the old lower left corner, which is a
        // clockwise turn. Width and height are exchanged.
        return _rearranged(image, image.height, image.width, [=](int x, int y) { return std::pair(y, bottom - x); });
    case 2:
        return _rearranged(
            image, image.width, image.height, [=](int x, int y) { return std::pair(right - x, bottom - y); });
    case 3:
        return _rearranged(image, image.height, image.width, [=](int x, int y) { return std::pair(right - y, x); });
    default:
        return image;
    }
}

Image mirrored(const Image& image)
{
    const int right = image.width - 1;
    return _rearranged(image, image.width, image.height, [=](int x, int y) { return std::pair(right - x, y); });
}

Image flipped(const Image& image)
{
    const int bottom = image.height - 1;
    return _rearranged(image, image.width, image.height, [=](int x, int y) { return std::pair(x, bottom - y); });
}

Image apply_orientation(Image image, int orientation)
{
    switch (orientation) {
    case 2:
        return mirrored(image);
    case 3:
        return turned(image, 2);
    case 4:
        return flipped(image);
    case 5:
        // A clockwise turn followed by a mirroring exchanges x and y: the pixel at (x, y) comes
        // from (y, x). In the other order the result would be that of case 7.
        return mirrored(turned(image, 1));
    case 6:
        return turned(image, 1);
    case 7:
        return mirrored(turned(image, -1));
    case 8:
        return turned(image, -1);
    default:
        return image;
    }
}

void fill(Image& image, Color color)
{
    // Levels outside 0 to 1 are clamped, since they wouldn't fit into a byte. 0.5 becomes 127.5
    // and is rounded to 128.
    const auto byte = [](float level) { return std::uint8_t(std::lround(std::clamp(level, 0.f, 1.f) * 255)); };
    const std::uint8_t pixel[] = {byte(color.r), byte(color.g), byte(color.b), byte(color.a)};
    for (std::size_t i = 0; i < image.pixels.size(); i += 4)
        std::memcpy(&image.pixels[i], pixel, 4);
}

static void _blend_pixel(std::uint8_t* below, const std::uint8_t* above)
{
    // Both shares are in units of 1/255 of an opacity step, so `total` is at most 255 * 255. With
    // an opacity of 128 above an opaque pixel they are 32640 and 32385; a level of 200 over 100
    // then gives 150.
    const int opacity = above[3] * 255;
    const int rest = below[3] * (255 - above[3]);
    const int total = opacity + rest;
    // Both pixels are fully transparent; dividing by `total` would fail.
    if (total == 0)
        return;
    for (int c = 0; c < 3; c++)
        below[c] = std::uint8_t((above[c] * opacity + below[c] * rest + total / 2) / total);
    below[3] = std::uint8_t((total + 127) / 255);
}

void blend(Image& ground, const Image& image, int x, int y)
{
    // The range is in coordinates of `image`. On a ground 100 wide, a picture 50 wide shows its
    // columns 20 to 49 at x = -20, and 0 to 19 at x = 80. If nothing overlaps, the loops don't
    // run.
    const int left = std::max(-x, 0);
    const int right = std::min(image.width, ground.width - x);
    const int bottom = std::min(image.height, ground.height - y);
    for (int row = std::max(-y, 0); row < bottom; row++)
        for (int column = left; column < right; column++)
            _blend_pixel(ground.at(x + column, y + row), image.at(column, row));
}

bool is_opaque(const Image& image)
{
    // Visits the opacity bytes only. An empty picture counts as opaque.
    for (std::size_t i = 3; i < image.pixels.size(); i += 4)
        if (image.pixels[i] != 255)
            return false;
    return true;
}

Image stand_in_image()
{
    constexpr int SIDE = 64;
    Image image(SIDE, SIDE);
    for (int y = 0; y < SIDE; y++)
        for (int x = 0; x < SIDE; x++) {
            // Squares of 16 pixels alternate between dark and bright magenta, beginning with a
            // dark one.
            const std::uint8_t level = (x / 16 + y / 16) % 2 ? 255 : 40;
            const std::uint8_t pixel[] = {level, 0, level, 255};
            std::memcpy(image.at(x, y), pixel, 4);
        }
    return image;
}
