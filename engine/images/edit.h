#pragma once
#include "engine/images/image.h"

// Editing pictures. All functions here can be called on any thread. Transparent pixels don't affect the colour of their
// neighbours.

/// From soft to sharp. All of them are smooth when a picture shrinks.
enum class Filter { BILINEAR, CUBIC, LANCZOS };

Image resized(const Image& image, int width, int height, Filter filter = Filter::LANCZOS);
/// Returns the picture at half its size, with each pixel the average of four: the fast way to shrink a large photo.
Image halved(const Image& image);
/// The part of `image` that lies in the given rectangle.
Image cropped(const Image& image, int x, int y, int width, int height);

/// Turns clockwise by quarters, or counter-clockwise if negative.
Image turned(const Image& image, int quarters);
/// Swaps left and right.
Image mirrored(const Image& image);
/// Swaps top and bottom.
Image flipped(const Image& image);
/// Turns a photo upright, using the result of `read_jpeg_orientation`.
Image apply_orientation(Image image, int orientation);

void fill(Image& image, Color color);
/// Draws `image` on top of `ground`, with its upper left corner at x, y.
void blend(Image& ground, const Image& image, int x = 0, int y = 0);
bool is_opaque(const Image& image);

/// A conspicuous picture that replaces a missing one.
Image stand_in_image();
