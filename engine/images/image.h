#pragma once
#include "engine/base/geometry.h"
#include <cstdint>
#include <vector>

/// A picture in memory: rows from the top, four bytes per pixel (red, green, blue, opacity, not premultiplied).
struct Image {
    int width = 0;
    int height = 0;
    std::vector<std::uint8_t> pixels;

    Image() = default;
    Image(int width, int height) : width(width), height(height), pixels(std::size_t(width) * height * 4) { }

    bool is_empty() const { return pixels.empty(); }
    std::uint8_t* at(int x, int y) { return &pixels[(std::size_t(y) * width + x) * 4]; }
    const std::uint8_t* at(int x, int y) const { return &pixels[(std::size_t(y) * width + x) * 4]; }
};
