#pragma once
#include "engine/images/image.h"
#include "engine/ui/text/text_layout.h"

/// Draws a line of text into an image, for signs in the 3D world. `size` and `outline` are in pixels.
Image draw_text(std::string_view text, const Font& font, float size, Color color, float outline = 0,
    Color outline_color = {0, 0, 0, 1});
