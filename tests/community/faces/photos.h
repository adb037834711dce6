#pragma once
#include "engine/images/codec.h"
#include "engine/images/edit.h"
#include <turbojpeg.h>

// Photos as different devices produce them.

/// Returns a picture that is red above, blue below and green along the left edge, so that its orientation can be
/// recognised.
inline Image scene(int width, int height)
{
    Image image(width, height);
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            const bool is_edge = x < width / 8, is_above = y < height / 2;
            const std::uint8_t pixel[] = {std::uint8_t(!is_edge && is_above ? 255 : 0), std::uint8_t(is_edge ? 255 : 0),
                std::uint8_t(!is_edge && !is_above ? 255 : 0), 255};
            std::copy_n(pixel, 4, image.at(x, y));
        }
    return image;
}

/// Returns 'r', 'g' or 'b', whichever is the strongest at that point. x and y are shares of the picture's size.
inline char colour_at(const Image& image, double x, double y)
{
    const std::uint8_t* pixel = image.at(int(x * image.width), int(y * image.height));
    return "rgb"[std::max_element(pixel, pixel + 3) - pixel];
}

/// Returns a phone's photo: the pixels are stored as the sensor sees them, and the Exif data contains the orientation.
inline std::string phone_photo(const Image& image, int orientation)
{
    using namespace std::string_literals;
    std::string file = encode_jpeg(image, 0.9);
    return file.insert(2,
        "\xFF\xE1\0\x1E"s + "Exif\0\0"s + "II*\0\x08\0\0\0\x01\0\x12\x01\x03\0\x01\0\0\0"s + char(orientation)
            + "\0\0\0"s);
}

/// Returns a photo for printers, in four inverted ink colours.
inline std::string print_photo(const Image& image)
{
    std::vector<std::uint8_t> inks = image.pixels;
    for (std::size_t i = 3; i < inks.size(); i += 4)
        inks[i] = 255;
    std::uint8_t* bytes = nullptr;
    unsigned long size = 0;
    const tjhandle encoder = tjInitCompress();
    tjCompress2(encoder, inks.data(), image.width, 0, image.height, TJPF_CMYK, &bytes, &size, TJSAMP_444, 90, 0);
    const std::string file(reinterpret_cast<const char*>(bytes), size);
    tjFree(bytes);
    tjDestroy(encoder);
    return file;
}

inline std::string grey_photo(const Image& image)
{
    std::uint8_t* bytes = nullptr;
    unsigned long size = 0;
    const tjhandle encoder = tjInitCompress();
    tjCompress2(
        encoder, image.pixels.data(), image.width, 0, image.height, TJPF_RGBA, &bytes, &size, TJSAMP_GRAY, 90, 0);
    const std::string file(reinterpret_cast<const char*>(bytes), size);
    tjFree(bytes);
    tjDestroy(encoder);
    return file;
}
