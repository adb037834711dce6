/*
 * Times the way of a phone photo from JPEG bytes to a small upright picture, with a computed
 * pattern as the photo.
 */
#include "engine/images/codec.h"
#include "engine/images/edit.h"
#include "tools/bench/bench.h"

/// Returns a photo of the size that phones take: 4000 × 3000.
static std::string _photo()
{
    Image image(400, 300);
    for (int y = 0; y < image.height; y++)
        for (int x = 0; x < image.width; x++) {
            std::uint8_t* pixel = image.at(x, y);
            pixel[0] = std::uint8_t(x ^ y);
            pixel[1] = std::uint8_t(x * y / 99);
            pixel[2] = std::uint8_t(y);
            pixel[3] = 255;
        }
    return encode_jpeg(resized(image, 4000, 3000, Filter::CUBIC));
}

MEASURE(photo_ms, "a photo of 12 million pixels is read, turned upright and reduced to a height of 1,024")
{
    // Encoded once, outside the measured work.
    const std::string file = _photo();
    // Orientation 6 is a quarter turn, so the 4:3 photo becomes 3:4, which 768 × 1024 keeps.
    return nanoseconds_of([&] { resized(halved(apply_orientation(decode_image(file), 6)), 768, 1024, Filter::CUBIC); })
        / 1e6;
}
