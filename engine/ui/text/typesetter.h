#pragma once
#include "engine/ui/text/placed_text.h"

/// Breaks a text into lines and positions every glyph. `width` and `marks` as for a TextLayout.
std::shared_ptr<const TextLayout::Glyphs> typeset(
    std::string_view text, const TextStyle& style, float width, std::span<const TextMark> marks);
