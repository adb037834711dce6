#pragma once
#include "engine/gpu/texture.h"

namespace gpu {

/// How the card keeps pixels, and how they travel there.
struct CardFormat {
    unsigned stored;
    unsigned layout;
    unsigned type;
    std::size_t bytes; ///< a pixel
};
const CardFormat& card_format(PixelFormat format);

}
