#pragma once
#include "engine/gpu/texture.h"

namespace gpu {

/// How the GPU stores pixels, and in which form they are uploaded.
struct GlFormat {
    unsigned stored;
    unsigned layout;
    unsigned type;
    std::size_t bytes; ///< per pixel
};
const GlFormat& gl_format(PixelFormat format);

}
