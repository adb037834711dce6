#pragma once
#include "engine/images/image.h"

// What can be done to a picture. Everything here can be called on any thread; transparent pixels lend no colour to
// their neighbours.

/// From soft to crisp; each of them is smooth when a picture shrinks.
enum class Filter { BILINEAR, CUBIC, LANCZOS };

Image resized(const Image& image, int width, int height, Filter filter = Filter::LANCZOS);
/// Half as wide and high, each pixel the average of four: the quick way down from a large photo.
Image halved(const Image& image);
/// The part of `image` that lies in the given rectangle.
Image cropped(const Image& image, int x, int y, int width, int height);

/// Turned clockwise by quarters; negative ones turn back.
Image turned(const Image& image, int quarters);
/// Left and right change places.
Image mirrored(const Image& image);
/// Top and bottom change places.
Image flipped(const Image& image);
/// Upright again, from the orientation that `jpeg_orientation` gave.
Image upright(Image image, int orientation);

void fill(Image& image, Color color);
/// Lays `image` over `ground`, its upper left corner at x, y.
void blend(Image& ground, const Image& image, int x = 0, int y = 0);
bool is_opaque(const Image& image);

/// A picture that nobody overlooks, for one that is missing.
Image stand_in_image();
